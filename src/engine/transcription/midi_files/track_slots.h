#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/score/staves/staff_record.h"
#include "engine/transcription/midi_files/tracks.h"
#include "engine/transcription/multiple_split.h"
#include "engine/transcription/performed_notes.h"

// A slot says which tracks of a MIDI file go to which staves.

// With `low` above `high` it is all keys but those between them.
struct KeyRange {
    uint8_t high = 127, low = 0;

    bool holds(int key) const { return low <= high ? low <= key && key <= high : key < high || key > low; }
};

struct SourceTrack {
    static constexpr uint8_t kAllChannels = 255;

    uint8_t track = 0;
    uint8_t channel = kAllChannels;
    KeyRange keys{};  // in a slot that merges

    bool passes(const MidiFileEvent& event) const {
        return event.is_message() && (channel == kAllChannels || channel == event.channel());
    }
};

// A staff of a slot.
struct INSTDEF {
    static constexpr size_t kLongestName = 95;

    std::string name{};  // UTF-8
    int16_t staff = 0;   // once it is in the document
    STAFF_TRANSPOSITION transposition{};
    int16_t transposedClef = 0, clef = 0;
    OVPU separation{};  // from the top of the system
    KeyRange keys{};    // in a slot that is split by keys
    bool percussion = false;
};

enum SlotSplit : uint16_t {
    kOneStaff = 0,
    kStavesByKeys = 1,
    kStavesByChords = 2,
    kStavesByHands = 3,
    kMergedTracks = 4,
};

struct LYRICINFO {
    Tick tick;
    int16_t track, syllable;
};

struct MIDI_TRKSLOT {
    std::vector<SourceTrack> sources;
    std::vector<INSTDEF> staves{1};
    SlotSplit splitType = kOneStaff;
    int16_t rightHand = 65, leftHand = 48, handWidth = 13;
    std::array<int16_t, kMostSplits>
        extraNotes{};  // to which staff, from 1, go the notes that a chord has too many

    void SetMIDIClef(bool bass, bool two_staves);

    // ---- Notes, measure after measure

    // Those that start just before the barline are kept for the next measure; those that sound on are tied.
    ScrbList SweepForNotes(const MidiTracks& tracks, const MeasureTicks& measure, ODU length,
                           const std::vector<LYRICINFO>& lyrics);
    // Notes of that sweep open the next measure instead.
    void postpone(const ScrbList& notes);

    ScrbList heldNotes, earlyNotes;
    std::vector<const char*> usedReleases;  // behind the barline, by their places in the file
};

using TrackSlots = std::vector<MIDI_TRKSLOT>;

// A slot for each track that has channel messages, or for each channel of it that has notes.
TrackSlots AutoSetupTracks(const MidiTracks& tracks, bool by_channel, bool allow_two_staves);
// Whether a single track has the notes of several channels, as in files of format 0.
bool PlaysInOneTrack(const MidiTracks& tracks);
// Places all their staves one below the other.
void SetDist_MTrkInfo(TrackSlots& slots, OVPU start, OVPU step);
