#pragma once

#include "engine/utility/audio_bundle.h"

namespace wavbox {

enum Command : uint8_t {
    kNoteOff = 0x80,
    kNoteOn = 0x90,
    kKeyPressure = 0xA0,
    kController = 0xB0,
    kProgramChange = 0xC0,
    kChannelPressure = 0xD0,
    kPitchWheel = 0xE0,
};

enum Controller : uint8_t {
    kBankMsb = 0,
    kMasterReverbLevel = 12,
    kBankLsb = 32,
    kDataLsb = 38,
    kOwnParameterLsb = 98,  // non-registered
    kOwnParameterMsb = 99,
    kParameterLsb = 100,
    kParameterMsb = 101,
    kAllNotesOff = 123,
};

constexpr bool starts_note(Message message) { return message.command == kNoteOn && message.data2 > 0; }

}  // namespace wavbox
