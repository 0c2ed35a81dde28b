#pragma once

#include <cstdlib>

namespace support {

// From now on this process and its children find none of the machine's sound cards, microphones and MIDI
// ports.
inline void hide_sound_devices() {
    setenv("PULSE_SERVER", "unix:/dev/null", 1);
    setenv("ALSA_CONFIG_PATH", "/dev/null", 1);
    setenv("JACK_DEFAULT_SERVER", "none-for-tests", 1);
    setenv("JACK_NO_START_SERVER", "1", 1);
    setenv("PIPEWIRE_REMOTE", "none-for-tests", 1);
}

}  // namespace support
