#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/score/pitch/key.h"
#include "engine/score/time/time_signature.h"
#include "engine/transcription/midi_files/track_slots.h"

class StatusDialog;

// Writes the tracks of a MIDI file down in the current document, measure by measure and slot by slot. As it
// stands it fills a document without staves and measures; readers into music that is there derive from it.
class MidiFile {
public:
    static constexpr size_t kMostStaves = 128;

    // The name is shown while it works.
    MidiFile(std::string name, std::string bytes) : name_(std::move(name)), bytes_(std::move(bytes)) {}
    virtual ~MidiFile() = default;
    MidiFile(const MidiFile&) = delete;
    MidiFile& operator=(const MidiFile&) = delete;

    // False, after telling why, for what can't be read.
    bool FetchMidiFileHeader();
    // Fills the slots as the settings say. A person who doesn't confirm a track map gets a staff for each
    // track.
    void AssignTracks(bool allow_two_staves);
    // All of it, into the slots. Tells when it stops short. Key and metre hold until a new document's file
    // has others.
    void transcribe_file(uint16_t key = 0, const TIMESIG& metre = GetDefaultTimeSig());

    MidiTracks tracks;
    TrackSlots slots;
    // Where the staves stand in their system.
    virtual void SetDist_MTrkInfo();

protected:
    // Only a new one takes its measures, metres and keys from the file.
    virtual bool IsNewDocument() const { return true; }
    virtual int16_t GetTamsorStartMeasure() const { return 1; }
    // Up to here the measures of an existing document become empty where the file is.
    virtual int16_t GetTamsorEndMeasure() const { return 0; }
    // Gives each staff of the slots its number in the document; what has none is left out. Slots without room
    // go.
    virtual void MTrkInfo_IU();

private:
    bool has_more() const;
    bool has_room() const;
    void transcribe_measure(StatusDialog& status);
    void find_end_of_measure();
    void begin_with_pickup();
    void follow_key(StatusDialog& status);
    void SweepForBookmarks() const;
    void store_measure() const;
    void transcribe_slot(MIDI_TRKSLOT& slot, StatusDialog& status);
    void make_way(int16_t staff) const;
    void transcribe_staff(MIDI_TRKSLOT& slot, const INSTDEF& staff, ScrbList notes);
    int16_t layer() const;

    const std::string name_, bytes_;
    MeasureTicks measure_;
    ODU elapsed_;
    size_t frames_ = 0;
    TIMESIG metre_;
    bool has_new_metre_ = false;
    uint16_t key_ = 0, inferred_key_ = 0;
    std::optional<uint16_t> named_key_;  // by the file, which may say it in each measure
    // That key, or the minor one with its accidentals that the music is in.
    std::optional<uint16_t> spelled_in_;
    std::vector<LYRICINFO> lyrics_;
};
