#pragma once

#include "platform/clock_thread.h"
#include "platform/event_loop.h"

namespace support {

// While it lives the MIDI clock waits for the event loop: on a busy machine music is slow, and who acts at a
// certain moment of it doesn't miss that.
class PatientClock {
public:
    PatientClock() { turns_.repeat(1); }
    ~PatientClock() { platform::let_clock_run_until(INT64_MAX); }

private:
    static constexpr int kMostBetweenTurns = 10;  // ms

    platform::Timer turns_{
        [] { platform::let_clock_run_until(platform::monotonic_ms() + kMostBetweenTurns); }};
};

}  // namespace support
