#pragma once

// What the shell needs from app/mixer, which defines these functions.

bool GetPlaybackIsActive();
void StopPlayback();
