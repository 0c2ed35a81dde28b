#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/playback/midi/packet.h"
#include "engine/records/units.h"

// The tracks of a Standard MIDI File, read from its bytes. Nothing is read beyond a track's chunk.

using Tick = int64_t;
inline constexpr Tick kLastTick = INT64_MAX;

enum MidiMetaType : uint8_t {
    kTextEvent = 0x01,
    kTrackNameEvent = 0x03,
    kLyricEvent = 0x05,
    kMarkerEvent = 0x06,
    kDeviceNameEvent = 0x09,
    kEndOfTrackEvent = 0x2F,
    kTempoEvent = 0x51,
    kTimeCodeEvent = 0x54,
    kMetreEvent = 0x58,
    kKeyEvent = 0x59,
};

// A channel message or a meta event.
struct MidiFileEvent {
    Tick tick = 0;
    uint8_t status = 0;
    uint8_t meta = 0;       // a MidiMetaType
    std::string_view data;  // within the file's bytes

    uint8_t byte(size_t index) const { return index < data.size() ? uint8_t(data[index]) : uint8_t(0); }
    bool is_meta(MidiMetaType type, size_t least_bytes = 0) const {
        return status == kMidiMeta && meta == type && data.size() >= least_bytes;
    }
    bool is_message() const { return status != kMidiMeta; }
    uint8_t kind() const { return status & 0xF0; }
    uint8_t channel() const { return status & 0x0F; }
    bool is_note() const { return kind() == kMidiNoteOn || kind() == kMidiNoteOff; }
    bool strikes() const { return kind() == kMidiNoteOn && byte(1) > 0; }
    // As UTF-8, from that or from Windows-1252.
    std::string text() const;
    // The same without control characters and outer blanks.
    std::string name() const;
};

// How far a track has been read.
struct TRACK_DATA {
    std::string_view unread;
    Tick tick = 0;
    uint8_t runningStatus = 0;
    bool ended = false;

    // The next event before the limit; one at or behind it stays unread. What makes no sense is passed over.
    std::optional<MidiFileEvent> FetchMIDIFileEvent(Tick limit);
};

class MidiTracks {
public:
    static constexpr size_t kMostTracks = 99;
    enum Refusal {
        kAccepted,
        kNoMidiHeader,
        kWrappedInRiff,
        kIndependentTracks,
        kTimeCodeDivision,
        kNoDivision
    };

    // The bytes must outlive this.
    Refusal FetchMidiFileHeader(std::string_view bytes);

    int32_t division() const { return division_; }  // ticks to the quarter note
    int16_t count() const { return int16_t(tracks_.size()); }
    bool has_unread_tracks() const { return has_unread_tracks_; }  // the file has more than kMostTracks
    bool is_cut_short() const { return is_cut_short_; }            // the file ends within a track
    // Whether they end before a measure is full, and all that it would hold are keys released until it has
    // settled, and pedals.
    bool have_ended(Tick settled, Tick full) const;

    // Shows the events of a track before a limit, from where it stands. It stays there.
    template <class Visit>
    void Sweep(int track, Tick limit, Visit visit) const {
        if (track < 0 || track >= count()) return;
        TRACK_DATA walk = tracks_[size_t(track)];
        while (const std::optional<MidiFileEvent> event = walk.FetchMIDIFileEvent(limit)) visit(*event);
    }
    template <class Visit>
    void SweepAll(Tick limit, Visit visit) const {
        for (int track = 0; track < count(); ++track) Sweep(track, limit, visit);
    }
    // All tracks move on behind the events before the limit.
    void sync_tracks(Tick limit);

private:
    std::vector<TRACK_DATA> tracks_;
    int32_t division_ = 24;
    bool has_unread_tracks_ = false, is_cut_short_ = false;
};

// The measure that is being transcribed.
struct MeasureTicks {
    int16_t number = 1;
    Tick start = 0, end = 0;  // a pickup starts before the file does
    int32_t division = 24;
    int32_t thirtySecondsPerQuarter = 8;  // how a quarter of the file is written

    ODU position(Tick tick) const {
        return ODU((tick - start) * thirtySecondsPerQuarter * (kWholeNote / 32).value / division);
    }
    Tick ticks(ODU length) const {
        return Tick(length.value) * division / ((kWholeNote / 32).value * thirtySecondsPerQuarter);
    }
};
