#include "app/dialogs/dialog_class.h"
#include "app/editing/care/asks.h"
#include "app/editing/care/font_changes.h"
#include "app/editing/mass_edit.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_view.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/store/options/options.h"
#include "engine/text/font_descriptions.h"
#include "engine/text/style_mask.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/10220-integrity-check.h"
#include "texts/29653-chosen-fonts.h"
#include "texts/4900-font-edits.h"

namespace {

// A font of which a person has chosen only some attributes.
struct ChosenFont {
    ORVENAFONT font{DefaultFont_SansSerif(), 12, 0};
    TEXT_STYLE_MASK chosen;

    FontMatch match() const { return {font, {chosen[kStyleFont], chosen[kStyleSize], chosen.GetEFXBits()}}; }

    void ask(WindowRef parent, int32_t sample) {
        const TEXT_STYLE_MASK before = chosen;
        MultipleFontDialog(parent, &font, HardGetString(sample), &before, &chosen, true, true, true);
    }

    // "Liberation Serif, 12, Bold, not Italic"
    std::string description(int32_t when_nothing_is_chosen) const {
        std::string text;
        const auto add = [&](const std::string& words) { text += text.empty() ? words : ", " + words; };
        if (chosen[kStyleFont]) add(GetOrvenaFontName(font.id));
        if (chosen[kStyleSize]) add(std::to_string(font.size));
        for (int token = kFirstEffectToken; token <= kEffectTokens; ++token) {
            const int effect = 1 << (token - kFirstEffectToken);
            if (!(chosen.GetEFXBits() & effect) || GetEFXToken(token).empty()) continue;
            add(font.effects & effect
                    ? GetEFXName(token)
                    : platform::fill_text(HardGetString(kNotThisEffect), {GetEFXName(token)}));
        }
        return text.empty() ? HardGetString(when_nothing_is_chosen) : text;
    }
};

class SwapFontsDialog : public KCTamsorDialog {
public:
    SwapFontsDialog() : KCTamsorDialog(172) {}

    ChosenFont source, target;
    bool in_shapes = true;

private:
    enum Item : int16_t { kSetSource = 6, kSource = 7, kSetTarget = 9, kTarget = 10, kInShapes = 11 };

    bool OnInitDialog() override {
        CheckDlgButton(kInShapes, in_shapes);
        show_fonts();
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit || (item != kSetSource && item != kSetTarget)) return 0;
        if (item == kSetSource) source.ask(dialog().window(), kFontToLookFor);
        if (item == kSetTarget) target.ask(dialog().window(), kFontInItsPlace);
        show_fonts();
        return 1;
    }

    void OnOK() override {
        in_shapes = IsCheckboxChecked(kInShapes);
        KCTamsorDialog::OnOK();
    }

    void show_fonts() {
        SetDlgItemText(kSource, source.description(kAnyFont));
        SetDlgItemText(kTarget, target.description(kNoChangeOfFont));
    }
};

class ScaleFontsDialog : public KCTamsorDialog {
public:
    ScaleFontsDialog() : KCTamsorDialog(173) {}

    ChosenFont fonts;
    int16_t percent = 100;
    bool in_shapes = true;

private:
    enum Item : int16_t { kSetFont = 6, kFont = 7, kPercent = 9, kInShapes = 10 };

    bool OnInitDialog() override {
        SetDlgItemText(kFont, fonts.description(kAnyFont));
        SetDlgItemSignedShort(kPercent, percent);
        CheckDlgButton(kInShapes, in_shapes);
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit || item != kSetFont) return 0;
        fonts.ask(dialog().window(), kFontToLookFor);
        fonts.chosen.reset(kStyleSize);  // all sizes are scaled
        SetDlgItemText(kFont, fonts.description(kAnyFont));
        return 1;
    }

    void OnOK() override {
        percent = GetDlgItemSignedShort(kPercent);
        in_shapes = IsCheckboxChecked(kInShapes);
        if (ValidField(dialog(), kPercent, percent >= 1)) KCTamsorDialog::OnOK();
    }
};

// Nothing happens when `change` answers false.
template <class Change>
void change_fonts_as_a_step(int32_t undo_name, Change change) {
    PackGlobalsUnlogged();
    CancellableEdit edit(undo_name);
    if (change() && edit.end()) NewUpdateMusicView(0);
}

void DataCheck_CheckDocumentFonts() {
    auto result = FontCheck::kNoneReplaced;
    change_fonts_as_a_step(kUndoCheckFonts, [&] {
        result = check_FONTS(true, true);
        return result == FontCheck::kSomeReplaced;
    });
    if (result == FontCheck::kNoneMissing) TmxMessageBox(nullptr, kOkBox | kNoteSign, kNoFontMissing);
}

void DataCheck_SwapFonts() {
    SwapFontsDialog dialog;
    if (!dialog.DoModal()) return;
    change_fonts_as_a_step(kUndoSwapFonts, [&] {
        SwapFont(dialog.source.match(), dialog.target.match(), dialog.in_shapes);
        return true;
    });
}

void DataCheck_ScaleFonts() {
    ScaleFontsDialog dialog;
    if (!dialog.DoModal()) return;
    change_fonts_as_a_step(kUndoScaleFonts, [&] {
        ScaleFont(dialog.fonts.match(), dialog.in_shapes, dialog.percent, 100);
        return true;
    });
}

const Commands kFontCareCommands{
    {.code = command("DCCh"), .run = DataCheck_CheckDocumentFonts, .enabled = DocumentInFront},
    {.code = command("DCSw"), .run = DataCheck_SwapFonts, .enabled = DocumentInFront},
    {.code = command("DCSc"), .run = DataCheck_ScaleFonts, .enabled = DocumentInFront},
};

}  // namespace
