#pragma once

// The mouse shows by itself that the program is busy, when work has gone on for three seconds. The toolkit
// can't change it from another thread, so loops that may take that long call SpinCursor now and then; asking
// whether a person wants to stop does it for them.

// Costs a look at the clock. The time counts from the first call since the program last waited.
void SpinCursor();

// The work is over, or begins anew and may take so long unseen. Happens whenever the program waits for
// events.
void RestSpinCursor(int milliseconds = 3000);
