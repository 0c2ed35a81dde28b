#pragma once

#include <cstdint>

#include "engine/records/beam_info.h"
#include "engine/records/units.h"

// What the user changed about beams. The records hang on the entry where the beam starts, or the one that
// they speak of. Levels are durations: 512 is the first beam, 256 the second one.

// ---- moved beams: kUpBeamTag and kDownBeamTag hold one, the tags of secondary beams one for each level

// False, and the alteration changes nothing, when there is none at the index.
bool LoadBeamAlt(BEAMALT& alteration, int16_t tag, int32_t entry, int16_t index);
// In the place of the one at the index if there is one, else behind the last. Answers its index, -1 on
// failure.
int16_t SaveBeamAlt(const BEAMALT& alteration, int16_t tag, int32_t entry, int16_t index);
// The next one of the document; start with entry 0.
bool SweepAllBeamAlts(int16_t tag, int32_t& entry, int16_t& index);
// The one for a secondary beam. One that was made in another beaming style counts as none.
bool FindBeamAlt(BEAMALT& alteration, int16_t tag, int32_t entry, ODU level);

// ---- beams that reach beyond their first and last stems (kUpBeamExtensionTag, kDownBeamExtensionTag)

struct BeamExtension {
    static constexpr uint16_t kPrimary = 0x0200, kSecondary = 0x0800;

    int16_t left = 0, right = 0;  // OVPU in the measure's stored width
    int16_t reserved[2] = {};
    uint16_t levels = 0;  // kPrimary; kSecondary together with the levels that are extended

    bool extends(ODU level) const {
        return (levels & uint16_t(level.value)) && (level == 512 || (levels & kSecondary));
    }
};
static_assert(sizeof(BeamExtension) == 10);

// ---- single entries

// Whether the user chose where the entry's stub points; `left` then says where.
bool ChosenStubDirection(int32_t entry, ODU level, bool& left);
// Whether the entry's beams of this level begin anew at it.
bool DoSecBeamBreak(int32_t entry, ODU level);
