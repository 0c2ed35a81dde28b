#pragma once

#include <cstdint>

#include "engine/records/units.h"

struct TIMESIG;

// Notes and rests of any length are cut into pieces that can be written, and that show the metre.

// Settings of the program.
inline bool softEBEATS = true;  // a syncopation from the middle of a strong beat stays one note
inline bool DottedRestsAreLegalInSimpleMeter = false;
inline bool DottedRestsAreLegalInCompoundMeter = true;

enum TranscribeEventType : int32_t { kNoteEvent = 0, kRestEvent = 1 };

// Whether the settings let such an event have dots.
bool MayHaveDots(TranscribeEventType event, const TIMESIG& metre);

// How long the first piece is of what lasts from `start` to `end` in a measure, by the rules of the metre.
// Never longer than that; 0 when there is nothing to write.
ODU ChopCheck(ODU start, ODU end, const TIMESIG& metre, bool dots, TranscribeEventType event);

// Whether it is such a syncopation: of one beat, or one and a half.
bool isSoftEvenBeat(int16_t beat, ODU start, ODU end, const TIMESIG& metre, TranscribeEventType event);
