#include "app/settings/fonts/annotation_dialog.h"

#include <algorithm>

#include "app/dialogs/dialog.h"
#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popups.h"
#include "app/dialogs/items/spin_control.h"
#include "app/settings/choosers/font_dialog.h"
#include "app/settings/fonts/character_box_view.h"
#include "app/shell/current_view.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/records/folder_kinds.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/asks.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "platform/controls/form.h"
#include "texts/304-messages.h"

namespace {

constexpr int32_t kSaveFileDialog = 120, kOpenFileDialog = 121;

// Asks where the annotation is to be kept, first in the folder that is read when the program starts.
bool ChooseAnnotationFile(FontAnnotation& annotation) {
    ORVENAFILE file = annotation.file;
    if (!file.IsSpecified(true)) {
        FolderSpec folder;
        GetInitialFolder(folder, kFontAnnotationFolder, true);
        const size_t dots = annotation.name.find_first_not_of('.');
        file.SetFSSpec(folder, dots == std::string::npos ? "" : annotation.name.substr(dots));
    }
    if (!TamsorFileSaveDlg(file, kSaveFileDialog, true)) return false;
    annotation.file = file;
    return true;
}

// True when it has a file, or a person gives it one.
bool PrepareFile(FontAnnotation& annotation) {
    return annotation.file.IsSpecified(true) || ChooseAnnotationFile(annotation);
}

class AnnotationDialog : public KCTamsorDialog {
public:
    AnnotationDialog() : KCTamsorDialog(476) {}
    bool stored() const { return stored_; }

private:
    enum Item : int16_t {
        kCharacterPane = 5,
        kPercent = 7,
        kPercents = 8,
        kChooseCharacter = 10,
        kCharacter = 11,
        kCharacterSpinner = 12,
        kChooseFont = 13,
        kFontDescription = 15,
        kClear = 29,
        kNew = 30,
        kOpen = 31,
        kSave = 32,
        kSaveAs = 33,
        kZoomIn = 34,
        kZoomOut = 35,
        kCentre = 36,
        kShowCell = 37,
        kShowBox = 38,
        kShowGuides = 39,
    };
    static constexpr struct {
        int16_t item;
        OFIX CharAnnotation::*length;
    } kLengths[] = {{17, &CharAnnotation::reference_x}, {19, &CharAnnotation::reference_y},
                    {22, &CharAnnotation::top},         {24, &CharAnnotation::left},
                    {26, &CharAnnotation::right},       {28, &CharAnnotation::bottom}};

    // Where the next one begins.
    struct Last {
        std::string font;  // empty: the document's music font
        CharacterBoxView::Shown shown;
        platform::Point size;  // of the dialog
    };
    static Last last_;

    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override;
    void OnOK() override;

    WindowRef window() const { return GetDialogWindow(dialog()); }
    CharacterBoxView::Shown& shown() { return last_.shown; }
    CharAnnotation& values() { return annotation_.characters[shown().character]; }
    FontAnnotation known() { return AnnotationToEdit(annotation_.name, MetricsOf(shown().font)); }

    void Begin(FontAnnotation annotation, int16_t font);
    void ShowCharacter();
    void ShowLengths();
    void ShowPane();
    void TakeFromPane();
    void SetPercent(int percent);
    void SetCharacter(int character);
    void ReadLength(int item);

    bool Save();
    bool SaveChanges(bool ask);
    std::optional<int16_t> AskForFont();
    void OnChooseCharacter();
    void OnChooseFont();
    void OnNew();
    void OnOpen();
    void OnSaveAs();

    CharacterBoxView* pane_ = nullptr;
    USpinControl spinner_;
    FontAnnotation annotation_;
    bool stored_ = false;
};

AnnotationDialog::Last AnnotationDialog::last_;

bool AnnotationDialog::OnInitDialog() {
    dialog().form()->set_size_before(last_.size);
    auto pane = std::make_unique<CharacterBoxView>([this] { TakeFromPane(); });
    pane_ = pane.get();
    SetDlgItemView(dialog(), kCharacterPane, std::move(pane), false);
    InitTamsorPopup(dialog(), kPercents, kPercent);
    spinner_.Init(dialog(), kCharacterSpinner, 0, UINT8_MAX, shown().character);
    CheckDlgButton(kShowCell, shown().cell);
    CheckDlgButton(kShowBox, shown().box);
    CheckDlgButton(kShowGuides, shown().guides);
    SetPercent(shown().percent);

    const int16_t font = last_.font.empty() ? kMusicFontID : MatchOrvenaFontName(last_.font, 0);
    shown().font = {std::max(font, kMusicFontID), kAnnotatedPoints, OrvenaFonts[kFontMusic].effects};
    const std::string name = GetOrvenaFontName(shown().font.id);
    Begin(AnnotationToEdit(name, MetricsOf(shown().font)), shown().font.id);
    return true;
}

// ---- what the dialog shows

void AnnotationDialog::Begin(FontAnnotation annotation, int16_t font) {
    annotation_ = std::move(annotation);
    shown().font.id = font;
    last_.font = font == kMusicFontID ? "" : GetOrvenaFontName(font);
    SetDlgItemEFontDescription(dialog(), kFontDescription, shown().font);
    ShowCharacter();
}

void AnnotationDialog::ShowCharacter() {
    SetDlgItemSignedShort(kCharacter, shown().character);
    spinner_.SetValue(shown().character);
    ShowLengths();
    ShowPane();
}

void AnnotationDialog::ShowLengths() {
    for (const auto& [item, length] : kLengths) SetDlgItemUserOFIX(item, values().*length);
}

void AnnotationDialog::ShowPane() {
    shown().annotation = values();
    pane_->show(shown());
}

void AnnotationDialog::TakeFromPane() {
    values() = pane_->shown().annotation;
    ShowLengths();
    if (pane_->shown().percent != shown().percent) SetPercent(pane_->shown().percent);
}

void AnnotationDialog::SetPercent(int percent) {
    shown().percent = std::clamp(percent, CharacterBoxView::kLeastPercent, CharacterBoxView::kMostPercent);
    SetDlgItemSignedShort(kPercent, int16_t(shown().percent));
    SetTamsorPopupByValue(dialog(), kPercents, shown().percent, false);
    ShowPane();
}

void AnnotationDialog::SetCharacter(int character) {
    shown().character = uint8_t(std::clamp(character, 0, UINT8_MAX));
    ShowCharacter();
}

// The others stay exact, whatever their fields round them to.
void AnnotationDialog::ReadLength(int item) {
    for (const auto& [field, length] : kLengths)
        if (field == item) values().*length = GetDlgItemUserOFIX(field), ShowPane();
}

// ---- files

// False when it couldn't be written. The list then keeps the old one, so that OK tries again, and asks for a
// folder again.
bool AnnotationDialog::Save() {
    const ORVENAFILE file_before = annotation_.file;
    if (PrepareFile(annotation_))
        if (const ORVENA_ERROR error = annotation_.WriteFile()) {
            HardError(error, &annotation_.file);
            annotation_.file = file_before;
            return false;
        }
    font_annotations().SetFontAnnotation(annotation_);
    return stored_ = true;
}

bool AnnotationDialog::SaveChanges(bool ask) {
    if (annotation_ == known()) return true;
    if (ask &&
        TmxMessageBox(window(), kYesNoBox | kNoteSign, kAskToSaveChanges, annotation_.name) != kYesAnswer)
        return true;
    return Save();
}

std::optional<int16_t> AnnotationDialog::AskForFont() {
    ORVENAFONT chosen = shown().font;
    if (!FontDialog(window(), &chosen, annotation_.name, false)) return {};
    shown().font.effects = chosen.effects;
    return chosen.id;
}

void AnnotationDialog::OnChooseFont() {
    if (!SaveChanges(true)) return;
    if (const std::optional<int16_t> font = AskForFont())
        Begin(AnnotationToEdit(GetOrvenaFontName(*font), MetricsOf({*font, kAnnotatedPoints, 0})), *font);
}

void AnnotationDialog::OnNew() {
    if (!SaveChanges(true)) return;
    if (const std::optional<int16_t> font = AskForFont())
        Begin(FontAnnotation(GetOrvenaFontName(*font)), *font);
}

void AnnotationDialog::OnOpen() {
    FontAnnotation opened;
    if (!SaveChanges(true) || !TamsorFileOpenDlg(opened.file, kOpenFileDialog, {})) return;
    if (const ORVENA_ERROR error = opened.ReadFile()) return (void)HardError(error, &opened.file);
    font_annotations().SetFontAnnotation(opened);
    stored_ = true;
    const int16_t font = AddOrvenaFontName(opened.name, 0);
    Begin(std::move(opened), std::max(font, kMusicFontID));
}

void AnnotationDialog::OnSaveAs() {
    const ORVENAFILE file_before = annotation_.file;
    if (ChooseAnnotationFile(annotation_) && !Save()) annotation_.file = file_before;
}

// ---- what a person does

void AnnotationDialog::OnChooseCharacter() {
    if (SYMBOL_dialog(window(), &shown().character, shown().font)) ShowCharacter();
}

intptr_t AnnotationDialog::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (item == kPercent && notify == kLostFocus) return SetPercent(GetDlgItemSignedShort(kPercent)), 1;
    if (notify != kItemHit) return 0;
    switch (item) {
        case kPercents:
            SetPercent(GetTamsorPopupValue(dialog(), kPercents));
            break;
        case kZoomIn:
            SetPercent(shown().percent * 2);
            break;
        case kZoomOut:
            SetPercent(shown().percent / 2);
            break;
        case kCentre:
            pane_->centre();
            break;
        case kShowCell:
            shown().cell = IsCheckboxChecked(kShowCell), ShowPane();
            break;
        case kShowBox:
            shown().box = IsCheckboxChecked(kShowBox), ShowPane();
            break;
        case kShowGuides:
            shown().guides = IsCheckboxChecked(kShowGuides), ShowPane();
            break;
        case kChooseCharacter:
            OnChooseCharacter();
            break;
        case kCharacter:
            if (!IsDlgItemBlank(kCharacter)) SetCharacter(GetDlgItemSignedShort(kCharacter));
            break;
        case kClear:
            values() = {}, ShowCharacter();
            break;
        case kChooseFont:
            OnChooseFont();
            break;
        case kNew:
            OnNew();
            break;
        case kOpen:
            OnOpen();
            break;
        case kSave:
            Save();
            break;
        case kSaveAs:
            OnSaveAs();
            break;
        default:
            ReadLength(item);
    }
    return 1;
}

intptr_t AnnotationDialog::OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) {
    if (message == WM_SIZE && pane_) last_.size = {double(low_word(lParam)), double(high_word(lParam))};
    if (!spinner_.ProcessMessage(message, wParam, lParam))
        return KCTamsorDialog::OnMSG(message, wParam, lParam);
    SetCharacter(spinner_.GetValue());
    return 1;
}

void AnnotationDialog::OnOK() {
    if (SaveChanges(false)) KCTamsorDialog::OnOK();
}

}  // namespace

bool FontAnnotationDialog(WindowRef parent) {
    AnnotationDialog dialog;
    const bool ok = dialog.DoModal(parent);
    if (dialog.stored()) NewUpdateMusicView(kUpdateAllDocuments);
    return ok;
}
