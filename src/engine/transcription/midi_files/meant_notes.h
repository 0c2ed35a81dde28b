#pragma once

#include "engine/records/units.h"

class MidiTracks;
class ScrbList;
struct TIMESIG;

// What the notes of a MIDI file were meant to be.

// Whether most of them start where a program writes them, not a hand.
bool HasExactNotes(const MidiTracks& tracks);

// A drum is written until the next stroke or beat: how long its note lasts in a file says nothing.
void LengthenDrums(ScrbList& notes, const TIMESIG& metre);

// Notation programs play grace notes just before their note, while the one before still sounds.
void FindGraceNotes(ScrbList& notes, ODU measure_end);
