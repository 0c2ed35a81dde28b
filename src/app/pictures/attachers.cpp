#include "app/pictures/attachers.h"

#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/records/tags.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page.h"
#include "engine/reports/page_space.h"

namespace {

ERECT rect_from(EPOINT bottom_left, EPOINT size) {
    return {bottom_left.x, bottom_left.y + size.y, bottom_left.x + size.x, bottom_left.y};
}
EPOINT size_of(const ERECT& r) { return {r.right - r.left, r.top - r.bottom}; }
ERECT moved_by(const ERECT& r, OVPU x, OVPU y) { return {r.left + x, r.top + y, r.right + x, r.bottom + y}; }

// From a scale in hundredths of a percent to that of the graphics state.
EPOINT at_current_scaling(EPOINT p, int32_t scale) {
    const int32_t current = rounded(GState::CurGState.document_scaling * 100);
    return current ? EPOINT{scaled(p.x, scale, current), scaled(p.y, scale, current)} : p;
}

// One that isn't on the page lies at its origin, in full size.
IMTRACKER cell_on_page(int16_t staff, int16_t measure) {
    IMTRACKER cell;
    find_imt(staff, measure, &cell);
    return cell;
}

}  // namespace

EHPOINT Attacher::GetDeviceRef() const { return page_to_device(GetPageRef()); }

ERECT Attacher::StoredRect(const TGRAPHIC& graphic) const {
    const bool right = IsRightPage();
    return rect_from({OVPU(right ? graphic.rightX : graphic.x), OVPU(right ? graphic.rightY : graphic.y)},
                     {OVPU(graphic.width), OVPU(graphic.height)});
}

void Attacher::Align(ERECT& rect) const {
    const EPOINT shift = alignment_shift(rect);
    rect = moved_by(rect, shift.x, shift.y);
}
void Attacher::UnAlign(ERECT& rect) const {
    const EPOINT shift = alignment_shift(rect);
    rect = moved_by(rect, -shift.x, -shift.y);
}

EPOINT Attacher::DeviceToOVPUDist(EHPOINT distance) const {
    const ESCALING own(percent());
    return {GState::CurGState.HUNITtoOVPU_X(distance.h), -GState::CurGState.HUNITtoOVPU_Y(distance.v)};
}
EHPOINT Attacher::OVPUToDeviceDist(EPOINT distance) const {
    const ESCALING own(percent());
    return {-GState::CurGState.OVPUtoHUNIT_Y(distance.y), GState::CurGState.OVPUtoHUNIT_X(distance.x)};
}
EPOINT Attacher::OVPUToEMUDist(EPOINT distance) const { return at_current_scaling(distance, GetPercent()); }
EPOINT Attacher::MakeOffset(EHPOINT place, EHPOINT reference) const {
    return DeviceToOVPUDist({place.v - reference.v, place.h - reference.h});
}

EHRECT Attacher::RectToDeviceRect(ERECT rect) const {
    Align(rect);
    const EHPOINT from = GetDeviceRef(), corner = OVPUToDeviceDist({rect.left, rect.bottom});
    const EHPOINT size = OVPUToDeviceDist(size_of(rect));
    const DUNIT left = from.h + corner.h, bottom = from.v + corner.v;
    return {bottom + size.v, left, bottom, left + size.h};
}

ERECT Attacher::DeviceRectToRect(const EHRECT& device) const {
    ERECT rect = rect_from(MakeOffset({device.bottom, device.left}, GetDeviceRef()),
                           DeviceToOVPUDist({device.top - device.bottom, device.right - device.left}));
    UnAlign(rect);
    return rect;
}

ERECT Attacher::RectToEMURect(const ERECT& rect) const {
    const EPOINT from = at_current_scaling(GetPageRef(), 10000),
                 corner = OVPUToEMUDist({rect.left, rect.bottom});
    ERECT placed = rect_from({from.x + corner.x, from.y + corner.y}, size_of(rect));
    Align(placed);
    return placed;
}

// ---- on pages

int32_t PageAttacher::GetPercent() const {
    const EPage& page = *GetCurrentEPagePtr();
    return graphic_.leftAlign & kGraphicKeepsSize ? page.viewScale : rounded(page.percent() * 100);
}

// The margins are those of the page as it is drawn, also for a picture that keeps its size.
EPOINT PageAttacher::GetPageRef() const {
    const EPage& page = *GetCurrentEPagePtr();
    const uint16_t flags = alignment();
    ERECT r;
    if (flags & kGraphicWithinEdges)
        page.record.GetPageRect(r);
    else
        page.record.GetMarginRect(r);
    const OVPU x = flags & kGraphicFromLeft     ? r.left
                   : flags & kGraphicFromCentre ? (r.left + r.right) / 2
                                                : r.right;
    const OVPU y = flags & kGraphicFromTop      ? r.top
                   : flags & kGraphicFromMiddle ? (r.top + r.bottom) / 2
                                                : r.bottom;
    return {x * (page.percent() / 100), y * (page.percent() / 100)};
}

bool PageAttacher::OnPage(int16_t page) const {
    if (graphic_.displayType & kGraphicOnOnePage) return page == graphic_.firstPage;
    return (graphic_.displayType &
            (kGraphicOnEveryPage | (page % 2 ? kGraphicOnOddPages : kGraphicOnEvenPages))) &&
           page >= graphic_.firstPage && (graphic_.lastPage == 0 || page <= graphic_.lastPage);
}

bool PageAttacher::IsRightPage() const { return graphic_.rightAlign && GetCurrentEPagePtr()->number % 2; }

EPOINT PageAttacher::alignment_shift(const ERECT& rect) const {
    const uint16_t flags = alignment();
    const EPOINT size = size_of(rect);
    return {flags & kGraphicFromRight    ? -size.x
            : flags & kGraphicFromCentre ? -(size.x / 2)
                                         : OVPU(),
            flags & kGraphicFromTop      ? -size.y
            : flags & kGraphicFromMiddle ? -(size.y / 2)
                                         : OVPU()};
}

// ---- in measures

int32_t MeasureAttacher::GetPercent() const { return cell_on_page(staff_, measure_).staffScale; }
int32_t MeasureAttacher::GetHorizPercent() const { return cell_on_page(staff_, measure_).systemScale; }

EPOINT MeasureAttacher::GetPageRef() const {
    const IMTRACKER cell = cell_on_page(staff_, measure_);
    return cell.CellToPage({cell.x, cell.referenceY});
}

std::unique_ptr<Attacher> MakeAttacher(const GraphicID& id, const TGRAPHIC& graphic) {
    std::unique_ptr<Attacher> attacher;
    if (id.kind == kPageGraphicTag)
        attacher = std::make_unique<PageAttacher>(graphic);
    else if (id.kind == kMeasureGraphicTag)
        attacher = std::make_unique<MeasureAttacher>(id.cmper, id.measure);
    else
        return std::make_unique<Attacher>();
    attacher->hidden = graphic.displayType & kGraphicHidden;
    return attacher;
}
