// Where the caret stands in the score.
#include <algorithm>
#include <map>
#include <utility>
#include <vector>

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
#include "engine/store/current_document.h"
#include "engine/store/notices.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/measure_move.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/open_edit.h"
#include "engine/store/undo/undo_info.h"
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

// Measures that came or went since the program started, for carets in all views to follow.
struct NotedMove {
    int16_t document;
    MeasureMove move;
    bool in_history;  // undo or redo did it
};
std::vector<NotedMove> moves;

const Listener kNotesMoves(notices::measures_moved, Turn::kViews, [](MeasureMove move) {
    moves.push_back({CurrOrvenaDocClass::CurrentOrvenaDocument, move, !ChangesOfOpenEdit()});
});

// In the current document, without what was undone.
std::vector<MeasureMove> MovesSince(size_t moment) {
    std::vector<MeasureMove> since;
    for (; moment < moves.size(); ++moment) {
        const auto& [document, move, in_history] = moves[moment];
        if (document != CurrOrvenaDocClass::CurrentOrvenaDocument) continue;
        if (in_history && !since.empty() && since.back() == move.reversed())
            since.pop_back();
        else
            since.push_back(move);
    }
    return since;
}

// Where the caret was before a step cleared the music there, and which measures that were.
PerView<std::map<uint32_t, std::pair<CaretPlace, MeasureMove>>> cleared_places;

const Listener kComesBack(notices::step_undone, Turn::kViews, [](const DOCUNDOINFO& step) {
    const auto found = cleared_places->find(step.id);
    if (found == cleared_places->end()) return;
    const auto& [place, cleared] = found->second;
    const bool is_still_there =
        gCaretPlace->staff == place.staff && cleared.takes(gCaretPlace->Now().measure);
    if (is_still_there) gCaretPlace = place;
});

}  // namespace

CaretPlace CaretPlace::Now() const {
    CaretPlace now = *this;
    int before = measure - 1;
    bool at_start = position <= GetMeasureStart(measure), lost_measure = false;
    for (const MeasureMove& move : MovesSince(moment)) {
        if (move.takes(now.measure))
            now.measure = move.first, at_start = lost_measure = true;
        else
            now.measure = move(now.measure);
        if (before >= move.first) before = std::max(before + move.by, move.first - 1);
    }
    if (!at_start) return now;
    // New measures behind the one before are there to be filled, unless they came with music.
    const int16_t own = now.measure;
    now.measure = int16_t(before + 1);
    while (now.measure < own && EditedFrame(staff, now.measure).CountEntries()) ++now.measure;
    now.position = GetMeasureStart(now.measure);
    if (lost_measure && now.measure == own && own > 1) now.position = EditedFrame(staff, --now.measure).End();
    return now;
}

void KCEntryCursor::AdjustCaretMeasure(int16_t first, int16_t count) {
    const MeasureMove cleared{first, int16_t(-count)};
    if (!cleared.takes(meas())) return;
    DOCUNDOINFO step;
    step.GetCurrentUndoInfo(false);
    cleared_places->emplace(step.id, std::pair(CaretPlace(gCaretPlace), cleared));
    SetCaretLocation(inst(), first, 0);
}

void KCEntryCursor::SetCaretLocation(int16_t staff, int16_t measure, ODU position) {
    SetPlace({staff, measure, std::max(position, GetMeasureStart(measure)), staffPos(), moves.size()});
}

void KCEntryCursor::SetPlace(const CaretPlace& place) {
    if (gSimpleUseMIDI && place.staff != inst()) SetSmartMidiThruVirtChannel(place.staff, GetCurrentLayer());
    gCaretPlace = place;
    if (caretOn) SetTabModeFrom(inst(), meas(), odu());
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

bool KCEntryCursor::IsInSight(int16_t measure) const {
    const MusicView* view = GetCurrentMusicView();
    IMTRACKER cell;
    if (!view || find_imt(inst(), measure, &cell) < 0) return false;
    const EHPOINT origin = view->CalcMusicOrigin();
    const EHRECT sight = view->GetMusicRect();
    return origin.h + cell.GetHardLeft() >= sight.left && origin.h + cell.GetHardRight() <= sight.right &&
           origin.v + cell.GetHardTop() >= sight.top && origin.v + cell.GetHardBottom() <= sight.bottom;
}

void KCEntryCursor::ValidateCaretPosition() {
    int16_t staff = inst(), measure = meas();
    ODU position = odu();
    // Behind the last one, lest the next note replace the first of the piece.
    if (!MSPEC::Exist(measure)) measure = std::max<int16_t>(CountMeasures(), 1), position = ODU::max();
    if (!GetIUSlotFromInst(kScoreStaves, staff)) staff = GetInstFromIUSlot(kScoreStaves, 1), position = 0;
    position = std::min(position, EditedFrame(staff, measure).End());
    if (staff == inst() && measure == meas() && position == odu())
        SetPlace(gCaretPlace);  // as it was chosen: undo may lead back there
    else
        SetCaretLocation(staff, measure, position);
}

void KCEntryCursor::MoveCaretIntoCurrentView() {
    IMTRACKER cell;
    if (IsInSight() || !GetIMT(FindLeftmostIMT(), &cell)) return;
    if (cell.staff == inst() && cell.measure == meas()) return;
    SimpleClearSelection(kForgetSelection);
    SetCaretLocation(cell.staff, cell.measure, 0);
}
