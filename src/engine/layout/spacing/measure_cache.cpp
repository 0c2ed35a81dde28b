#include "engine/layout/spacing/measure_cache.h"

#include <algorithm>

#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/fonts/active_font.h"
#include "engine/layout/pages/page_layout.h"
#include "engine/layout/spacing/leads.h"
#include "engine/layout/spacing/sign_walk.h"
#include "engine/records/staff_lists.h"
#include "engine/records/tags.h"
#include "engine/reports/drawn_system.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/pitch/key.h"
#include "engine/store/current_document.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tables/keys.h"
#include "platform/windows/busy_cursor.h"

namespace {

bool equal(const MEASMETRICS& a, const MEASMETRICS& b) {
    return a.width == b.width && a.minWidth == b.minWidth && a.leadFirst == b.leadFirst && a.lead == b.lead &&
           a.leadContinued == b.leadContinued && a.tail == b.tail && a.next == b.next && a.flags == b.flags;
}

// Clefs and keys that the staves show at a measure, as one number.
uint32_t signs_in_force(const SSYSINFO& staves, int16_t measure) {
    uint32_t hash = 2166136261u;
    const auto mix = [&hash](uint32_t value) { hash = (hash ^ value) * 16777619u; };
    for (const IMTSTAFFINFO& staff : staves.staves) {
        mix(uint16_t(GetTransposedClef(staff.record.staff, measure, 0, nullptr, &staff.definition)));
        mix(GetKeySig(staff.record.staff, measure, true));
    }
    return hash;
}

}  // namespace

void MeasureCache::mark(const RecordChange& change, uint16_t list, Marks& marks) {
    if (change.part && change.part != CurrOrvenaDocClass::CurrentOrvenaPart) return;
    const bool is_other = change.kind == LayoutChange::kOther;
    if (!is_other && change.kind != LayoutChange::kDetail) return;
    switch (KindOf(change.tag).spaces) {
        case Spaces::kNothing:
            marks.all |= is_other && (change.tag == 0 || change.key1 == kOptionsCmper);
            return;
        case Spaces::kItsMeasure: {
            const auto measure = int16_t(is_other ? change.key1 : change.key2);
            marks.measures.insert(marks.measures.end(), {measure, int16_t(measure + 1)});
            return;
        }
        case Spaces::kLines:
            // A system's own list of staves has the system's number.
            (change.tag == kStaffSlotTag && change.key1 == list ? marks.all : marks.lines) = true;
            return;
        case Spaces::kAllMeasures:
            // The staff for tapping tempos stands on no page, and comes with the first measure that is added.
            marks.all |= change.tag != kStaffTag || change.key1 != kTapTempoStaff;
            return;
    }
}

// What was measured stays with its music.
void MeasureCache::follow(MeasureMove move, Marks& marks) {
    const size_t size = measures_.size(), first = std::min(size_t(move.first), size),
                 gone = std::min(size_t(std::max(-move.by, 0)), size - first),
                 come = size_t(std::max<int>(move.by, 0));
    const auto replace = [=](auto& rows) {
        rows.erase(rows.begin() + first, rows.begin() + first + gone);
        rows.insert(rows.begin() + first, come, {});
    };
    replace(measures_);
    replace(staves_);
    for (MEASMETRICS& behind : std::span(measures_).subspan(first + come)) behind.next += move.by;

    for (int16_t& marked : marks.measures) marked = move(marked);
    for (size_t m = first; m <= first + come; ++m) marks.measures.push_back(int16_t(m));
    marks.lines = true;
}

MeasureCache::Marks MeasureCache::gather(uint16_t list) {
    Marks marks;
    const ChangeReader::Changes changes = changes_.read();
    marks.all = changes.all || forgotten_;
    for (const RecordChange& change : changes.changes) {
        if (marks.all) break;
        if (change.moves_measures())
            follow(change.move(), marks);
        else
            mark(change, list, marks);
    }
    const size_t count = size_t(CountMeasures()) + 2;
    if (count != measures_.size()) {
        // Measures that come or go change all numbers behind them, and their records tell so.
        marks.lines = true;
        marks.measures.push_back(int16_t(count - 1));
        measures_.resize(count);
        staves_.resize(count);
    }
    return marks;
}

// Whether clefs and keys at the measure are others than before. `like_before`: all signs are those of the
// measure before, and were so there.
bool MeasureCache::measure(SSYSINFO& staves, int16_t number, bool like_before) {
    SpinCursor();
    MEASMETRICS& metrics = measures_[size_t(number)];
    if (number == int(measures_.size()) - 1) {
        metrics = {};
        metrics.tail = GetTailWidth(staves, number);
        return false;
    }
    const auto before = size_t(number - 1);
    metrics = GetMeasureMetrics(staves, number, like_before ? &measures_[before] : nullptr);
    const uint32_t signs = like_before ? staves_[before] : signs_in_force(staves, number);
    return std::exchange(staves_[size_t(number)], signs) != signs;
}

void MeasureCache::measure_all(SSYSINFO& staves) {
    SignWalk signs(staves);
    bool went_on = false;
    for (int m = 1; m < int(measures_.size()); ++m) {
        const bool goes_on = signs.goes_on_at(int16_t(m));
        measure(staves, int16_t(m), goes_on && went_on);
        went_on = goes_on;
    }
    forgotten_ = false;
}

bool MeasureCache::update(uint16_t list) {
    list_ = list;
    Marks marks = gather(list);
    if (!marks.all && marks.measures.empty()) return marks.lines;

    const ESCALING scaling(100);
    const SAVEFONT font;
    SSYSTRACKER tracker;
    tracker.staffList = list;
    tracker.firstMeasure = 1;
    SSYSINFO staves(tracker, nullptr);
    LoadStaves(staves);
    if (marks.all) return measure_all(staves), true;

    std::ranges::sort(marks.measures);
    const int end = int(measures_.size());
    bool changed = marks.lines;
    int next = 1;
    for (const int16_t marked : marks.measures) {
        // Another clef or key is in the leads of all lines, up to the next change.
        for (int m = std::max<int>(marked, next); m < end; ++m) {
            const MEASMETRICS before = measures_[size_t(m)];
            const bool other_signs = measure(staves, int16_t(m));
            // Where staves have sizes of their own, a sign can be the widest that isn't so here. And a line
            // can end between the notes of a measure that may be split.
            changed |= other_signs || !equal(before, measures_[size_t(m)]) || before.flags & kCanBeSplit;
            next = m + 1;
            if (!other_signs) break;
        }
    }
    return changed;
}
