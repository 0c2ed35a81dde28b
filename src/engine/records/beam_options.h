#pragma once

#include <cstdint>

// What a document does about beams, beside the distances.
enum BeamSetting : uint16_t {
    kBeamsStartWithRests = 0x0001,    // and end with them
    kFourEighthsInnerRests = 0x0002,  // the second and third of them may be rests
    kJoinsFourEighths = 0x0008,       // in common time
    kFourEighthsOuterRests = 0x0010,
    kBeamsMindRests = 0x0020,   // rests are placed like notes
    kBeamedRestStems = 0x0040,  // rests under a beam have stems
    kBeamsIgnoreLines = 0x0080,
    kSecondaryOverRests = 0x0100,  // beams of shorter notes go on over rests
};
inline constexpr uint16_t kStdBeamSettings =
    kFourEighthsInnerRests | kJoinsFourEighths | kFourEighthsOuterRests;
