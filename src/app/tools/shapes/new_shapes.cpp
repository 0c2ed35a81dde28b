#include "app/tools/shapes/new_shapes.h"

#include "app/shell/current_tool.h"
#include "app/tools/selection.h"
#include "app/tools/shapes/shape_choice.h"
#include "app/tools/shapes/shape_drags.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/find_entries.h"
#include "engine/score/marks/line_styles.h"
#include "engine/score/marks/metatools.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/29380-smart-shapes.h"

namespace {

bool draws_with_a_style(TMXTOOLID tool) {
    return GetShapeKind(GetPaletteShapeType(true, 0, tool).preset).newStyle;
}

// Without ends and number.
std::optional<SMARTSHAPE> chosen_shape(bool above, int16_t held_key, uint16_t metatool) {
    METASHAPE preset;
    TMXTOOLID tool = TTID_None;
    if (metatool && preset.LoadMetaToolRecord(metatool)) tool = METASHAPE::MetaShapeToTmxToolID(preset.shape);
    if (tool != TTID_None && draws_with_a_style(tool) && !SSLINESTYLE::Exist(preset.lineStyle))
        tool = TTID_None;

    const PRESET_SMART_SHAPE kind = GetPaletteShapeType(above, held_key, tool).preset;
    const uint16_t style = tool != TTID_None ? preset.lineStyle : DefaultLineStyleOf(kind);
    if (kind == kNoPresetShape || (GetShapeKind(kind).newStyle && !style)) return {};
    SMARTSHAPE shape(kind, style);
    if (shape.has(kKindHasPeak)) shape.set_bend_direction(GetGlobalSmartShapeDirection());
    if (shape.IsSmartShapeSlur()) {
        shape.SetEngraverSlurStatus(kEngraverSlurOn);
        shape.SetSlurAvoidAcciStatus(kSlurAvoidsAccidentals);
    }
    return shape;
}

// `cell` becomes that of the note.
bool LogEntryBasedShape(SMARTSHAPE& shape, EHPOINT place, IMTRACKER& cell) {
    const std::optional<SS_ENTRY_ENDPT> note = FindEntryForShape(place, true, shape.GetSmartShapeType());
    if (!note) return false;
    shape.flags |= kShapeOnEntries;
    shape.SetEntryStartPt(*note), shape.SetEntryEndPt(*note);
    return FindEntryReport(note->staff, note->measure, note->entry, &cell);
}

void LogMeasureBasedShape(SMARTSHAPE& shape, EHPOINT place, const IMTRACKER& cell) {
    const EPOINT in_cell = cell.DeviceToCell(place);
    OVPU overflow;
    shape.SetMeasStartPt({cell.staff, cell.measure, TimeForShape(cell, in_cell.x, overflow)});
    shape.start.adjustment = {ShiftedOffset(0, overflow), ShiftedOffset(0, in_cell.y - cell.topLine)};
    shape.start.adjustment.flags.set_on(true);
    shape.end = shape.start;
}

// With both ends at the click.
std::optional<LOGSHAPE> LogNewShape(const TM_MOUSECLICK_DATA& press, uint16_t metatool) {
    IMTRACKER cell;
    if (GetClosestIMT(press.point, &cell) < 0) return {};
    const bool above = press.point.v - GetDeviceOrigin().v < cell.CalcHardStaffMidpointVert();
    std::optional<SMARTSHAPE> shape = chosen_shape(above != press.option, press.held_key, metatool);
    if (!shape) return {};
    switch (SmartShapeAttachMode.GetAttachmentMode(shape->GetSmartShapeType())) {
        case kAttachToEntries:
        case kAttachToNotes:
            if (!LogEntryBasedShape(*shape, press.point, cell)) return {};
            break;
        case kAttachToLyrics:
            return {};
        default:
            if (shape->has(kKindIsHairpin)) cell = CellOfNearerMusic(press.point, cell, true);
            LogMeasureBasedShape(*shape, press.point, cell);
    }
    SSYSDISPINFO system;
    if (!GetDispSSys(cell.system, system)) return {};
    LOGSHAPE log{ShapeSegment(*shape, system), kEndPart};
    return log.Resolve() ? std::optional(std::move(log)) : std::nullopt;
}

}  // namespace

bool CreateShape(const TM_MOUSECLICK_DATA& press, uint16_t metatool) {
    LogOffShape();
    std::optional<LOGSHAPE> made = LogNewShape(press, metatool);
    if (!made) return false;
    made->shape().number = SMARTSHAPE::NewSmartShapeNum();
    if (!made->shape().number) return TmxMessageBox(nullptr, kCautionSign, kNoShapeNumberIsFree), false;
    return EditNewShape(*made, press, press.option && made->shape().has(kKindBendsNote));
}

void RecordShapeMetaTool(uint16_t key) {
    const TMXTOOLID tool = GetCurrentTool();
    if (draws_with_a_style(tool)) return;
    METASHAPE preset;
    preset.LoadMetaToolRecord(key);
    preset.shape = METASHAPE::TmxToMetaShapeToolID(tool);
    for (uint16_t other = 0; (other = METASHAPE::SearchForMetaTool(tool, preset.lineStyle, other)) != 0;)
        if (other != key) METASHAPE::DeleteMetaToolRecord(other);
    preset.SaveMetaToolRecord(key);
}
