// Where the caret stands in the score.
#include <algorithm>

#include "app/editing/measures/measures.h"
#include "app/shell/current_view.h"
#include "app/shell/music_view.h"
#include "app/shell/view_positions.h"
#include "app/tools/simple_entry/asks.h"
#include "app/tools/simple_entry/caret.h"
#include "app/tools/simple_entry/edited_frame.h"
#include "app/tools/simple_entry/options.h"
#include "app/tools/simple_entry/selection.h"
#include "app/tools/simple_entry/tool_state.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/scoped_value.h"
#include "platform/texts.h"
#include "platform/windows/alerts.h"
#include "texts/1300-adding-measures.h"

namespace {

// From a place that is asked for, on to the first one where the staff can be written on.
struct CaretWalk {
    const int16_t staff;
    int measure;
    ODU position;
    const bool may_add;

    // False when there is none.
    bool Run() {
        if (measure < 1) return false;
        if (const ODU start = GetMeasureStart(at()); position < start) position += start;
        for (ODU length; position >= (length = Length()); ++measure) position -= length;
        for (int next; (next = NextChance()) != measure; measure = next) {
            if (measure > CountMeasures()) return false;
            position = 0;
        }
        // Only now, so that a move that is refused adds none.
        const int missing = measure - CountMeasures();
        return missing <= 0 || (may_add && AddMeasures({.count = missing}));
    }

    int16_t at() const { return saturated<int16_t>(measure); }
    ODU Length() const { return TIMESIG(staff, std::min(at(), CountMeasures())).CalcTotalDuration(); }

    // This measure itself when it is open.
    int NextChance() const {
        if (const int16_t system = GetTmxView() == kPageView ? FindSystem(at()) : int16_t(0);
            system && !GetIUSlotFromInst(GetIUListOfSystem(system, curIUpage), staff))
            return SSPEC(system).endMeasure;
        if (STAFFSPEC(staff, at(), position).has(kStaffIsHidden)) return measure + 1;
        int16_t last_of_rest;
        return FindMultiMeasureRests(at(), at(), nullptr, &last_of_rest) ? last_of_rest + 1 : measure;
    }
};

}  // namespace

void KCEntryCursor::SetCaretLocation(int16_t staff, int16_t measure, ODU position) {
    if (gSimpleUseMIDI && staff != inst()) SetSmartMidiThruVirtChannel(staff, GetCurrentLayer());
    gCaretPlace->staff = staff;
    gCaretPlace->measure = measure;
    gCaretPlace->position = std::max(position, GetMeasureStart(measure));
    if (caretOn) SetTabModeFrom(staff, measure, odu());
    AdjustCaretPitch(0);
}

bool KCEntryCursor::CaretMoveTo(int16_t staff, int16_t measure, ODU position) {
    const bool repitching = gSimpleToolState.repitchMode;
    CaretWalk walk{staff, measure, position, gSimpleAutoAddMeasures && !repitching};
    Edit edit(kUndoAddMeasures, TTID_SimpleEntry);
    if (!walk.Run()) {
        if (walk.may_add) platform::beep();
        return false;
    }
    edit.end();
    measure = walk.at();
    if (repitching && !FindNextNoteEntry(staff, measure, walk.position)) return false;
    SetCaretLocation(staff, measure, walk.position);
    if (shown()) ScrollToCaret();
    return true;
}

void KCEntryCursor::MoveOnOrWait(int16_t staff, int16_t measure, ODU position) {
    if (!CaretMoveTo(staff, measure, position)) SetCaretLocation(staff, measure, position);
}

void KCEntryCursor::WaitBehind(int16_t staff, int16_t measure, ODU position) {
    const StValue no_new_measures(gSimpleAutoAddMeasures, false);
    MoveOnOrWait(staff, measure, position);
}

void KCEntryCursor::ScrollToCaret() const { MoveToMeasure(inst(), meas()); }

bool KCEntryCursor::IsInSight() const {
    const MusicView* view = GetCurrentMusicView();
    IMTRACKER cell;
    if (!view || find_imt(inst(), meas(), &cell) < 0) return false;
    const EHPOINT origin = view->CalcMusicOrigin();
    const EHRECT sight = view->GetMusicRect();
    return origin.h + cell.GetHardLeft() >= sight.left && origin.h + cell.GetHardRight() <= sight.right &&
           origin.v + cell.GetHardTop() >= sight.top && origin.v + cell.GetHardBottom() <= sight.bottom;
}

void KCEntryCursor::ValidateCaretPosition() {
    int16_t staff = inst(), measure = meas();
    ODU position = odu();
    if (!MSPEC::Exist(measure)) measure = 1, position = 0;
    if (!GetIUSlotFromInst(kScoreStaves, staff)) staff = GetInstFromIUSlot(kScoreStaves, 1), position = 0;
    SetCaretLocation(staff, measure, std::min(position, EditedFrame(staff, measure).End()));
}

void KCEntryCursor::MoveCaretIntoCurrentView() {
    IMTRACKER cell;
    if (IsInSight() || !GetIMT(FindLeftmostIMT(), &cell)) return;
    if (cell.staff == inst() && cell.measure == meas()) return;
    SimpleClearSelection(kForgetSelection);
    SetCaretLocation(cell.staff, cell.measure, 0);
}

void KCEntryCursor::AdjustCaretMeasure(int16_t first, int16_t count, bool deleted) {
    if (meas() < first) return;
    if (meas() < first + count)
        SetCaretLocation(inst(), deleted && first > 1 ? int16_t(first - 1) : first, 0);
    else if (deleted)
        SetCaretLocation(inst(), int16_t(meas() - count), odu());
}
