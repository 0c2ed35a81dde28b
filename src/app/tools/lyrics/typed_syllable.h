#pragma once

#include <string>

#include "app/tools/lyrics/assignments.h"
#include "engine/text/syllable_edits.h"

// How far an edit of syllables changes the lines of lyrics. Staves can share their syllables.
enum class LinesChange { kNone, kOfStaff, kOfAllStaves };

// The syllable of a lyric under an entry, or the place in the lyric's text that a new one would take there.
class TypedSyllable {
public:
    TypedSyllable(int16_t staff, int16_t measure, int32_t entry, LyricName lyric);

    int16_t staff, measure;
    int32_t entry;
    LyricName lyric;
    LYRDATA assignment;   // as it is, or will be
    std::u16string text;  // empty for a new one
    ORVENAFONT font;

    EntryPlace place() const { return {measure, entry}; }

    // One step, if anything differs; answers that. An empty text erases the syllable from all its notes.
    // `ends_word` drops an extension that was pulled out by hand. The object is out of date afterwards.
    bool SaveOnPageSyll(const std::u16string& typed, SyllableEnding ending, bool ends_word) const;
    // The same within an edit, but for what follows from it: see FinishSyllables. Nothing when there is no
    // room for the syllable.
    std::optional<LinesChange> Write(const std::u16string& typed, SyllableEnding ending,
                                     bool ends_word) const;

private:
    LyricBlock block() const;
    bool write(const std::u16string& typed, SyllableEnding ending) const;
};

// What follows in a staff, from one measure to another, from syllables that an edit wrote there.
void FinishSyllables(int16_t staff, int16_t first_measure, int16_t last_measure, LinesChange change);
void TellNoRoomForSyllable();
