#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/text/aligned_text.h"
#include "engine/text/style_mask.h"

class Overlay;
namespace platform {
class View;
struct Event;
}  // namespace platform

// Where an editor shows: on a page of music, or in a field of a dialog.
class TextEditorHost {
public:
    virtual platform::View& view() = 0;
    virtual Overlay& overlay() = 0;
    // One OVPU of the text, in those of the overlay.
    virtual float scale() const { return 1; }
    // Runs `work` with the place and the scaling of the text. Every call on an editor needs them.
    virtual void AtText(const std::function<void()>& work) = 0;

    // From the input method, to be typed.
    virtual void TextCommitted(const std::string& text) = 0;
    // Before each step of a drag that selects; it may scroll, and change the place.
    virtual void TrackFilter(EHPOINT&) {}
    // Within the step that gave the frame another size, and moved the origin by so much.
    virtual void FrameResized(EPOINT /*moved*/) {}

protected:
    ~TextEditorHost() = default;
};

// What lies under the mouse: an edge of the frame or two, or the text.
enum TB_CURS_RGN : int32_t {
    kOutsideText = 0,
    kLeftEdge = 1,
    kTopEdge = 2,
    kRightEdge = 4,
    kBottomEdge = 8,
    kInsideText = 10,
};

struct TextSelection {
    int32_t anchor = 0, cursor = 0;  // the cursor is the end that moves
    bool at_line_end = false;        // where a line wraps: shown at the end of the upper one
    TEXTSTYLE style;                 // that typed text gets

    int32_t start() const { return std::min(anchor, cursor); }
    int32_t end() const { return std::max(anchor, cursor); }
    bool empty() const { return anchor == cursor; }
};

// A text that a person edits. It shows itself on its host's overlay, while active with its selection or
// caret, and stores nothing. Everybody makes an EDIT_TEXT_BLOCK_SESSION, which adds undo.
class EDIT_TEXT_BLOCK : public ALIGNED_TEXT_BLOCK {
public:
    explicit EDIT_TEXT_BLOCK(TextEditorHost& host);
    ~EDIT_TEXT_BLOCK() override;

    // ---- loading

    // A stored block, whose frame can be resized. False when there is none.
    bool LoadEditTextBlock(uint16_t id, EPOINT at, HRZALIGN horizontal, VRTALIGN vertical, EFONTIDX font,
                           const ECOLOR& color);
    // A text in a fixed frame at the origin.
    struct Frame {
        OVPU width, height;
        int16_t line_spacing = 100;
        bool spacing_is_percent = true, word_wrap = true;
    };
    void LoadEditRawTextBlock(std::string_view caret_text, const ORVENAFONT& font, const Frame& frame);

    struct Snapshot {
        ALIGNED_TEXT_BLOCK text;
        TextSelection selection;
    };
    Snapshot snapshot() const { return {*this, selection_}; }
    void CopyEditTextBlock(const Snapshot& from);

    // ---- showing

    void SetActiveStatus(bool active);
    bool IsActive() const { return active_; }
    // After the text, its layout or its place was changed through the base.
    void Show();
    // Before the text is stored or the caret is put elsewhere.
    void FinishComposition();

    // ---- the selection

    const TextSelection& selection() const { return selection_; }
    void SetSelectionRange(int32_t anchor, int32_t cursor, bool at_line_end = false);
    void DoSelectAll() { SetSelectionRange(0, length()); }
    struct TEXT_SEL_COORDS {
        TEXT_LINE_COORDS start, end;
    };
    TEXT_SEL_COORDS GetSelCoords() const;
    std::pair<int32_t, int32_t> GetDoubleClickSelectionRange(int32_t at) const;
    // `same` gets what is the same all over it.
    void GetTextStyle(TEXTSTYLE& style, TEXT_STYLE_MASK& same) const;
    int32_t GetEmbedPageOffsets() const;

    bool CouldPaste() const;
    bool DoCopy() const;  // false, and the clipboard stays, when nothing is selected

    // ---- changes in its place. They answer whether there was one.

    // UTF-8. What no font can store is refused whole, and `missing` gets its first such character.
    bool TypeText(std::string_view text, std::string& missing);
    bool PasteText(std::string& missing);
    // Bytes in the font at the caret.
    bool ReplaceSelection(std::string_view text, bool has_caret_commands);
    bool DeleteRange(int32_t from, int32_t to);
    void EmbedObject(const EMBEDINFO& insert);
    void SetTextStyle(const TEXTSTYLE& style, const TEXT_STYLE_MASK& mask, APPLY_STYLE_MODE mode);

    // ---- keys and mouse that change no text (edit_text_input.cpp)

    // Arrows, Home and End; false for other keys.
    bool MoveCaret(const platform::Event& key);
    // From a press inside the text until its release.
    void TrackSelection(const platform::Event& press);

    // ---- the frame (edit_text_frame.cpp)

    TB_CURS_RGN GetCursorRegion(EHPOINT place) const;
    // Gives the mouse its shape. False outside.
    bool AdjustCursor(EHPOINT place) const;
    // From a press on an edge until its release. Answers the halo as it was dragged.
    EHRECT TrackResize(EHPOINT press, TB_CURS_RGN edges, bool constrain);
    // False when that is the halo it has.
    bool Resize(const EHRECT& halo);

protected:
    TextEditorHost& host_;

private:
    class Display;

    void ScrollCursor(bool up, bool extend);
    int32_t word_before() const;
    int32_t word_behind() const;
    void ShowHalo(const EHRECT& halo);

    TextSelection selection_;
    bool has_own_frame_ = false;
    bool active_ = false;
    std::unique_ptr<Display> display_;
};
