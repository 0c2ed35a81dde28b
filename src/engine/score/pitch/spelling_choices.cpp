#include <algorithm>
#include <cstring>

#include "engine/score/pitch/key.h"
#include "engine/score/pitch/spelling.h"

namespace {

constexpr int kClasses = 12;

SP_CHROMATIC_MODE chromatic_mode = SP_CHROMATIC_TABLE;

// Flats by the semitones from the tonic up.
uint8_t chromatic_table[3][kClasses] = {
    {0, 1, 0, 1, 0, 0, 0, 0, 1, 0, 1, 0},  // major
    {0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},  // minor
    {},
};
static_assert(sizeof chromatic_table == kSpellingTableBytes);

constexpr bool tracks_spellings = false;
TrackSpelling tracked[kClasses] = {};

// From the tonic up; keys with more than 12 semitones have classes without a choice.
int pitch_class(int key_number, const EKeySig& key) {
    const int above = key_number - key.ConvertHarmonicValueToMIDIKeyNumber(key.toneCentre);
    return (above % key.divisions + key.divisions) % key.divisions;
}

}  // namespace

SP_CHROMATIC_MODE GetChromaticSpellingMode() { return chromatic_mode; }
void SetChromaticSpellingMode(SP_CHROMATIC_MODE mode) {
    if (mode != chromatic_mode) std::ranges::fill(tracked, kNotSpelled);
    chromatic_mode = mode;
}

int16_t GetSpellingTables(uint8_t* table) {
    if (table) std::memcpy(table, chromatic_table, sizeof chromatic_table);
    return kSpellingTableBytes;
}
void SetSpellingTables(const uint8_t* table, int16_t count) {
    std::memcpy(chromatic_table, table, size_t(std::clamp<int>(count, 0, kSpellingTableBytes)));
}
int16_t GetNoteSpellingFromTable(int16_t key_number, const EKeySig& key) {
    const int found = pitch_class(key_number, key);
    const int row = std::min(key_mode(key.key), 2);
    return found < kClasses && chromatic_table[row][found];
}

void SetTrackNoteSpelling(TrackSpelling spelling, int16_t key_number, const EKeySig& key) {
    const int found = pitch_class(key_number, key);
    if (tracks_spellings && found < kClasses) tracked[found] = spelling;
}
TrackSpelling GetTrackNoteSpelling(int16_t key_number, const EKeySig& key) {
    const int found = pitch_class(key_number, key);
    return tracks_spellings && found < kClasses ? tracked[found] : kNotSpelled;
}
