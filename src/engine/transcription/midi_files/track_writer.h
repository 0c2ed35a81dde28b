#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>

#include "engine/records/midi_patch.h"
#include "engine/transcription/midi_files/tracks.h"

struct TIMESIG;

// The events of one track of a MIDI file as its bytes. A tick is an ODU. What comes too late is written at
// the time of the last event.
class TrackWriter {
public:
    void message(ODU time, std::initializer_list<int> bytes);
    void patch(ODU time, int channel, const TMX_PATCH& patch);
    void exclusive(ODU time, std::string_view behind_status);
    void meta(ODU time, MidiMetaType type, std::string_view data);

    void tempo(ODU time, int32_t rtu_to_odu);
    void metre(ODU time, const TIMESIG& metre);
    void key(ODU time, uint16_t key);  // nothing for one that MIDI has no word for

    // Ends the track, and answers it with its tag and length.
    std::string chunk(std::string_view tag, ODU end);

private:
    void quantity(size_t value);
    void delta(ODU time);

    std::string bytes_;
    ODU now_;
};

// With its high byte first.
std::string MidiFileNumber(size_t value, int bytes);
