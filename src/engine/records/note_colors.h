#pragma once

#include <cstdint>

#include "engine/records/colors.h"

inline constexpr int kPitchClasses = 12;

// The colours of noteheads by pitch, from C up.
inline constexpr ECOLOR kStdNoteColors[kPitchClasses] = {
    {0xE200, 0x1C00, 0x4800}, {0xF300, 0x7000, 0x2100}, {0xF900, 0x9D00, 0x1C00}, {0xFF00, 0xCC00, 0x3200},
    {0xFF00, 0xF300, 0x2B00}, {0xD500, 0xE100, 0x5B00}, {0x6200, 0xBB00, 0x4600}, {0x0000, 0x9C00, 0x9500},
    {0x0000, 0x7700, 0xC000}, {0x5B00, 0x5700, 0xA600}, {0x9600, 0x6500, 0xAB00}, {0xEE00, 0x4D00, 0x9B00},
};

struct KCNoteColors {
    uint16_t inPasses = 1;  // a coloured head shows the ordinary one around it
    uint16_t red[kPitchClasses], green[kPitchClasses], blue[kPitchClasses];

    constexpr KCNoteColors() { InitNoteColors(); }
    constexpr void InitNoteColors() {
        inPasses = 1;
        for (int i = 0; i < kPitchClasses; ++i) SetNoteColor(i, kStdNoteColors[i]);
    }
    constexpr void SetNoteColor(int i, const ECOLOR& color) {
        if (i >= 0 && i < kPitchClasses) red[i] = color.red, green[i] = color.green, blue[i] = color.blue;
    }
    bool operator==(const KCNoteColors&) const = default;
};
static_assert(sizeof(KCNoteColors) == 74);
