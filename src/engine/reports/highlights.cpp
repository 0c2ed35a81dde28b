#include "engine/reports/highlights.h"

#include "engine/reports/asks.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/page.h"

bool HiliteEntry(int16_t staff, int16_t measure, int32_t entry, HILITE_TYPE type) {
    const ENTREPORT* report = FindEntryReport(staff, measure, entry);
    if (report) report->Hilite(type);
    return report;
}

bool HiliteNote(int16_t staff, int16_t measure, int32_t entry, int16_t note_id, HILITE_TYPE type) {
    const ENTREPORT* report = FindEntryReport(staff, measure, entry);
    if (!report) return false;
    const int16_t note = note_id ? report->GetNoteOffset(note_id) : int16_t(-1);
    if (note < 0)
        report->Hilite(type);
    else
        report->notes[note].Hilite(type);
    return true;
}

void HiliteAudioClip(int16_t staff, int16_t clip, HILITE_TYPE type) {
    for (int16_t i = 0; const IMTREPORT* cell = GetIMTReport(i); ++i) {
        if (cell->cell.staff != staff) continue;
        for (const AudioClip_Object& report : cell->attached.list<AudioClip_Object>())
            if (report.clip == clip) ShowHighlight(report.bounds, report.objectID, type);
    }
}

static int16_t current_cell = -1;  // stays when the page is cleared: a redraw fills it again

int16_t GetCurrentIMT(IMTRACKER* out) { return GetIMT(current_cell, out) ? current_cell : int16_t(-1); }
int16_t SetCurrentIMT(int16_t index) { return current_cell = GetIMT(index, nullptr) ? index : int16_t(-1); }

void SetSimpleEntryDrawFlags(bool on) {
    for (int16_t i = 0; IMTREPORT* cell = GetIMTReport(i); ++i) cell->cell.redraws = on;
}
void SetSimpleEntryDrawFlag(int16_t staff, int16_t measure, bool on) {
    for (int16_t i = FindMeasIMT(measure, nullptr); IMTREPORT* cell = GetIMTReport(i); ++i) {
        if (cell->cell.measure != measure) break;
        if (cell->cell.staff == staff) cell->cell.redraws = on;
    }
}
