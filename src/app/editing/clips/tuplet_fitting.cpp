#include "app/editing/clips/tuplet_fitting.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <optional>
#include <ranges>
#include <utility>
#include <vector>

#include "app/editing/clips/clip.h"
#include "app/editing/notes/rests.h"
#include "engine/libraries/packets/clip_packets.h"
#include "engine/libraries/packets/detail_packets.h"
#include "engine/records/rounding.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/entry_details.h"

namespace clips {
namespace {

struct TupletSpan {
    ODU start, length;
    ODU lead;  // how much of the clip comes before what was selected
    bool operator==(const TupletSpan&) const = default;
};

// Writes a layer of the clip anew, as if it had been copied from that place of a tuplet.
class Fitting {
public:
    explicit Fitting(Clip& clip) : clip_(clip) {}

    ClipFrame fitted;
    TupletSpan span;

    // `length`: that the clip has in its own time.
    bool fit(const ClipFrame& music, ODU length, const TGRAF& frame, ODU position) {
        if (!take_selected(music, length)) return false;
        const auto crosses = [&](const TupletRec& tuplet) {
            const ODU start = frame.entry(tuplet.first)->elldur;
            return start < position && position < start + tuplet.span;
        };
        const auto tuplet = std::ranges::find_if(frame.tuplets, crosses);
        if (tuplet == frame.tuplets.end() || !is_plain(frame, *tuplet)) return false;
        tuplet_ = &*tuplet;
        span.start = frame.entry(tuplet->first)->elldur, span.length = tuplet->span;

        int16_t i = tuplet->first;
        for (; i <= tuplet->last && frame.entry(i)->elldur + 1 < position; ++i)
            add_rest(frame.entry(i)->duration);
        if (i > tuplet->last || std::abs((frame.entry(i)->elldur - position).value) > 1 ||
            written_ + length_ > tuplet->definition.total())
            return false;
        const ODU end = written_ + length_;
        ODU replaced = written_;
        for (const ClipEntry& entry : selected_) {
            const auto data = std::make_shared<ENTRYDATA>(*entry.data);
            set_bits(data->flags, kHasTuplets, false);
            add(data, ODU(data->duration));
            std::ranges::copy_if(entry.details, std::back_inserter(fitted.back().details),
                                 [](const ClipDetail& detail) { return detail.packet->id != kTupletTag; });
        }
        if (written_ < end) add_rest(end - written_);
        for (; i <= tuplet->last; ++i) {
            const TENTRY& entry = *frame.entry(i);
            const ODU hidden = std::clamp(end - replaced, ODU(0), entry.duration);
            replaced += entry.duration;
            if (hidden < entry.duration) add_rest(entry.duration - hidden);
        }
        fitted.front().details.push_back(tuplet_detail(frame.entry(tuplet->first)->entnum));
        return true;
    }

private:
    // False for what isn't a single voice without tuplets, or a part of one.
    bool take_selected(const ClipFrame& music, ODU length) {
        for (const ClipEntry& entry : music) {
            const ENTRYDATA& data = *entry.data;
            if (data.flags & (kVoice2 | kLaunchesVoice2)) return false;
            if (data.flags & kHasTuplets && (!clip_.has_margins || &entry != &music.front())) return false;
            if (!(data.flags2 & kPasteRest)) {
                selected_.push_back(entry);
                if (clip_.has_margins && !(data.flags & kGraceNote)) length_ += ODU(data.duration);
            } else if (selected_.empty()) {
                span.lead += ODU(data.actdur);
            }
        }
        if (!clip_.has_margins) length_ = length;
        return !selected_.empty();
    }

    // With one voice, and no tuplet inside or around it.
    static bool is_plain(const TGRAF& frame, const TupletRec& tuplet) {
        const auto overlaps = [&](const TupletRec& other) {
            return other.first <= tuplet.last && other.last >= tuplet.first;
        };
        if (std::ranges::count_if(frame.tuplets, overlaps) != 1) return false;
        for (int16_t i = tuplet.first; i <= tuplet.last; ++i)
            if (frame.entry(i)->flags & (kVoice2 | kLaunchesVoice2 | kGraceNote)) return false;
        return true;
    }

    ODU time_of(ODU written) const {
        return ODU(scaled(written.value, tuplet_->span.value, tuplet_->definition.total().value));
    }
    void add(const std::shared_ptr<ENTRYDATA>& data, ODU duration) {
        if (!(data->flags & kGraceNote)) {
            data->actdur = uint16_t((time_of(written_ + duration) - time_of(written_)).value);
            written_ += duration;
        }
        if (fitted.empty()) data->flags |= kHasTuplets;
        clip_.made.push_back(data);
        fitted.push_back({data.get()});
    }
    // What stands there in the score stays.
    void add_rest(ODU duration) {
        const auto data = std::make_shared<ENTRYDATA>();
        data->duration = int16_t(duration.value);
        data->flags = kValidEntry | kFloatingRest;
        data->flags2 = kPasteRest;
        add(data, duration);
    }

    ClipDetail tuplet_detail(int32_t entry) {
        const std::shared_ptr<LIBPACKET> packet = MakeLibPacket(kTupletTag);
        const eDetailKey key = eDetailKey::of_entry(kTupletTag, entry);
        LoadDetailsBlock(kTupletTag, key.cmper1, key.cmper2, 0,
                         int16_t(packet->stored().size() / kDetailSize), packet->stored().data());
        clip_.made.push_back(packet);
        return {packet.get()};
    }

    Clip& clip_;
    ClipFrame selected_;
    ODU length_;  // as written
    const TupletRec* tuplet_ = nullptr;
    ODU written_;
};

void extend_measure(ClipMeasure& measure, ODU end) {
    measure.length = std::max(measure.length, end);
    for (auto& [staff, length] : measure.staff_lengths) length = std::max(length, end);
}

// How many rests fill up a tuplet before its selected notes; 0 where there is more than a tuplet.
ptrdiff_t count_leading_margins(const ClipFrame& frame) {
    const std::vector<ClipDetail>& details = frame.front().details;
    if (details.size() != 1 || details[0].packet->id != kTupletTag) return 0;
    TUPLETDEF tuplet;
    std::memcpy(static_cast<void*>(&tuplet), details[0].packet->stored().data(), sizeof tuplet);
    ODU written;
    for (const ClipEntry& entry : frame) {
        const bool is_plain = !(entry.data->flags & (kVoice2 | kLaunchesVoice2 | kGraceNote));
        if (!is_plain || (entry.data->flags & kHasTuplets && &entry != &frame.front())) return 0;
        written += ODU(entry.data->duration);
    }
    const auto is_selected = [](const ClipEntry& entry) { return !(entry.data->flags2 & kPasteRest); };
    return written == tuplet.total() ? std::ranges::find_if(frame, is_selected) - frame.begin() : 0;
}

// A part of a tuplet that was copied alone begins with its notes: the rests before them go behind.
void begin_with_notes(Clip& clip) {
    ClipFrame* only = nullptr;
    for (ClipStaff& staff : clip.staves)
        for (ClipFrame& frame : staff.cells[clip.range.start.measure].layers)
            if (!frame.empty() && std::exchange(only, &frame)) return;
    const ptrdiff_t margins = only ? count_leading_margins(*only) : 0;
    if (margins == 0 || margins == std::ssize(*only)) return;

    ODU lead;
    for (ptrdiff_t i = 0; i < margins; ++i) lead += ODU((*only)[size_t(i)].data->actdur);
    const ClipDetail tuplet = only->front().details[0];
    only->front().details.clear();
    std::ranges::rotate(*only, only->begin() + margins);
    const auto first = std::make_shared<ENTRYDATA>(*only->front().data);
    first->flags |= kHasTuplets;
    clip.made.push_back(first);
    only->front().data = first.get();
    only->front().details.push_back(tuplet);
    clip.range.start.odu += lead, clip.range.end.odu += lead;
    extend_measure(clip.measures[0], clip.range.end.odu + 2);
}

// How long no layer has more than rests that fill up a tuplet.
template <class Entries>
ODU margin(const Clip& clip, int16_t measure, Entries in_order) {
    std::optional<ODU> shortest;
    for (const ClipStaff& staff : clip.staves) {
        const auto cell = staff.cells.find(measure);
        if (cell == staff.cells.end()) continue;
        for (const ClipFrame& frame : cell->second.layers) {
            ODU length;
            for (const ClipEntry& entry : in_order(frame)) {
                if (!(entry.data->flags2 & kPasteRest)) break;
                length += ODU(entry.data->actdur);
            }
            if (!frame.empty()) shortest = std::min(shortest.value_or(length), length);
        }
    }
    return shortest.value_or(0);
}

}  // namespace

TMXREGION WithoutMargins(TMXREGION pasted, const Clip& clip) {
    if (!clip.has_margins) return pasted;
    pasted.start.odu += margin(clip, clip.range.start.measure, std::views::all);
    const ODU behind = margin(clip, clip.range.end.measure, std::views::reverse);
    if (behind > 0 && pasted.end.odu == kMeasureEnd)
        pasted.end.odu = MSPEC(pasted.end.measure).GetMeasureDuration() - 1;
    if (pasted.end.odu != kMeasureEnd) pasted.end.odu -= behind;
    return pasted;
}

void FitIntoTuplet(Clip& clip, std::span<const int16_t> staves, MEASPOINT start) {
    if (clip.measures.size() != 1 || clip.has_whole_measures()) return;
    if (WritableEdge(staves, start.measure, start.odu, Outward::kBack) == start.odu) {
        if (clip.has_margins) begin_with_notes(clip);
        return;
    }
    std::optional<TupletSpan> span;
    std::vector<std::pair<ClipFrame*, ClipFrame>> fitted;
    for (size_t i = 0; i < std::min(staves.size(), clip.staves.size()); ++i)
        for (int16_t layer = 0; layer < kLayers; ++layer) {
            TGRAF frame;
            const bool has_music = frame.fetch_GHFRAME(staves[i], start.measure, layer);
            ClipFrame& music = clip.staves[i].cells[clip.range.start.measure].layers[layer];
            if (!has_music && music.empty()) continue;
            Fitting fitting(clip);
            if (!has_music || !fitting.fit(music, clip.timeline(i).length(), frame, start.odu) ||
                (span && *span != fitting.span))
                return;
            span = fitting.span;
            fitted.emplace_back(&music, std::move(fitting.fitted));
        }
    if (!span) return;
    for (auto& [music, frame] : fitted) *music = std::move(frame);

    // Its time is now that of the whole tuplet.
    ClipMeasure& measure = clip.measures[0];
    clip.range.start.odu =
        std::max(clip.range.start.odu, measure.start) + span->lead - (start.odu - span->start);
    clip.range.end.odu = clip.range.start.odu + span->length - 1;
    measure.start = std::min(measure.start, clip.range.start.odu);
    extend_measure(measure, clip.range.end.odu + 2);
    clip.has_margins = true;
}

}  // namespace clips
