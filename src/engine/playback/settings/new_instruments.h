#pragma once

#include <cstdint>

// Whether each new staff gets an instrument of its own. The window of instruments has the check box for it.
inline bool gAutoInstCreate = false;
inline bool GetAutoInstCreate() { return gAutoInstCreate; }
inline void SetAutoInstCreate(bool on) { gAutoInstCreate = on; }

// A new instrument under its default name, that sounds as the first channel does. It gets the wished number
// if that is free. Answers its number; below 0 when there are 128, or one has that name already.
int16_t AutoCreateInst(int16_t wished);
