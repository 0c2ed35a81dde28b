#include "engine/utility/texts/key_names.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>

#include "engine/records/rounding.h"

int16_t PitchRepresentationValue = 0;
bool MIDIPitchesAsNames = false;

namespace {

constexpr int kOctave = 12;

int64_t number_in(std::string_view text) {
    return saturated<int32_t>(std::strtoll(std::string(text).c_str(), nullptr, 10));
}

}  // namespace

std::string MidiNoteNumToMidiNoteStr(int16_t key, bool as_name) {
    constexpr const char* kNames[] = {"C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "Bb", "B"};
    if (!as_name) return std::to_string(key);
    const int shifted = key + PitchRepresentationValue;
    const int step = (shifted % kOctave + kOctave) % kOctave;
    return kNames[step] + std::to_string((shifted - step) / kOctave - 1);
}

int16_t MidiNoteStrToMidiNoteNum(std::string_view text) {
    constexpr std::string_view kLetters = "C D EF G A B";  // each at its half step
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    const size_t step = text.empty() ? kLetters.npos : kLetters.find(char(std::toupper(uint8_t(text[0]))));
    if (step == kLetters.npos) return saturated<int16_t>(number_in(text));
    text.remove_prefix(1);
    const int accidental = text.starts_with('#') - text.starts_with('b');
    const int64_t octave = number_in(text.substr(accidental ? 1 : 0));
    return saturated<int16_t>(int(step) + accidental + (octave + 1) * kOctave - PitchRepresentationValue);
}
