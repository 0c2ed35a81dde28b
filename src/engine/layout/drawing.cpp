#include "engine/layout/drawing.h"

#include <algorithm>
#include <vector>

#include "engine/engraving/staff_frames.h"
#include "engine/engraving/staff_lines.h"
#include "engine/engraving/system_shapes.h"
#include "engine/engraving/ties.h"
#include "engine/graphics/active_font.h"
#include "engine/graphics/colors.h"
#include "engine/graphics/gstate.h"
#include "engine/graphics/object_marks.h"
#include "engine/graphics/scaling.h"
#include "engine/layout/barlines.h"
#include "engine/layout/clef_changes.h"
#include "engine/layout/leads.h"
#include "engine/layout/page_layout.h"
#include "engine/layout/update.h"
#include "engine/reports/cell.h"
#include "engine/reports/drawing_state.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page.h"
#include "engine/reports/page_space.h"
#include "engine/score/cells.h"
#include "engine/score/clefs.h"
#include "engine/score/key.h"
#include "engine/score/measure.h"
#include "engine/score/percussion.h"
#include "engine/score/separations.h"
#include "engine/score/systems.h"
#include "engine/score/time_signature.h"
#include "engine/store/option_variables.h"

namespace {

constexpr OVPU kWidthOfNewMeasure = 600;  // of one that has none yet

class StMusicLeft {
public:
    explicit StMusicLeft(OVPU x) : before_(GState::CurGState.music_left) { GState::CurGState.music_left = x; }
    ~StMusicLeft() { GState::CurGState.music_left = before_; }

private:
    OVPU before_;
};

class StTopStaffLine {
public:
    explicit StTopStaffLine(OVPU y) : before_(SetTopStaffLinePos(y)) {}
    ~StTopStaffLine() { SetTopStaffLinePos(before_); }

private:
    OVPU before_;
};

// From the left barline on.
std::vector<MEASUREPASS> place_measures(SSYSINFO& system) {
    std::vector<MEASUREPASS> passes;
    OVPU x = system.tracker.left;
    for (int16_t m = system.tracker.firstMeasure; m < system.tracker.endMeasure; ++m) {
        const MSPEC record(m);
        MEASUREPASS pass;
        pass.measure = m;
        pass.atStart = m == system.tracker.firstMeasure;
        pass.stretch = system.tracker.stretch;
        pass.barlineX = x;
        pass.left = x + GetLeadWidth(system, m, pass.atStart);
        pass.width =
            OVPU(scaled(record.width > 0 ? record.width : kWidthOfNewMeasure.value, pass.stretch, 10000));
        x = pass.left + pass.width;
        passes.push_back(pass);
    }
    // What rounding left over goes into the last measure, so that the line ends at the margin.
    if (!passes.empty() && system.page && system.page->number > 0 && system.tracker.system > 0) {
        const OVPU end =
            system.tracker.left + GetSystemWidth(SSPEC(system.tracker.system), system.page->record);
        const OVPU rest = end - x - GetTailWidth(system, system.tracker.endMeasure);
        if (std::abs(rest.value) <= int32_t(passes.size())) x += rest, passes.back().width += rest;
    }
    system.tracker.origin = passes.empty() ? x : passes.front().left;
    system.tracker.width = x - system.tracker.left;
    return passes;
}

IMTRACKER cell_of(const SSYSINFO& system, const IMTSTAFFINFO& staff, const MEASUREPASS& pass) {
    const SSYSTRACKER& tracker = system.tracker;
    IMTRACKER cell;
    cell.system = tracker.system, cell.staffList = tracker.staffList;
    cell.slot = staff.slot, cell.staff = staff.record.staff, cell.measure = pass.measure;
    cell.trackType = staff.record.GetIUTrackType();
    cell.x = pass.left, cell.width = pass.width, cell.barlineX = pass.barlineX;
    cell.systemScale = cell.staffScale = tracker.systemScale;
    cell.stretch = pass.stretch;
    cell.pageOffset = tracker.top;
    cell.referenceY = tracker.top + staff.record.separation;
    cell.topLine = staff.definition.GetStaffTopOVPU(cell.referenceY);
    cell.bottomLine = staff.definition.GetStaffBottomOVPU(cell.referenceY);
    cell.lineSpacing = staff.definition.GetLineSpacingOFIX();
    cell.tablature = staff.definition.is_tablature();
    cell.clef = GetTransposedClef(cell.staff, cell.measure, 0, nullptr, &staff.definition);
    cell.keyValue = GetKeySig(cell.staff, cell.measure, true);
    if (pass.atStart) cell.flags |= kCellStartsSystem | kCellDrawnAtStart;
    if (staff.hidden) cell.flags |= kCellDrawsNothing;
    return cell;
}

void draw_layers(const SSYSINFO& system, const IMTSTAFFINFO& staff, ORVENASTATE state,
                 const MEASUREPASS& pass) {
    const MSPEC record(pass.measure);
    const OVPU front = OVPU(GetFrontMusicSepar(DefMusSepar, record));
    const OVPU music = pass.width - front - OVPU(GetBackMusicSepar(DefMusSepar, record));
    const OVPU reference = system.tracker.top + staff.record.separation;
    const StMusicLeft left(pass.left + front);
    const StTopStaffLine top(staff.definition.GetStaffTopOVPU(reference));

    STAFFRANGELIST definitions;
    definitions.LoadStaffRangeList(staff.record.staff, pass.measure);
    const StPercussion percussion(definitions.GetStaffSpec(0));
    const EKeySig key(staff.record.staff, pass.measure);
    const TIMESIG metre(staff.record.staff, pass.measure, &record);
    const GFHOLD cell(staff.record.staff, pass.measure);

    STGRAF frames(staff.record.staff, state.system, pass.measure);
    frames.cell = GetIMTReport(FindSysIMT(state.system, state.staff, pass.measure, nullptr));
    const OVPU natural = OVPU(scaled(music.value, 10000, pass.stretch));
    const uint16_t used = frames.PrepTgrafsForDrawing(
        cell, definitions, key, metre, {.width = music, .naturalWidth = natural, .reference = reference});
    const EKeySig shown(GetKeySig(staff.record.staff, pass.measure, true));
    for (int16_t layer = 0; layer < kLayers; ++layer) {
        if (frames.cell) frames.cell->BeginLayer(layer);
        if (!(used & 1 << layer)) continue;
        const INST_MEAS_LAYER_MARKER_ADDER mark(state.staff, state.measure, layer);
        frames.layer = state.layer = layer;
        frames.mdraw(kPassPage, state, metre, shown);
    }
}

}  // namespace

void seq_music(SSYSINFO& system, const ORVENASTATE& outer, const MEASUREPASS& pass) {
    ORVENASTATE state = outer;
    state.measure = pass.measure;
    const OVPU right = pass.left + pass.width;
    const bool last = pass.measure + 1 == system.tracker.endMeasure;
    const OVPU tail = last ? GetTailWidth(system, system.tracker.endMeasure) : OVPU();
    for (const IMTSTAFFINFO& staff : system.staves) {
        if (staff.hidden || (pass.staff && staff.record.staff != pass.staff)) continue;
        state.staff = staff.record.staff;
        const INST_MEAS_MARKER_ADDER mark(state.staff, state.measure);
        if (DrawFlags & kDrawStaves) {
            DrawStaffLines(staff.definition, pass.barlineX, right + tail,
                           system.tracker.top + staff.record.separation);
        }
        if (DrawFlags & kDrawEntries) {
            draw_layers(system, staff, state, pass);
            DrawClefChanges(staff, pass, system.tracker.top + staff.record.separation, last,
                            GetIMTReport(FindSysIMT(state.system, state.staff, pass.measure, nullptr)));
        }
    }

    if (DrawFlags & kDrawEntries) {
        DrawLead(system, pass.measure, pass.atStart, pass.barlineX);
    }
    if (DrawFlags & kDrawStaves) DrawMeasureBarlines(system, pass.measure, false, right);
}

// Measure expressions don't show yet.
void seq_dynamic(SSYSINFO&, const ORVENASTATE&, const MEASUREPASS&) {}

std::vector<MEASUREPASS> PlaceMeasures(SSYSINFO& system, ORVENASTATE& state) {
    const SSYSTRACKER& tracker = system.tracker;
    const std::vector<MEASUREPASS> passes = place_measures(system);
    for (const MEASUREPASS& pass : passes)
        for (const IMTSTAFFINFO& staff : system.staves)
            if (system.page) system.page->AddIMT(cell_of(system, staff, pass));
    state.system = tracker.system;
    state.firstMeasure = tracker.firstMeasure, state.endMeasure = tracker.endMeasure;
    state.scaling = tracker.systemScale;
    return passes;
}

void DrawSystem(SSYSINFO& system, ORVENASTATE& state, bool draw) {
    const SSYSTRACKER& tracker = system.tracker;
    const ESCALING scaling(float(tracker.systemScale) / 100);
    LoadStaves(system);
    const std::vector<MEASUREPASS> passes = PlaceMeasures(system, state);
    if (!draw) return;

    TIELIST ties;
    const StTieList receives(&ties);
    SSYSDISPINFO shown;
    GetDispSSys(tracker.system, shown);
    DrawSystemShapes(shown, kShapesOnMeasures);
    if (DrawFlags & kDrawStaves) DrawMeasureBarlines(system, tracker.firstMeasure, true, tracker.left);
    for (const MEASUREPASS& pass : passes) {
        const MEAS_MARKER_ADDER mark(pass.measure);
        seq_music(system, state, pass);
        seq_dynamic(system, state, pass);
    }
    ties.Draw();
    DrawSystemShapes(shown, kShapesOnEntries | kShapesOnLyrics);
    DrawMirrorSmartShapes(shown);
}

bool DrawScrollView(EPage& page, int16_t measure, const ERECT* area, uint16_t list, int16_t percent) {
    if (!MSPEC::Exist(measure) || !CountInstruments(list)) return false;
    const StCurrentEPage current(page);
    const SAVEFONT font;
    const SAVECOLOR color;
    page.ClearReports();
    page.number = 0;
    page.staffList = list;
    page.viewScale = percent * 100;

    SSYSTRACKER tracker;
    tracker.system = kScrollSystem;
    tracker.staffList = list;
    tracker.firstMeasure = measure;
    tracker.endMeasure = int16_t(CountMeasures() + 1);
    tracker.left = area ? area->left : OVPU();
    tracker.top = area ? area->top : OVPU();
    tracker.systemScale = percent * 100;
    SSYSINFO* system = page.AddSSys(tracker);
    ORVENASTATE state;
    DrawSystem(*system, state, true);
    return true;
}

bool DrawPage(EPage& page, uint16_t list, const ERECT*, bool draw, RECALC_MODE) {
    EnsureLayout(list, page.number);
    if (!page.record.LoadPageSpec(page.number)) return false;
    const StCurrentEPage current(page);
    const SAVEFONT font;
    const SAVECOLOR color;
    const double view = GState::CurGState.document_scaling;
    page.ClearReports();
    page.staffList = list;
    page.viewScale = rounded(view * 100);
    ERECT paper, margins;
    page.record.GetPageRect(paper);
    page.record.GetMarginRect(margins);
    const EHPOINT corner = page_to_hard({OVPU(paper.right * (view / 100)), 0});
    page.paper = {0, 0, corner.v, corner.h};

    const PAGESPEC next(int16_t(page.number + 1));
    for (int16_t number = page.record.firstSystem; number > 0 && number != next.firstSystem; ++number) {
        SSPEC record;
        if (!record.Load(number)) break;
        const int32_t reduction = std::max(record.ComputeReduction(), 1);
        const auto in_system = [&](OVPU v) { return OVPU(scaled(v.value, 10000, reduction)); };
        SSYSTRACKER tracker;
        tracker.system = number;
        tracker.staffList = GetIUListOfSystem(number, list);
        tracker.firstMeasure = record.startMeasure, tracker.endMeasure = record.endMeasure;
        tracker.left = in_system(margins.left + OVPU(record.leftMargin));
        tracker.top = in_system(GetSystemTop(page.number, number));
        tracker.systemScale = rounded(view * reduction / 100);
        tracker.stretch = record.GetHorzStretch();
        ORVENASTATE state;
        state.page = page.number;
        DrawSystem(*page.AddSSys(tracker), state, draw);
    }
    return true;
}
