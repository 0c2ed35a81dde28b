#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/records/bits.h"
#include "engine/records/midi_patch.h"
#include "engine/records/units.h"

// Where the packets of a run go.
enum PLAYMODE : int32_t {
    kPlayLive = 0,
    kPlayToTemporaryFile = 1,
    kPlayToFile = 2,
    kPlayForExport = 3,  // into a file too; notes keep their whole length
    kPlayFromFile = 4,
};

// The comments name the data words. Expressions play with these numbers as their PP_TYPE.
enum PlayPacketType : uint8_t {
    kNoPacket = 0,
    kTempoPacket = 1,          // 0-1: ODU a millisecond, in 16.16
    kVelocityPacket = 2,       // of the route's notes
    kTranspositionPacket = 3,  // of the route, in semitones
    kRawPacket = 4,            // status and two bytes; or kExtraChannels and two channels
    kChannelPacket = 5,        // the route's virtual channel
    kRestrikePacket = 6,       // the route's notes sound anew
    kTempoChangesOnPacket = 7,
    kTempoChangesOffPacket = 8,
    kTempoChangePacket = 10,  // 0-1: as a tempo, or thousandths of the tempo
    kMeasurePacket = 11,      // the measure, 1-2: the offset in it, the pass
    kBeatPacket = 12,         // its number from 1, 1-2: its length
    kSwingPacket = 14,
    kExpressionPacket = 15,  // the expression's number
    kNoteOffPacket = 0x80,   // the key, whether it is tied on, 2-3: when it was struck
    kNoteOnPacket = 0x90,    // the key, added velocity, added semitones, percent of the velocity (0: all)
    kKeyPressurePacket = 0xA0,
    kControllerPacket = 0xB0,  // number and value
    kPatchPacket = 0xC0,       // 0-1: a TMX_PATCH
    kPressurePacket = 0xD0,
    kPitchWheelPacket = 0xE0,  // 0 to 16383
    kExclusivePacket = 0xF0,   // up to four bytes of the message
};

constexpr bool is_tempo_packet(uint8_t type) {
    return type == kTempoPacket || type == kTempoChangePacket || type == kTempoChangesOnPacket ||
           type == kTempoChangesOffPacket;
}

// Who a packet belongs to.
struct KC_DynamicPlayData {
    static constexpr int16_t kNoLayer = -1;  // neither mute nor solo counts

    int16_t slot = 0;  // of PlaybackSlots
    int16_t staff = 0;
    int16_t layer = kNoLayer;  // a PlayEntry
    int16_t route = 0;         // below 0: none
    bool operator==(const KC_DynamicPlayData&) const = default;
};

// One event of a performance. Those of one time come in the order of their logging, notes after all others.
struct PLAYPACKET {
    enum Mode : uint16_t { kAbsolute = 1, kRelative = 2 };  // a tempo change is relative in thousandths
    static constexpr uint16_t kEcho = 0x4000;               // the copy of a note of the echo staff
    static constexpr uint16_t kNoteClass = 0x8000;
    static constexpr int16_t kExtraChannels = 255, kChannelStays = 254;
    static constexpr int8_t kDataWords = 4;

    ODU time;  // since the count-off began
    int16_t slot = 0, staff = 0, layer = -2, route = 0;
    uint8_t type = kNoPacket;
    int8_t count = 0;  // of the data words in use
    int16_t data[kDataWords] = {};
    uint16_t flags = 0;
    bool operator==(const PLAYPACKET&) const = default;

    void set_owner(const KC_DynamicPlayData& owner) {
        slot = owner.slot, staff = owner.staff, layer = owner.layer, route = owner.route;
    }
    int mode() const { return get_field<0, 2>(flags); }
    bool is_absolute() const { return mode() == kAbsolute; }
    bool is_note_class() const { return (flags & kNoteClass) != 0; }
    // A MIDIPACKET::Chunk.
    uint8_t chunk() const { return uint8_t(get_field<12, 2>(flags)); }
    void set_chunk(uint8_t chunk) { set_field<12, 2>(flags, chunk); }

    // Two data words, from this one on.
    int32_t wide(int first) const { return int32_t(uint32_t(data[first + 1]) << 16 | uint16_t(data[first])); }
    void set_wide(int first, int32_t value) {
        data[first] = int16_t(value), data[first + 1] = int16_t(value >> 16);
    }
    TMX_PATCH patch() const { return TMX_PATCH::of_words(data[0], data[1]); }

    void ReverseBytes();
};
static_assert(sizeof(PLAYPACKET) == 24);

// What one event sends, without time and owner.
struct PLAYPACKET_LIST : std::vector<PLAYPACKET> {
    // Appends a system-exclusive message in its chunks.
    void CreateFromData(std::span<const uint8_t> bytes);
};
