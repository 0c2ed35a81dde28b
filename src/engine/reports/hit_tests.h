#pragma once

#include <cstdint>

#include "engine/records/rectangles.h"
#include "engine/reports/hit_list.h"

class Report_Object;
struct EPOINT;
struct IMTREPORT;

// How entries and notes are tested.
enum HitOption : uint16_t {
    kHitNearest = 0x0001,    // when nothing is hit, the nearest one
    kHitRests = 0x0010,      // too, and entries drawn without their notes
    kHitAnyHeight = 0x0020,  // only the horizontal extent must fit
    kHitWithStems = 0x0100,  // notes and stem; also without kHitNotesOnly
    kHitNotesOnly = 0x0200,
};

// The current page under a place in the window. Hits are added in the order of cells, shapes, texts, pictures
// and staff names; `kinds` is a mask of ReportKind.
bool HitTestEPage(const EHRECT& device, uint32_t kinds, uint16_t options, HitList& hits);

// Entries, and what hangs on them.
struct EntryHitFilter {
    int16_t staff = 0, measure = 0;  // 0 = any
    int16_t layer = -1, voice = -1;  // -1 = any
};
bool HitTestIMTReports(const EHRECT& device, uint32_t kinds, const EntryHitFilter& filter, uint16_t options,
                       HitList& hits);
// The notes of an entry.
bool HitTestNotes(const EHRECT& device, uint16_t options, const IMTRACKER& cell, const ENTREPORT& entry,
                  HitList& hits);
bool HitTestAudioClip(int16_t staff, EPOINT page_place);

// What the current page holds of an item that was hit before, or of a probe; null when it isn't there. What
// hangs on a cell or an entry is found with these set in the item.
Report_Object* FindEPageReport(const HitList_Item& item);
