#include "engine/layout/pages/page_layout.h"

#include <algorithm>

#include "engine/reports/drawn_system.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/systems.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr int32_t kLeastPage = 72, kLeastRoom = 72;  // OVPU, each way
constexpr int32_t kLeastPercent = 1, kMostPercent = 1000;
constexpr int16_t kLeastStaffHeight = 16;

int16_t part_of(int32_t length, int32_t page, int32_t standard) {
    return saturated<int16_t>(scaled(length, page, standard));
}

void make_usable(PageMargins& margins, const PAGEFORMAT& format) {
    const PAGEFORMAT standard;
    const bool room = format.pageHeight + margins.top - margins.bottom >= kLeastRoom &&
                      format.pageWidth + margins.right - margins.left >= kLeastRoom;
    if (room) return;
    const PageMargins& usual = standard.leftPage;
    margins.top = part_of(usual.top, format.pageHeight, standard.pageHeight);
    margins.bottom = part_of(usual.bottom, format.pageHeight, standard.pageHeight);
    margins.left = part_of(usual.left, format.pageWidth, standard.pageWidth);
    margins.right = part_of(usual.right, format.pageWidth, standard.pageWidth);
}

}  // namespace

PAGEFORMAT UsablePageFormat(PAGEFORMAT format) {
    const auto percent = [](int16_t p) {
        return int16_t(std::clamp<int32_t>(p, kLeastPercent, kMostPercent));
    };
    format.pageHeight = std::max(format.pageHeight, kLeastPage);
    format.pageWidth = std::max(format.pageWidth, kLeastPage);
    format.pagePercent = percent(format.pagePercent);
    format.systemPercent = percent(format.systemPercent);
    format.staffHeight = std::max(format.staffHeight, kLeastStaffHeight);
    make_usable(format.leftPage, format);
    make_usable(format.rightPage, format);
    if (format.pageHeight + format.firstPageTop - format.leftPage.bottom < kLeastRoom)
        format.firstPageTop = format.leftPage.top;
    return format;
}

PAGEFORMAT GetCurrentPageFormat() {
    const bool as_part = CurrOrvenaDocClass::CurrentOrvenaPart || PartExtractMode == kPrintsPart;
    return UsablePageFormat(as_part ? ExtractPartsInfo.pageFormat : uPageFormat);
}

OVPU GetSystemWidth(const SSPEC& system, const PAGESPEC& page) {
    ERECT margins;
    page.GetMarginRect(margins);
    OVPU width = margins.right - margins.left - OVPU(system.leftMargin) + OVPU(system.rightMargin);
    if (system.systemFlags & kSystemIsScaled)
        width = scaled(width, 10000, std::max(system.ComputeReduction(), 1));
    return std::max(width, OVPU(kLeastRoom));
}

int16_t GetShownStaffPercent(const SSPEC& system, int16_t staff) {
    const int16_t percent = system.GetStaffPerc(staff);
    return percent > 0 ? percent : int16_t(100);
}

void LoadStaves(SSYSINFO& system) {
    const IULIST slots(system.tracker.staffList);
    const SSPEC record(system.tracker.system);
    system.groups = GroupBarlines(system.tracker.staffList);
    for (int32_t i = 0; i < slots.count(); ++i) {
        IMTSTAFFINFO staff;
        staff.record = slots[i];
        staff.definition.LoadStaffSpec(staff.record.staff, system.tracker.firstMeasure, 0);
        staff.slot = int16_t(i + 1);
        staff.percent = GetShownStaffPercent(record, staff.record.staff);
        staff.hidden = staff.definition.has(kStaffIsHidden);
        system.AddStaff(staff);
    }
}

OVPU GetSystemTop(int16_t page, int16_t system) {
    const PAGESPEC record(page);
    ERECT margins;
    record.GetMarginRect(margins);
    OVPU top = margins.top;
    for (int s = record.firstSystem; s <= system; ++s) {
        const SSPEC here{int16_t(s)};
        if (s > record.firstSystem)
            top += SSPEC(int16_t(s - 1)).GetSystemHeight(false) + OVPU(here.distanceBetweenSystems);
        top += OVPU(here.topMargin);
    }
    return top;
}
