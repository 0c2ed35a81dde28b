#include "app/pictures/foreign/practice_dialogs.h"

#include <algorithm>

#include "app/dialogs/dialog.h"
#include "app/shell/life/preferences.h"
#include "engine/files/asks.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/text/staff_names.h"
#include "engine/utility/files/ini_file.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/308-sheets.h"
#include "texts/309-practice-export.h"

namespace {

enum ExportItem : int16_t {
    kSolo = 6,
    kSoloStaff = 7,
    kSoloInstrument = 9,
    kEnsemble = 10,
    kOptionA = 11,
    kFileInfo = 17,  // has no action
    kStaffList = 23,
    kIncludeFile = 25,
    kIncludedFile = 27,
    kOptionB = 29,
};
constexpr int32_t kOpenMusicFile = 133;
constexpr NameForm kOnlyItsOwn{.full = true, .or_default = false};

std::vector<int16_t> staves_between(const IULIST& staves, int16_t first, int16_t last) {
    std::vector<int16_t> found;
    for (int16_t slot = first; slot <= last; ++slot)
        if (const int16_t staff = staves.GetInstFromIUSlot(slot, kStaffTrack)) found.push_back(staff);
    return found;
}

const Preferences kExportPreferences{Preference(646, BrightplayExportDocs::showDialog)};

}  // namespace

bool BrightplayExportDocs::showDialog = true;

bool BrightplayExportDialog::OnInitDialog() {
    options.Load();
    list_ = KCListBox(dialog(), kStaffList, {.multiple = true});
    solo_staff_.Init(dialog(), kSoloStaff);
    solo_instrument_.Init(dialog(), kSoloInstrument);
    CheckDlgButton(kOptionA, options.choices.optionA);
    CheckDlgButton(kOptionB, options.choices.optionB);
    choose_mode(options.choices.hasSolo);
    SetDlgItemBlank(kIncludedFile);
    if (!instruments_.VerifyConfigFile(true, kInstrumentListMissing))
        return TamsorEndDialog(dialog(), false), true;
    InitializeSoloInstPopup();
    ListStaves();
    return true;
}

void BrightplayExportDialog::InitializeSoloInstPopup() {
    const Brightplay::INIFile file(instruments_.file);
    solo_instrument_.Clear();
    for (const Brightplay::CharString& section : file.ReadSections()) {
        if (section.str() == "void" || !file.ReadBool(section, "BPXDisp", false)) continue;
        solo_instrument_.Add(file.ReadString(section, "Name"), section.to_int());
    }
    if (!solo_instrument_.SetByValue(options.choices.soloInstrument)) solo_instrument_.SetIndex(1);
}

// A group whose staves have no names of their own is one line.
void BrightplayExportDialog::ListStaves() {
    solo_staff_.Clear();
    solo_staff_.Add(HardGetString(kNobodyItem), BPX_OPTIONS::kNone);
    const IULIST staves(kScoreStaves);
    std::vector<int16_t> grouped;
    for (int16_t group = 0; NEWGROUP::SweepGroups(kScoreStaves, group);) {
        int16_t first, last;
        if (!NEWGROUP(kScoreStaves, group).GetSlots(kScoreStaves, first, last)) continue;
        const std::vector<int16_t> own = staves_between(staves, first, last);
        const auto has_name = [](int16_t staff) {
            return !GetStaffName(staff, 0, kStaffTrack, kOnlyItsOwn).empty();
        };
        if (own.empty() || std::ranges::any_of(own, has_name)) continue;
        grouped.insert(grouped.end(), own.begin(), own.end());
        AddListBoxItem(GetGroupName(kScoreStaves, group), own);
    }
    for (const int16_t staff : staves_between(staves, 1, int16_t(staves.count()))) {
        const std::string name = GetStaffName(staff, 0, kStaffTrack);
        if (!std::ranges::count(grouped, staff)) AddListBoxItem(name, {staff});
        solo_staff_.Add(name, staff);
    }
    if (!solo_staff_.SetByValue(options.choices.soloStaff)) solo_staff_.SetIndex(1);
}

void BrightplayExportDialog::AddListBoxItem(const std::string& name, std::vector<int16_t> staves) {
    const int32_t row = list_.AddListBoxText(name);
    if (std::ranges::count(options.staves, staves.front())) list_.ListBoxSelItemRange(row, row, true);
    listed_.push_back(std::move(staves));
}

void BrightplayExportDialog::choose_mode(bool solo) {
    for (const int16_t item : {kSoloStaff, kSoloInstrument, kIncludeFile, kIncludedFile})
        EnableDlgItem(item, solo);
    EnableDlgItem(kOptionA, !solo);
    CheckDlgButton(kSolo, solo), CheckDlgButton(kEnsemble, !solo);
    if (const int32_t rows = list_.GetListBoxCount()) list_.ListBoxSelItemRange(0, rows - 1, !solo);
}

intptr_t BrightplayExportDialog::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (notify) return 0;
    switch (item) {
        case kSolo:
        case kEnsemble:
            return choose_mode(item == kSolo), 1;
        case kFileInfo:
            return 1;
        case kIncludeFile:
            return OnBpsIncludeMusFile(), 1;
    }
    return 0;
}

void BrightplayExportDialog::OnBpsIncludeMusFile() {
    options.choices.includesMusicFile = TamsorFileOpenDlg(musicFile, kOpenMusicFile, {});
    SetDlgItemText(kIncludedFile,
                   options.choices.includesMusicFile ? musicFile.CopyFileName() : std::string());
}

void BrightplayExportDialog::SetupListData() {
    BPX_OPTIONS::Choices& choices = options.choices;
    choices.soloStaff = int16_t(solo_staff_.GetData());
    choices.soloInstrument = int16_t(solo_instrument_.GetData());
    choices.hasSolo = IsRadioButtonChecked(kSolo);
    choices.optionA = IsCheckboxChecked(kOptionA);
    choices.optionB = IsCheckboxChecked(kOptionB);
    options.staves.clear();
    for (const int row : list_.GetListBoxSelItems())
        options.staves.insert(options.staves.end(), listed_[size_t(row)].begin(), listed_[size_t(row)].end());
}

// What was chosen is kept even when it can't be exported.
void BrightplayExportDialog::OnOK() {
    SetupListData();
    const BPX_OPTIONS::Choices& choices = options.choices;
    const int32_t problem = choices.hasSolo && choices.soloStaff == BPX_OPTIONS::kNone ? kNoSoloStaff
                            : choices.hasSolo && choices.soloInstrument <= 0           ? kNoSoloInstrument
                            : options.staves.empty()                                   ? kNoStaffs
                            : choices.hasSolo && std::ranges::count(options.staves, choices.soloStaff)
                                ? kSoloAccompaniesItself
                                : 0;
    if (problem) TmxMessageBox(dialog().window(), kNoteSign, problem);
    options.Save();
    if (!problem) KCTamsorDialog::OnOK();
}
