#include "engine/layout/pages/page_filling.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "engine/layout/pages/even_systems.h"
#include "engine/layout/pages/lines.h"
#include "engine/layout/pages/locks.h"
#include "engine/layout/pages/page_distances.h"
#include "engine/layout/pages/page_layout.h"
#include "engine/layout/pages/system_records.h"
#include "engine/layout/spacing/leads.h"
#include "engine/layout/spacing/measure_cache.h"
#include "engine/records/page_format.h"
#include "engine/reports/drawn_system.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/separations.h"
#include "engine/score/pages/systems.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/edits.h"

namespace {

constexpr uint16_t kKeepsStretch = 0x0004;  // SSPEC::systemFlags
constexpr uint16_t kOwnStaves = kSystemHasOwnStaves | kSystemHasStaffSizes;

SplitPlaces split_places(int16_t measure) {
    const MSPEC record(measure);
    const ODU duration = record.GetMeasureDuration();
    SplitPlaces split;
    split.front = OVPU(GetFrontMusicSepar(DefMusSepar, record));
    const OVPU music = OVPU(record.width) - split.front - OVPU(GetBackMusicSepar(DefMusSepar, record));
    for (const ODU time : LoadSplitPoints(measure))
        split.places.push_back(split.front + OduToOvpuExt(measure, time, uint16_t(record.positioning()),
                                                          music, duration, 0, kFromMusicStart));
    return split;
}

// Rising and apart: of two that overlap the later one wins.
std::vector<MeasureLock> load_locks() {
    std::vector<MeasureLock> locks;
    for (int16_t first = 0; FREEZMEAS::Sweep(first) && first <= CountMeasures();) {
        const MeasureLock lock{first, std::min(FREEZMEAS(first).endMeasure, int16_t(CountMeasures() + 1))};
        if (lock.end <= lock.first) continue;
        if (!locks.empty()) locks.back().end = std::min(locks.back().end, first);
        locks.push_back(lock);
    }
    return locks;
}

// Margins, distances, scales and flags.
bool same_values(SSPEC a, const SSPEC& b) {
    a.startMeasure = b.startMeasure, a.endMeasure = b.endMeasure;
    a.SetHorzStretch(b.GetHorzStretch());
    return std::memcmp(&a, &b, kSystemBytes) == 0;
}
bool equal(const SSPEC& a, const SSPEC& b) { return std::memcmp(&a, &b, kSystemBytes) == 0; }

bool has_own_leads(const SSPEC& system) { return system.systemFlags & kOwnStaves; }

// A system with staves of its own, or of other sizes, has leads of its own.
std::vector<MEASMETRICS> own_metrics(const MeasureCache& cache, const SSPEC& system, const MusicLine& line) {
    SSYSTRACKER tracker;
    tracker.system = system.systemNumber;
    tracker.staffList = system.systemFlags & kSystemHasOwnStaves ? uint16_t(tracker.system) : cache.list();
    tracker.firstMeasure = line.first;
    SSYSINFO staves(tracker, nullptr);
    LoadStaves(staves);
    std::vector<MEASMETRICS> measures(cache.measures().begin(), cache.measures().end());
    for (int16_t m = line.first; m < line.end + (line.upTo != 0); ++m)
        measures[size_t(m)] = GetMeasureMetrics(staves, m);
    measures[size_t(line.end)].tail = GetTailWidth(staves, line.end);
    return measures;
}

// Of a line whose measures are settled; `before` is that of the line above it.
int32_t stretch_of(const MeasureCache& cache, std::span<const MeasureLock> locks, const SSPEC& system,
                   const MusicLine& line, int32_t before) {
    const std::vector<MEASMETRICS> own =
        has_own_leads(system) ? own_metrics(cache, system, line) : std::vector<MEASMETRICS>();
    const LineBreaker breaker(own.empty() ? cache.measures() : own, locks, split_places);
    const bool goes_on = line.first > 1 && (line.from != 0 || !breaker.begins_system(line.first));
    MusicLine justified = line;
    breaker.justify(justified);
    breaker.relax(justified, goes_on ? before : kAsSpaced);
    return justified.stretch;
}

MusicLine stored_line(const SSPEC& system, const PAGESPEC& page, std::span<const MeasureLock> locks) {
    MusicLine line;
    line.first = system.startMeasure, line.end = system.endMeasure;
    line.room = GetSystemWidth(system, page);
    line.locked = std::ranges::count(locks, line.first, &MeasureLock::first);
    if (FROZENSPLIT split; split.LoadFROZENSPLIT(system.systemNumber)) {
        if (split.secondMeasure == line.first) line.from = OVPU(split.splitPosition);
        if (split.firstMeasure == line.end && line.end <= CountMeasures())
            line.upTo = OVPU(split.firstPosition);
    }
    return line;
}

class PageFiller {
public:
    PageFiller(const MeasureCache& cache, PageFilling how)
        : how_(how),
          cache_(cache),
          format_(GetCurrentPageFormat()),
          measures_(cache.measures()),
          locks_(load_locks()),
          breaker_(measures_, locks_, split_places),
          distances_(format_.systemDistance) {
        for (SSPEC system; old_.size() < INT16_MAX && system.Load(int16_t(old_.size() + 1));)
            old_.push_back(system);
        by_start_ = old_;
        std::ranges::stable_sort(by_start_, {}, &SSPEC::startMeasure);
    }

    // What the user has set for a system stays with its number, until its music begins a system of another
    // one.
    bool run() {
        fill();
        if (music_moved()) {
            follow_music_ = true;
            fill();
        }
        return save();
    }
    // Some system has other staves than those whose height it was given a place for.
    bool has_other_heights() const { return other_heights_; }

private:
    struct System {
        SSPEC record;
        MusicLine line;
        bool isMoved = false;  // by somebody, down or up
    };
    struct Page {
        int16_t number;
        PAGESPEC record;
    };

    void fill() {
        systems_.clear();
        pages_.clear();
        LinesAhead lines(breaker_);
        const int16_t count = CountMeasures();
        OVPU from;
        for (int16_t measure = 1; measure <= count;) {
            const auto number = int16_t(systems_.size() + 1);
            System system{values_for(number, measure), {}};
            const OVPU height = -system.record.GetSystemHeight(true);
            const bool begins_page =
                systems_.empty() || (from == 0 && measures_[size_t(measure)].flags & kBeginsPage);
            if (begins_page || !join_page(system, height, measure)) open_page(number);
            left_ -= height;
            const PAGESPEC& page = pages_.back().record;
            const OVPU room = GetSystemWidth(system.record, page);
            system.line = lines.next(measure, from, room, number == 1 ? usual_room(page) : room);
            systems_.push_back(system);
            measure = system.line.end, from = system.line.upTo;
            if (number == INT16_MAX) break;
        }
    }

    bool music_moved() const {
        if (how_.resetSystems || old_.size() < 2) return false;
        const auto as_the_second = [&](const SSPEC& system) { return same_values(system, old_[1]); };
        if (std::all_of(old_.begin() + 1, old_.end(), as_the_second)) return false;
        for (size_t i = 0; i < systems_.size(); ++i) {
            const SSPEC* old = old_system(int16_t(i + 1), systems_[i].line.first);
            if (old && old->systemNumber != int16_t(i + 1)) return true;
        }
        return false;
    }

    // The one that began where the system of this number does now. Several can begin within one long measure.
    const SSPEC* old_system(int16_t number, int16_t measure) const {
        auto found = std::ranges::lower_bound(by_start_, measure, {}, &SSPEC::startMeasure);
        while (--number > 0 && systems_[size_t(number - 1)].line.first == measure && found != by_start_.end())
            ++found;
        return found != by_start_.end() && found->startMeasure == measure ? &*found : nullptr;
    }

    SSPEC values_for(int16_t number, int16_t measure) const {
        const SSPEC* source = follow_music_ ? old_system(number, measure) : nullptr;
        if (!source && size_t(number) <= old_.size()) source = &old_[size_t(number - 1)];
        if (source && !how_.resetSystems) return *source;
        SSPEC fresh;
        fresh.InitToDefault(number, measure, 0, format_);
        return fresh;
    }

    // Puts the system below those that are on the page, when that has room. One that didn't stand there takes
    // the distance of the one above. What is decided here comes out again from the records that are left
    // behind.
    bool join_page(System& system, OVPU height, int16_t measure) {
        int16_t& distance = system.record.distanceBetweenSystems;
        const auto fits = [&](int16_t other) {
            if (height - OVPU(other) > left_) return false;
            distance = other;
            return true;
        };
        bool joins;
        if (how_.resetSystems) {
            joins = fits(distance);
        } else {
            const Page& page = pages_.back();
            const bool is_second = systems_.size() == size_t(page.record.firstSystem);
            system.isMoved = distances_.is_moved(system.record);
            const bool has_own =
                system.isMoved || is_second || distances_.page_of(system.record) == page.number;
            const int16_t there =
                is_second ? distances_.usual() : systems_.back().record.distanceBetweenSystems;
            joins = (has_own && fits(distance)) ||
                    ((!system.isMoved || distance == distances_.usual()) && fits(there)) ||
                    (distances_.held(page.number, measure) && close_up(system, height));
            if (!joins && !system.isMoved) distance = distances_.usual();
        }
        if (joins) left_ += OVPU(distance);
        return joins;
    }

    // The music of the page needs more lines than before: they stand closer together, the last of them too.
    bool close_up(System& last, OVPU height) {
        std::vector<System*> lower;
        for (size_t i = size_t(pages_.back().record.firstSystem); i < systems_.size(); ++i)
            lower.push_back(&systems_[i]);
        OVPU free = left_ - height;
        for (const System* system : lower) free -= OVPU(system->record.distanceBetweenSystems);
        lower.push_back(&last);
        if (free < 0 || std::ranges::any_of(lower, &System::isMoved)) return false;
        left_ = free + height;
        for (size_t i = 0; i < lower.size(); ++i) {
            const OVPU gap = EvenGap(free, i + 1, lower.size() + 1);
            lower[i]->record.distanceBetweenSystems = saturated<int16_t>(-gap.value);
            if (lower[i] != &last) left_ -= gap;
        }
        return true;
    }

    // The next one that isn't kept free of music.
    void open_page(int16_t first_system) {
        Page page{pages_.empty() ? int16_t(0) : pages_.back().number, {}};
        if (page.number == INT16_MAX) return;
        bool exists;
        do {
            ++page.number;
            exists = page.record.LoadPageSpec(page.number);
        } while (exists && page.record.firstSystem == kPageWithoutMusic && page.number < INT16_MAX);
        if (!exists) page.record.InitToDefault(page.number, 0, format_);
        left_ = page.record.GetLayoutSpace();
        page.record.firstSystem = first_system;
        pages_.push_back(page);
    }

    // Of all systems but the first one, which is indented.
    OVPU usual_room(const PAGESPEC& page) const {
        SSPEC system;
        system.InitToDefault(2, 0, 0, format_);
        return GetSystemWidth(system, page);
    }

    // Its measures are what they were, or fewer: nothing is hidden that would be missed.
    static bool keeps_staves(const SSPEC& old, const SSPEC& now) {
        return old.startMeasure <= now.startMeasure && now.endMeasure <= old.endMeasure;
    }

    // Staves and their sizes are those of the system that began at its measure. Until they are moved they lie
    // under that one's number, which the record gets and which is answered; 0: it has none.
    int16_t take_staves(int16_t number, SSPEC& record) {
        const SSPEC* old = how_.resetSystems ? nullptr : old_system(number, record.startMeasure);
        if (old && old->systemFlags & kSystemHasOwnStaves && !keeps_staves(*old, record)) old = nullptr;
        const uint16_t own = old ? old->systemFlags & kOwnStaves : 0;
        const int16_t from = old ? old->systemNumber : int16_t(0);
        other_heights_ |= (record.systemFlags & kOwnStaves) != own || (own && from != record.systemNumber);
        record.systemFlags = uint16_t((record.systemFlags & ~kOwnStaves) | own);
        return record.systemNumber = from;
    }

    bool save() {
        std::vector<int16_t> records_from(systems_.size() + 1);
        bool moved = systems_.size() < old_.size();
        std::vector<SSPEC> records;
        for (System& system : systems_) {
            const auto number = int16_t(records.size() + 1);
            SSPEC& record = system.record;
            record.startMeasure = system.line.first, record.endMeasure = system.line.end;
            records_from[size_t(number)] = take_staves(number, record);
            if (has_own_leads(record)) {
                const int32_t before = records.empty() ? kAsSpaced : records.back().GetHorzStretch();
                system.line.stretch = stretch_of(cache_, locks_, record, system.line, before);
            }
            const bool keep =
                record.systemFlags & kKeepsStretch && breaker_.fits(system.line, record.GetHorzStretch());
            if (!keep) record.SetHorzStretch(system.line.stretch);
            record.systemNumber = number;
            moved |= records_from[size_t(number)] != number;
            records.push_back(record);
        }

        Edit edit(kUndoNameLayout);
        bool changed = false;
        if (moved) changed |= MoveSystemRecords(records_from);
        for (size_t i = 0; i < records.size(); ++i) {
            if (i < old_.size() && equal(records[i], old_[i])) continue;
            records[i].Save();
            changed = true;
        }
        for (size_t i = old_.size(); i > records.size(); --i, changed = true) SSPEC::Delete(int16_t(i));
        changed |= save_splits() | save_pages();
        edit.end();
        return changed;
    }

    bool save_splits() const {
        bool changed = false;
        for (size_t i = 0; i < std::max(systems_.size(), old_.size()); ++i) {
            FROZENSPLIT stored, split;
            const auto number = int16_t(i + 1);
            const bool exists = stored.LoadFROZENSPLIT(number);
            if (i < systems_.size() && systems_[i].line.is_cut()) {
                const MusicLine& line = systems_[i].line;
                if (line.upTo != 0) {
                    split.firstMeasure = line.end;
                    split.firstPosition = int16_t(line.upTo);
                }
                if (line.from != 0) {
                    const OVPU end = line.first == line.end ? line.upTo : OVPU(MSPEC(line.first).width);
                    split.secondMeasure = line.first;
                    split.splitPosition = int16_t(line.from);
                    split.splitLength = int16_t(end - line.from);
                }
            }
            if (split == stored) continue;
            if (split == FROZENSPLIT() && exists)
                FROZENSPLIT::Delete(number);
            else
                split.SaveFROZENSPLIT(number);
            changed = true;
        }
        return changed;
    }

    bool save_pages() {
        bool changed = false;
        if (pages_.empty()) {
            Page first{1, {}};
            if (!first.record.LoadPageSpec(1)) first.record.InitToDefault(1, 0, format_);
            if (first.record.firstSystem != kPageWithoutMusic) first.record.firstSystem = 0;
            pages_.push_back(first);
        }
        for (const Page& page : pages_) {
            PAGESPEC stored;
            const bool exists = stored.LoadPageSpec(page.number);
            if (exists && std::memcmp(&stored, &page.record, sizeof stored) == 0) continue;
            page.record.SavePageSpec(page.number);
            changed = true;
        }
        // Pages behind the music go, but for such as are kept free of it and follow at once. What is attached
        // to them stays, and shows again when they come back.
        bool follows = true;
        for (int16_t number = pages_.back().number; PAGESPEC::SweepPageSpec(number);) {
            const bool empty = PAGESPEC(number).firstSystem == kPageWithoutMusic;
            follows = follows && empty;
            if (follows) continue;
            PAGESPEC::DeletePageSpec(number);
            changed = true;
        }
        return changed;
    }

    PageFilling how_;
    const MeasureCache& cache_;
    PAGEFORMAT format_;
    std::span<const MEASMETRICS> measures_;
    std::vector<MeasureLock> locks_;
    LineBreaker breaker_;
    PageDistances distances_;
    std::vector<SSPEC> old_, by_start_;

    std::vector<System> systems_;
    std::vector<Page> pages_;
    bool follow_music_ = false, other_heights_ = false;
    OVPU left_;  // of the current page's height
};

}  // namespace

bool FillPages(const MeasureCache& cache, PageFilling how) {
    PageFiller filler(cache, how);
    const bool changed = filler.run();
    if (filler.has_other_heights()) PageFiller(cache, how).run();
    return changed;
}

bool StretchPage(const MeasureCache& cache, int16_t page) {
    const PAGESPEC record(page), next(int16_t(page + 1));
    const std::vector<MeasureLock> locks = load_locks();
    const auto last_measure = int16_t(cache.measures().size() - 2);
    Edit edit(kUndoNameLayout);
    bool changed = false;
    SSPEC system;
    for (int16_t number = record.firstSystem; number > 0 && number != next.firstSystem; ++number) {
        if (!system.Load(number) || system.startMeasure < 1 || system.startMeasure > last_measure) break;
        system.endMeasure = std::min(system.endMeasure, int16_t(last_measure + 1));
        const MusicLine line = stored_line(system, record, locks);
        if (line.first >= line.end + (line.upTo != 0) || system.systemFlags & kKeepsStretch) continue;
        const int32_t stretch =
            stretch_of(cache, locks, system, line, SSPEC(int16_t(number - 1)).GetHorzStretch());
        if (stretch == system.GetHorzStretch()) continue;
        system.SetHorzStretch(stretch);
        system.Save();
        changed = true;
    }
    edit.end();
    return changed;
}
