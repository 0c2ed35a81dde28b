#include "engine/score/measures/repeats.h"

#include <algorithm>

#include "engine/records/tags.h"
#include "engine/score/marks/separates.h"
#include "engine/score/measures/measure.h"
#include "engine/score/whole_records.h"
#include "engine/store/notices.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/linked_fields.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

namespace {

constexpr OtherRecords kBackwardRepeats{kBackwardRepeatTag, 2};
constexpr OtherRecords kEndings{kEndingTag, 2};
constexpr size_t kMostEndingPasses = 255, kLongestEndingText = 63;

// When, where to and on which staves always follows the score.
constexpr LinkedFields kBackwardFields[] = {
    {offsetof(RepeatBack, hookHorz), offsetof(RepeatBack, hookVert), 1},
    {offsetof(RepeatBack, openHorz), offsetof(RepeatBack, openVert), 1},
    {offsetof(RepeatBack, repFlags), offsetof(RepeatBack, repFlags), 1, kLinkPositions,
     kRepeatPlacedPerStaff},
};
constexpr LinkedFields kEndingFields[] = {
    {offsetof(RepeatEndingStart, textHorz), offsetof(RepeatEndingStart, startVert), 1},
    {offsetof(RepeatEndingStart, closeVert), offsetof(RepeatEndingStart, openVert), 1},
    {offsetof(RepeatEndingStart, repFlags), offsetof(RepeatEndingStart, repFlags), 1, kLinkPositions,
     kRepeatPlacedPerStaff},
};

// The places on single staves go back to the element's own, but stay hidden where they are.
template <class Places, class Reset>
void reset_places(int16_t measure, Reset reset) {
    Places place;
    for (int16_t inci = 0; place.LoadSEPARATES(measure, inci); ++inci) {
        reset(place);
        place.SaveSEPARATES(measure, inci);
    }
}
template <class Line>
void reset_lines(int16_t measure) {
    reset_places<Line>(measure, [](Line& line) { std::fill(line.words + 2, std::end(line.words), 0); });
}

void set_target(int16_t& target, int16_t value, bool check) {
    const bool changed = target != value;
    target = value;
    if (check && changed) notices::times_changed(true);
}

}  // namespace

uint16_t repeat_flags_from_old(uint16_t old, RepeatKind kind) {
    constexpr uint16_t kOldTriggers = 0x0C00, kOldByMeasures = 0x1000, kOldToText = 0x0200;
    constexpr uint16_t kOldResets = 0x0040;
    const bool stops = (old & kOldTriggers) == kOldTriggers;
    const RepeatTrigger trigger = stops || kind == RepeatKind::kEnding ? kRepeatOnPass : repeat_trigger(old);
    const RepeatAction action = stops                                           ? kRepeatStops
                                : kind == RepeatKind::kText && old & kOldToText ? kRepeatToText
                                : old & kOldByMeasures                          ? kRepeatByMeasures
                                                                                : kRepeatToMeasure;
    uint16_t flags = old & (kRepeatPlacedPerStaff | kRepeatAlways);
    if (kind == RepeatKind::kText) flags |= old & kRepeatOnPasses;
    if (kind != RepeatKind::kEnding && old & kOldResets) flags |= kRepeatResets;
    set_field<4, 3>(flags, action);
    set_field<10, 2>(flags, trigger);
    return flags;
}

// ---- backward repeats

bool RepeatBack::LoadRepeatBack(int16_t measure) {
    if (kBackwardRepeats.load(measure, 0, this)) return true;
    *this = {};
    return false;
}
void RepeatBack::SaveRepeatBack(int16_t measure, bool force, LINK_ITEMS_TYPE items) const {
    if (Exist(measure))
        UnlinkChangedFields(kBackwardRepeats.key(measure, 0), this, kBackwardFields, force, items);
    kBackwardRepeats.save(measure, 0, this);
}
bool RepeatBack::Exist(int16_t measure) { return kBackwardRepeats.exists(measure, 0); }
bool RepeatBack::Delete(int16_t measure) {
    if (measure <= 0) return false;
    SEPARATES_RepeatBack::Delete(measure);
    if (!DeleteOthersMultiple(kBackwardRepeatTag, uint16_t(measure))) return false;
    notices::times_changed(true);
    return true;
}
void RepeatBack::Copy(int16_t from, int16_t to) {
    CopyOthers(kBackwardRepeatTag, uint16_t(from), uint16_t(to));
}
bool RepeatBack::Sweep(int16_t& measure, bool forward) { return kBackwardRepeats.sweep(measure, forward); }
LINK_STATE RepeatBack::GetLinkState(int16_t measure) {
    return GetFieldsLinkState(kBackwardRepeats.key(measure, 0), kBackwardFields);
}
void RepeatBack::SetLinkState(LINK_STATE state, int16_t measure, LINK_ITEMS_TYPE items) {
    SetFieldsLinkState(state, kBackwardRepeats.key(measure, 0), kBackwardFields, items);
}
void RepeatBack::SetTarget(int16_t value, bool check) { set_target(target, value, check); }

void RepeatBack::SetIndividualPositioning(bool on, int16_t measure) {
    set_bits(repFlags, kRepeatPlacedPerStaff, on);
    if (!on) reset_lines<SEPARATES_RepeatBack>(measure);
}
bool RepeatBack::IsIndividualPositioningLinked(int16_t measure) {
    return !HasOwnField(kBackwardRepeats.key(measure, 0), offsetof(RepeatBack, repFlags),
                        kRepeatPlacedPerStaff);
}

bool RepeatBack::Convert_TmxR10a9() {
    const RepeatBack before = *this;
    repFlags = repeat_flags_from_old(repFlags, RepeatKind::kBackward);
    if (GetRepeatAction() == kRepeatStops) target = -1;
    return !(*this == before);
}

// ---- endings

bool RepeatEndingStart::LoadRepeatEndingStart(int16_t measure) {
    if (kEndings.load(measure, 0, this)) return true;
    *this = {};
    return false;
}
void RepeatEndingStart::SaveRepeatEndingStart(int16_t measure, bool force, LINK_ITEMS_TYPE items) const {
    if (Exist(measure)) UnlinkChangedFields(kEndings.key(measure, 0), this, kEndingFields, force, items);
    kEndings.save(measure, 0, this);
}
bool RepeatEndingStart::Exist(int16_t measure) { return kEndings.exists(measure, 0); }
bool RepeatEndingStart::Delete(int16_t measure) {
    if (measure <= 0) return false;
    SEPARATES_RepeatEndingLine::Delete(measure);
    SEPARATES_RepeatEndingText::Delete(measure);
    DeleteOthersMultiple(kEndingTextTag, uint16_t(measure));
    DeleteOthersMultiple(kEndingPassesTag, uint16_t(measure));
    if (!DeleteOthersMultiple(kEndingTag, uint16_t(measure))) return false;
    notices::times_changed(true);
    return true;
}
void RepeatEndingStart::Copy(int16_t from, int16_t to) {
    CopyOthers(kEndingTag, uint16_t(from), uint16_t(to));
}
bool RepeatEndingStart::Sweep(int16_t& measure, bool forward) { return kEndings.sweep(measure, forward); }
LINK_STATE RepeatEndingStart::GetLinkState(int16_t measure) {
    return GetFieldsLinkState(kEndings.key(measure, 0), kEndingFields);
}
void RepeatEndingStart::SetLinkState(LINK_STATE state, int16_t measure, LINK_ITEMS_TYPE items) {
    SetFieldsLinkState(state, kEndings.key(measure, 0), kEndingFields, items);
}
void RepeatEndingStart::SetNextEnd(int16_t value, bool check) { set_target(nextEnd, value, check); }

void RepeatEndingStart::SetIndividualPositioning(bool on, int16_t measure) {
    set_bits(repFlags, kRepeatPlacedPerStaff, on);
    if (on) return;
    reset_lines<SEPARATES_RepeatEndingLine>(measure);
    reset_places<SEPARATES_RepeatEndingText>(
        measure, [](SEPARATES_RepeatEndingText& text) { text.words[2] = text.words[3] = text.words[5] = 0; });
}
bool RepeatEndingStart::IsIndividualPositioningLinked(int16_t measure) {
    return !HasOwnField(kEndings.key(measure, 0), offsetof(RepeatEndingStart, repFlags),
                        kRepeatPlacedPerStaff);
}

std::vector<int16_t> RepeatEndingStart::LoadPasses(int16_t measure) {
    return LoadTwobyteList(kEndingPassesTag, uint16_t(measure), 0, kMostEndingPasses);
}
void RepeatEndingStart::SavePasses(int16_t measure, const std::vector<int16_t>& passes) {
    if (passes.empty())
        DeleteOthersMultiple(kEndingPassesTag, uint16_t(measure));
    else
        SaveArrayToOthers(kEndingPassesTag, uint16_t(measure), 0, passes.data(),
                          std::min(passes.size(), kMostEndingPasses) * sizeof passes[0]);
}

void RepeatEndingStart::SaveEndingText(int16_t measure, const char* text) {
    if (!text || !*text)
        DeleteOthersMultiple(kEndingTextTag, uint16_t(measure));
    else
        SaveStringToOthers(kEndingTextTag, uint16_t(measure), 0,
                           std::string_view(text).substr(0, kLongestEndingText));
}
std::string RepeatEndingStart::GetEndingText(int16_t measure) {
    std::string text = LoadStringFromOthers(kEndingTextTag, uint16_t(measure), 0);
    if (!text.empty()) return text;
    for (const int16_t pass : LoadPasses(measure))
        text += (text.empty() ? "" : ", ") + std::to_string(pass) + (uRepeatAddPeriod ? "." : "");
    return text;
}

int16_t RepeatEndingStart::GetEndingLastMeasure(int16_t measure) {
    int16_t closing = int16_t(measure - 1), next = measure;
    if (!RepeatBack::Sweep(closing) || !MSPEC::MeasureHasBackRepeatAndEnding(closing)) return measure;
    return Sweep(next) && next <= closing ? measure : closing;
}

bool RepeatEndingStart::Convert_TmxR10a9() {
    const RepeatEndingStart before = *this;
    repFlags = repeat_flags_from_old(repFlags, RepeatKind::kEnding);
    if (GetRepeatAction() == kRepeatStops) nextEnd = -1;
    return !(*this == before);
}
