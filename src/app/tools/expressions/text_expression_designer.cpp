// The dialog in which text expressions are made and edited.
#include <optional>

#include "app/dialogs/sheet.h"
#include "app/settings/choosers/asks.h"
#include "app/settings/expressions/playback_page.h"
#include "app/tools/text/text_menu.h"
#include "app/tools/text/text_scroller.h"
#include "engine/engraving/expressions/text_expression.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/4600-edits.h"

namespace {

class KCTextExpressionDesignerPage : public KCTmxPropertyPage {
public:
    explicit KCTextExpressionDesignerPage(TextExpression& expression)
        : KCTmxPropertyPage(15002), expression_(expression) {}

private:
    enum Item : int16_t { kText = 2, kScrollBar, kFontDescription };
    static constexpr uint32_t kFeatures = kAllowBaselineShift | kAllowTracking | kAllowSuperscript |
                                          kAllowInserts | kAllowLineSpacing | kAllowValueInserts;

    bool OnInitDialog() override {
        field_.emplace().IEDIT_TEXT_SCROLLER(dialog(), {.text = at(kText),
                                                        .scroll_bar = at(kScrollBar),
                                                        .font_description = at(kFontDescription),
                                                        .features = kFeatures});
        field_->LoadScrollerTextBlock(
            expression_.text, kExpressionBlock,
            {expression_.GetValueDisplay(), expression_.playValue2, expression_.playValue3});
        SetDlgFocus(kText);
        return true;
    }

    // The text goes into the expression, but not into the document.
    bool OnKillActive() override {
        if (!field_) return true;
        const EDIT_TEXT_BLOCK_SESSION& editor = *field_->editor();
        expression_.SetCaretText(editor.GetText());
        expression_.SetLineSpacing(editor.m_TextBlock.GetLineSpacingIsPercent(),
                                   editor.m_TextBlock.lineSpacing);
        return true;
    }

    intptr_t OnWM_COMMAND(int, int, intptr_t wParam, intptr_t lParam) override {
        if (!field_ || !field_->TakeDialogMessage(WM_COMMAND, wParam, lParam)) return 0;
        SetModified();
        return 1;
    }
    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override {
        return field_ && field_->TakeDialogMessage(message, wParam, lParam);
    }

    TextExpression& expression_;
    std::optional<EDIT_TEXT_SCROLLER> field_;
};

class KCTextExpressionDesignerDlg : public KCTmxPropertySheet {
public:
    KCTextExpressionDesignerDlg(TextExpression& expression, int16_t channel)
        : KCTmxPropertySheet(15001), text_(expression), playback_(expression, expression.playData, channel) {
        AddPage(&text_), AddPage(&playback_);
    }

private:
    bool OnInitDialog() override { return false; }  // the text has the keys

    // Its commands are for the page of the text.
    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override {
        if (message != MAC_SPECIFIC || wParam != MC_ADJUSTMENUS || GetActivePage() == &text_) return 0;
        auto& menu = *reinterpret_cast<platform::Menu*>(lParam);
        for (platform::MenuItem& item : menu.items) item.enabled = menu.id != kDialogTextMenu;
        return 1;
    }

    KCTextExpressionDesignerPage text_;
    KCExpressionPlaybackPage playback_;
};

}  // namespace

bool CreateEditTextExpressionCallback(WindowRef parent, int16_t* number, CreateEditExprData& data,
                                      bool create) {
    TextExpression edited;
    const bool exists = edited.LoadTextExpression(*number);
    if (!*number) *number = TextExprDef::GetNewTextExpressionCmper();
    if (!*number || !KCTextExpressionDesignerDlg(edited, data.userValue).DoModal(parent)) return false;
    Edit edit(create ? kUndoCreateDefinition : kUndoEditDefinition);
    if (exists) kTextExpressions.ClearManualPosIfDifferent(TextExprDef(*number), edited, *number);
    edited.SaveTextExpression(*number);
    edit.end();
    return true;
}
