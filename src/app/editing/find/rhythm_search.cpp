#include "app/editing/find/rhythm_search.h"

#include <algorithm>
#include <cstdlib>

#include "app/editing/mass_edit.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff_slots.h"

RhythmSearch::RhythmSearch(const TMXREGION& pattern, const TMXREGION& region)
    : region_(region), slot_(region.start.slot) {
    if (pattern.start.slot == pattern.end.slot)
        pattern_ = FillDetailedTENTRY(pattern, pattern.start.slot, GetCurrentLayer());
}

RhythmSearch::Sounds RhythmSearch::FillDetailedTENTRY(const TMXREGION& region, int16_t slot, int16_t layer) {
    const int16_t staff = GetInstFromIUSlot(region.start.list, slot);
    Sounds sounds;
    if (!staff) return sounds;
    TGRAF frame;
    for (const int16_t measure : RegionMeasures(region)) {
        const auto at = [&](ODU time) { return TMXMUSICPOINT{region.start.list, slot, measure, time}; };
        if (!frame.fetch_GHFRAME(staff, measure, layer))
            sounds.push_back({0, at(0), MSPEC(measure).GetMeasureDuration(), false, false});
        for (int16_t i = 0; const TENTRY* entry = frame.entry(i); ++i) {
            const bool is_tied =
                entry->is_note() && std::any_of(entry->notes, entry->notes + entry->numNotes,
                                                [](const ENOTE& note) { return note.has(kTieStart); });
            if (entry->actdur > 0 && RegionSpan(region, measure).holds(entry->elldur))
                sounds.push_back(
                    {entry->entnum, at(entry->elldur), entry->actdur, entry->is_note(), is_tied});
        }
    }
    return sounds;
}

ODU RhythmSearch::GetDurationalGroup(const Sounds& sounds, size_t& index) {
    const auto goes_on = [](const Sound& sound, const Sound& next) {
        return sound.is_note == next.is_note && (!sound.is_note || sound.is_tied);
    };
    ODU length = sounds[index].duration;
    for (++index; index < sounds.size() && goes_on(sounds[index - 1], sounds[index]); ++index)
        length += sounds[index].duration;
    return length;
}

std::optional<ODU> RhythmSearch::IsRhythmicMatch(size_t there) const {
    constexpr int kTolerance = 10;  // ODU
    ODU length;
    for (size_t here = 0; here < pattern_.size();) {
        if (there >= target_.size() || (target_[there].entry && target_[there].entry == pattern_[0].entry))
            return {};
        const bool is_note = pattern_[here].is_note;
        if (is_note != target_[there].is_note) return {};
        const ODU wanted = GetDurationalGroup(pattern_, here), found = GetDurationalGroup(target_, there);
        const bool closing_rests = !is_note && here == pattern_.size();
        if (!closing_rests && std::abs((wanted - found).value) > kTolerance) return {};
        length += closing_rests ? std::min(wanted, found) : found;
    }
    return length;
}

// To the next layer that is shown, or the next staff.
bool RhythmSearch::DetermineNextFindState() {
    do {
        if (++layer_ == kLayers) layer_ = 0, ++slot_;
    } while (!std::ranges::count(LayersWithin(Reach::kSelection), layer_));
    next_ = 0;
    target_ = slot_ <= region_.end.slot ? FillDetailedTENTRY(region_, slot_, layer_) : Sounds();
    return slot_ <= region_.end.slot;
}

std::optional<TMXREGION> RhythmSearch::FindNextPattern(bool& cancelled) {
    cancelled = false;
    if (pattern_.empty()) return {};
    Progress progress(region_);
    while (slot_ <= region_.end.slot) {
        if (next_ >= target_.size()) {
            DetermineNextFindState();
            continue;
        }
        const Sound& start = target_[next_];
        if (start.point.odu == 0 &&
            !progress.step(GetInstFromIUSlot(start.point.list, slot_), start.point.measure)) {
            cancelled = true;
            break;
        }
        if (start.entry && start.entry == pattern_[0].entry) {
            next_ += pattern_.size();
        } else if (const std::optional<ODU> length = IsRhythmicMatch(next_++)) {
            TMXREGION found;
            CalcMusicRegion(found, start.point, *length);
            return found;
        }
    }
    return {};
}
