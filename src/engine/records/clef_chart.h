#pragma once

#include <cstdint>

// The clefs of a document, by their numbers.
enum Clef : int16_t {
    kTrebleClef = 0,
    kAltoClef = 1,
    kTenorClef = 2,
    kBassClef = 3,
    kPercussionClef = 4,
    kTrebleClef8Below = 5,
    kBassClef8Below = 6,
    kBaritoneFClef = 7,
    kFrenchViolinClef = 8,
    kBaritoneCClef = 9,
    kMezzoSopranoClef = 10,
    kSopranoClef = 11,
    kPercussionBoxClef = 12,
    kTrebleClef8Above = 13,
    kBassClef8Above = 14,
    kBlankClef = 15,
    kTabClef = 16,
    kLowTabClef = 17,
    kClefs = 18,
};

// CLEFDEF::flags.
inline constexpr uint16_t kClefIsShape = 0x0001;
inline constexpr uint16_t kClefHasOwnFont = 0x0002;

// What a clef looks like, and which notes it makes of the lines. Staff positions are half line spaces from
// the top line, upward positive.
struct CLEFDEF {
    int16_t middleC = 0;         // the staff position of the sounding middle C
    uint16_t character = 0;      // 0 draws nothing
    int16_t staffPosition = 0;   // on which the character's baseline stands
    int16_t baselineOffset = 0;  // OFIX, upward
    uint16_t shape = 0;
    int16_t font = 0, fontSize = 0;
    uint16_t fontEffects = 0;
    uint16_t flags = 0;

    inline void SetToDefault(int16_t clef);
    bool operator==(const CLEFDEF&) const = default;
};
static_assert(sizeof(CLEFDEF) == 18);

inline constexpr CLEFDEF StdClefChart[kClefs] = {
    {-10, 128, -6}, {-4, 139, -4},  {-2, 139, -2},  {2, 130, -2}, {-10, 131, -4}, {-3, 132, -6},
    {9, 133, -2},   {0, 130, -4},   {-12, 128, -8}, {0, 139, 0},  {-6, 139, -6},  {-8, 139, -8},
    {-10, 134, -4}, {-17, 135, -6}, {-5, 136, -2},  {-10, 0, -4}, {-10, 137, -4}, {-10, 138, -4},
};
// For music fonts of the older kind: they share the characters' places.
inline constexpr const CLEFDEF (&SonataStdClefChart)[kClefs] = StdClefChart;

inline void CLEFDEF::SetToDefault(int16_t clef) {
    if (clef >= 0 && clef < kClefs) *this = StdClefChart[clef];
}
