#include "app/editing/item_switches.h"

#include <algorithm>

#include "app/shell/life/preferences.h"

namespace {

const MMMem sMMMemDefaultOn = MMMemDefaultOn();
MMMem sMMMem = MMMemDefaultOn();
bool gUseFilterForPaste = false;

template <class Items>
Preference stored(uint16_t place, Items& items, size_t kind) {
    return Preference(
        place, items.test(kind), [&items, kind] { return items.test(kind); },
        [&items, kind](bool on) { items.set(kind, on); });
}
Preference stored(uint16_t place, EETAGS_INDEX kind) {
    return stored(place, sMMMem.entryItems, size_t(kind));
}
Preference stored(uint16_t place, MeasureItem kind) {
    return stored(place, sMMMem.measureItems, size_t(kind));
}
Preference stored(uint16_t place, StaffMeasureItem kind) {
    return stored(place, sMMMem.staffItems, size_t(kind));
}

int32_t pasted_clefs() { return sMMMem.entryAction.clefs; }
void set_pasted_clefs(int32_t which) {
    sMMMem.entryAction.clefs = PastedClefs(std::clamp<int32_t>(which, kPasteNoClefs, kPasteAllClefs));
}

// Two places hold two switches each.
int32_t dots_and_ties() { return sMMMem.entryItems[kDotDetails] | sMMMem.entryItems[kTieDetails] << 1; }
void set_dots_and_ties(int32_t bits) {
    sMMMem.entryItems.set(kDotDetails, bits & 1).set(kTieDetails, bits & 2);
}
bool measure_numbers() { return sMMMem.measureItems.has(kNumberItem); }
void set_measure_numbers(bool on) {
    sMMMem.measureItems.set(kNumberItem, on);
    sMMMem.staffItems.set(kNumberPositionItem, on);
}

// The user's switches are kept also while the filter is off.
const Preferences kStored{
    stored(798, kChordDetails),
    stored(800, kNoteAlterationDetails),
    stored(802, kArticulationDetails),
    stored(804, kLyricDetails),
    stored(806, kBeamExtensionDetails),
    stored(808, kBeamBreakDetails),
    stored(810, kBeamAlterationDetails),
    stored(812, kCrossStaffDetails),
    stored(814, kPerformanceDetails),
    Preference(816, dots_and_ties(), dots_and_ties, set_dots_and_ties),
    stored(818, kTupletDetails),
    stored(820, kNoteExpressionDetails),
    stored(822, kSmartShapeDetails),
    Preference(824, pasted_clefs(), pasted_clefs, set_pasted_clefs),
    Preference(826, sMMMem.entryAction.active),
    stored(828, kMidiDataItem),
    stored(830, kExtraSpaceItem),
    stored(832, kGraphicItem),
    stored(834, kKeyItem),
    stored(836, kExpressionItem),
    Preference(838, measure_numbers(), measure_numbers, set_measure_numbers),
    stored(840, kWidthItem),
    stored(844, kBeatChartItem),
    stored(850, kOssiaItem),
    stored(852, kPageBreakItem),
    stored(854, kRepeatItem),
    stored(856, kSmartShapeItem),
    stored(858, kSplitPointItem),
    Preference(860, sMMMem.clearStaffStyles),
    stored(862, kSystemBreakItem),
    stored(864, kTempoItem),
    stored(866, kMeasureTextItem),
    stored(868, kMetreItem),
    stored(870, kBarlineItem),
    Preference(940, gUseFilterForPaste),
};

}  // namespace

void MMMem::DoAllEntryActions() {
    entryAction = {.active = true};
    entryItems.set();
}

bool MMMem::FilterByTag(int16_t tag) const {
    for (size_t kind = 0; tag && kind < kDetailKinds; ++kind)
        if (std::ranges::count(eEtags[kind].tags, tag)) return entryItems[kind];
    return true;
}

MMMem MMMemDefaultOn() {
    MMMem switches;
    switches.DoAllEntryActions();
    switches.entryAction.clefs = kPasteClefChanges;
    switches.measureItems = {kWidthItem, kRepeatItem, kSystemBreakItem, kExtraSpaceItem};
    switches.staffItems = {kMeasureTextItem, kMidiDataItem, kSmartShapeItem};
    return switches;
}

const MMMem& GetMMMem() { return gUseFilterForPaste ? sMMMem : sMMMemDefaultOn; }
void SetMMMem(const MMMem& switches) { sMMMem = switches; }
bool GetUseFilterForPaste() { return gUseFilterForPaste; }
void SetUseFilterForPaste(bool on) { gUseFilterForPaste = on; }
