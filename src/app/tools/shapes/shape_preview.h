#pragma once

#include <set>
#include <vector>

#include "app/tools/page_overlay.h"
#include "app/tools/shapes/log_shape.h"

// Shows shapes as a drag would leave them. They leave the page's display list, and are drawn on the overlay;
// the notes that they hang on are marked.
class ShapePreview {
public:
    // `with_region`: shapes on measures mark the time that they span.
    explicit ShapePreview(bool with_region) : with_region_(with_region) {}
    // Has the page drawn anew unless `stored` was told of every shape.
    ~ShapePreview();
    ShapePreview(const ShapePreview&) = delete;
    ShapePreview& operator=(const ShapePreview&) = delete;

    // The segments of one shape stand side by side, with the same record. Each call has the same shapes.
    void show(const std::vector<LOGSHAPE>& segments);
    // Its record has changed, so the next update draws it.
    void stored(uint16_t shape) { taken_out_.erase(shape); }

private:
    void take_out(const std::vector<LOGSHAPE>& segments);
    void mark_entries(std::vector<SS_ENTRY_ENDPT> entries);

    const bool with_region_;
    bool begun_ = false;
    std::set<uint16_t> taken_out_;
    std::vector<SS_ENTRY_ENDPT> marked_;
    PageOverlay overlay_;
};
