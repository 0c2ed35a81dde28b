#pragma once

#include <memory>

#include "app/dialogs/display.h"
#include "app/tools/text/edit_session.h"
#include "engine/graphics/display/overlay.h"

namespace platform {
struct Menu;
}

// What a field's text is; it chooses the default font.
enum TEXT_BLOCK_TYPE : int32_t {
    kUnknownBlock = 0,
    kNameBlock = 1,
    kStaffNameBlock = 2,
    kShortStaffNameBlock = 3,
    kGroupNameBlock = 4,
    kShortGroupNameBlock = 5,
    kLyricBlock = 6,
    kFreeTextBlock = 7,
    kExpressionBlock = 8,
};

// A field of styled text in a dialog, on a drawn item. The dialog's file names the menus kFieldEditMenu and
// kDialogTextMenu, and the dialog hands on what they and the scroll bar send:
//
//     field.IEDIT_TEXT_SCROLLER(dialog, {.text = 3, .scroll_bar = 4});
//     field.LoadScrollerTextBlock(number, kExpressionText, kExpressionBlock);
//     ... if (field.TakeDialogMessage(message, wParam, lParam)) return 1; ...
//     number = field.SaveScrollerTextBlock();
class EDIT_TEXT_SCROLLER final : TextEditorHost {
public:
    static constexpr int16_t kFieldEditMenu = 29350;

    EDIT_TEXT_SCROLLER();
    ~EDIT_TEXT_SCROLLER();

    struct Setup {
        int16_t text, scroll_bar = 0, font_description = 0;  // items; 0: none
        bool editable = true;                                // else it only selects, copies and scrolls
        uint32_t features = 0;                               // TextMenuFeature
        int32_t undo_name = 0;                               // of the step that saving leaves
        bool focus_frame = true, can_activate = true;
        int16_t percent = 100;
    };
    void IEDIT_TEXT_SCROLLER(EDLG dialog, const Setup& setup);

    // ---- its text. Each load takes the place of what there was, without saving that.

    // For what is only read: UTF-8, in the small font of dialogs.
    void SetupScrollerTextBlock(std::string_view text = {});
    // With its commands. It has no number until it is saved.
    void LoadScrollerTextBlock(std::string_view text, int16_t kind, TEXT_BLOCK_TYPE type,
                               const TEXT_BLOCK_ENVIRON& environ = {});
    void LoadScrollerTextBlock(uint16_t number, int16_t kind, TEXT_BLOCK_TYPE type,
                               const TEXT_BLOCK_ENVIRON& environ = {});
    // One that isn't stored yet, with its line spacing.
    void LoadScrollerTextBlock(const FORMATTED_TEXT_BLOCK& text, TEXT_BLOCK_TYPE type,
                               const TEXT_BLOCK_ENVIRON& environ = {});
    // The text of a block, with its line spacing and word wrap.
    void LoadScrollerTextBlock(const NEWTEXTBLOCK& block, TEXT_BLOCK_TYPE type,
                               const TEXT_BLOCK_ENVIRON& environ = {});
    // Answers its number; 0 when none is free.
    uint16_t SaveScrollerTextBlock();
    const EDIT_TEXT_BLOCK_SESSION* editor() const { return editor_.get(); }

    // ---- from the dialog

    // The next three, by their messages. False for all that isn't the field's.
    bool TakeDialogMessage(unsigned message, intptr_t wParam, intptr_t lParam);
    bool DoMenuCommand(int32_t code);
    void AdjustMenus(platform::Menu& menu);
    void HandleScrollBar(ScrollCode part, int16_t value);
    int32_t scroll_position() const { return scroll_pos_.value; }

private:
    friend intptr_t EditTextFrameProc(ControlRef, unsigned, intptr_t, intptr_t, void*);

    platform::View& view() override;
    Overlay& overlay() override { return overlay_; }
    void AtText(const std::function<void()>& work) override;
    void TextCommitted(const std::string& text) override;
    void TrackFilter(EHPOINT& place) override;

    void at_text(platform::Canvas& canvas, const std::function<void()>& work);
    void load(std::string_view text, const ORVENAFONT& font, const TEXT_BLOCK_ENVIRON& environ,
              EDIT_TEXT_BLOCK::Frame frame = {});
    void drop_editor();
    OVPU frame_width() const;
    void resized();
    void Draw(platform::Canvas& canvas);
    void Activate(bool on);
    bool DoKey(const platform::Event& key);
    bool run_command(int32_t code);
    // Runs what may change text or selection; then all follows it, and one end of the selection is in sight.
    bool act(const std::function<bool()>& action, bool show_start = true);
    void UpdateFontDescription();

    // text_scrolling.cpp. All but the first need the text's scaling.
    DUNIT field_height() const;
    DUNIT most_scroll() const;
    void ScaleScrollBar();
    void ScrollTo(DUNIT position);
    void AutoScrollLine(const FORMATTED_TEXT_BLOCK::TEXT_LINE_COORDS& line);
    void ScrollOneLine(bool up);
    void ScrollToPt(DUNIT depth);

    EDLG dialog_;
    Setup setup_{};
    int16_t kind_ = 0;
    uint16_t number_ = 0;
    EFONTIDX slot_ = kFontTextBlocks;
    DUNIT scroll_pos_;
    bool active_ = false;
    Overlay overlay_;
    std::unique_ptr<EDIT_TEXT_BLOCK_SESSION> editor_;
};

// The procedure of its item; the data is the scroller.
intptr_t EditTextFrameProc(ControlRef control, unsigned message, intptr_t wParam, intptr_t lParam,
                           void* scroller);
