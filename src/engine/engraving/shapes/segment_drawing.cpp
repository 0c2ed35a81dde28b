#include "engine/engraving/shapes/segment_drawing.h"

#include <algorithm>

#include "engine/engraving/shapes/kinds.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/pen.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/display/object_marks.h"
#include "engine/graphics/fonts/active_font.h"
#include "engine/records/callbacks.h"
#include "engine/reports/page_tables.h"

namespace {

struct Drawn {
    const ShapeSegment& segment;
    SMARTDIR direction;
    std::vector<EPOINT> handles;
    EBOUNDRECT bounds{};
    uint32_t marker = 0;
};

class StStaffAspect {
public:
    explicit StStaffAspect(STAFF_ASPECT aspect) {
        GState& state = GState::CurGState;
        state.SetOrvenaScaling(aspect.vertical, false);
        state.SetFontScaling(aspect.vertical, false);
        state.SetOrvenaScaling(aspect.horizontal, aspect.vertical, false);
    }

private:
    ESCALING before_;
};

// The screen keeps all of a page; other output leaves out what lies beside the band that it draws.
bool is_clipped(const std::vector<EPOINT>& points) {
    const GState& state = GState::CurGState;
    if (state.IsScreen() || points.empty()) return false;
    const auto [left, right] = std::ranges::minmax(points, {}, &EPOINT::x);
    const auto [bottom, top] = std::ranges::minmax(points, {}, &EPOINT::y);
    return state.IsInVertClip(bottom.y, top.y) != GState::kInBand ||
           state.IsInHorzClip(left.x, right.x) != GState::kInBand;
}

EBOUNDRECT paint(const SSDRAWCONTEXT& context, const SMARTSHAPE& shape, bool visible) {
    const SAVECOLOR color;
    const SAVEPEN pen;
    const SAVEFONT font;
    // Asking takes a look at every part.
    const bool unlinked = GetUseOrvenaColoring() && GetUseLinkedColoring() && shape.GetLinkState() != kLinked;
    SetOrvenaColorFromItem(ECI_SHAPES, shape.is_hidden(), unlinked);
    std::optional<MeasureScope> no_ink;
    if (!visible || (shape.is_hidden() && !GState::CurGState.IsScreen())) no_ink.emplace();

    EOBJDATA object;
    object.StartOrvenaObject(kObjectShape);
    context.draw();
    object.EndOrvenaObject();
    return object.GetBoundRect();
}

// `anchor` makes what the report says of an end.
template <class Report, class Anchor>
void file_as(const Drawn& drawn, Anchor anchor) {
    const ShapeSegment& segment = drawn.segment;
    Report report;
    report.bounds = drawn.bounds;
    report.objectID = drawn.marker;
    report.shape.type = segment.shape.GetSmartShapeType();
    report.shape.shape = segment.shape.number;
    report.shape.centre = segment.centre;
    report.shape.system = segment.system.system;
    if (segment.shape.is_on_entries()) report.shape.direction = drawn.direction;
    for (const EPOINT& point : drawn.handles) report.shape.points.AddItem(point);
    report.start = anchor(segment.entry(kShapeStart), segment.shape.startLyric);
    report.end = anchor(segment.entry(kShapeEnd), segment.shape.endLyric);
    GetMultiPointTable().AddItem(report);
}

void file_report(const Drawn& drawn) {
    const SMARTSHAPE& shape = drawn.segment.shape;
    using End = SS_ENTRY_ENDPT;
    if (shape.IsNoteBasedSmartShape())
        file_as<Notehead_Att_Smartshape_Object>(drawn, [](End end, int16_t) {
            return NoteAnchor{end.staff, end.entry, end.note};
        });
    else if (shape.is_on_entries())
        file_as<Note_Att_Smartshape_Object>(drawn, [](End end, int16_t) {
            return EntryAnchor{end.staff, end.entry};
        });
    else if (shape.IsLyricBasedSmartShape())
        file_as<Lyric_Att_Smartshape_Object>(drawn, [](End end, int16_t lyric) {
            return LyricAnchor{end.staff, end.entry, lyric};
        });
    else
        file_as<Meas_Att_Smartshape_Object>(drawn, [](End end, int16_t) {
            return CellAnchor{end.staff, end.measure};
        });
}

void tell_tool(const Drawn& drawn) {
    if (!OrvenaCallBacks.smartShapeDrawn || drawn.handles.empty()) return;
    const SMARTSHAPE& shape = drawn.segment.shape;
    OrvenaCallBacks.smartShapeDrawn({.shape = shape.number,
                                     .staff = shape.start.point.staff,
                                     .system = drawn.segment.system.system,
                                     .centre = drawn.segment.centre,
                                     .direction = drawn.direction,
                                     .startEntry = shape.is_on_measures() ? 0 : shape.start.point.position,
                                     .points = drawn.handles.data(),
                                     .count = int16_t(drawn.handles.size()),
                                     .marker = int32_t(drawn.marker)});
}

}  // namespace

bool DrawSmartShapeSegment(const ShapeSegment& segment, SegmentDrawing how) {
    const std::unique_ptr<SSDRAWCONTEXT> context = ResolveSmartShapeContext(segment);
    if (!context) return false;
    const StStaffAspect scaling(context->aspect);
    Drawn drawn{segment, context->direction, context->handles()};
    if (is_clipped(drawn.handles)) return false;
    const bool has_ended =
        segment.type == kLastSegment && EndsBeforeMeasure(segment.shape, segment.system.firstMeasure);
    {
        const OBJECT_MARKER_ADDER mark(DLOBJ_SHAPE_SEGMENT, how.marker);
        drawn.marker = mark.id();
        drawn.bounds = paint(*context, segment.shape, how.visible && !has_ended);
    }
    if (how.reported && segment.shape.number) {
        file_report(drawn);
        tell_tool(drawn);
    }
    return true;
}
