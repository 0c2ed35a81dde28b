#pragma once

#include <cstdint>

inline constexpr int16_t kUnityLevel = 101;  // a volume that changes nothing
inline constexpr int16_t kCentrePan = 64;
inline constexpr int16_t kHighestMidiValue = 127;

// The setting of one controller, and what has passed through it while the music plays.
struct KC_MIDIControl {
    enum Flag : uint16_t {
        SF_CONTROL_ON = 0x0001,
        SF_FUNCTION_ABSOLUTE = 0x0010,  // the value is sent, until the music sends another
        SF_FUNCTION_RELATIVE = 0x0020,  // it scales the music's
        SF_FUNCTION_FLAGS = 0x00F0,
        SF_MASTER_CONTROL = 0x8000,
    };
    static constexpr int16_t kNoValue = -1;

    int16_t value = 0;
    uint16_t flags = 0;
    int16_t lastInput = kNoValue, lastOutput = kNoValue;

    constexpr KC_MIDIControl(int16_t value, bool on, bool absolute)
        : value(value),
          flags(uint16_t((on ? SF_CONTROL_ON : 0) |
                         (absolute ? SF_FUNCTION_ABSOLUTE : SF_FUNCTION_RELATIVE))) {}
    bool operator==(const KC_MIDIControl&) const = default;

    bool is_on() const { return flags & SF_CONTROL_ON; }
    void set_on(bool on);
    bool is_absolute() const { return flags & SF_FUNCTION_ABSOLUTE; }

    // These two answer whether there is something to send.
    bool GetInitialMIDIValue(uint8_t& out);
    bool UpdateLevelDynamic(int16_t new_value, uint8_t& out);
    // The music sends this.
    void ProcessMIDIValue(uint8_t input);
};
