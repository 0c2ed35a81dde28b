#pragma once

#include <cstdint>

#include "engine/records/note.h"

class EKeySig;
class LTGRAF;
struct FETCH_TCD_PARAMS;

// While notes are made from MIDI keys, `tcd` holds the key itself and KeyNoteFlag bits say how it is to be
// spelled. Notes are never saved, drawn or played in that form.

void note_th_gh(ENOTE& note, const EKeySig& key);                                    // to a pitch code
void NoteGHRtoTHR(ENOTE& note, const EKeySig& key, const FETCH_TCD_PARAMS& params);  // to a MIDI key
// The step from middle C of a note that holds a MIDI key.
int16_t hvalas(const ENOTE& note, const EKeySig& key);

// Whether a chromatic key is better written flat, for itself and among its neighbours. The latter notes its
// choice in a table of the keys and answers KeyNoteFlag bits.
bool SpellKeyNumber(int16_t key_number, const EKeySig& key);
uint32_t ambigu(const LTGRAF& frame, int16_t index, const ENOTE& note, uint32_t* table, int16_t keys,
                const EKeySig& key);
// Note in that table that a key is spelled as the lowered tone above it, or the raised one below.
uint32_t upfix(int16_t key_number, uint32_t* table, int16_t keys);
uint32_t lowfix(int16_t key_number, uint32_t* table);
// Whether one spelling needs fewer accidentals, and which.
bool adens_check(int16_t key_number, bool& flat, const EKeySig& key);
// Whether the entry sounds the key.
bool kserch(const LTGRAF& frame, int16_t index, int16_t key_number);

// How chromatic pitches are spelled: a preference of the program.
enum SP_CHROMATIC_MODE : int32_t {
    SP_CHROMATIC_CONTEXT = 0,
    SP_CHROMATIC_SHARPS = 1,
    SP_CHROMATIC_FLATS = 2,
    SP_CHROMATIC_TABLE = 3,
};
SP_CHROMATIC_MODE GetChromaticSpellingMode();
void SetChromaticSpellingMode(SP_CHROMATIC_MODE mode);

// Rows for major, minor and other keys; 12 semitones from the tonic up; not 0 is flat. Both answer or take
// their bytes row by row.
inline constexpr int kSpellingTableBytes = 36;
int16_t GetSpellingTables(uint8_t* table);
void SetSpellingTables(const uint8_t* table, int16_t count);
int16_t GetNoteSpellingFromTable(int16_t key_number, const EKeySig& key);

// The last spelling of each pitch. Nothing switches the tracker on.
enum TrackSpelling : int32_t { kNotSpelled = 0, kSpelledSharp = 2, kSpelledFlat = 3 };
void SetTrackNoteSpelling(TrackSpelling spelling, int16_t key_number, const EKeySig& key);
TrackSpelling GetTrackNoteSpelling(int16_t key_number, const EKeySig& key);
