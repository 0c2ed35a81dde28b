#pragma once

#include <functional>
#include <string>
#include <vector>

#include "app/dialogs/caret.h"
#include "engine/graphics/display/overlay.h"
#include "engine/records/fonts.h"
#include "platform/event.h"
#include "platform/windows/text_input.h"

class MusicView;

// One line of plain text with its caret and selection, on the overlay of a view. It knows no record.
class SyllableField final : CaretPoser {
public:
    // In the units of a staff.
    struct Place {
        float scale = 1;  // of the staff, without the zoom
        float baseline = 0;
        std::function<float(float width)> start_of;
        EFRECT covers;  // of the page, whatever is typed
    };

    explicit SyllableField(MusicView& view);
    ~SyllableField();

    platform::TextInput input;

    const std::u16string& text() const { return text_; }
    std::u16string selected() const { return text_.substr(start(), end() - start()); }
    const ORVENAFONT& font() const { return font_; }
    bool IsAtEdge(bool at_end) const { return anchor_ == cursor_ && cursor_ == (at_end ? text_.size() : 0); }

    // Changes are seen with the next Show.
    void Load(std::u16string text, const ORVENAFONT& font);  // all of it is selected
    void SelectAll() { anchor_ = 0, cursor_ = text_.size(); }
    void ReplaceSelection(std::u16string_view text);
    // Left, Right, Home, End, Backspace and Del; false for all others.
    bool DoKey(const platform::Event& key);

    void Show(Place place);
    void Show();
    // In the view.
    EHRECT rect() const;
    bool Holds(EHPOINT point) const;
    void TrackSelection(const platform::Event& press);

private:
    void PoseCaretOn() override { caret_.set({caret_line_}); }
    void PoseCaretOff() override { caret_.clear(); }

    size_t start() const { return std::min(anchor_, cursor_); }
    size_t end() const { return std::max(anchor_, cursor_); }
    float width_of(std::u16string_view text) const;
    // Of a text that begins at 0: in front of each character, and behind the last one.
    std::vector<double> carets_in(std::u16string_view text) const;
    size_t index_at(double dots) const;
    EFRECT on_page(float left, float top, float right, float bottom) const;
    void show_caret(bool show);

    MusicView& view_;
    std::u16string text_;
    size_t anchor_ = 0, cursor_ = 0;
    ORVENAFONT font_;
    Place place_;
    float left_ = 0;  // of the text
    EFRECT box_;      // on the overlay
    OverlayItems items_, caret_;
    OverlayItem caret_line_;
    bool has_caret_ = false;
};
