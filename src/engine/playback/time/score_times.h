#pragma once

#include <optional>

#include "engine/playback/time/tempo_map.h"

// When the places of the current document sound, played from its top. The first question after a change walks
// silently through the score; it can be asked at any moment, also while drawing or playing. There is no
// answer for a place that isn't played, nor in a score that never ends.

// The measure behind the last one, on pass 1, stands for the end of the performance.
std::optional<RTU> ChaseRTU(MEASPOINT point, int16_t pass = 1);
std::optional<RTU> ElapsedTime(MeasPointAndPass from, MeasPointAndPass to);
std::optional<MeasPointAndPass> ChaseODU(RTU time);
// The tempo with which the music arrives there: a change at that very point doesn't count.
std::optional<TempoRatios> ChaseODUandRTURatios(MEASPOINT point, int16_t pass = 1);

// A time that the caller knows better; it holds until times change.
void AddToChaseRTUCache(MEASPOINT point, int16_t pass, RTU time);
std::optional<RTU> FindInChaseRTUCache(MEASPOINT point, int16_t pass);

// Set by recording while it runs: changes of times then wait for the end of the run.
inline bool FLOW_SCRIBING = false;

// What notices::times_changed leads to; `force` also while recording.
void TimeChanged(bool route, bool force);
void ReplayDelayedTimeChange();
// What notices::times_settled leads to: whether music that shows times is drawn anew.
bool UpdateForTimeChange();
