#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"
#include "engine/records/units.h"

// The note values of a palette's row, from the longest to the shortest.
struct DurationRange {
    ODU longest = 2 * kQuarterNote;   // a double whole note at most
    ODU shortest = kQuarterNote / 8;  // a 64th at least
};

struct DurationPaletteOptions {
    DurationRange range = {};
    int16_t field = 0;     // shows the duration as a number, and takes those that have no button; 0: none
    bool nearest = false;  // a duration without a button chooses the nearest one, not none
    bool one_row = false;  // with a button for the dot, in place of a row of dotted values
};

// Buttons with note values in a "drawn" item of a dialog. A click on one comes to the dialog as WM_COMMAND of
// that item, when the field shows it already. The dialog keeps the choice: all this asks it while it is open.
class UDurationPalette {
public:
    void Init(EDLG dialog, int16_t item, const DurationPaletteOptions& options = {});

    void SetOdus(ODU duration);
    // What the field says, or else the chosen button; 0 when none is.
    ODU GetOdus() const;
    // Something was typed into the field.
    void OnEditFieldWM_COMMAND();
    // With a limit, only what is shorter can be chosen.
    void EnableOrDisable(bool enable, ODU limit = 0);

private:
    class Buttons;
    Buttons* buttons() const;

    EDLG dialog_;
    int16_t item_ = 0, field_ = 0;
};

// Asks for a note value. 0: cancelled.
ODU SetDurationDialog(WindowRef parent, ODU duration);
