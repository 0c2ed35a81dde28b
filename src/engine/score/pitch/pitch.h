#pragma once

#include <cstdint>

#include "engine/records/note.h"
#include "engine/score/pitch/key.h"

struct HENTRY;
struct TENTRY;

// A stored note says which step of the key it is and how the key's tone is altered. From there:
//
//     step from the tonic + key.tonic_offset()     the step from middle C, the "harmonic value"
//     that + the clef's middle-C position          the staff position in half line spaces
//     key.ConvertNoteToMIDIKeyNumber(note, params) the MIDI key
//
// On a percussion staff the code is that of the note's MIDI key in C major, and the percussion map in force
// gives the step (see percussion.h).

// How the codes of an entry's notes are to be read.
struct FETCH_TCD_PARAMS {
    EKeySig key;
    bool asIs = true;      // take the codes as they stand
    bool consult = false;  // notes may have a stored respelling
    int32_t entnum = 0;
    int16_t staff = 0, measure = 0;

    FETCH_TCD_PARAMS() : key(GlobalKey_CMajor()) {}
    FETCH_TCD_PARAMS(const EKeySig& key, const HENTRY& entry);
    FETCH_TCD_PARAMS(const EKeySig& key, const TENTRY& entry);
    // In the key in force there.
    FETCH_TCD_PARAMS(int16_t staff, int16_t measure, const HENTRY& entry);
    FETCH_TCD_PARAMS(int16_t staff, int16_t measure, const TENTRY& entry);
};

// The code as it is shown: respelled when the note asks for it.
int16_t GetTCD(const ENOTE& note, const FETCH_TCD_PARAMS& params);
// The step from the tonic, and the alteration.
int16_t fetch_tcd(const ENOTE& note, const FETCH_TCD_PARAMS& params, int16_t* alteration = nullptr);
// Stores a step and an alteration. On a percussion staff a step stands for an instrument.
void AssembleTCD(ENOTE& note, int step, int alteration);
inline void PackTCD(ENOTE& note, int step, int alteration) { note.tcd = pitch_code(step, alteration); }

// The same pitch under another name: C sharp becomes D flat. Answers the new step.
int16_t enharmonic(ENOTE& note, const EKeySig& key);

// Sorts notes from low to high; whether their order changed.
bool hlorder(ENOTE* notes, int16_t count, const FETCH_TCD_PARAMS& params);
// Marks which notes move to the other side of the stem, because they stand a step above or below another.
// The notes are sorted.
void st_seconds(ENOTE* notes, int16_t count, const FETCH_TCD_PARAMS& params);

void ReverseBytes(ENOTE& note);
