#pragma once

#include <optional>

#include "engine/score/entries/layer_walk.h"

// Which notes words go to, whoever lays them under a voice.

// Whether an entry has a syllable of its own there: a note, but no grace note, nor one that is only tied to.
bool TakesSyllable(const HENTRY& entry);
// The next one of the same layer and voice; the one before with a direction below 0.
std::optional<EntryPlace> NextSungNote(int16_t staff, EntryPlace from, int direction);
