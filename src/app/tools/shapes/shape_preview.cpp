#include "app/tools/shapes/shape_preview.h"

#include <algorithm>

#include "app/editing/region_highlight.h"
#include "app/editing/shape_places.h"
#include "app/shell/current_view.h"
#include "app/shell/music_view.h"
#include "app/tools/shapes/shape_handles.h"
#include "engine/engraving/shapes/segment_drawing.h"
#include "engine/graphics/display/display_list.h"
#include "engine/reports/highlights.h"
#include "engine/reports/page.h"
#include "engine/reports/page_space.h"
#include "engine/score/marks/smart_shape_marks.h"

namespace {

// With the centre that it has there, or will get when it is stored.
ShapeSegment segment_to_be(const SMARTSHAPE& shape, const SSYSDISPINFO& system) {
    ShapeSegment segment(shape, system);
    if (segment.type != kMiddleSegment) return segment;
    SMARTSHAPEMEASMARK mark;
    mark.LoadSmartShapeMeasMark(shape.number, system.firstMeasure);
    if (segment.centreRecord.LoadCenterSmartShape(shape.number, mark.centre)) return segment;
    const SMARTSHAPE old(shape.number);
    segment.centreRecord =
        DefaultCentreOfShape(shape, old.number && system.firstMeasure > old.end.point.measure);
    return segment;
}

// Also on the systems where the shapes aren't held.
std::vector<ShapeSegment> segments_on_page(const std::vector<LOGSHAPE>& held) {
    std::vector<ShapeSegment> segments;
    for (auto first = held.begin(), last = first; first != held.end(); first = last) {
        const SMARTSHAPE& shape = first->shape();
        last = std::find_if(first, held.end(),
                            [&](const LOGSHAPE& log) { return log.shape().number != shape.number; });
        SSYSDISPINFO system;
        for (int16_t i = 0; GetDispSSys(GetDispSSysID(i), system); ++i) {
            const auto own =
                std::find_if(first, last, [&](const LOGSHAPE& log) { return log.segment.system == system; });
            if (own != last)
                segments.push_back(own->segment);
            else if (GetSmartSegType(shape, system) != kNoSegment)
                segments.push_back(segment_to_be(shape, system));
        }
    }
    return segments;
}

void add_attachment_region(const LOGSHAPE& log, std::vector<OverlayItem>& items) {
    TMXREGION region;
    if (!log.GetAttachmentRegion(region)) return;
    for (const ERECT& r : RegionRects(region, false)) {
        const EHPOINT from = page_to_device({r.left, r.top}), to = page_to_device({r.right, r.bottom});
        items.push_back(
            OverlayItem::fill(ToOverlay(EHRECT{from.v, from.h, to.v, to.h}), HighlightColor(), true));
    }
}

void SS_HiliteEntry(const SS_ENTRY_ENDPT& end, HILITE_TYPE type) {
    end.note ? HiliteNote(end.staff, end.measure, end.entry, end.note, type)
             : HiliteEntry(end.staff, end.measure, end.entry, type);
}

}  // namespace

ShapePreview::~ShapePreview() {
    mark_entries({});
    if (MusicView* view = GetCurrentMusicView(); view && !taken_out_.empty()) view->Invalidate(kDrawAnew);
}

void ShapePreview::take_out(const std::vector<LOGSHAPE>& segments) {
    for (const LOGSHAPE& log : segments)
        if (SMARTSHAPE::Exist(log.shape().number)) taken_out_.insert(log.shape().number);
    for (const uint32_t object :
         CollectShapeIds([this](uint16_t shape) { return taken_out_.contains(shape); }))
        GetCurrentEPagePtr()->list().DeleteObject(object);
    HideShapeHandles();
}

void ShapePreview::mark_entries(std::vector<SS_ENTRY_ENDPT> entries) {
    for (const SS_ENTRY_ENDPT& end : marked_) SS_HiliteEntry(end, kHiliteNone);
    marked_ = std::move(entries);
    for (const SS_ENTRY_ENDPT& end : marked_) SS_HiliteEntry(end, kHiliteFill);
}

void ShapePreview::show(const std::vector<LOGSHAPE>& segments) {
    if (!std::exchange(begun_, true)) take_out(segments);
    std::vector<OverlayItem> items;
    if (segments.size() == 1 && GetShapeToolMode() == kShapesShown) {
        const LOGSHAPE& log = segments.front();
        if (with_region_) add_attachment_region(log, items);
        std::ranges::move(ControlFrameOf(log), std::back_inserter(items));
        std::vector<SS_ENTRY_ENDPT> entries;
        for (const ShapeSide side : kShapeSides) {
            const bool moves =
                log.trackPart == kWholePart || (log.TrackingTerminator() && side == log.tracked());
            if (moves && log.shape().is_on_entries() && log.segment.has(side))
                entries.push_back(log.segment.entry(side));
        }
        mark_entries(std::move(entries));
    }
    items.push_back(OverlayItem::drawing(ToOverlay(GetMusicRect()), 1, ECOLOR_BLACK,
                                         [shown = segments_on_page(segments)] {
                                             for (const ShapeSegment& segment : shown)
                                                 DrawSmartShapeSegment(segment, {.reported = false});
                                         }));
    overlay_.Show(std::move(items));
}
