#pragma once

#include <cstdint>
#include <vector>

#include "app/shell/item_messages.h"
#include "app/tools/selection.h"

class HitList_Item;
class IMTRACKER;

// An ossia as it was put into a measure or on a page.
struct PlacedOssia {
    bool in_measure;
    int16_t staff, measure;  // or the number by which all parts know the page
    int16_t index;           // of its assignment there
    int32_t scale;           // of the staff or the page, in hundredths of a percent

    bool operator==(const PlacedOssia&) const = default;
};
const PlacedOssia& OssiaOf(const SELECTIONS& handle);

// Those of the current page; what was selected stays so.
void BuildOssiaHandles(bool hidden);
// The handle of a drawn ossia, in the place of what was selected. False for anything else.
bool SelectOssia(const HitList_Item& item);

// Each is one undoable step, and has its result shown. The first two ask what the new one shows and where it
// stands; it begins at this place in the view.
void NewMeasOssia(const IMTRACKER& cell, EHPOINT place);
void NewPageOssia(const IMTRACKER& cell, EHPOINT place);
void EditOssia(const PlacedOssia& ossia);
void EditOssiaPlace(const PlacedOssia& ossia);
void MoveSelectedOssias(EHPOINT dots);

class OssiaDragHelper : public TmxDragHelper {
public:
    bool StartDrag(EHPOINT) override { return true; }
    bool EndDrag(EHPOINT start, EHPOINT end, bool moved) override;
};
