#pragma once

// Lively playback has its own ideas of velocities and times. Once in each run of the program the person is
// told, if the current document is played in that way.
void WarnOfLivelyPlayback();
