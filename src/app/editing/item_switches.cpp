#include "app/editing/item_switches.h"

#include <algorithm>

namespace {

const MMMem sMMMemDefaultOn = MMMemDefaultOn();
MMMem sMMMem = MMMemDefaultOn();
bool gUseFilterForPaste = false;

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
    switches.measureItems = {kWidthItem, kRepeatItem, kSystemBreakItem, kExtraSpaceItem};
    switches.staffItems = {kMeasureTextItem, kMidiDataItem, kSmartShapeItem};
    return switches;
}

const MMMem& GetMMMem() { return gUseFilterForPaste ? sMMMem : sMMMemDefaultOn; }
void SetMMMem(const MMMem& switches) { sMMMem = switches; }
bool GetUseFilterForPaste() { return gUseFilterForPaste; }
void SetUseFilterForPaste(bool on) { gUseFilterForPaste = on; }
