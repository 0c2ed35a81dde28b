#pragma once

#include <cstdint>
#include <limits>

#include "engine/records/units.h"

// Status bytes; channel messages carry their channel in the low four bits.
enum MidiStatus : uint8_t {
    kMidiNoteOff = 0x80,
    kMidiNoteOn = 0x90,
    kMidiKeyPressure = 0xA0,
    kMidiController = 0xB0,
    kMidiProgram = 0xC0,
    kMidiChannelPressure = 0xD0,
    kMidiPitchWheel = 0xE0,
    kMidiSystemExclusive = 0xF0,
    kMidiQuarterFrame = 0xF1,
    kMidiSongPosition = 0xF2,
    kMidiSongSelect = 0xF3,
    kMidiEndOfExclusive = 0xF7,
    kMidiClock = 0xF8,
    kMidiStart = 0xFA,
    kMidiContinue = 0xFB,
    kMidiStop = 0xFC,
    kMidiActiveSensing = 0xFE,
    kMidiMeta = 0xFF,
};

// Virtual channels name the channels of all devices: eight groups of sixteen.
inline constexpr int16_t kChannelsOfDevice = 16;
inline constexpr int16_t kVirtualChannels = 128;
inline constexpr int16_t kEveryChannel = -1;  // of every device
inline constexpr int16_t kInternalClickChannel = 256;
inline constexpr int16_t kDrumChannel = 9;  // of each group

// A packet's time: due at once.
inline constexpr int32_t kMidiNow = std::numeric_limits<int32_t>::min();

// A MIDI message with its due time, or a mark that travels among the messages and reaches no device.
struct MIDIPACKET {
    enum Marker : uint8_t { kMeasureMarker = 1, kPassMarker = 2 };
    enum Chunk : uint8_t { kWholeMessage = 0, kFirstChunk = 1, kLastChunk = 2, kMiddleChunk = 3 };
    enum Meta : int16_t { kTempoMeta = 0x0051, kMovieStartMeta = 0x007F, kPlaybackStartMeta = 0x017F };
    static constexpr uint16_t kStartFlag = 0x0002;  // makes a start meta the program's own
    static constexpr int kKindShift = 12;           // of a Marker or a Chunk in the flags
    static constexpr uint8_t kMostData = 6;

    int32_t time = 0;  // ms on the MIDI clock; ODU while it follows a clock or taps; or kMidiNow
    ODU position;      // on the performance's time line
    uint16_t flags = 0;
    int16_t virtChan = 0;
    uint8_t length = 0;  // of the data; a system-exclusive message has its 0xF0 there too
    uint8_t status = 0;
    uint8_t data1 = 0, data2 = 0;
    uint8_t extra[4] = {};
    bool operator==(const MIDIPACKET&) const = default;

    // A channel message, with the length that its status asks for.
    static constexpr MIDIPACKET Message(int16_t channel, uint8_t status, uint8_t data1, uint8_t data2 = 0,
                                        int32_t time = kMidiNow) {
        MIDIPACKET packet;
        packet.time = time, packet.virtChan = channel;
        packet.status = status, packet.data1 = data1, packet.data2 = data2;
        packet.length = packet.command() == kMidiProgram || packet.command() == kMidiChannelPressure ? 1 : 2;
        return packet;
    }

    constexpr bool is_channel_message() const {
        return status >= kMidiNoteOff && status < kMidiSystemExclusive;
    }
    constexpr uint8_t command() const { return is_channel_message() ? status & 0xF0 : status; }
    constexpr bool starts_note() const { return command() == kMidiNoteOn && data2 > 0; }
    constexpr bool ends_note() const {
        return command() == kMidiNoteOff || (command() == kMidiNoteOn && !data2);
    }
    constexpr bool is_marker() const { return length == 0 && status == 0; }
    // Marks the place of a clock tick that isn't sent.
    constexpr bool is_clock_placeholder() const { return status == kMidiClock && data1 == 1; }

    // A Marker or a Chunk.
    constexpr uint8_t kind() const { return flags >> kKindShift & 3; }
    constexpr void set_kind(uint8_t kind) {
        flags = uint16_t((flags & ~(3 << kKindShift)) | (kind & 3) << kKindShift);
    }

    // The data bytes from data1 on; index below kMostData.
    constexpr uint8_t data(int index) const {
        return index == 0 ? data1 : index == 1 ? data2 : extra[index - 2];
    }
    constexpr int16_t data_word() const { return int16_t(data2 << 8 | data1); }
    constexpr void set_data_word(int16_t value) { data1 = uint8_t(value), data2 = uint8_t(value >> 8); }
    constexpr int32_t extra_value() const {
        return int32_t(uint32_t(extra[3]) << 24 | uint32_t(extra[2] << 16 | extra[1] << 8 | extra[0]));
    }
    constexpr void set_extra_value(int32_t value) {
        for (int i = 0; i < 4; ++i) extra[i] = uint8_t(value >> 8 * i);
    }

    // These two leave time, position and flags alone.
    constexpr void MakeMeasureMarker(int16_t value, int32_t more) {
        set_data_word(value), set_extra_value(more);
    }
    constexpr void MakePitchWheel(uint16_t value) {
        length = 2, status = kMidiPitchWheel;
        data1 = value & 0x7F, data2 = value >> 7 & 0x7F;
    }
};
static_assert(sizeof(MIDIPACKET) == 20);

// How many bytes follow a status; 0 for a system-exclusive one, whose message tells its end.
constexpr uint8_t data_bytes_of(uint8_t status) {
    if (status < kMidiSystemExclusive) return MIDIPACKET::Message(0, status, 0).length;
    return status == kMidiSongPosition ? 2 : status == kMidiQuarterFrame || status == kMidiSongSelect;
}
