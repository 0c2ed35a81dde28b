#pragma once

#include <cstdint>

namespace platform {

// Shapes of the mouse by number. Those without a name here are pictures in resources/cursors.
enum CursorNumber : int16_t {
    kArrowCursor = 0,
    kTextCursor = 1,
    kMeasureCursor = 128,
    kHandCursor = 142,
    kBusyCursor = 145,  // to 152
    kFingerCursor = 154,
    kLeftRightCursor = 155,
    kUpDownCursor = 156,
    kFallingCursor = 157,  // from the top left to the bottom right
    kRisingCursor = 158,
};

// Whether there is a cursor of this number.
bool has_cursor(int number);

// While one stands, the whole program shows that it is busy.
class BusyCursor {
public:
    BusyCursor();
    ~BusyCursor();
    BusyCursor(const BusyCursor&) = delete;
    BusyCursor& operator=(const BusyCursor&) = delete;
};

// While one stands, the mouse can't be seen.
class HiddenCursor {
public:
    HiddenCursor();
    ~HiddenCursor();
    HiddenCursor(const HiddenCursor&) = delete;
    HiddenCursor& operator=(const HiddenCursor&) = delete;
};

}  // namespace platform

// The shape of the mouse above the view where it is now. A number without a cursor changes nothing.
void SetMacCursor(int16_t number);
