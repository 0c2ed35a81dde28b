#pragma once

#include <cstdint>

class EKeySig;
class LTGRAF;
struct TENTRY;

// The key that is stored for a measure (staff 0), or for a staff that has keys of its own.
uint16_t StoredKey(int16_t staff, int16_t measure);
void StoreKey(int16_t staff, int16_t measure, uint16_t key);

// Notes are stored as steps of their key. What becomes of them when the key of their measure changes:
enum KeyChangeMode : int16_t {
    kFollowKey = 0,      // they keep their steps, and so move with the tonic, to the nearest octave
    kKeepLetters = 1,    // they stay on their lines, and take the new key's accidentals
    kKeepSpelling = 2,   // they sound as before; between keys of one mode they are also written as before
    kFollowKeyUp = 3,    // as kFollowKey, and never downwards
    kFollowKeyDown = 4,  // never upwards
    kKeepSound = 5,      // they sound as before, and are spelled afresh
};

// In all layers, with the chord symbols. Staff 0 stands for all that follow the measure's key; percussion
// never changes, and notes on a single line stay there. Ties are left to the caller, for when all measures
// are done: see DoCheckEntryTies.
void spKeyChange(KeyChangeMode mode, int16_t measure, uint16_t old_key, uint16_t new_key, int16_t staff = 0);
// The notes of a frame in memory.
void doSpKeyChange(LTGRAF& frame, KeyChangeMode mode, const EKeySig& old_key, const EKeySig& new_key);

// By how many octaves notes that keep their steps must move to come as near as can be to where they were.
int OctavesToNearest(const EKeySig& old_key, const EKeySig& new_key);

// Notes and chord symbols stay what they are, in terms of another key.
void HoldPitches(LTGRAF& frame, const EKeySig& old_key, const EKeySig& new_key);
void HoldPitches(TENTRY& entry, const EKeySig& old_key, const EKeySig& new_key);
// In all layers of a staff, whatever keys it follows.
void HoldPitches(int16_t staff, int16_t measure, uint16_t old_key, uint16_t new_key);
// Stores another key, and holds the pitches of all notes that are stored in it.
void StoreKeyAndHoldPitches(int16_t staff, int16_t measure, uint16_t key);
