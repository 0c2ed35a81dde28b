#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/reports/entry_report.h"

class LTGRAF;
class STGRAF;
struct ENTRYBOUNDRECTS;
struct EntryPass;

// While it lives entries are measured: at 100 %, from the staff's reference position and from where their
// measure's music starts. Nothing is painted, recorded or told to tools, whatever pass is under way.
class MeasuringScope {
public:
    MeasuringScope();
    ~MeasuringScope();
    MeasuringScope(const MeasuringScope&) = delete;
    MeasuringScope& operator=(const MeasuringScope&) = delete;

private:
    struct Before;
    std::unique_ptr<Before> before_;
};

// What an entry of the current layer covers by itself, with the items that the pass asks for. One in a beam
// group is measured without flag and stem. Grace notes have their size.
void MeasureEntry(STGRAF& staff, int16_t entry, bool beamed, const EntryPass& pass, ENTRYBOUNDRECTS& drawn,
                  Entry_Attached_Table& items);

// Whether each entry of a frame stands in a beam group. Stems of groups get their direction.
std::vector<bool> FindBeamedEntries(LTGRAF& frame);
