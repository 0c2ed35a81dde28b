#include "engine/score/time/composite_metre.h"

#include <algorithm>

#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

namespace {

// Both sides are a run of elements, in which some start a group.
template <class Element>
int group_start(const std::vector<Element>& side, int group) {
    int start = 0;
    for (size_t i = 1; i < side.size(); ++i)
        if (side[i].flags & kStartsGroup && group-- == 1) start = int(i);
    return group <= 0 ? start : -1;
}
template <class Element>
int count_groups(const std::vector<Element>& side) {
    int groups = !side.empty();
    for (size_t i = 1; i < side.size(); ++i) groups += (side[i].flags & kStartsGroup) != 0;
    return groups;
}
template <class Element>
int count_elements(const std::vector<Element>& side, int group) {
    if (group < 0 || group >= count_groups(side)) return 0;
    const int start = group_start(side, group);
    int end = start + 1;
    while (end < int(side.size()) && !(side[end].flags & kStartsGroup)) ++end;
    return end - start;
}
template <class Element>
const Element* find(const std::vector<Element>& side, int group, int element) {
    if (element < 0 || element >= count_elements(side, group)) return nullptr;
    return &side[group_start(side, group) + element];
}

template <class Element>
bool add(std::vector<Element>& side, int group, int element, Element data, int most) {
    const int groups = count_groups(side);
    if (group < 0 || group > groups || element < 0) return false;
    const int room = group == groups ? 0 : count_elements(side, group);
    const int place = (group == groups ? int(side.size()) : group_start(side, group)) + element;
    if (element > room || place >= most) return false;
    side.resize(place);
    data.flags = uint16_t((data.flags & ~kStartsGroup) | (element == 0 ? kStartsGroup : 0));
    side.push_back(data);
    return true;
}

bool is_end(const BeatElement& element) { return !element.whole && !element.fraction; }
bool is_end(const DurationElement& element) { return !element.duration; }

template <class Element>
bool load(std::vector<Element>& side, int16_t tag, uint16_t number, int most) {
    side.assign(most, {});
    LoadArrayFromOthers(tag, number, 0, side.data(), most * sizeof(Element));
    side.erase(std::ranges::find_if(side, [](const Element& element) { return is_end(element); }),
               side.end());
    if (!side.empty()) side[0].flags |= kStartsGroup;
    return !side.empty();
}
template <class Element>
void save(const std::vector<Element>& side, int16_t tag, uint16_t number) {
    SaveArrayToOthers(tag, number, 0, side.data(), side.size() * sizeof(Element));
}

}  // namespace

uint16_t TIMEUPPER::GetNewCmper() { return GetNewOthersCmper(kCompositeBeatsTag, 1, 65533, true); }
bool TIMEUPPER::Delete(uint16_t number) { return DeleteOthersMultiple(kCompositeBeatsTag, number); }
uint16_t TIMELOWER::GetNewCmper() { return GetNewOthersCmper(kCompositeDurationsTag, 1, 65533, true); }
bool TIMELOWER::Delete(uint16_t number) { return DeleteOthersMultiple(kCompositeDurationsTag, number); }

bool COMPTIMESIG::AddUpper(int16_t group, int16_t element, const BeatElement& data) {
    return add(upper_, group, element, data, kMostUpper);
}
bool COMPTIMESIG::AddLower(int16_t group, int16_t element, const DurationElement& data) {
    return add(lower_, group, element, data, kMostLower);
}
bool COMPTIMESIG::GetUpper(int16_t group, int16_t element, BeatElement& out) const {
    const BeatElement* found = find(upper_, group, element);
    if (found) out = *found;
    return found;
}
bool COMPTIMESIG::GetLower(int16_t group, int16_t element, DurationElement& out) const {
    const DurationElement* found = find(lower_, group, element);
    if (found) out = *found;
    return found;
}

int16_t COMPTIMESIG::CountUpperGroups() const { return int16_t(count_groups(upper_)); }
int16_t COMPTIMESIG::CountLowerGroups() const { return int16_t(count_groups(lower_)); }
int16_t COMPTIMESIG::CountUpperElements(int16_t group) const {
    return int16_t(count_elements(upper_, group));
}
int16_t COMPTIMESIG::CountLowerElements(int16_t group) const {
    return int16_t(count_elements(lower_, group));
}

bool COMPTIMESIG::LoadUpper(uint16_t number) { return load(upper_, kCompositeBeatsTag, number, kMostUpper); }
bool COMPTIMESIG::LoadLower(uint16_t number) {
    return load(lower_, kCompositeDurationsTag, number, kMostLower);
}
void COMPTIMESIG::SaveUpper(uint16_t number) const { save(upper_, kCompositeBeatsTag, number); }
void COMPTIMESIG::SaveLower(uint16_t number) const { save(lower_, kCompositeDurationsTag, number); }

void ExpandBeats(const TIMESIG& metre, std::vector<MetreBeat>& beats) {
    beats.clear();
    const auto add = [&](ODU duration, int divisions, ODU unit) {
        if (duration > 0) beats.push_back({duration, int16_t(divisions), unit});
    };
    COMPTIMESIG lists;
    const bool lower = metre.flags & kMetreCompositeDurations;
    if (lower && !lists.LoadLower(metre.beatDur)) return;

    if (!(metre.flags & kMetreCompositeBeats)) {
        // As many beats of each duration as the other side says.
        constexpr int kMostOfEach = 256;
        if (lower && metre.beats > kMostOfEach) return;
        DurationElement element{metre.beatDur, 0};
        for (int16_t g = 0; !lower || g < lists.CountLowerGroups(); ++g)
            for (int16_t e = 0; !lower || lists.GetLower(g, e, element); ++e) {
                for (int i = 0; i < metre.beats; ++i) add(ODU(element.duration), 1, ODU(element.duration));
                if (!lower) return;
            }
        return;
    }

    if (!lists.LoadUpper(metre.beats)) return;
    BeatElement beat;
    for (int16_t g = 0; g < lists.CountUpperGroups(); ++g)
        for (int16_t e = 0; lists.GetUpper(g, e, beat); ++e) {
            DurationElement element{metre.beatDur, 0};
            if (lower) {
                const int16_t group = std::min<int16_t>(g, lists.CountLowerGroups() - 1);
                lists.GetLower(group, std::min<int16_t>(e, lists.CountLowerElements(group) - 1), element);
            }
            const ODU unit(element.duration);
            const int numerator = beat.fraction >> 8, denominator = beat.fraction & 0xFF;
            const bool has_fraction = numerator && denominator;
            add(unit * beat.whole + scaled(unit, numerator, denominator), beat.whole + has_fraction, unit);
        }
}
