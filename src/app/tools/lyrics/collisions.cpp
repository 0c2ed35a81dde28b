#include "app/tools/lyrics/collisions.h"

#include <algorithm>
#include <vector>

#include "app/shell/current_view.h"
#include "app/tools/lyrics/syllable_handles.h"
#include "app/tools/selection_table.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/layout/asks.h"
#include "engine/records/entry_flags.h"
#include "engine/reports/find_cells.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/lyrics.h"
#include "engine/score/measures/measure.h"
#include "engine/text/syllables.h"

namespace {

SyllableRoom room_of_syllable(const LYRIC_SEL_AUX_INFO& drawn, OVPU entry_before, OVPU entry) {
    SyllableRoom room{drawn.left, drawn.right, drawn.baseline, drawn.baseline, entry_before, entry};
    const auto text = LockSyllable(lyric_text_kind(LyTag), uint16_t(LyNumb), drawn.lyric.syllable);
    if (!text) return room;
    const SAVEFONT saved;
    setfont(text->style.font);
    const ACTIVEFONT& font = GetGraphicsContext().font;
    const OVPU half_blank(font.CharWidth(' ') / 2);
    room.left -= half_blank, room.right += half_blank;
    room.bottom -= OVPU(font.metrics().leading), room.top += OVPU(font.metrics().descent);
    return room;
}

// As far as the first entry whose syllables are all of other lyrics.
std::vector<SyllableRoom> syllable_rooms_in(const IMTREPORT& cell) {
    SELTABLE table;
    const StSelectTable in_use(table);
    LY_BuildHandles(kSelectSyllables);
    std::vector<SyllableRoom> rooms;
    const ENTREPORT* before = nullptr;
    for (const ENTREPORT& entry : cell.entries) {
        if (entry.layer != GetCurrentLayer() || (before && before->elapsed == entry.elapsed)) continue;
        if (entry.entryFlags & kHasLyrics) {
            const SELECTIONS* record = LyricSel_Find(entry.entnum, CurrentLyric());
            if (!record) break;
            rooms.push_back(room_of_syllable(LyricSel_GetInfo(*record), (before ? *before : entry).notesLeft,
                                             entry.notesLeft));
        }
        before = &entry;
    }
    return rooms;
}

}  // namespace

int16_t LYClick_PoorCollisionAvoid(std::span<const SyllableRoom> syllables, int16_t width, OVPU drawn_width) {
    int64_t overlap = 0, distance = 0;
    for (size_t i = 1; i < syllables.size(); ++i) {
        const SyllableRoom &a = syllables[i - 1], &b = syllables[i];
        const OVPU shared = std::min(a.right, b.right) - std::max(a.left, b.left);
        if (shared.value > overlap && std::max(a.bottom, b.bottom) < std::min(a.top, b.top))
            overlap = shared.value, distance = (b.entry - b.entry_before).value;
    }
    if (overlap && drawn_width != 0) {
        const int64_t stored = width * distance / drawn_width.value;
        overlap += distance - stored;
        distance = stored;
    }
    return overlap > 0 && distance > 0 ? saturated<int16_t>(width + width * overlap / distance) : width;
}

void DoPoorCollisionAvoid(int16_t staff, int16_t measure) {
    NewUpdateMusicView(kUpdateNow | kUpdateCurrentWindow);
    const IMTREPORT* drawn = GetIMTReport(find_imt(staff, measure, nullptr));
    if (!drawn) return;
    MSPEC record(measure);
    record.width = LYClick_PoorCollisionAvoid(syllable_rooms_in(*drawn), record.width,
                                              GetTmxView() == kPageView ? drawn->cell.width : OVPU());
    record.SaveMSPEC();
}
