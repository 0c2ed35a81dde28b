#include "app/setup/assessment/assessment_pages.h"

#include <utility>

#include "app/documents/file_dialogs.h"
#include "app/setup/assessment/assessment_wizard.h"
#include "engine/utility/texts/texts.h"
#include "texts/307-assessment.h"

namespace {

constexpr int32_t kOpenDocument = 134;
constexpr int32_t kNoInstrument = 1;

}  // namespace

// ---- instrument and start

TPAWizardFileInfoPage::TPAWizardFileInfoPage(TPAWizardDialog& wizard)
    : WizardFileInfoPage(10502, {{kTitle, &ScoreTexts::title},
                                 {kComposer, &ScoreTexts::composer},
                                 {kCopyright, &ScoreTexts::copyright}}),
      wizard_(wizard) {}

bool TPAWizardFileInfoPage::OnInitDialog() {
    WizardFileInfoPage::OnInitDialog();
    UPopupMenu instruments;
    instruments.Init(dialog(), at(kInstrument));
    for (const std::string& name : wizard_.instruments.names()) instruments.Add(name);
    instruments.SetIndex(entry_);
    EnableDlgItem(kExerciseButton, wizard_.select_exercise.HasExercises());
    CheckRadioButton(kNewPieceButton, kDocumentButton, int16_t(kNewPieceButton + int(start)));
    prepare_start();
    return true;
}

void TPAWizardFileInfoPage::prepare_start() {
    for (const int16_t item : {kTitleLabel, kTitle}) EnableDlgItem(item, start != Start::kExistingDocument);
    for (const int16_t item : {kComposerLabel, kComposer, kCopyrightLabel, kCopyright})
        EnableDlgItem(item, start == Start::kNewPiece);
    if (start == Start::kNewPiece)
        wizard_.LeadOnTo({&wizard_.time_and_key, &wizard_.pickup, &wizard_.format});
    else if (start == Start::kExercise)
        wizard_.LeadOnTo({&wizard_.select_exercise, &wizard_.key_and_articulation, &wizard_.format});
    else
        wizard_.LeadOnTo({&wizard_.format});
}

intptr_t TPAWizardFileInfoPage::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (item < kNewPieceButton || item > kDocumentButton || notify != kItemHit) return 0;
    const auto chosen = Start(item - kNewPieceButton);
    if (std::exchange(start, chosen) == chosen) return 1;
    SetDlgItemBlank(kComposer);
    SetDlgItemText(kCopyright, start == Start::kExercise ? HardGetString(kCopyrightOfExercises) : "");
    if (start == Start::kExistingDocument) SetDlgItemBlank(kTitle);
    prepare_start();
    return 1;
}

// Keys that were written for another instrument go.
bool TPAWizardFileInfoPage::OnKillActive() {
    entry_ = GetTamsorPopupIndex(dialog(), at(kInstrument));
    const std::string chosen = GetTamsorPopupString(dialog(), at(kInstrument));
    if (chosen != instrument) wizard_.time_and_key.key = {}, wizard_.exercise.reset();
    instrument = chosen;
    return WizardFileInfoPage::OnKillActive();
}

bool TPAWizardFileInfoPage::Validate() {
    if (entry_ != kNoInstrument) return WizardFileInfoPage::Validate();
    TmxMessageBox(dialog().window(), kNoteSign, kChooseInstrument);
    SetDlgFocus(kInstrument);
    return false;
}

int TPAWizardFileInfoPage::OnWizardNext() {
    const int answer = WizardFileInfoPage::OnWizardNext();
    const bool asks = answer != kStayOnPage && start == Start::kExistingDocument;
    return asks && !TamsorFileOpenDlg(document, kOpenDocument) ? kStayOnPage : answer;
}

// ---- a new piece

bool TPAWizardTimeAndKeyPage::OnInitDialog() {
    const std::string& instrument = wizard_.file_info.instrument;
    if (!key.key) key.key = wizard_.instruments.GetTransposedKey(instrument, false);
    SetDlgItemText(kInstrument, wizard_.GetInstrumentString());
    return WizardTimeAndKeySigPage::OnInitDialog();
}

void TPAWizardTimeAndKeyPage::KeyChosen(uint16_t chosen) {
    WizardTimeAndKeySigPage::KeyChosen(chosen);
    SetDlgItemText(kConcertKey, wizard_.GetConcertKeyString(chosen));
}

// ---- an exercise

// Without an exercise that can be played, Next is dimmed.
int TPAWizardSelectExercise::OnWizardNext() {
    std::optional<KCExercise>& exercise = wizard_.exercise;
    if (!is_preview_open()) {
        exercise.reset();
        TmxMessageBox(dialog().window(), kNoteSign, kExerciseNotShown);
        return kStayOnPage;
    }
    if (!exercise || exercise->name != selected()->name) {
        exercise.emplace(*selected());
        exercise->key = wizard_.instruments.GetTransposedKey(wizard_.file_info.instrument, exercise->minor);
    }
    if (exercise->takes_articulations)
        wizard_.LeadOnTo({&wizard_.key_and_articulation, &wizard_.format});
    else
        wizard_.LeadOnTo({&wizard_.format});
    return kNeighbourPage;
}

TPAWizardKeyArtic::TPAWizardKeyArtic(TPAWizardDialog& wizard)
    : WizardExerciseKeyArtic(10506, wizard.exercise), wizard_(wizard) {}

bool TPAWizardKeyArtic::OnInitDialog() {
    SetDlgItemText(kInstrument, wizard_.GetInstrumentString());
    return WizardExerciseKeyArtic::OnInitDialog();
}

void TPAWizardKeyArtic::KeyChosen(uint16_t key) {
    WizardExerciseKeyArtic::KeyChosen(key);
    SetDlgItemText(kConcertKey, wizard_.GetConcertKeyString(key));
}

// ---- the end

bool TPAWizardFormatPage::OnInitDialog() {
    ShowHideDlgControl(kKeepLayout,
                       wizard_.file_info.start == TPAWizardFileInfoPage::Start::kExistingDocument);
    CheckDlgButton(kKeepLayout, keep_layout);
    return true;
}

bool TPAWizardFormatPage::OnKillActive() {
    keep_layout = IsCheckboxChecked(kKeepLayout);
    return true;
}
