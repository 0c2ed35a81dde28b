#include "engine/reports/find_entries.h"

#include "engine/reports/asks.h"
#include "engine/reports/cell.h"
#include "engine/reports/drawing_state.h"
#include "engine/reports/find_cells.h"

ENTREPORT* FindEntryReport(int16_t staff, int16_t measure, int32_t entry, IMTRACKER* cell) {
    if (!measure || !entry) return nullptr;
    // A split measure has a cell on each of its systems.
    for (int16_t i = FindMeasIMT(measure, nullptr); IMTREPORT* report = GetIMTReport(i); ++i) {
        if (report->cell.measure != measure) break;
        if (report->cell.staff != staff) continue;
        if (ENTREPORT* found = report->FindEntry(entry)) {
            if (cell) *cell = report->cell;
            return found;
        }
    }
    return nullptr;
}

bool GetEntryReport(int16_t staff, int16_t measure, int32_t entry, ENTREPORT* out, IMTRACKER* cell) {
    const ENTREPORT* found = FindEntryReport(staff, measure, entry, cell);
    if (found && out) *out = *found;
    return found;
}

bool GetLyricReport(int16_t staff, int16_t measure, int32_t entry, int16_t lyric, int16_t tag,
                    Lyric_Object& out) {
    const ENTREPORT* found = FindEntryReport(staff, measure, entry);
    if (!found) return false;
    for (const Lyric_Object& syllable : found->attached.list<Lyric_Object>()) {
        if (syllable.lyric != lyric || syllable.tag != tag) continue;
        out = syllable;
        return true;
    }
    return false;
}

void AddEntryReport(IMTREPORT& cell, const ENTREPORT& report) {
    if (ENTREPORT* filed = cell.FindEntry(report.entnum))
        *filed = report;
    else
        cell.entries.AddItem(report);
    LogTieEntryReport(report);
}

void ProcessEntryReport(const ORVENASTATE& state, const ENTREPORT& report) {
    if (IMTREPORT* cell = GetIMTReport(FindSysIMT(state.system, state.staff, state.measure, nullptr)))
        AddEntryReport(*cell, report);
    else
        LogTieEntryReport(report);
}
