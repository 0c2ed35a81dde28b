#include "app/dialogs/asks.h"
#include "app/shell/current_tool.h"
#include "app/shell/documents/bookmark.h"
#include "app/shell/music_view.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/records/tags.h"
#include "engine/store/tables/keys.h"

void SendTimerToTool(int16_t timer) { CurrentTool().DoTimerEvent(timer); }

std::vector<MeasureBookmark> MeasureBookmarks() {
    std::vector<MeasureBookmark> found;
    for (eOtherKey key; key.SweepOthers(kBookmarkTag);) {
        if (key.inci != 0) continue;
        const BOOKMARK bookmark(key.cmper);
        if (bookmark.viewKind == kScrollingView)
            found.push_back({bookmark.where, FromDocumentText(bookmark.name)});
    }
    return found;
}
