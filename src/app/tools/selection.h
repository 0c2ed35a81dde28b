#pragma once

#include <any>
#include <array>
#include <cstdint>

#include "engine/records/points.h"
#include "engine/records/rectangles.h"

enum HandleShape : uint32_t {
    kHollowHandle = 0,     // filled while it is selected
    kInvisibleHandle = 1,  // but it can be hit
    kSmallHandle = 2,      // solid
    kIconHandle = 3,       // data[0] is the icon
    kSmallHandle2 = 4,
    kDiamondHandle = 5,
    kAreaHandle = 6,  // invisible; it is hit in `area`
    kSolidHandle = 7,
    kSolidHandle2 = 8,
};

// What tells an item from all others, also after the page was drawn anew.
struct SelectionKey {
    uint16_t cmper1 = 0,
             cmper2 = 0;  // measure and staff, staff and measure, or the halves of an entry number
    int16_t tag = 0;      // of the item's record, or one that the tool makes up
    int16_t inci = 0;
    int16_t data0 = 0;
};

// One item that a person can pick, with its handle.
struct SELECTIONS {
    uint16_t cmper1 = 0, cmper2 = 0;
    int16_t tag = 0, inci = 0;
    std::array<int16_t, 7> data = {};  // the tool's own
    std::any aux = {};                 // and what doesn't fit there

    bool selected = false;
    bool locked = false;  // it can be clicked, but neither a rubber band nor Select All takes it
    bool active = true;   // the latest rebuilding of the table found it
    bool drawn = false;

    EHPOINT handle = {};       // dots from the page's origin, so that scrolling doesn't change it
    EHPOINT drag_origin = {};  // where the handle stood when a drag began
    EPOINT position = {};      // see SetEPoint
    HandleShape shape = kHollowHandle;
    EHRECT area = {};       // in the view
    uint32_t objectID = 0;  // in the page's display list; 0: none

    int32_t GetEntryNumber() const { return int32_t(uint32_t(cmper1) << 16 | cmper2); }
    void SetEntryNumber(int32_t entry) { cmper1 = uint16_t(entry >> 16), cmper2 = uint16_t(entry); }

    // The item's place at the current scaling; the handle stands so many dots right of it and below.
    void SetEPoint(OVPU x, OVPU y, DUNIT right = 0, DUNIT down = 0);
    // Left of a drawn thing, so that it can still be seen.
    void SetBeside(const EBOUNDRECT& drawn);
    void MoveSelectHandle(DUNIT right, DUNIT down) { handle.h += right, handle.v += down; }

    // The handle in the view, as that is scrolled now.
    EHPOINT GetDevicePoint() const;
    void SetDevicePoint(EHPOINT place);
    bool IsInMusicWindow() const;
    // What is hit, with the page's origin at this place.
    EHRECT sel_hdlrect(EHPOINT origin) const;
};

// Where the page's origin is in the view.
EHPOINT GetDeviceOrigin();

// For SELECTIONS::handle, at the current scaling.
DUNIT OVPUtoSelPnt_X(OVPU x);
DUNIT OVPUtoSelPnt_Y(OVPU y);

// A stored setting; engine/reports/asks.h has GetSelectionHandleWidth and GetSelectionHandleHeight.
void SetSelectionHandleSize(DUNIT width, DUNIT height);
