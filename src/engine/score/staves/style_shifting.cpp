#include "engine/score/staves/staff_styles.h"

// Measures and time come and go under the styles. Ends are moved as the places behind them, so that a style
// grows by what is put inside of it, and not by what is put behind it.

namespace {

constexpr int16_t kToTheEndOfPiece = 32767;

// One ODU on, by stored positions and by real lengths.
void next_position(MEASPOINT& point) { point.Increment(); }
void next_time(MEASPOINT& point) { point.AddDuration(1, true); }

enum class Moving { kAll, kAllButWholeMeasures };

// `move` gets a place, and whether it is an end.
template <class Step, class Move>
bool shift(STAFFSTYLE_ASSIGN_LIST& list, Step step, Move move, Moving moving = Moving::kAll) {
    bool changed = false;
    for (int32_t i = list.count(); i-- > 0;) {
        if (moving == Moving::kAllButWholeMeasures &&
            STAFFSTYLE(list[i].assignment.style).IsFullMeasureStyle())
            continue;
        StoredRange& stored = list[i].assignment.range;
        const MEASRANGE old = stored;
        MEASRANGE now = old;
        move(now.start, false);
        if (old.end.measure != kToTheEndOfPiece) {
            step(now.end);
            move(now.end, true);
            if (now.end <= now.start) {
                list.DeleteItem(i);
                changed = true;
                continue;
            }
            now.end.Decrement();
        }
        changed |= now != old;
        stored = now;
    }
    return changed;
}

}  // namespace

bool STAFFSTYLE_ASSIGN_LIST::InsertMeasures(MEASPOINT at, int16_t n) {
    const MEASPOINT start(at.measure, 0);
    return shift(*this, next_position, [=](MEASPOINT& point, bool is_end) {
        if (is_end ? point > start : point >= start) point.AddMeasures(n);
    });
}

bool STAFFSTYLE_ASSIGN_LIST::DeleteMeasures(MEASPOINT at, int16_t n) {
    const MEASPOINT start(at.measure, 0), end(int16_t(at.measure + n), 0);
    return shift(*this, next_position, [=](MEASPOINT& point, bool) {
        if (point >= end)
            point.AddMeasures(int16_t(-n));
        else if (point > start)
            point = start;
    });
}

bool STAFFSTYLE_ASSIGN_LIST::InsertDuration(MEASPOINT at, ODU duration) {
    const auto move = [=](MEASPOINT& point, bool is_end) {
        if (is_end ? point > at : point >= at) point.AddDuration(duration, true);
    };
    return shift(*this, next_time, move, Moving::kAllButWholeMeasures);
}

bool STAFFSTYLE_ASSIGN_LIST::DeleteDuration(MEASPOINT at, ODU duration) {
    MEASPOINT end = at;
    end.AddDuration(duration, true);
    return shift(*this, next_time, [=](MEASPOINT& point, bool) {
        if (point >= end)
            point.AddDuration(-duration, true);
        else if (point > at)
            point = at;
    });
}

bool STAFFSTYLE_ASSIGN_LIST::DeleteRange(const MEASRANGE& range) {
    return DeleteDuration(range.start, range.CalcRangeDuration());
}
