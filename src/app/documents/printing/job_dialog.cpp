#include "app/documents/printing/job_dialog.h"

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/user_units.h"
#include "app/dialogs/notice.h"
#include "app/documents/printing/print_manager.h"
#include "app/settings/parts_table.h"
#include "app/shell/life/preferences.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/local_forms.h"
#include "engine/utility/texts/texts.h"
#include "platform/controls/form.h"
#include "platform/windows/alerts.h"
#include "texts/4600-edits.h"

namespace {

constexpr int16_t kPrintOptionsTab = 29560;
enum PrintOptionItem : int16_t {
    kFirstParityItem = 1,
    kFirstPerSheetItem = 4,
    kReverseItem = 7,
    kColorItem = 8,
    kTileItem = 9,
    kCropItem = 10,
    kRegistrationItem = 11,
    kLabelsItem = 12,
    kInsideItem = 13,
    kRangesItem = 16,
    kOverlapItem = 18,
};
constexpr int kButtonsInGroup = 3;
constexpr int32_t kPagesPerSheet[kButtonsInGroup] = {1, 2, 4};

constexpr std::pair<int16_t, bool TPrintSettings::*> kPrintSwitches[] = {
    {kReverseItem, &TPrintSettings::reverse},
    {kColorItem, &TPrintSettings::inColor},
    {kTileItem, &TPrintSettings::tilePages},
    {kCropItem, &TPrintSettings::cropMarks},
    {kRegistrationItem, &TPrintSettings::registrationMarks},
    {kLabelsItem, &TPrintSettings::pageLabels},
    {kInsideItem, &TPrintSettings::insidePrintableArea},
};

bool show_concert_key_message = true;
const Preferences kConcertKeyPreferences{Preference(888, show_concert_key_message)};

bool may_write_files(const std::vector<KCPrintSettings>& jobs) {
    constexpr int32_t kReplaceFileAlert = 1, kReplaceFilesAlert = 29560;
    constexpr int kReplace = 1;
    std::vector<platform::FilePath> existing;
    for (const KCPrintSettings& job : jobs) {
        if (std::error_code refused = platform::Replacement().begin(job.file)) {
            ShowMessageBox(nullptr, kExclamationSign, WhyNotWritten(job.file, refused));
            return false;
        }
        std::error_code unknown;
        if (std::filesystem::exists(job.file, unknown)) existing.push_back(job.file);
    }
    if (existing.empty()) return true;
    const int32_t question = existing.size() == 1 ? kReplaceFileAlert : kReplaceFilesAlert;
    return platform::show_alert(platform::alert(question, {NamesOfFiles(existing)})) == kReplace;
}

class KCScorePartsCopiesDlg : public KCTamsorDialog {
public:
    KCScorePartsCopiesDlg() : KCTamsorDialog(29561) {}

    bool OnInitDialog() override {
        parts_.OnInitDialog(dialog(), kTable);
        parts_.BuildPartsList();
        return true;
    }

    void OnOK() override {
        parts_.OnOKDialog();
        KCPartDefinition score;
        score.LoadPartDefinition(0);
        gPrintSettings.scoreCopies = score.copies;
        gPrintSettings.printScore = score.flags & kPartIsPrinted;
        KCTamsorDialog::OnOK();
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify || item < kAll || item > kCurrent) return 0;
        item == kAll ? parts_.CheckAll() : item == kNone ? parts_.CheckNone() : parts_.CheckCurrent();
        return 1;
    }

private:
    enum { kTable = 4, kAll, kNone, kCurrent };
    KCPartsTable parts_{KCPartsTable::kPrinting};
};

}  // namespace

KCPrintJobDialog::KCPrintJobDialog() : tab_(platform::Form::read(kPrintOptionsTab)) {
    tab_->on_act = [this](platform::Control& item, platform::Act act) {
        if (act == platform::Act::pressed || act == platform::Act::typed) ItemCallback(item.number());
    };
}

KCPrintJobDialog::~KCPrintJobDialog() = default;

bool KCPrintJobDialog::DoPrintJobDialog(platform::PrintQuestion question, KCPrintSettings& settings,
                                        TPrintSettings& options, const JobsOf& jobs_of) {
    options_ = options;
    options_.printScore = true;
    tab_->item(kRangesItem)->set_text(options.pageRanges);
    std::string overlap = OVPUsToUserUnits(options.tileOverlap.value);
    tab_->item(kOverlapItem)->set_text(DecimalToLocal(overlap));
    show_options();
    question.options = tab_.get();
    question.accepts_file = [&](const platform::FilePath& file) {
        KCPrintSettings chosen = settings;
        chosen.file = file;
        return may_write_files(jobs_of ? jobs_of(chosen) : std::vector{chosen});
    };
    if (!platform::ask_job(question, settings)) return false;

    options_.pageRanges = tab_->item(kRangesItem)->text();
    if (options_.pageRanges.find_first_not_of(' ') == std::string::npos) options_.pageRanges.clear();
    overlap = tab_->item(kOverlapItem)->text();
    options_.tileOverlap = UserUnitsToOVPUsLong(LocalToDecimal(overlap));
    options = options_;
    return true;
}

void KCPrintJobDialog::ItemCallback(int16_t item) {
    if (item >= kFirstParityItem && item < kFirstParityItem + kButtonsInGroup)
        options_.parity = PageParity(item - kFirstParityItem);
    if (item >= kFirstPerSheetItem && item < kFirstPerSheetItem + kButtonsInGroup)
        options_.pagesPerSheet = kPagesPerSheet[item - kFirstPerSheetItem];
    for (const auto& [box, option] : kPrintSwitches)
        if (item == box) options_.*option = !(options_.*option);
    show_options();
}

void KCPrintJobDialog::show_options() const {
    const bool listed = !tab_->item(kRangesItem)->text().empty();
    for (int16_t i = 0; i < kButtonsInGroup; ++i) {
        platform::Control& parity = *tab_->item(int16_t(kFirstParityItem + i));
        parity.set_value(options_.parity == i);
        parity.set_enabled(!listed);
        platform::Control& per_sheet = *tab_->item(int16_t(kFirstPerSheetItem + i));
        per_sheet.set_value(options_.pagesPerSheet == kPagesPerSheet[i]);
        per_sheet.set_enabled(!options_.tilePages);
    }
    for (const auto& [box, option] : kPrintSwitches) tab_->item(box)->set_value(options_.*option);
    tab_->item(kReverseItem)->set_enabled(!listed);
    tab_->item(kTileItem)->set_enabled(options_.pagesPerSheet == 1);
    tab_->item(kOverlapItem)->set_enabled(options_.tilePages);
}

bool ConcertKeyMessage() {
    constexpr int16_t kMessage = 10102;
    return uDOTRANSPOSE || KCNoticeWithEnd(kMessage, show_concert_key_message).may_go_on();
}
bool GetShowConcertKeyMessage() { return show_concert_key_message; }
void SetShowConcertKeyMessage(bool show) { show_concert_key_message = show; }

bool DoScorePartsCopiesDialog() {
    Edit edit(kUndoFormatParts);
    if (!KCScorePartsCopiesDlg().DoModal()) return false;
    edit.end();
    return true;
}
