#pragma once

#include <cstdint>

#include "engine/records/units.h"

// FRAMESPEC::flags: the first entry number is the time at which the frame's music starts, and the entries
// stand in the next inci.
inline constexpr uint32_t kFrameStartsLater = 0x08000000;

// Which stretch of a layer's chain of entries a frame shows. Mirrors have several, one an inci.
struct FRAMESPEC {
    int32_t firstEntry = 0;
    int32_t lastEntry = 0;
    uint32_t flags = 0;

    bool is_start_offset() const { return (flags & kFrameStartsLater) != 0; }
    ODU start_offset() const { return is_start_offset() ? ODU(firstEntry) : ODU(0); }

    bool LoadFrameSpec(uint16_t frame, int16_t inci, int16_t* count = nullptr);
    bool SaveFrameSpec(uint16_t frame, int16_t inci) const;
};
static_assert(sizeof(FRAMESPEC) == 12);

// FRAMEATTS::flags.
enum FrameAttribute : uint16_t {
    kMirrorChromatic = 0x0002,  // the transposition is a chromatic one
    kMirrorStemsUp = 0x0008,
    kMirrorBeamChart = 0x0040,  // beams start where hocket records say
    kMirrorRebeams = 0x0080,
    kMirrorEmptyIsFixed = 0x0200,  // an entry whose notes all went gets one at the substitute pitch
    kMirrorEmptyVoice2IsRest = 0x0400,
    kMirrorEmptyIsRest = 0x0800,
    kMirrorFixesStems = 0x1000,
    kMirrorSelectsNotes = 0x2000,
    kMirrorTransposes = 0x4000,
    kMirrorMasksFlags = 0x8000,

    kMirrorChangesNotes = kMirrorFixesStems | kMirrorTransposes | kMirrorMasksFlags,
};

// What a mirror does to the entries that it shows.
#pragma pack(push, 2)
struct FRAMEATTS {
    int16_t transposition = 0;
    int16_t substitutePitch = 0;  // a step of the key
    int16_t noteList = 0;         // of the notes that it selects
    uint32_t entryMask = 0;       // the entry flags that stay, with kMirrorMasksFlags
    uint16_t flags = 0;

    bool Load(uint16_t frame);
    bool Save(uint16_t frame) const;
};
#pragma pack(pop)
static_assert(sizeof(FRAMEATTS) == 12);

void DeleteFrameRecords(uint16_t frame);  // its entries stay
