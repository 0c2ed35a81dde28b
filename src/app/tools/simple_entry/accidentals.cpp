#include "app/tools/simple_entry/accidentals.h"

#include <cstdlib>

#include "app/tools/simple_entry/tool_state.h"
#include "engine/score/entries/entry.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/pitch.h"

namespace {

constexpr int kMostAlteration = 7;

bool ChooseOtherInstrument(ENOTE& note, uint32_t modes, const EKeySig& key, const FETCH_TCD_PARAMS& params) {
    const auto level = int16_t(fetch_tcd(note, params) + key.tonic_offset());
    const int16_t now =
        GlobalKey_CMajor().ConvertTcdAmtToMIDIKeyNumber(pitch_step(note.tcd), pitch_alteration(note.tcd));
    const int16_t direction = modes & (kSharpMode | kHalfStepUpMode)    ? 1
                              : modes & (kFlatMode | kHalfStepDownMode) ? -1
                                                                        : 0;
    const int16_t other =
        direction ? GetAnotherMIDIKeyNumberFromHLev(level, now, direction) : GetAMIDIKeyNumberFromHLev(level);
    if (other < 0 || other == now) return false;
    trans_GHRnote_ByKeyNum(note, int16_t(other - now), key);
    return true;
}

// By how many semitones the modes move a note that shows this accidental; 0 is a natural.
int ChangeOfAlteration(uint32_t modes, int accidental) {
    constexpr struct {
        SimpleMode mode;
        int amount;
    } kAccidentals[] = {
        {kSharpMode, 1}, {kFlatMode, -1}, {kDoubleSharpMode, 2}, {kDoubleFlatMode, -2}, {kNaturalMode, 0}};
    for (const auto& [mode, amount] : kAccidentals)
        if (modes & mode) return amount - accidental;
    return modes & kHalfStepUpMode ? 1 : modes & kHalfStepDownMode ? -1 : 0;
}

}  // namespace

bool DoSimpleEntryAccidentalTask(ENOTE& note, uint32_t modes, const EKeySig& key,
                                 const FETCH_TCD_PARAMS& params, TENTRY* entry) {
    if (GetPercussionOn()) return ChooseOtherInstrument(note, modes, key, params);
    int16_t before;
    const int16_t step = fetch_tcd(note, params, &before);
    const int alteration = before + ChangeOfAlteration(modes, key.GetAccidentalCount(note, params));
    if (std::abs(alteration) > kMostAlteration) return false;

    const ENOTE was = note;
    AssembleTCD(note, step, alteration);
    if (alteration != 0) note.set(kAccidentalShown, true);
    const bool respelled =
        entry && entry->SetSpellEnharmonicallyOff(entry->FindNoteID(int16_t(note.id())), true);
    return respelled || note != was;
}
