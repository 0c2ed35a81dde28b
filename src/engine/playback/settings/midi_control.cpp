#include "engine/playback/settings/midi_control.h"

#include <algorithm>
#include <utility>

#include "engine/records/bits.h"

void KC_MIDIControl::set_on(bool on) { set_bits(flags, SF_CONTROL_ON, on); }

bool KC_MIDIControl::GetInitialMIDIValue(uint8_t& out) {
    if (!is_on()) return false;
    lastOutput = out = uint8_t(std::clamp<int16_t>(value, 0, kHighestMidiValue));
    return true;
}

// One that was just switched on has its value already, and hasn't sent it.
bool KC_MIDIControl::UpdateLevelDynamic(int16_t new_value, uint8_t& out) {
    value = new_value;
    if (!is_on()) return false;
    out = is_absolute() ? uint8_t(std::clamp<int16_t>(value, 0, kHighestMidiValue)) : 0;
    return std::exchange(lastOutput, out) != out;
}

void KC_MIDIControl::ProcessMIDIValue(uint8_t input) {
    if (!is_absolute()) return;
    if (input != value) set_on(false);
    lastInput = lastOutput = input;
}
