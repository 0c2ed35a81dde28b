#include "app/tools/cell_cursor.h"

#include "app/editing/cell_geometry.h"
#include "app/shell/current_view.h"
#include "engine/reports/highlights.h"
#include "platform/windows/cursors.h"

bool IMT_cursor(EHPOINT place, TracksToo too, bool over_handle) {
    const bool in_view = HitTestMusicView(place);
    const bool over_cell = SetCurrentIMT(in_view ? HitTestIMT(place, too) : int16_t(-1)) >= 0;
    if (!in_view || !(over_handle || over_cell)) return false;
    SetMacCursor(over_handle ? platform::kArrowCursor : platform::kMeasureCursor);
    return true;
}
