#include "engine/layout/passes/measure_pass.h"

#include <algorithm>

#include "engine/engraving/part_listener.h"
#include "engine/engraving/placing.h"
#include "engine/engraving/signs/staff_lines.h"
#include "engine/engraving/staff_frames.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/layout/asks.h"
#include "engine/layout/passes/attached_texts.h"
#include "engine/layout/passes/barlines.h"
#include "engine/layout/passes/cell_pass.h"
#include "engine/layout/passes/clef_changes.h"
#include "engine/layout/passes/endings.h"
#include "engine/layout/passes/measure_signs.h"
#include "engine/layout/passes/ossia_pass.h"
#include "engine/layout/passes/shown_numbers.h"
#include "engine/layout/spacing/leads.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/time/time_signature.h"

namespace {

// One stretch for each run of equal lines.
void draw_staff_lines(const CellPass& cell, const STAFFRANGELIST& definitions, OVPU end) {
    OVPU from = cell.barlineX;
    for (int32_t i = 0; i < definitions.count(); ++i) {
        const STAFFSPEC& definition = definitions[i].definition;
        const bool last = i + 1 == definitions.count();
        if (!last && definitions[i + 1].definition.GetStaffLines() == definition.GetStaffLines()) continue;
        const OVPU to =
            last ? end : std::max(from, std::min(cell.x_of(definitions[i + 1].range.start.odu), end));
        if (to > from) DrawStaffLines(definition, from, to, cell.reference);
        from = to;
    }
}

bool shows_an_entry(const TGRAF& frame) {
    for (int16_t i = 0; i < frame.CountEntries(); ++i)
        if (frame.entry(i)->visibility & kShowsEntry) return true;
    return false;
}

// Whether any entry is seen.
bool draw_layers(const CellPass& cell, STAFFRANGELIST& definitions, ORVENASTATE state) {
    const MEASUREPASS& pass = cell.pass;
    MusicPlace place = cell.music_place();
    if (!pass.is_continued() && !pass.is_cut()) place.free = GetFreeRightEnd(cell) - cell.musicLeft;
    if (pass.is_continued()) state.leftLimit = state.splitOffset = place.from;
    if (pass.is_cut()) state.rightLimit = place.to;

    const StPercussion percussion(cell.definition);
    const EKeySig key(cell.staff, pass.measure, &cell.definition);
    const EKeySig shown(GetKeySig(cell.staff, pass.measure, true, nullptr, &pass.record, &cell.definition));
    const TIMESIG metre(cell.staff, pass.measure, &pass.record, &cell.definition);
    STGRAF frames(cell.staff, state.system, pass.measure);
    frames.cell = cell.report;
    const uint16_t used =
        frames.PrepTgrafsForDrawing(GFHOLD(cell.staff, pass.measure), definitions, key, metre, place);
    bool seen = false;
    for (int16_t layer = 0; layer < kLayers; ++layer) {
        if (cell.report) cell.report->BeginLayer(layer);
        if (!(used & 1 << layer)) continue;
        const INST_MEAS_LAYER_MARKER_ADDER mark(cell.staff, pass.measure, layer);
        frames.layer = state.layer = layer;
        frames.mdraw(kPassPage, state, metre, shown);
        seen |= shows_an_entry(frames.frame());
    }
    return seen;
}

void draw_music(const CellPass& cell, STAFFRANGELIST& definitions, const ORVENASTATE& state) {
    if (gPartListener) gPartListener->measure(state, cell.musicLeft, cell.musicRight);
    if (cell.pass.is_long_rest()) return DrawMultiMeasureRest(cell);
    const bool seen = draw_layers(cell, definitions, state);
    if (!HasOneNotation(definitions)) return;
    const AlternateNotation notation = cell.definition.GetAlternateNotationStuff().style;
    if (notation == kOneBarRepeat || notation == kTwoBarRepeat) DrawBarRepeatSign(cell);
    if (!seen && (notation == kNormalNotation || notation == kRhythmicNotation)) DrawMeasureRest(cell);
}

// What all staves of a measure have in common.
struct MeasureFrame {
    Lead lead, tail;
    MeasureRepeats repeats;
    MeasNumbRegionList numbers;

    MeasureFrame(const SSYSINFO& system, const MEASUREPASS& pass)
        : lead(MeasureLead(system, pass.measure, lead_place(pass))) {
        if (pass.atEnd && !pass.is_cut()) tail = MeasureTail(system, int16_t(pass.lastMeasure + 1));
        if (DrawFlags & kDrawStaves) repeats = FindRepeats(system, pass);
        if (DrawFlags & kDrawMeasureNumbers) numbers.LoadMeasNumbRegionList(pass.measure, false);
    }
};

void draw_cell(const CellPass& cell, const MeasureFrame& frame, const ORVENASTATE& state) {
    const MEASUREPASS& pass = cell.pass;
    STAFFRANGELIST definitions;
    if (!definitions.LoadStaffRangeList(cell.staff, pass.measure)) return;
    if (DrawFlags & kDrawStaves) {
        draw_staff_lines(cell, definitions, cell.own(pass.right() + frame.tail.width));
        DrawRepeats(cell, frame.repeats);
    }
    if (DrawFlags & kDrawEntries) {
        DrawSigns(cell, frame.lead, pass.barlineX);
        DrawSigns(cell, frame.tail, pass.right());
        DrawClefChanges(cell);
        draw_music(cell, definitions, state);
    }
    if (DrawFlags & kDrawPageItems) DrawMeasureTexts(cell);
    if (cell.shows(ODU())) DrawMeasureBasedGraphics(cell.staff, pass.measure);
    DrawMeasureOssias(cell);
    DrawMeasureNumbers(cell, frame.numbers);
}

}  // namespace

SystemPass::SystemPass(const SSYSINFO& system)
    : scaling_(float(system.tracker.systemScale) / 100), stretch_(GState::CurGState.horizontal_stretch) {
    const SSYSTRACKER& tracker = system.tracker;
    GState::CurGState.SetHorzStretchPercent(tracker.stretch);
    state.page = system.page ? system.page->number : int16_t(0);
    state.system = tracker.system;
    state.firstMeasure = tracker.firstMeasure, state.endMeasure = tracker.endMeasure;
    state.scaling = tracker.systemScale;
    if (tracker.lastUpTo != 0) state.splitMeasure = int16_t(tracker.endMeasure - 1);
}

SystemPass::~SystemPass() { GState::CurGState.horizontal_stretch = stretch_; }

void DrawMeasure(SSYSINFO& system, const ORVENASTATE& state, const MEASUREPASS& pass) {
    const MEAS_MARKER_ADDER mark(pass.measure);
    seq_music(system, state, pass);
    seq_dynamic(system, state, pass);
}

void seq_music(SSYSINFO& system, const ORVENASTATE& outer, const MEASUREPASS& pass) {
    ORVENASTATE state = outer;
    state.measure = pass.measure;
    const MeasureFrame frame(system, pass);
    const std::vector<ShownStaff> staves = ShownStaves(system, pass.measure);
    for (const ShownStaff& staff : staves) {
        if (pass.staff && staff.staff != pass.staff) continue;
        state.staff = staff.staff;
        const INST_MEAS_MARKER_ADDER mark(staff.staff, pass.measure);
        draw_cell(CellPass(system, staff, pass), frame, state);
    }
    if (pass.staff || !(DrawFlags & kDrawStaves)) return;
    if (pass.atStart) DrawLeftBarline(system, staves, pass);
    if (frame.lead.repeatX)
        DrawMeasureBarlines(system, staves, {.forward = pass.measure}, pass.barlineX + *frame.lead.repeatX);
    if (pass.is_cut()) return;
    Bar bar = BarBehind(system, pass.lastMeasure, pass.atEnd);
    if (bar.backward) bar.backward = pass.measure;  // the cell of a long rest is that of its first measure
    DrawMeasureBarlines(system, staves, bar, pass.right());
}
