#include "app/tools/lyrics/syllable_handles.h"

#include "app/tools/entry_search.h"
#include "app/tools/selection_table.h"
#include "engine/reports/find_cells.h"
#include "engine/store/tables/lyric_assignments.h"

namespace {

int32_t LyEnt = 0;

}  // namespace

void LY_BuildHandles(DO_SEL_LYRICS which) {
    const DO_SEL_LYRICS before = SetDoSelectLyrics(which);
    ReportPartsInSight();
    SetDoSelectLyrics(before);
}

void RebuildLyricHandles() {
    SelectTable().Rebuild([](SELTABLE& table) {
        if (LyEnt) LY_BuildHandles(LyMode == kEditWordExtensions ? kSelectWordExtensions : kSelectSyllables);
        for (SELECTIONS& record : table.all()) {
            if (record.GetEntryNumber() != LyEnt || record.tag == kLyricEntryTag) record.active = false;
            if (LyricToolIsHidden) record.shape = kInvisibleHandle;
        }
    });
}

void ShowLyricHandlesOf(int16_t staff, int16_t measure, int32_t entry) {
    if (entry) LyricInst = staff, LyricMeas = measure;
    LyEnt = entry;
    SelectTable().clr_select();
    RebuildLyricHandles();
}

void ShowLyricHandlesAt(EHPOINT place, bool nearest) {
    IMTRACKER cell;
    const int32_t entry = eEntryInfo().FindEntryAtMouse(place, nearest, GetClosestIMT(place, &cell));
    if (entry && LYRICS::ExistLyricAssignment(entry)) ShowLyricHandlesOf(cell.staff, cell.measure, entry);
}

SELECTIONS* LyricSel_Find(int32_t entry, LyricName lyric) {
    for (SELECTIONS& record : SelectTable().active())
        if (record.GetEntryNumber() == entry && LyricSel_GetName(record) == lyric) return &record;
    return nullptr;
}
