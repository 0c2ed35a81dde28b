#include "app/shell/view/highlights.h"

#include <algorithm>

#include "app/shell/music_view.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/reports/asks.h"

void shell::Highlights::add(const Mark& mark) {
    const ECOLOR color = mark.type == kHiliteFrame ? GetColorPrefs().colors[ECI_SELECTION] : ECOLOR_BLACK;
    items_.add_highlight(mark.bounds, mark.type, color);
}

void shell::Highlights::show(const EBOUNDRECT& bounds, HILITE_TYPE type) {
    const auto before = std::ranges::find(marks_, bounds, &Mark::bounds);
    if (before != marks_.end()) {
        if (type == kHiliteInvert && before->type == kHiliteInvert) type = kHiliteNone;
        marks_.erase(before);
        items_.clear();
        for (const Mark& mark : marks_) add(mark);
    }
    if (type == kHiliteNone) return;
    add(marks_.emplace_back(bounds, type));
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
