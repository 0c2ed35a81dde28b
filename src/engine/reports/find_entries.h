#pragma once

#include <cstdint>
#include <functional>

#include "engine/records/units.h"

class ENTREPORT;
class EPage;
class IMTRACKER;
class Lyric_Object;
struct IMTREPORT;
struct ORVENASTATE;
struct STAFF_ASPECT;

// ---- on the current page; null or false when the entry wasn't drawn there

ENTREPORT* FindEntryReport(int16_t staff, int16_t measure, int32_t entry, IMTRACKER* cell = nullptr);
bool GetEntryReport(int16_t staff, int16_t measure, int32_t entry, ENTREPORT* out, IMTRACKER* cell = nullptr);
bool GetLyricReport(int16_t staff, int16_t measure, int32_t entry, int16_t lyric, int16_t tag,
                    Lyric_Object& out);

// ---- also elsewhere: the measure is then drawn without ink, to measure it. Such reports tell shape, size
// and direction of an entry, never its place.

enum ReportSource : int16_t { kNoReport = 0, kReportOnPage = 1, kReportComputed = 2 };
ReportSource GetOrCalcEntryReport(int16_t staff, int16_t measure, int32_t entry, ENTREPORT& out);

struct EntryWalkFilter {
    int16_t staff = 0, firstMeasure = 0, lastMeasure = 0;
    int16_t layer = -1;          // -1 = all
    int16_t voice = -1;          // 0, 1 or -1 for both
    bool includeHidden = false;  // entries drawn without their notes
    bool pastRests = true;       // else it ends before the first rest
};
struct WalkedEntry {
    ENTREPORT& report;
    const IMTRACKER& cell;
    bool onPage;
};
// In the order of time. False when the visitor answered false, which ends the walk.
bool IterateEntryReports(const EntryWalkFilter& filter, const std::function<bool(const WalkedEntry&)>& visit);

// ---- filing, by the passes that draw

void AddEntryReport(IMTREPORT& cell, const ENTREPORT& report);
// In the cell of the current page that the state names, if there is one.
void ProcessEntryReport(const ORVENASTATE& state, const ENTREPORT& report);
