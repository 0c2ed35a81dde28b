#include "app/setup/wizard/file_info_page.h"

#include "app/dialogs/items/popup_classes.h"
#include "app/editing/mass_edit.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/missing_characters.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/char_string.h"
#include "texts/10109-typing.h"
#include "texts/308-sheets.h"

namespace {

constexpr int16_t kScorePaper = 10, kPartsPaper = 13;
constexpr int16_t kUprightAfterPopup = 1, kAcrossAfterPopup = 2;

std::string copyright_sign() { return HardGetString(kCopyrightSign); }

}  // namespace

WizardFileInfoPage::WizardFileInfoPage(int16_t id, std::vector<TextField> fields)
    : KCWizardPage(id), fields_(std::move(fields)) {
    typed_.copyright = copyright_sign();
}

bool WizardFileInfoPage::OnInitDialog() {
    for (const auto& [item, text] : fields_) SetDlgItemText(item, typed_.*text);
    return true;
}

bool WizardFileInfoPage::OnKillActive() {
    for (const auto& [item, text] : fields_) typed_.*text = GetDlgItemText(item);
    return true;
}

bool WizardFileInfoPage::Validate() {
    for (const auto& [item, text] : fields_) {
        std::string missing;
        // Trying a text can add fonts to the document, which isn't the one that the text is for.
        if (const CancellableEdit never_ended(0); true)
            missing = StoreTypedText(typed_.*text, DefaultFont_Serif()).missing;
        if (missing.empty()) continue;
        TmxMessageBox(dialog().window(), kNoteSign, kCharacterInNoFont, missing);
        SetDlgFocus(item);
        return false;
    }
    return true;
}

ScoreTexts WizardFileInfoPage::texts() const {
    ScoreTexts texts;
    for (const auto& field : fields_) {
        Brightplay::CharString trimmed = typed_.*field.text;
        trimmed.Trim();
        texts.*field.text = trimmed.str();
    }
    if (texts.copyright == copyright_sign()) texts.copyright.clear();
    return texts;
}

SetupWizardFileInfo::SetupWizardFileInfo(const Brightplay::INIFile& page_sizes)
    : WizardFileInfoPage(10823, {{3, &ScoreTexts::title},
                                 {4, &ScoreTexts::subtitle},
                                 {5, &ScoreTexts::composer},
                                 {6, &ScoreTexts::arranger},
                                 {7, &ScoreTexts::lyricist},
                                 {8, &ScoreTexts::copyright}}),
      page_sizes_(page_sizes),
      score_{kScorePaper, UsualPageEntry(page_sizes)},
      parts_{kPartsPaper, UsualPageEntry(page_sizes)} {}

bool SetupWizardFileInfo::OnInitDialog() {
    WizardFileInfoPage::OnInitDialog();
    for (const WizardPageSize* choice : {&score_, &parts_}) {
        UPopupMenu popup;
        popup.Init(dialog(), at(choice->popup));
        LoadPageSizePopup(page_sizes_, popup);
        popup.SetIndex(choice->entry);
        const auto upright = int16_t(choice->popup + kUprightAfterPopup),
                   across = int16_t(choice->popup + kAcrossAfterPopup);
        for (const int16_t button : {upright, across})
            SetDlgItemRadioGroupNum(button, uint16_t(choice->popup));
        CheckRadioButton(upright, across, choice->landscape ? across : upright);
    }
    return true;
}

intptr_t SetupWizardFileInfo::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    for (WizardPageSize* choice : {&score_, &parts_})
        choice->changed |=
            notify == kItemHit && item >= choice->popup && item <= choice->popup + kAcrossAfterPopup;
    return 0;
}

bool SetupWizardFileInfo::OnKillActive() {
    for (WizardPageSize* choice : {&score_, &parts_}) {
        choice->entry = GetTamsorPopupIndex(dialog(), at(choice->popup));
        choice->landscape = IsRadioButtonChecked(int16_t(choice->popup + kAcrossAfterPopup));
    }
    return WizardFileInfoPage::OnKillActive();
}

std::optional<PageSize> SetupWizardFileInfo::chosen(const WizardPageSize& choice) const {
    return choice.changed ? GetPagePopupOVPUs(page_sizes_, choice.entry, choice.landscape) : std::nullopt;
}
