#pragma once

#include <cstdlib>

namespace support {

// From now on this process and its children find none of the machine's sound cards, microphones, MIDI ports
// and printers.
inline void hide_devices() {
    setenv("PULSE_SERVER", "unix:/dev/null", 1);
    setenv("ALSA_CONFIG_PATH", "/dev/null", 1);
    setenv("JACK_DEFAULT_SERVER", "none-for-tests", 1);
    setenv("JACK_NO_START_SERVER", "1", 1);
    setenv("PIPEWIRE_REMOTE", "none-for-tests", 1);
    setenv("CUPS_SERVER", "/dev/null", 1);
}

}  // namespace support
