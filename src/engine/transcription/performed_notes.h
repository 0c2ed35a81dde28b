#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/records/note.h"
#include "engine/records/units.h"

class EKeySig;
class LTGRAF;
class TGRAF;
struct TIMESIG;

// Played notes become notation one staff and measure at a time, their times counted from the measure's start:
//
//     const SaveTranscriptionSettings run;                   // settings.h
//     split(kSplitAtKey, 60, notes, lower, elapsed, false);  // hands.h; where two staves are wanted
//     ScrbList early = notes.write_down(staff, measure, layer, clef, metre, false);
//
// The last call stands for these:
//
//     SetMeasureBeats(measure, metre);  // floating_grid.h
//     ScrbList early = notes.quantize(measure, length, metre);
//     notes.krunch(staff, measure, clef, frame, true, length, metre, key);
//     notes.record(frame, staff, measure, layer, clef);

enum EntryType : int32_t { kOrdinaryEntry = 0, kLaunchingEntry = 1, kSecondVoiceEntry = 2 };

struct LYRIC_SCRBRECORD {
    bool hasLyric = false;
    int16_t kind = 0;  // the tag of verses, choruses or sections
    int16_t number = 0, syllable = 0;
};

// A played note, or a beat that the player gave.
struct SCRBRECORD {
    static constexpr ODU kStillHeld = ODU::max();

    ODU performedStart, performedEnd;
    uint8_t recordedKey = 0;  // as it came; its release names it so
    uint8_t source = 0;       // track or input
    uint8_t channel = 0, velocity = 0;
    ODU start, end;  // as they will be written; equal for a grace note
    int16_t key = 0;
    uint32_t noteFlags = 0;  // NoteFlag
    EntryType entryType = kOrdinaryEntry;
    int16_t entryIndex = -1, noteId = 0;  // what was made of it in the frame
    bool isGrace = false;                 // whatever becomes of short notes
    int32_t sourceEntry = 0;              // where it stood, when music is transcribed again
    int16_t sourceNoteId = 0;
    LYRIC_SCRBRECORD lyric;
    int16_t splitNumber = 0;  // its staff, from 1, when chords are dealt out to several

    ODU length() const { return end - start; }
    bool has(NoteFlag flag) const { return (noteFlags & flag) != 0; }
    bool is_beat() const { return start == end && key == 0 && noteFlags == 0; }
    void MakeBeatPseudoEvent(ODU time) { start = end = time, key = 0, noteFlags = 0; }
};

// A note that is struck so shortly before a barline was meant for the beat behind it.
ODU HasteBeforeBarline();
// Up to so long behind a barline a key that is still held needs no tie. Who plays legato laps over what
// begins there.
ODU LongestLap(bool next_begins);

// A note as it was played.
SCRBRECORD asm_pronote(ODU start, ODU end, uint8_t key, uint8_t source, uint8_t velocity, uint8_t channel,
                       uint32_t flags = kNoteInUse);

class ScrbList : public std::vector<SCRBRECORD> {
public:
    using vector::vector;

    // Chooses their accidentals in place of the measure's key: music in A minor can stand in C major.
    std::optional<uint16_t> spelled_in;

    // Orders by start, then the longer first, then by key. All passes expect the order of starts.
    void protocal(size_t first = 0);

    // ---- quantising

    // All passes that the settings ask for. Answers the notes that came to start at the measure's end.
    ScrbList quantize(int16_t measure, ODU measure_end, const TIMESIG& metre);

    void justify(ODU resolution, const TIMESIG& metre);  // evens out ends, ahead of the fixed grid
    void resolve(ODU resolution);                        // the fixed grid
    void fq_quantize(ODU measure_end);                   // the floating one; it fills FQ_Chop

    void RemoveSmallNotes();             // slips of the finger
    void dropout();                      // notes below the resolution
    void dropout2();                     // the second note of a key in one chord
    ScrbList dropout3(ODU measure_end);  // and answers those from there on
    void expnd_min();                    // makes each note at least a step of the grid long

    // ---- writing down

    // All of it, with the measure's own key. Answers as `quantize` does.
    ScrbList write_down(int16_t staff, int16_t measure, int16_t layer, int16_t clef, const TIMESIG& metre,
                        bool percussion);
    // Fills the frame with rests, chords and ties. `spell` chooses accidentals by their neighbours.
    void krunch(int16_t staff, int16_t measure, int16_t clef, TGRAF& frame, bool spell, ODU measure_end,
                const TIMESIG& metre, const EKeySig& key);
    // Cuts the notes of a chord, from this one on, that reach past a time; the rest of each is tied to it.
    // Answers the index behind those that end there now.
    size_t ChopPrimary(size_t index, ODU point);
    // Gives that frame its tuplets and beams, and stores it with how its notes were played, in the place of
    // the layer's music. Rests alone aren't stored.
    void record(TGRAF& frame, int16_t staff, int16_t measure, int16_t layer, int16_t clef);
};

// The notes at the end of a measure lose their ties: nothing goes on behind it.
void EndOpenTies(int16_t staff, int16_t measure, int16_t layer);

// The way back: the notes of a frame as they are written, or as they were played and `offset` later. The
// latter takes their strings away.
void tgf_smeb(LTGRAF& frame, ScrbList& notes, bool append, const EKeySig& key);
void tgf_smeb_retranscribe(LTGRAF& frame, ScrbList& notes, bool append, ODU offset, const EKeySig& key);

// The notes that a recording carries over the barline. One that is cut short leaves it.
inline ScrbList TieStart;
void DeleteTieStartNote(uint8_t key);
