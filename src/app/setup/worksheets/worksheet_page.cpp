#include "app/setup/worksheets/worksheet_page.h"

#include <algorithm>

#include "app/dialogs/dialog.h"
#include "app/setup/worksheets/answer_list.h"
#include "app/setup/worksheets/answers_dialog.h"
#include "app/setup/worksheets/conflicts.h"
#include "app/setup/worksheets/menu_notice.h"
#include "engine/files/worksheet_text.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "platform/event_loop.h"
#include "texts/10109-typing.h"
#include "texts/29802-worksheets.h"
#include "texts/310-worksheets.h"
#include "texts/3100-document-edits.h"

namespace {

// What the entries of the popup stand for.
constexpr int32_t kNumbersOfPlays[] = {WorksheetsData::kAnyNumberOfPlays, 1, 2, 3, 4, 5, 10};

// The worksheet as documents keep it; nothing when that can't be, and a person was told why.
std::optional<std::string> text_to_store(const WorksheetsData& data) {
    const auto refuse = [](int32_t why, const std::string& what = {}) {
        TmxMessageBox(nullptr, kExclamationSign, why, what);
        return std::nullopt;
    };
    if (HoldsWorksheetTag(data.question) || HoldsWorksheetTag(data.comment)) return refuse(kTextHoldsTag);
    std::string missing;
    std::string text = ToDocumentText(ConvertWorksheetsDataToXML(data), kRomanLetters, &missing);
    if (!missing.empty()) return refuse(kCharacterNotStored, missing);
    if (text.size() > kLongestWorksheet) return refuse(kWorksheetTooLong);
    return text;
}

}  // namespace

void KCWorksheetsOptionsPage::LoadSettings() {
    is_worksheet_ = gIsWorksheetsFile;
    if (DocHasWorksheetsData())
        data_ = ConvertXMLToWorksheetsData(FromDocumentText(GetWorksheetsDataAsXML()));
}

bool KCWorksheetsOptionsPage::OnInitDialog() {
    correct_.Init(dialog(), at(kCorrect));
    return true;
}

bool KCWorksheetsOptionsPage::OnSetActive() {
    ready_ = cancelled_ = false;
    CheckDlgButton(kIsWorksheet, is_worksheet_);
    SetDlgItemText(kQuestion, data_.question);
    SetDlgItemText(kComment, data_.comment);
    SetTamsorPopupByIndex(dialog(), at(kType), data_.type + 1);
    const auto plays = std::ranges::find(kNumbersOfPlays, data_.plays);
    const bool known = plays != std::end(kNumbersOfPlays);
    SetTamsorPopupByIndex(dialog(), at(kPlays), known ? int32_t(plays - kNumbersOfPlays) + 1 : 1);
    CheckDlgButton(kTempo, data_.tempo);
    FillCorrectAnswers();
    UpdateDependencies();
    if (is_worksheet_) platform::post(DoShowWorksheetsMenuDlg);
    ready_ = true;
    return KCTmxOptionPropertyPage::OnSetActive();
}

bool KCWorksheetsOptionsPage::OnKillActive() {
    is_worksheet_ = IsCheckboxChecked(kIsWorksheet);
    if (is_worksheet_) {
        data_.question = GetDlgItemText(kQuestion);
        data_.comment = GetDlgItemText(kComment);
        data_.plays = kNumbersOfPlays[std::max(GetTamsorPopupIndex(dialog(), at(kPlays)) - 1, 0)];
        data_.tempo = IsCheckboxChecked(kTempo);
    }
    return cancelled_ || !IsModified() || text_to_store(data_);
}

void KCWorksheetsOptionsPage::UpdateDependencies() {
    const bool on = IsCheckboxChecked(kIsWorksheet);
    for (int16_t item = kFirstDependent; item <= kTempo; ++item) EnableDlgItem(item, on);
    for (const int16_t item : {kCorrectLabel, kCorrect})
        EnableDlgItem(item, on && data_.type != NotationType);
    EnableDlgItem(kEditAnswers, on && data_.type == MultChoice);
}

void KCWorksheetsOptionsPage::FillCorrectAnswers() {
    correct_.Clear();
    if (data_.type == TrueFalse) {
        correct_.Add(kTrueAnswer), correct_.Add(kFalseAnswer);
        correct_.SetIndex(data_.isTrue ? 1 : 2);
    } else if (data_.type == MultChoice) {
        const WorksheetsAnswers& list = GetWorksheetsAnswerList();
        for (const std::string& answer : list.answers) correct_.Add(answer);
        correct_.SetIndex(list.GetCorrectIndex() + 1);
    }
}

// A multiple choice without answers asks for them at once; without any the question stays as it was.
void KCWorksheetsOptionsPage::SetType(WorksheetType type) {
    if (type == data_.type) return;
    const WorksheetType before = std::exchange(data_.type, type);
    if (type == MultChoice) ClearWorksheetsAnswerList();
    if (type == MultChoice && GetWorksheetsAnswerList().answers.empty() && !EditAnswers()) {
        data_.type = before;
        SetTamsorPopupByIndex(dialog(), at(kType), before + 1);
    }
    FillCorrectAnswers();
    UpdateDependencies();
}

bool KCWorksheetsOptionsPage::EditAnswers() {
    if (!MultChoiceDialog().DoModal(GetDialogWindow(dialog()))) return false;
    OnValueModified();
    FillCorrectAnswers();
    return true;
}

void KCWorksheetsOptionsPage::OnCorrectAnswer() {
    if (data_.type != MultChoice) return void(data_.isTrue = correct_.GetIndex() == 1);
    WorksheetsAnswers list = GetWorksheetsAnswerList();
    list.SetCorrectByIndex(correct_.GetIndex() - 1);
    SetWorksheetsAnswerList(std::move(list));
}

intptr_t KCWorksheetsOptionsPage::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (notify != kItemHit || item < kIsWorksheet || item > kTempo) return 0;
    if (item == kEditAnswers) return EditAnswers(), 1;
    if (item == kIsWorksheet) {
        UpdateDependencies();
        if (IsCheckboxChecked(kIsWorksheet)) platform::post(DoShowWorksheetsMenuDlg);
    }
    if (item == kType) SetType(WorksheetType(GetTamsorPopupIndex(dialog(), at(kType)) - 1));
    if (item == kCorrect) OnCorrectAnswer();
    OnValueModified();
    return 1;
}

void KCWorksheetsOptionsPage::SaveSettings() {
    if (!IsModified()) return;
    const std::optional<std::string> text = text_to_store(data_);
    if (!text) return;
    Edit edit(kUndoWorksheet);
    SetWorksheetsDataAsXML(*text);
    gIsWorksheetsFile = is_worksheet_;
    PackGlobals();
    edit.end();
    SetModified(false);
}

void KCWorksheetsOptionsPage::OnOK() {
    SaveSettings();
    WorksheetsErrorReport report;
    if (gIsWorksheetsFile && data_.type == NotationType && WorksheetsFileHasErrors(report))
        ShowWorksheetsConflicts(report, true, true);
}
