#include "app/setup/wizard/file_info_page.h"

#include "app/dialogs/items/popup_classes.h"
#include "app/editing/mass_edit.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/char_string.h"

namespace {

constexpr struct {
    int16_t item;
    std::string ScoreTexts::*text;
} kTextFields[] = {{3, &ScoreTexts::title},    {4, &ScoreTexts::subtitle}, {5, &ScoreTexts::composer},
                   {6, &ScoreTexts::arranger}, {7, &ScoreTexts::lyricist}, {8, &ScoreTexts::copyright}};
constexpr int16_t kScorePaper = 10, kPartsPaper = 13;
constexpr int16_t kUprightAfterPopup = 1, kAcrossAfterPopup = 2;

std::string copyright_sign() { return HardGetString(text_id(308, 37)); }

}  // namespace

SetupWizardFileInfo::SetupWizardFileInfo(const Brightplay::INIFile& page_sizes)
    : KCWizardPage(10823), page_sizes_(page_sizes), score_{kScorePaper}, parts_{kPartsPaper} {
    typed_.copyright = copyright_sign();
}

int16_t SetupWizardFileInfo::FirstItem() const { return kTextFields[0].item; }

bool SetupWizardFileInfo::OnInitDialog() {
    for (const auto& [item, text] : kTextFields) SetDlgItemText(item, typed_.*text);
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
    for (const auto& [item, text] : kTextFields) typed_.*text = GetDlgItemText(item);
    for (WizardPageSize* choice : {&score_, &parts_}) {
        choice->entry = GetTamsorPopupIndex(dialog(), at(choice->popup));
        choice->landscape = IsRadioButtonChecked(int16_t(choice->popup + kAcrossAfterPopup));
    }
    return true;
}

bool SetupWizardFileInfo::Validate() {
    for (const auto& [item, text] : kTextFields) {
        std::string missing;
        // Trying a text can add fonts to the document, which isn't the one that the text is for.
        if (const CancellableEdit never_ended(0); true)
            missing = StoreTypedText(typed_.*text, DefaultFont_Serif()).missing;
        if (missing.empty()) continue;
        TmxMessageBox(dialog().window(), kNoteSign, text_id(29260, 2), missing);
        SetDlgFocus(item);
        return false;
    }
    return true;
}

ScoreTexts SetupWizardFileInfo::texts() const {
    ScoreTexts texts;
    for (const auto& field : kTextFields) {
        Brightplay::CharString trimmed = typed_.*field.text;
        trimmed.Trim();
        texts.*field.text = trimmed.str();
    }
    if (texts.copyright == copyright_sign()) texts.copyright.clear();
    return texts;
}

std::optional<PageSize> SetupWizardFileInfo::chosen(const WizardPageSize& choice) const {
    return choice.changed ? GetPagePopupOVPUs(page_sizes_, choice.entry, choice.landscape) : std::nullopt;
}
