#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/records/colors.h"
#include "engine/records/points.h"
#include "engine/records/rectangles.h"

class Overlay;

// One thing that shows above a page of music, or just below it, without being part of it. Places are in OVPU
// on the page; widths and sizes are in dots, the same at every zoom.
struct OverlayItem {
    enum Kind : uint8_t { kFrame, kFill, kLine, kHandle, kText, kIcon, kDrawing };
    enum Handle : uint8_t { kSquare, kDiamond, kSolid };

    Kind kind = kFrame;
    Handle handle = kSquare;
    bool selected = false;     // of handles
    bool below_music = false;  // so that the notes on it stay black
    bool dashed = false;
    FPOINT from, to;  // corners or ends; handles and texts stand at `from`
    ECOLOR color = ECOLOR_BLACK;
    float dots = 1;         // width of lines, size of handles and texts
    std::string text = {};  // UTF-8
    int32_t icon = 0;       // of icons.h, around `from`
    std::shared_ptr<const std::function<void()>> draw = {};
    bool operator==(const OverlayItem&) const = default;

    static OverlayItem frame(const EFRECT& r, const ECOLOR& color, float width = 1);
    static OverlayItem fill(const EFRECT& r, const ECOLOR& color, bool below_music = false);
    static OverlayItem line(FPOINT from, FPOINT to, const ECOLOR& color, float width = 1);
    static OverlayItem handle_at(FPOINT place, bool selected, Handle shape = kSquare, float size = 8);
    static OverlayItem text_at(FPOINT baseline, std::string text, const ECOLOR& color, float size = 12);
    // What `draw` draws with the graphics context, at the page's scaling and in this colour. It stays within
    // the rectangle and so many dots around it.
    static OverlayItem drawing(const EFRECT& r, float dots, const ECOLOR& color, std::function<void()> draw);
};

// How a drawn thing shows that it is meant.
enum HILITE_TYPE : int32_t {
    kHiliteInvert = 0,
    kHiliteFrame = 1,
    kHiliteFill = 2,  // under the music, in the colour of selections
    kHiliteNone = 3,
};
ECOLOR HighlightColor();

// The things of one owner: a tool, a caret, a drag. They go when it goes.
class OverlayItems {
public:
    explicit OverlayItems(Overlay& overlay);
    ~OverlayItems();
    OverlayItems(const OverlayItems&) = delete;
    OverlayItems& operator=(const OverlayItems&) = delete;

    // In the place of what the owner showed before. Only what differs is painted again.
    void set(std::vector<OverlayItem> items);
    void add(OverlayItem item);
    void clear() { set({}); }
    bool is_on(const Overlay& overlay) const { return overlay_ == &overlay; }
    const std::vector<OverlayItem>& items() const { return items_; }

    // Marks the bounds of a drawn object (bounds.h), measured at the current scaling. Nothing for empty ones.
    void add_highlight(const EBOUNDRECT& bounds, HILITE_TYPE type, const ECOLOR& color = ECOLOR_BLACK);

private:
    friend class Overlay;
    Overlay* overlay_;
    std::vector<OverlayItem> items_;
};

// All that shows above and below the music of one view. The view paints it, and nobody else paints there.
class Overlay {
public:
    // Told where the view has to be painted again: a place on the page, and so many dots around it.
    using Changed = std::function<void(const EFRECT& place, float dots)>;

    explicit Overlay(Changed changed) : changed_(std::move(changed)) {}
    ~Overlay();
    Overlay(const Overlay&) = delete;
    Overlay& operator=(const Overlay&) = delete;

    // Within a PaintScope, at the place and scaling of the page.
    void paint_below_music() const { paint(true); }
    void paint_above_music() const { paint(false); }

private:
    friend class OverlayItems;
    void paint(bool below_music) const;
    void invalidate(const OverlayItem& item) const;

    Changed changed_;
    std::vector<OverlayItems*> owners_;  // the latest is on top
};
