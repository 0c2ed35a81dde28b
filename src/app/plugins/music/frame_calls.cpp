// Plug-ins read and write the music of a staff, measure and layer.
#include <set>

#include "app/editing/notes/rhythm.h"
#include "app/plugins/call_context.h"
#include "app/plugins/host_table.h"
#include "app/plugins/music/lent_frame.h"
#include "engine/engraving/items/lyric_lines.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"

namespace {

void find_clefs(TGRAF& music, int16_t staff, int16_t measure, const GFHOLD& cell) {
    const STAFFSPEC definition(staff, measure, 0);
    if (!definition.DoTransposedClef() && cell.flags & kCellHasClefList)
        music.InitClefsFromClefList(uint16_t(cell.clef), 0, LTGRAF::kWholeFrame);
    else
        music.InitClefs(GetTransposedClef(staff, measure, 0, nullptr, &definition, nullptr, &cell), 0,
                        LTGRAF::kWholeFrame);
}

void show(LentFrame& frame, bool mirrors_too) {
    EXTGFR10a& record = frame.record;
    TGRAF music;
    GFHOLD cell;
    record.frame = music.fetch_GHFRAME(record.staff, record.measure, record.layer, mirrors_too, &cell);
    record.is_mirror = (cell.flags & kMirrorCell) != 0;
    if (music.CountEntries() > 0) find_clefs(music, record.staff, record.measure, cell);
    frame.show(music);
}

bool can_be_saved(const EXTGFR10a& at) {
    return STAFFSPEC::Exists(at.staff) && MSPEC::Exist(at.measure) && at.layer >= 0 && at.layer < kLayers &&
           !(GFHOLD(at.staff, at.measure).flags & kMirrorCell);
}

// Only entries that stand in this frame keep their numbers, and each once: any other would be torn from its
// place. Copies have no details.
void number_anew(TGRAF& music, const TGRAF& stored) {
    std::set<int32_t> used = {0};
    for (int16_t i = 0; i < music.CountEntries(); ++i) {
        TENTRY& entry = *music.entry(i);
        if (stored.SearchTGF(entry.entnum) >= 0 && used.insert(entry.entnum).second) continue;
        entry.entnum = 0;
        ClearEmptyDetailFlags(0, entry.flags, entry.flags2);
    }
}

void store(const EXTGFR10a& at, TGRAF& music) {
    music.SaveTGRAF(at.staff, at.measure, at.layer, nullptr, kCheckTieEnds, false, true, true);
}

void save(const EXTGFR10a& at, TGRAF& music) {
    TGRAF stored;
    stored.fetch_GHFRAME(at.staff, at.measure, at.layer);
    number_anew(music, stored);
    bool loses_any = false;
    for (int16_t i = 0; i < stored.CountEntries(); ++i)
        if (const int32_t number = stored.entry(i)->entnum; music.SearchTGF(number) < 0)
            DeleteStoredEntry(number), loses_any = true;
    const StPercussion as_shown(STAFFSPEC(at.staff, at.measure, 0));
    const EKeySig key(at.staff, at.measure);
    for (int16_t i = 0; i < music.CountEntries(); ++i) music.entry(i)->re_second(key);
    store(at, music);
    if (loses_any) UpdateHyphensAndWordExtensions(true, true, at.staff, true);
}

}  // namespace

EXTGFR10a* PX_LoadTGF(uint16_t list, int16_t slot, int16_t measure, int16_t layer, int32_t mirrors_too,
                      uint32_t) {
    return ServePlugIn(PlugInNeeds::kDocument, [&] {
        LentFrame& frame = LentFrame::lend();
        frame.record.list = list;
        frame.record.slot = slot;
        frame.record.staff = GetInstFromIUSlot(list, slot);
        frame.record.measure = measure;
        frame.record.layer = layer;
        show(frame, mirrors_too != 0);
        return &frame.record;
    });
}

int32_t PX_SaveTGF(EXTGFR10a* record, uint32_t) {
    const LentFrame* frame = LentFrame::find(record);
    if (!frame) return 0;
    return ServePlugIn(PlugInNeeds::kChanges, [&] {
        if (!can_be_saved(*record)) return 0;
        TGRAF music = frame->music();
        save(*record, music);
        return 1;
    });
}

int32_t PX_FreeTGF(EXTGFR10a* record, uint32_t) {
    if (LentFrame* frame = LentFrame::find(record)) frame->give_back();
    return 0;
}

int32_t PX_InsertEXENTRY(EXTGFR10a* record, int16_t index, int16_t count, uint32_t) {
    LentFrame* frame = LentFrame::find(record);
    return ServePlugIn(PlugInNeeds::kNothing, [&] { return int32_t(frame && frame->insert(index, count)); });
}

int32_t PX_DeleteEXENTRY(EXTGFR10a* record, int16_t index, int16_t count, uint32_t) {
    LentFrame* frame = LentFrame::find(record);
    return ServePlugIn(PlugInNeeds::kNothing, [&] { return int32_t(frame && frame->remove(index, count)); });
}

int32_t PX_GetTGFDuration(const EXTGFR10a* record, uint32_t) {
    const LentFrame* frame = LentFrame::find(record);
    return ServePlugIn(PlugInNeeds::kDocument,
                       [&] { return frame ? frame->music().CalcTotalElapsedDuration().value : 0; });
}

void PX_ReduceEntries(EXTGFR10a* record, uint32_t) {
    LentFrame* frame = LentFrame::find(record);
    ServePlugIn(PlugInNeeds::kChanges, [&] {
        if (!frame || !can_be_saved(*record)) return;
        TGRAF music = frame->music();
        save(*record, music);
        ReduceEntries(music, TIMESIG(record->staff, record->measure),
                      {.notes = true, .all_rests = true, .merge = true});
        store(*record, music);
        show(*frame, false);
    });
}

const HostCalls kFrameCalls([](TamsorFuncs& table) {
    table.PX_LoadTGF = PX_LoadTGF;
    table.PX_SaveTGF = PX_SaveTGF;
    table.PX_FreeTGF = PX_FreeTGF;
    table.PX_InsertEXENTRY = PX_InsertEXENTRY;
    table.PX_DeleteEXENTRY = PX_DeleteEXENTRY;
    table.PX_GetTGFDuration = PX_GetTGFDuration;
    table.PX_ReduceEntries = PX_ReduceEntries;
});
