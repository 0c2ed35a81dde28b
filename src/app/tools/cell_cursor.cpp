#include "app/tools/cell_cursor.h"

#include "app/shell/current_view.h"
#include "engine/reports/highlights.h"
#include "platform/cursors.h"

namespace {

// Where two staves are close, the lower one.
int16_t last_cell_at(EHPOINT place, TracksToo too) {
    int16_t last = -1;
    for (int16_t next; (next = HardPointToIMT(place, nullptr, int16_t(last + 1), too)) > last;) last = next;
    return last;
}

}  // namespace

bool IMT_cursor(EHPOINT place, TracksToo too, bool over_handle) {
    const bool in_view = HitTestMusicView(place);
    const bool over_cell = SetCurrentIMT(in_view ? last_cell_at(place, too) : int16_t(-1)) >= 0;
    if (!in_view || !(over_handle || over_cell)) return false;
    SetMacCursor(over_handle ? platform::kArrowCursor : platform::kMeasureCursor);
    return true;
}
