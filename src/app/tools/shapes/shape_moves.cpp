#include "app/tools/shapes/shape_moves.h"

#include <algorithm>

#include "engine/reports/find_cells.h"
#include "engine/reports/page_space.h"

namespace {

// An end stays in its system until the mouse reaches its staff in another one.
int16_t system_reached(int16_t system, int16_t staff, EHPOINT mouse) {
    const int16_t from = system;
    SSYSDISPINFO shown;
    for (int16_t i = 0; GetDispSSys(GetDispSSysID(i), shown); ++i) {
        IMTRACKER cell;
        if (FindSysIMT(shown.system, staff, shown.firstMeasure, &cell) < 0) continue;
        const OVPU y = cell.DeviceToCell(mouse).y;
        if (shown.system < from && y >= cell.bottomLine - kStaffSpace / 2) return shown.system;
        if (shown.system > from && y <= cell.topLine + kStaffSpace / 2) system = shown.system;
    }
    return system;
}

// Each changes the record as the one before has left it.
void change_segments(std::vector<LOGSHAPE>& segments, const std::function<void(LOGSHAPE&)>& change) {
    const auto hand_on = [](const LOGSHAPE& from, LOGSHAPE& to) {
        if (from.shape().number == to.shape().number) to.shape() = from.shape();
    };
    for (size_t i = 0; i < segments.size(); ++i) {
        if (i > 0) hand_on(segments[i - 1], segments[i]);
        change(segments[i]);
    }
    for (size_t i = segments.size(); i-- > 1;) hand_on(segments[i], segments[i - 1]);
}

}  // namespace

EPOINT DotsOnShapeStaff(EHPOINT dots, const LOGSHAPE& log) {
    return {to_ovpu(scaled(dots_on_page_x(dots.h), 10000, log.aspect.horizontal)),
            to_ovpu(scaled(dots_on_page_y(-dots.v), 10000, log.aspect.vertical))};
}

// ---- an end

TerminatorMove::TerminatorMove(const LOGSHAPE& before, EPOINT origin)
    : before_(before),
      frozen_(before),
      latest_(before),
      origin_(origin),
      entry_(before.segment.entry(before.tracked())),
      system_(before.segment.system.system) {
    // A new shape has no form to keep.
    if (SMARTSHAPE::Exist(before.shape().number)) frozen_.FreezeSlurAdjustments();
}

const LOGSHAPE& TerminatorMove::by(EPOINT distance) {
    if (distance == EPOINT()) return latest_ = before_;
    LOGSHAPE log = frozen_;
    const StaffPoint place{{origin_.x + distance.x, origin_.y + distance.y}, before_.aspect};
    const bool shows = log.shape().is_on_entries()    ? follow_on_entries(log, place)
                       : log.shape().is_on_measures() ? follow_on_measures(log, place)
                                                      : follow_on_lyrics(log, place.at);
    if (shows && log.Resolve()) latest_ = std::move(log);
    return latest_;
}

// On its own note it lies where it is put. Once it has met another one, it goes from note to note.
bool TerminatorMove::follow_on_entries(LOGSHAPE& log, const StaffPoint& place) {
    const ShapeSide side = log.tracked();
    const int32_t own = log.segment.entry(side).entry, other = log.segment.entry(ShapeSide(1 - side)).entry;
    const auto met = FindEntryForShape(place.device(), own == other || entry_.entry != own,
                                       log.shape().GetSmartShapeType(), entry_);
    if (met && (met->entry != other || own == other || log.shape().has(kKindBendsNote))) entry_ = *met;

    log.SetEntryEnd(side, entry_);
    for (const ShapeSide each : kShapeSides)
        log.term(each).breakAdjustment = before_.segment.term(each).breakAdjustment;
    log.SortSmartEnds(place.device());
    const bool on_another = log.CheckNewEntryAttach(before_);
    if (!log.UpdateLogPartCode()) return false;
    if (log.segment.system != before_.segment.system) log.term(log.tracked()).breakAdjustment = {};
    if (on_another) return true;

    log.term(side).breakAdjustment = frozen_.segment.term(side).breakAdjustment;
    log.AdjustTermEntryOffset(log.tracked(), place.at);
    hold_break(log, place.at.y - origin_.y);
    return true;
}

bool TerminatorMove::follow_on_measures(LOGSHAPE& log, const StaffPoint& place) {
    const ShapeSide side = log.tracked();
    system_ = system_reached(system_, log.term(side).point.staff, place.device());
    log.AdjustMeasAttachedTermPt(side, place, system_);
    if (system_ != before_.segment.system.system) log.term(side).breakAdjustment = {};
    log.SortSmartEnds(place.device());
    if (!log.UpdateLogPartCode()) return false;
    hold_break(log, place.at.y - origin_.y);
    log.CheckVertSync();
    return true;
}

// Once it is moved by hand, a word extension hangs on another point of its note.
bool TerminatorMove::follow_on_lyrics(LOGSHAPE& log, EPOINT place) const {
    log.term(log.tracked()).adjustment.flags.set_on(true);
    if (!log.Resolve()) return false;
    log.AdjustTermEntryOffset(log.tracked(), {place.x, origin_.y});
    return true;
}

// The height at the system's edge counts from the end that has moved, and is to stay.
void TerminatorMove::hold_break(LOGSHAPE& log, OVPU risen) const {
    const SMARTSHAPE& shape = log.shape();
    if (log.segment.type == kWholeShape || log.segment.type != before_.segment.type ||
        log.segment.system != before_.segment.system || shape.has(kHorizontalShape) || risen == 0)
        return;
    const auto edge = ShapeSide(1 - log.tracked());
    SSENDPTADJ& offset = log.break_adjustment(edge);
    if (!frozen_.breakHolds[edge]) {
        if (shape.flags & kBreakHeightMask) return;
        offset = {};
    }
    offset.y = ShiftedOffset(offset.y, -risen);
    offset.flags.set_on(true);
    offset.flags.SetContext(log.context);
}

// ---- any part

ShapePartMove::ShapePartMove(const LOGSHAPE& before, ControlMove how) : before_(before), how_(how) {
    if (before.TrackingTerminator()) terminator_.emplace(before, before.points.ends[before.tracked()].point);
}

LOGSHAPE ShapePartMove::by(EPOINT distance) {
    if (terminator_) return terminator_->by(distance);
    LOGSHAPE log = before_;
    if (distance == EPOINT()) return log;
    log.FreezeSlurAdjustments();
    if (log.TrackingControlPts())
        log.NudgeControls(distance, how_);
    else if (log.TrackingBreak())
        log.NudgeBreakPoint(distance);
    else
        log.NudgeSmartShape(distance);
    log.Resolve();
    return log;
}

// ---- whole segments

SegmentsMove::SegmentsMove(std::vector<LOGSHAPE> segments) : before_(std::move(segments)) {
    std::ranges::stable_sort(before_, {}, [](const LOGSHAPE& log) { return log.shape().number; });
    frozen_ = before_;
    change_segments(frozen_, &LOGSHAPE::FreezeSlurAdjustments);
}

std::vector<LOGSHAPE> SegmentsMove::by(const std::function<EPOINT(const LOGSHAPE&)>& distance) const {
    if (std::ranges::all_of(before_, [&](const LOGSHAPE& log) { return distance(log) == EPOINT(); }))
        return before_;
    std::vector<LOGSHAPE> moved = frozen_;
    change_segments(moved, [&](LOGSHAPE& log) { log.NudgeSmartShape(distance(log)); });
    return moved;
}
