#pragma once

#include <cstdint>

// Most staves leave measure numbers and endings to the one above them. Here none is above.
void ShowMarksOfTopStaff(int16_t staff);
