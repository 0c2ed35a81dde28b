#pragma once

#include <string>

#include "app/midi/midi_file.h"
#include "engine/records/region.h"

// MIDI files that plug-ins have written down in music that is there. The keys and metres are the document's,
// and what the staves held in these measures goes. ReadMidiFile answers false for what can't be read, which
// the person is told; it belongs into an Edit.

// Into the staves of a region, from its first measure on: the first track goes to the first staff.
class ClipMidiFile : public MidiFile {
public:
    ClipMidiFile(std::string name, std::string bytes, const TMXREGION& region);
    bool ReadMidiFile();

private:
    bool IsNewDocument() const override { return false; }
    int16_t GetTamsorStartMeasure() const override { return region_.start.measure; }
    int16_t GetTamsorEndMeasure() const override { return region_.end.measure; }
    void MTrkInfo_IU() override;

    const TMXREGION region_;
};

// What becomes of a track of an accompaniment.
enum AccompanimentRole : int32_t {
    kLeftOut = 0,
    kNotesOnly = 1,
    kNotesAndChords = 2,
    kSlashesAndChords = 3,  // the notes are there, but the staff shows slashes
};
struct AccompanimentTrack {
    int16_t staff = 0;
    AccompanimentRole role = kLeftOut;
};
struct Accompaniment {
    TMXREGION region;         // whose chord symbols are taken over
    bool new_staves = false;  // else the tracks go to the staves that they name
    AccompanimentTrack piano, bass, drums;
};

// An accompaniment for the region, made by another program: its tracks are known by their names.
class AcPRGMidiFile : public MidiFile {
public:
    AcPRGMidiFile(std::string name, std::string bytes, const Accompaniment& wanted);
    bool ReadMidiFile();

private:
    enum Part { kPiano, kBass, kDrums, kOther };
    static Part part_of(const INSTDEF& staff);
    AccompanimentTrack wanted(const INSTDEF& staff) const;

    bool IsNewDocument() const override { return false; }
    int16_t GetTamsorStartMeasure() const override { return wanted_.region.start.measure; }
    int16_t GetTamsorEndMeasure() const override { return wanted_.region.end.measure; }
    void MTrkInfo_IU() override;
    void SetDist_MTrkInfo() override;
    void DressStaves() const;

    const Accompaniment wanted_;
};
