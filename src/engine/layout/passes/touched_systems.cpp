#include "engine/layout/passes/touched_systems.h"

#include <algorithm>
#include <set>

#include "engine/engraving/shapes/shape_list.h"
#include "engine/records/tags.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/store/current_document.h"
#include "engine/store/tables/entries.h"

namespace {

// Not lyrics: a syllable decides on the hyphens of another one, however far away.
bool shows_at_its_entry(int16_t tag) {
    for (int kind = 0; kind < kDetailKinds; ++kind)
        if (std::ranges::count(eEtags[kind].tags, tag)) return kind != kLyricDetails;
    return false;
}

// Where changed records show.
class Touched {
public:
    explicit Touched(const EPage& page)
        : page_(page),
          first_(page.systems[0].tracker.firstMeasure),
          end_(page.systems[page.systems.count() - 1].tracker.endMeasure) {}

    // False: it may show anywhere.
    bool note(const RecordChange& change) {
        if (change.part && change.part != CurrOrvenaDocClass::CurrentOrvenaPart) return true;
        if (change.kind == LayoutChange::kEntry) return entries_.insert(change.key1), true;
        if (change.kind == LayoutChange::kDetail) return note_detail(change);
        return change.kind == LayoutChange::kOther && note_other(change);
    }

    // Entries and frames don't know their measures: the cells are asked for theirs.
    void find_music() {
        for (const IMTREPORT& report : page_.cells) {
            const IMTRACKER& cell = report.cell;
            if (holds_a_change(cell) || cell.flags & kCellShowsMirrors) touch(cell.measure, cell.measure);
        }
        // One that is gone has changed its frame or its neighbours.
        if (std::ranges::none_of(entries_, [this](int32_t entry) {
                return !found_.contains(entry) && HENTRY::ExistEntry(entry);
            }))
            return;
        touch(0, first_ - 1);
        touch(end_, kToTheEnd);
    }

    // Ties, beams and signs reach into the measures beside a system, and a shape depends on all that it
    // spans.
    bool shows_in(const SSYSTRACKER& system) const {
        if (systems_.contains(system.system) || meets(system.firstMeasure - 1, system.endMeasure))
            return true;
        const SSYSDISPINFO shown{.system = system.system,
                                 .firstMeasure = system.firstMeasure,
                                 .lastMeasure = int16_t(system.endMeasure - 1),
                                 .left = system.left,
                                 .right = system.right()};
        return std::ranges::any_of(CreateSSysSmartShapeList(shown), [this](const SS_LIST_ELEM& listed) {
            return meets(listed.shape.start.point.measure, listed.shape.end.point.measure);
        });
    }

private:
    bool note_other(const RecordChange& change) {
        switch (change.tag) {
            case kMeasureTag:
                if (change.key1 < first_) return false;  // the numbers of all behind it may be others
                [[fallthrough]];
            case kBeatChartTag:
            case kMeasureExpressionTag:
            case kSmartShapeMeasureMarkTag:
                return touch(change.key1, change.key1), true;
            case kFrameTag:
                return frames_.insert(change.key1), true;
            case kSmartShapeTag:
                return touch_shape(change.key1), true;
            case kSystemTag:
                return systems_.insert(change.key1), true;
            case kPageTag:
                return change.key1 != page_.number;
        }
        return false;
    }

    bool note_detail(const RecordChange& change) {
        if (change.tag == kCellTag) return touch(change.key2, change.key2), true;
        if (change.tag == kSmartShapeCentreTag) return touch_shape(change.key1), true;
        if (!shows_at_its_entry(change.tag)) return false;
        return entries_.insert(int32_t(uint32_t(change.key1) << 16 | uint32_t(change.key2))), true;
    }

    // Where it was before, its marks tell.
    void touch_shape(int32_t number) {
        if (SMARTSHAPE shape; shape.Load(uint16_t(number)))
            touch(shape.start.point.measure, shape.end.point.measure);
    }

    bool holds_a_change(const IMTRACKER& cell) {
        const GFHOLD record(cell.staff, cell.measure);
        bool changed = false;
        for (int16_t layer = 0; layer < kLayers; ++layer) {
            TGRAF frame;
            if (!record.frames[layer] || !frame.fetch_GHFRAME(cell.staff, cell.measure, layer)) continue;
            changed |= frames_.contains(record.frames[layer]);
            for (int16_t i = 0; i < frame.CountEntries(); ++i)
                if (const int32_t entry = frame.entry(i)->entnum; entries_.contains(entry))
                    changed = true, found_.insert(entry);
        }
        return changed;
    }

    void touch(int32_t from, int32_t to) { measures_.insert(std::minmax(from, to)); }
    bool meets(int32_t from, int32_t to) const {
        return std::ranges::any_of(measures_, [&](const std::pair<int32_t, int32_t>& range) {
            return range.first <= std::max(from, to) && std::min(from, to) <= range.second;
        });
    }

    const EPage& page_;
    const int16_t first_, end_;
    std::set<int32_t> entries_, found_, frames_, systems_;
    std::set<std::pair<int32_t, int32_t>> measures_;  // first and last ones
};

}  // namespace

std::vector<int16_t> UntouchedSystems(const EPage& page, std::span<const RecordChange> changes) {
    Touched touched(page);
    for (const RecordChange& change : changes)
        if (!touched.note(change)) return {};
    touched.find_music();
    std::vector<int16_t> untouched;
    for (const SSYSINFO& system : page.systems)
        if (!touched.shows_in(system.tracker)) untouched.push_back(system.tracker.system);
    return untouched;
}
