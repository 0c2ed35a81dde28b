#include "engine/reports/cell.h"

#include "engine/graphics/display/overlay.h"
#include "engine/reports/asks.h"
#include "engine/reports/page_space.h"
#include "engine/score/staves/staff_record.h"

TMXTOOLID IMTRACKER::GetObjectTool() const {
    return trackType == kAudioTrack || staff == kTapTempoStaff ? TTID_Selection : TTID_Measure;
}

void IMTRACKER::Hilite(HILITE_TYPE type) const {
    if (type == kHiliteFill || type == kHiliteNone)
        HighlightCell(*this, type == kHiliteFill);
    else
        Report_Object::Hilite(type);
}

bool IMTRACKER::GetKeySigRect(ERECT& out) const {
    if (!(flags & kCellHasKey)) return false;
    out = keyRect;
    return true;
}
bool IMTRACKER::GetTimeSigRect(ERECT& out) const {
    if (!(flags & kCellHasMetre)) return false;
    out = metreRect;
    return true;
}

// A scale of 0 stands for 100 %.
static int32_t usable(int32_t scale) { return scale ? scale : 10000; }

EPOINT IMTRACKER::CellToPage(EPOINT p) const {
    return {OVPU(scaled(p.x.value, usable(systemScale), 10000)),
            OVPU(scaled(p.y.value, usable(staffScale), 10000))};
}
EPOINT IMTRACKER::PageToCell(EPOINT p) const {
    return {OVPU(scaled(p.x.value, 10000, usable(systemScale))),
            OVPU(scaled(p.y.value, 10000, usable(staffScale)))};
}
EHPOINT IMTRACKER::CellToDevice(EPOINT p) const { return page_to_device(CellToPage(p)); }
EPOINT IMTRACKER::DeviceToCell(EHPOINT p) const { return PageToCell(device_to_page(p)); }

void IMTRACKER::CalcGeometry() {
    const auto x_on_page = [this](OVPU v) { return OFIX(scaled(OFIX(v).value, usable(systemScale), 10000)); };
    const auto y_on_page = [this](OVPU v) { return OFIX(scaled(OFIX(v).value, usable(staffScale), 10000)); };
    bounds = {x_on_page(x), y_on_page(topLine), x_on_page(x + width), y_on_page(bottomLine)};

    const EHPOINT top_left = page_to_hard(CellToPage({x, referenceY}));
    const EHPOINT bottom_right = page_to_hard(CellToPage({x + width, bottomLine}));
    hard = {top_left.v, top_left.h, bottom_right.v, bottom_right.h, page_to_hard(CellToPage({x, topLine})).v};
}

bool CheckAgainstSplitMeas(OVPU x1, OVPU x2, OVPU split_start, OVPU split_end) {
    if (x2 < x1) std::swap(x1, x2);
    return x2 >= split_start && (split_end == 0 || x1 <= split_end);
}

void IMTREPORT::BeginLayer(int16_t layer) {
    for (int32_t i = entries.count(); i-- > 0;)
        if (entries[i].layer == layer) entries.DeleteItem(i);
}

ENTREPORT* IMTREPORT::FindEntry(int32_t entry) {
    for (ENTREPORT& report : entries)
        if (entry && report.entnum == entry) return &report;
    return nullptr;
}
