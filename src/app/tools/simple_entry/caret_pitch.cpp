// On which line or space the caret stands, and which pitch that is.
#include <algorithm>
#include <optional>
#include <utility>

#include "app/tools/simple_entry/accidentals.h"
#include "app/tools/simple_entry/caret.h"
#include "app/tools/simple_entry/edited_entry.h"
#include "app/tools/simple_entry/tool_state.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr int kHighestPosition = -20, kLowestPosition = 30;
constexpr int kHighestKey = 127;

STAFFSPEC StaffAt(const KCEntryCursor& caret) { return {caret.inst(), caret.meas(), caret.odu()}; }

int BottomString(const STAFFSPEC& staff) { return std::max(2 * staff.CountStaffLines() - 2, 0); }

int StepFromMiddleC(int16_t staff, int16_t measure, ODU position, int staff_pos) {
    const int16_t clef = GetTransposedClef(staff, measure, position);
    const bool has_pitch = !IsPercussionStaff(staff, measure, position) && clef >= 0 && clef < kClefs;
    return -(has_pitch ? ClefChart[clef] : StdClefChart[kTrebleClef]).middleC - staff_pos;
}

WrittenPitch PitchOnString(const STAFFSPEC& staff, const EKeySig& key, int position, int fret) {
    const KCFretInst instrument(uint16_t(staff.fretInstrument));
    WrittenPitch pitch;
    pitch.string = int16_t(std::max(std::min(position / 2 + 1, int(instrument.GetNumStrings())), 1));
    const auto played = int16_t((fret < 0 ? staff.tab_default_fret() : fret) + staff.tab_capo());
    const int key_number = instrument.GetStringPitch(pitch.string) + instrument.FretToPitchOffset(played);
    pitch.step = key.ConvertMIDIKeyNumberToNoteTCD(std::clamp(key_number, 0, kHighestKey), &pitch.alteration);
    return pitch;
}

// A groove goes to and fro between few drums: a letter means the one that it meant last in this layer, here
// or in the measure before. Not when the caret was led away from the last note, to look for another.
std::optional<int> StepsToLastDrum(const KCEntryCursor& caret, int up) {
    bool is_last = true;
    for (int16_t measure = caret.meas(); measure >= std::max(caret.meas() - 1, 1); --measure) {
        EditedFrame frame(caret.inst(), measure);
        for (int16_t i = frame.LastIndex(); i >= 0; --i) {
            const EditedEntry entry(frame, i);
            if (!entry->is_note() || (measure == caret.meas() && entry->elldur >= caret.odu())) continue;
            bool is_here = false;
            std::optional<int> found;
            for (int16_t note = 0; note < entry->numNotes; ++note) {
                const int steps =
                    caret.staffPos() - StaffPosOf(frame.staff, measure, entry->elldur, entry.PitchOf(note));
                is_here |= steps == 0;
                if ((steps - up) % kStepsOfOctave == 0) found = steps;
            }
            if (is_last && !is_here) return {};
            if (found) return found;
            is_last = false;
        }
    }
    return {};
}

// Some places of a drum staff have no drum: a letter means the nearest octave that has one.
int StepsToDrum(const KCEntryCursor& caret, int from, int nearest) {
    const StPercussion drums(StaffAt(caret));
    if (!GetPercussionOn()) return nearest;
    if (const std::optional<int> steps = StepsToLastDrum(caret, nearest)) return *steps;
    for (int away = 0; away <= kLowestPosition - kHighestPosition; away += kStepsOfOctave)
        for (const int steps : {nearest - away, nearest + away})
            if (GetAMIDIKeyNumberFromHLev(int16_t(from + steps)) >= 0) return steps;
    return nearest;
}

}  // namespace

void KCEntryCursor::SetStaffPos(int position) {
    const STAFFSPEC staff = StaffAt(*this);
    gCaretPlace->staff_pos =
        int16_t(staff.is_tablature() ? std::clamp(position, 0, BottomString(staff)) / 2 * 2
                                     : std::clamp(position, kHighestPosition, kLowestPosition));
    Update();
}

// On tablature it goes round, from string to string.
void KCEntryCursor::AdjustCaretPitch(int steps_up) {
    int position = staffPos() - steps_up;
    if (const STAFFSPEC staff = StaffAt(*this); staff.is_tablature()) {
        if (position < 0)
            position = BottomString(staff);
        else if (position > BottomString(staff))
            position = 0;
        else if (position % 2)
            position += steps_up > 0 ? -1 : 1;
    }
    SetStaffPos(position);
}

void KCEntryCursor::SetCaretTabString(int string) {
    if (StaffAt(*this).is_tablature()) SetStaffPos(2 * string - 2);
}

void KCEntryCursor::SetCaretPitch(int letter) {
    const int from = StepFromMiddleC(inst(), meas(), odu(), staffPos());
    int up = ((letter - from) % kStepsOfOctave + kStepsOfOctave) % kStepsOfOctave;
    if (up > kStepsOfOctave / 2) up -= kStepsOfOctave;
    up = StepsToDrum(*this, from, up);
    // At the ends of the range the octave gives way, never the letter.
    if (staffPos() - up < kHighestPosition) up -= kStepsOfOctave;
    if (staffPos() - up > kLowestPosition) up += kStepsOfOctave;
    SetStaffPos(staffPos() - up);
}

WrittenPitch KCEntryCursor::GetCaretPitch() {
    return PitchAtStaffPos(inst(), meas(), odu(), staffPos(), std::exchange(fret, -1));
}

int StaffPosOf(int16_t inst, int16_t measure, ODU position, WrittenPitch pitch) {
    if (pitch.string) return 2 * pitch.string - 2;
    const EKeySig key(GetKeySig(inst, measure, true));
    return StepFromMiddleC(inst, measure, position, 0) - key.tonic_offset() - pitch.step;
}

WrittenPitch PitchAtStaffPos(int16_t inst, int16_t measure, ODU position, int staff_pos, int fret) {
    const STAFFSPEC staff(inst, measure, position);
    const EKeySig key(GetKeySig(inst, measure, true, nullptr, nullptr, &staff));
    if (staff.is_tablature()) return PitchOnString(staff, key, staff_pos, fret);

    const auto step = int16_t(StepFromMiddleC(inst, measure, position, staff_pos) - key.tonic_offset());
    if (staff.is_percussion() || !IsModeOn(kAccidentalModes)) return {step};
    const StPercussion pitched(false);
    ENOTE note{pitch_code(step, 0), kNoteInUse};
    DoSimpleEntryAccidentalTask(note, gSimpleToolState.modeFlags, key, FETCH_TCD_PARAMS(), nullptr);
    return {step, int16_t(pitch_alteration(note.tcd))};
}
