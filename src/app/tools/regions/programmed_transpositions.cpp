#include "app/tools/regions/programmed_transpositions.h"

#include "app/settings/transpose_dialog.h"
#include "app/shell/life/preferences.h"
#include "app/shell/tool_asks.h"
#include "app/shell/tool_messages.h"

namespace {

struct Transposition {
    int16_t diatonic, chromatic = 0;
    bool keeps_originals = false;
};

// A step and an octave, down and up.
Transposition ProgrammedTransposition[] = {{-1}, {1}, {-7}, {7}};

Preferences stored(uint16_t place, Transposition& kept) {
    return {Preference(place, kept.diatonic), Preference(uint16_t(place + 2), kept.chromatic),
            Preference(uint16_t(place + 4), kept.keeps_originals)};
}

const Preferences kStoredProgrammedTranspositions[] = {
    stored(520, ProgrammedTransposition[0]), stored(526, ProgrammedTransposition[1]),
    stored(532, ProgrammedTransposition[2]), stored(538, ProgrammedTransposition[3])};

}  // namespace

bool ProgramTransposition(const TM_KEYDOWN_DATA& key) {
    if (!key.command || !key.shift || key.base_key < '6' || key.base_key > '9' || GetPartVoicingIsActive())
        return false;
    Transposition& kept = ProgrammedTransposition[key.base_key - '6'];
    Transposition asked = kept;
    if (ForcedTransposeDialog(nullptr, asked.diatonic, asked.chromatic, &asked.keeps_originals,
                              !asked.chromatic))
        kept = asked;
    return true;
}
