#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "engine/graphics/display/overlay.h"
#include "engine/records/view_kinds.h"
#include "platform/windows/view.h"

class DocumentWindow;
class EPage;
class IMTRACKER;
class MusicGlobalsRec;
struct BOOKMARK;

namespace platform {
class Timer;
}
namespace shell {
struct DrawnPage;
class DrawnPages;
class Highlights;
}  // namespace shell

// What an update asks of a view.
enum UpdateMode : uint16_t {
    kDrawAnew = 0,  // the music changed: its reports and its display list are made again. So do 1 and 3
    kReplay = 2,    // the display list is right, and only painted again
};

// The part of a document's window that shows the score. Device units are dots from its top left corner, for
// mouse events, reports and the GState alike.
//
// Music is drawn once, without ink, into a page cache; painting, scrolling and zooming play its display list.
// While the view has the focus, that cache is the current page and the GState has its place and scale, so
// that all look-ups and conversions of the engine answer for what is seen.
//
//     OverlayItems caret(view.overlay());      what a tool shows above the music
//     NewUpdateMusicView(...)                  after an edit (current_view.h)
//     MoveToMeasure(staff, measure)            into sight (view_positions.h)
class MusicView : public platform::View {
public:
    static constexpr int kPageMargin = 20;  // dots of desk around the pages

    MusicView(DocumentWindow& window, TMXVIEW kind, int16_t percent);
    ~MusicView() override;

    DocumentWindow& window() const { return window_; }
    Overlay& overlay() { return overlay_; }
    shell::Highlights& highlights() { return *highlights_; }
    EHRECT GetMusicRect() const;
    bool HitTest(EHPOINT place) const;
    double dots(OVPU length) const;  // at the view's scale

    // Told whenever place, scale, kind or layer changed.
    std::function<void()> on_change;

    // ---- focus

    // The engine works with this view's part, layer, page cache, place and scale; the document is current.
    void Focus();
    void AboutToLoseFocus();
    static MusicView* with_focus();  // null when none has it
    // The person works in this window, or no longer.
    void Activate();
    void Deactivate();
    bool active() const { return active_; }

    // ---- updates

    // Draws and paints soon; until then look-ups answer for the old picture.
    void Invalidate(uint16_t mode = kDrawAnew, const EHRECT* part = nullptr);
    // Look-ups answer for the new picture at once.
    void Redraw(uint16_t mode = kDrawAnew);
    // Invalidate after an edit: systems that show nothing of it aren't drawn again.
    void InvalidateEdited(uint16_t mode);
    // Invalidate when other notes are selected.
    void InvalidateSelection();
    // Takes back what Invalidate asked for.
    void Validate();
    // Nests. Meanwhile the picture stays as it is.
    void EnablePaint(bool enable);
    bool GetPaintEnabled() const { return paint_disabled_ <= 0; }
    // The cache of the current page, drawn if that was asked for.
    EPage& page_cache();

    // ---- what is shown

    TMXVIEW GetTmxView() const { return kind_; }
    void SetTmxView(TMXVIEW kind);
    inline static bool withholds_studio_view = true;  // as this edition does
    int16_t part() const { return part_; }
    // Shows a linked part, or with 0 the score, at a staff and measure; 0 for those that are in sight.
    void SetCurrentOrvenaPart(int16_t part, int16_t staff = 0, int16_t measure = 0);
    void RefreshForPartIDChange(int16_t staff, int16_t measure);
    int16_t layer() const { return layer_; }
    void SetLayer(int16_t layer);  // of the view alone; tools are told by LayerSwitch
    void DoBookmark(const BOOKMARK& bookmark);

    // ---- where it is scrolled to. Setters keep to the range, and answer whether the value changed.

    int16_t GetCurrentPage() const { return page_; }
    int16_t GetCurrentMeasure() const { return measure_; }  // at the left of a scroll view
    int32_t GetHorizontalPageOffset() const { return across_; }
    int32_t GetVerticalOffset() const { return down_; }
    bool SetCurrentPage(int32_t page);
    bool SetCurrentMeasure(int32_t measure);
    bool SetHorizontalPageOffset(int32_t dots);
    bool SetVerticalOffset(int32_t dots);
    // Of several pages in sight, the one at this place; nothing moves.
    void MakePageCurrentAt(platform::Point place);

    int16_t GetMaxPage() const { return last_page_; }
    int16_t GetMaxMeasure() const { return last_measure_; }
    int32_t GetHorizontalPageMax() const { return most_across_; }
    int32_t GetVerticalScrollMax() const { return most_down_; }
    // All four, after the document's size changed.
    void ScaleScrollers();

    void PixelScroll(int32_t right, int32_t down);
    void Home(bool to_end);
    void PageUpDown(bool up);
    // The first measure of the screenful before or after this one.
    int16_t MeasNumberScreenLeft(int16_t measure) const;
    int16_t MeasNumberScreenRight(int16_t measure);

    // Of the current page's top left corner; in scroll view of the first staff's start.
    EHPOINT CalcMusicOrigin() const;
    // Hands place, scale and page cache to the engine again, if this view has the focus.
    void SyncMusicOrigin();

    // ---- zoom

    int16_t GetViewPercent() const { return part_ ? part_percent_ : score_percent_; }
    int16_t GetPreviousViewPercent() const { return previous_percent_; }
    void SetViewPercent(int32_t percent);  // only stores it
    // What lies at the top left stays there.
    void Scale(int32_t percent);
    // What lies at the place comes to the middle.
    void Zoom(int32_t percent, EHPOINT place);
    // What lies at the place stays there. For each step of a gesture: reports and tool follow when it rests.
    void ZoomAround(int32_t percent, platform::Point place);
    // Draws anew, with the tool closed and opened around it.
    void Reset();

    // ---- events

    // A key that neither the tool's claim nor the menus took.
    bool DoKey(const platform::Event& key);

    void paint(platform::Canvas& canvas, const platform::Rect& dirty) override;
    void mouse(const platform::Event& event) override;
    bool wheel(const platform::Event& event) override;
    void resized(double width, double height) override;

private:
    // A page in sight, in dots from the first one's top left corner.
    struct PlacedPage {
        int16_t number;
        platform::Rect paper;
    };
    enum class Wanted { kPicture, kReports };

    // view/places.cpp
    bool focused() const { return with_focus() == this; }
    OVPU length_of(double dots) const;
    int32_t top_margin() const;
    int32_t left_margin() const;
    void place_pages();
    void show_pages_from(int16_t first);
    void set_origin(const platform::Rect& paper) const;
    platform::Rect paper_of(const PlacedPage& page) const;
    platform::Rect current_paper() const;
    uint16_t scroll_list() const;
    void moved();

    // view/updating.cpp
    shell::DrawnPage& current();
    void bring_up_to_date(Wanted wanted);
    void update_NoteWindow(shell::DrawnPage& drawn);
    void draw(shell::DrawnPage& drawn, const platform::Rect& paper);
    void zoom_reports(shell::DrawnPage& drawn);
    void draw_other_pages();
    void draw_stretch(shell::DrawnPage& drawn);
    void paint_music(shell::DrawnPage& drawn, const platform::Rect& paper);
    void overlay_changed(const EFRECT& place, float around);

    // view/scrolling.cpp
    void scroll_stretch(int32_t right);
    void move_stretch(double dots_behind, double dots_ahead);
    void keep_within_music();
    IMTRACKER cell_at(double x);
    double x_of(OVPU x) const;
    void wheel_down(double notches);
    bool turn_pages(bool back);

    // view/zooming.cpp
    double change_percent(int32_t percent);
    bool zoom_about(int32_t percent, platform::Point from, platform::Point to);
    void zoom_by(double factor, platform::Point place);
    void end_zooming();

    // view/view_changes.cpp
    void ToPageView(int16_t page);
    void ToScrollView(int16_t measure);
    int16_t first_measure_in_sight();
    void show_staff_at_top(int16_t staff, OVPU above);

    // view/input.cpp
    void DoClick(const platform::Event& click);
    void SetCursor(const platform::Event& event);
    bool scroll_by_key(const platform::Event& key);

    DocumentWindow& window_;
    Overlay overlay_;
    std::unique_ptr<shell::Highlights> highlights_;
    std::unique_ptr<shell::DrawnPages> drawn_;
    std::unique_ptr<MusicGlobalsRec> globals_;

    TMXVIEW kind_;
    int16_t part_ = 0, layer_ = 0;
    int16_t score_percent_ = 100, part_percent_ = 100, previous_percent_ = 100;
    bool active_ = false, mouse_inside_ = false;
    int paint_disabled_ = 0;
    bool drawing_ = false;

    int16_t page_ = 1, last_page_ = 1;
    int16_t measure_ = 1, last_measure_ = 1;
    int32_t across_ = 0, most_across_ = 0;
    int32_t down_ = 0, most_down_ = 0;

    int16_t first_page_ = 1;  // in sight; the current one, unless pages lie in rows
    std::vector<PlacedPage> placed_;
    platform::Point extent_;  // of all of them

    // Scroll view draws a stretch of music, and is scrolled by so many dots from its start.
    int16_t stretch_start_ = 1;
    int32_t shift_ = 0;
    OVPU name_room_;         // left of it
    double dots_ahead_ = 0;  // to be drawn beyond the right edge
    struct Anchor {
        int16_t measure;
        double x;
    };
    std::optional<Anchor> anchor_;  // what stays at its place in the view when the next stretch is drawn

    // What touchpads report in amounts too small to show.
    platform::Point wheel_rest_;
    double beyond_page_ = 0;  // notches
    double gesture_percent_ = 0;
    std::unique_ptr<platform::Timer> gesture_end_;
};
