#include "app/shell/view/highlights.h"

#include <algorithm>

#include "app/shell/music_view.h"
#include "engine/reports/asks.h"

void shell::Highlights::show(const EBOUNDRECT& bounds, HILITE_TYPE type) {
    const auto before = std::ranges::find(marks_, bounds, &Mark::bounds);
    if (before != marks_.end()) {
        if (type == kHiliteInvert && before->type == kHiliteInvert) type = kHiliteNone;
        marks_.erase(before);
        items_.clear();
        for (const Mark& mark : marks_) items_.add_highlight(mark.bounds, mark.type);
    }
    if (type == kHiliteNone) return;
    marks_.push_back({bounds, type});
    items_.add_highlight(bounds, type);
}

void shell::Highlights::clear() {
    marks_.clear();
    items_.clear();
}

void ShowHighlight(const EBOUNDRECT& bounds, uint32_t, HILITE_TYPE type) {
    MusicView* view = MusicView::with_focus();
    if (!view) return;
    view->SyncMusicOrigin();
    view->highlights().show(bounds, type);
}
