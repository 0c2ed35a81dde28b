#include "engine/layout/passes/touched_systems.h"

#include <algorithm>
#include <optional>

#include "engine/engraving/shapes/shape_list.h"
#include "engine/records/tags.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/lyrics.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/measures/measure.h"
#include "engine/store/current_document.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/lyric_assignments.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/measure_texts.h"
#include "engine/text/page_texts.h"

namespace {

constexpr int16_t kOnAllStaves = 0;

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
        if (change.moves_measures()) return touch(change.key1, kToTheEnd), true;
        switch (change.kind) {
            case LayoutChange::kEntry:
                return entries_.insert(change.key1), true;
            case LayoutChange::kText:
                return note_text(change);
            default:
                return note_record(change);
        }
    }

    // Text blocks don't know what they belong to. False when one may be a name or an expression.
    bool find_texts() {
        if (blocks_.empty() && block_texts_.empty()) return true;
        std::set<int32_t> blocks = blocks_, texts = block_texts_;
        const auto has_changed = [&](uint16_t block) {
            const uint16_t text = NEWTEXTBLOCK(block).rawText;
            blocks.erase(block), texts.erase(text);
            return blocks_.contains(block) || block_texts_.contains(text);
        };
        PageTextAssign on_page;
        uint16_t page = 0;
        for (int16_t index = -1; on_page.SweepPageTextAssign(page, index);) has_changed(on_page.textBlock);
        MeasTextAssign text;
        for (int16_t staff = 0, measure = 0, inci = -1; text.SweepAllMeasTextAssign(staff, measure, inci);)
            if (text.LoadMeasTextAssign(staff, measure, inci) && has_changed(text.textBlock))
                touch(measure, measure, staff);
        if (assignments_changed_) {  // what is gone went with them
            std::erase_if(blocks, [](int32_t block) { return !ExistTextBlock(uint16_t(block)); });
            std::erase_if(texts, [](int32_t text) { return get_text(kBlockText, uint16_t(text)).empty(); });
        }
        return blocks.empty() && texts.empty();
    }

    // Entries and frames don't know their measures: the cells are asked for theirs.
    void find_music() {
        const bool any = !entries_.empty() || !frames_.empty() || !lyrics_.empty();
        for (const IMTREPORT& report : page_.cells) {
            const IMTRACKER& cell = report.cell;
            if (any && holds_a_change(cell)) touch(cell.measure, cell.measure, cell.staff);
            // Mirrors and ossias show the music of any other measure.
            if (cell.flags & kCellShowsMirrors) touch(cell.measure, cell.measure);
            if (report.attached.list<Meas_Att_Ossia_Object>().count())
                touch(cell.measure, cell.measure, cell.staff);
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
    std::optional<StayingSystem> in(const SSYSTRACKER& system) const {
        StayingSystem staying{system.system, staves_between(system.firstMeasure - 1, system.endMeasure)};
        if (systems_.contains(system.system) || staying.staves.contains(kOnAllStaves)) return {};
        staying.shapes = shapes_;
        if (places_.empty() && slurs_.empty()) return staying;
        const SSYSDISPINFO shown{.system = system.system,
                                 .firstMeasure = system.firstMeasure,
                                 .lastMeasure = int16_t(system.endMeasure - 1),
                                 .left = system.left,
                                 .right = system.right()};
        for (const SS_LIST_ELEM& listed : CreateSSysSmartShapeList(shown)) {
            const SSENDPT &start = listed.shape.start.point, &end = listed.shape.end.point;
            if (listed.shape.IsSmartShapeSlur() && lies_over_a_change(start, end))
                staying.shapes.insert(listed.shape.number);
            const std::set<int16_t> spanned = staves_between(start.measure, end.measure);
            for (const int16_t staff : {kOnAllStaves, start.staff, end.staff})
                if (spanned.contains(staff) || staying.staves.contains(staff))
                    staying.shapes.insert(listed.shape.number);
        }
        return staying;
    }

private:
    struct Place {
        int32_t first, last;  // measures
        int16_t staff;
        auto operator<=>(const Place&) const = default;
    };

    bool note_record(const RecordChange& change) {
        const RecordKind& kind = KindOf(change.tag);
        if (IsUnderEntry(kind.lies))
            return entries_.insert(int32_t(uint32_t(change.key1) << 16 | uint32_t(change.key2))), true;
        assignments_changed_ |= change.tag == kPageTextTag || change.tag == kMeasureTextTag;
        const int32_t measure = IsUnderMeasure(kind.lies) ? change.key1 : change.key2;
        switch (kind.shows) {
            case Shows::kAnywhere:
                return false;
            case Shows::kInItsMeasure:
                // The numbers of all measures behind it may be others.
                if (change.tag == kMeasureTag && measure < first_) return false;
                return touch(measure, measure), true;
            case Shows::kOnItsStaff:
                return touch(measure, measure, int16_t(change.key1)), true;
            case Shows::kInItsFrame:
                return frames_.insert(change.key1), true;
            case Shows::kInItsSystem:
                return systems_.insert(change.key1), true;
            case Shows::kOnItsPage:
                return change.key1 != page_.number;
            case Shows::kInItsShape:
                return note_shape(uint16_t(change.key1)), true;
            case Shows::kInItsText:
                return blocks_.insert(change.key1), true;
            case Shows::kOutsideSystems:
                return true;
        }
        return false;
    }

    bool note_text(const RecordChange& change) {
        if (change.tag == kBlockText) return block_texts_.insert(change.key1), true;
        if (change.tag != kVerseText && change.tag != kChorusText && change.tag != kSectionText) return false;
        return lyrics_.insert({change.tag, change.key1}), true;
    }

    void note_shape(uint16_t number) {
        shapes_.insert(number);
        const SMARTSHAPE shape(number);
        const SSENDPT &start = shape.start.point, &end = shape.end.point;
        // A bend changes how its last note looks.
        if (shape.has(kKindBendsNote)) touch(start.measure, end.measure, end.staff);
        if (shape.IsSmartShapeSlur()) slurs_.insert({start.measure, end.measure, start.staff});
    }

    // One that is gone or has other notes has changed its marks, and so the music under the slur.
    bool lies_over_a_change(const SSENDPT& start, const SSENDPT& end) const {
        return std::ranges::any_of(slurs_, [&](const Place& slur) {
            return start.measure <= slur.first && slur.last <= end.measure &&
                   (slur.staff == start.staff || slur.staff == end.staff);
        });
    }

    bool holds_a_change(const IMTRACKER& cell) {
        const GFHOLD record(cell.staff, cell.measure);
        bool changed = false;
        for (int16_t layer = 0; layer < kLayers; ++layer) {
            TGRAF frame;
            if (!record.frames[layer] || !frame.fetch_GHFRAME(cell.staff, cell.measure, layer)) continue;
            changed |= frames_.contains(record.frames[layer]);
            for (int16_t i = 0; i < frame.CountEntries(); ++i) {
                const TENTRY& entry = *frame.entry(i);
                if (entries_.contains(entry.entnum)) changed = true, found_.insert(entry.entnum);
                changed = changed || (entry.flags & kHasLyrics && sings_a_change(entry.entnum));
            }
        }
        return changed;
    }

    bool sings_a_change(int32_t entry) const {
        LYRICS lyric;
        for (int16_t i = 0; !lyrics_.empty() && lyric.GetLyricAssignment(entry, i); ++i)
            if (lyrics_.contains({lyric_text_kind(lyric.tag), lyric.data.lyric_number()})) return true;
        return false;
    }

    void touch(int32_t from, int32_t to, int16_t staff = kOnAllStaves) {
        places_.insert({std::min(from, to), std::max(from, to), staff});
    }
    std::set<int16_t> staves_between(int32_t from, int32_t to) const {
        std::set<int16_t> staves;
        for (const Place& place : places_)
            if (place.first <= std::max(from, to) && std::min(from, to) <= place.last)
                staves.insert(place.staff);
        return staves;
    }

    const EPage& page_;
    const int16_t first_, end_;
    std::set<int32_t> entries_, found_, frames_, systems_, blocks_, block_texts_;
    std::set<std::pair<int16_t, int32_t>> lyrics_;  // kinds and numbers
    std::set<uint16_t> shapes_;
    bool assignments_changed_ = false;  // of text blocks
    std::set<Place> places_, slurs_;
};

}  // namespace

std::vector<StayingSystem> StayingSystems(const EPage& page, std::span<const RecordChange> changes) {
    Touched touched(page);
    for (const RecordChange& change : changes)
        if (!touched.note(change)) return {};
    if (!touched.find_texts()) return {};
    touched.find_music();
    std::vector<StayingSystem> staying;
    for (const SSYSINFO& system : page.systems)
        if (auto stays = touched.in(system.tracker)) staying.push_back(std::move(*stays));
    return staying;
}
