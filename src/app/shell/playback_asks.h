#pragma once

#include <functional>

namespace platform {
struct Event;
}

// What the shell needs from app/mixer, which defines these functions.

bool GetPlaybackIsActive();
// While music plays: stops it, makes the call from the event loop when all is quiet, and answers true.
bool PutOffUntilPlaybackEnds(std::function<void()> call);
// A key that the tool has left; whether it is one that starts or stops the music.
bool OfferKeyToPlayback(const platform::Event& key);
