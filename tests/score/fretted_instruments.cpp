#include "engine/score/pitch/fretted_instruments.h"

#include <gmock/gmock.h>

#include "engine/score/entries/entry.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"
#include "support/score_text.h"

namespace {

TENTRY chord(std::initializer_list<int> pitches, const EKeySig& key) {
    TENTRY entry;
    entry.flags = kValidEntry | kNoteEntry;
    entry.SetNumNotes(int16_t(pitches.size()));
    int16_t note = 0;
    for (const int pitch : pitches) {
        int16_t alteration;
        const int16_t step = key.ConvertMIDIKeyNumberToNoteTCD(pitch, &alteration);
        entry.notes[note] = {pitch_code(step, alteration), kNoteInUse};
        entry.notes[note].set_id(note + 1);
        ++note;
    }
    entry.AllocTabNoteInfo();
    return entry;
}
// "3/5 2/5 1/3": string and fret of each note, with ! where it can't be played.
std::string places(const TENTRY& entry) {
    std::string text;
    for (const TabNoteInfo& note : entry.tabNoteInfo)
        text += (text.empty() ? "" : " ") + std::to_string(note.string) + '/' + std::to_string(note.fret) +
                (note.marked ? "!" : "");
    return text;
}

TEST(FrettedInstruments, PlaceChordsWithinReachInEveryKey) {
    const support::Score score("4/4 C\ntreble:");
    const KCFretInst guitar;
    struct Chord {
        std::initializer_list<int> pitches;
        const char* places;
        int16_t lowest_fret = 0, capo = 0;
    };
    const Chord kChords[] = {
        {{64}, "1/0"},
        {{40}, "6/0"},
        {{60, 64, 67}, "3/5 2/5 1/3"},
        {{38}, "6/-2!"},
        {{67}, "1/1", 0, 2},
        {{64}, "2/5", 1},
        {{43, 47, 50, 55, 59, 67}, "6/3 5/2 4/0 3/0 2/0 1/3"},
    };
    for (int accidentals = -7; accidentals <= 7; ++accidentals) {
        const EKeySig key(linear_key(kMajor, accidentals));
        for (const Chord& it : kChords) {
            TENTRY entry = chord(it.pitches, key);
            guitar.PlaceEntry(entry, key, it.lowest_fret, false, it.capo);
            EXPECT_EQ(places(entry), it.places) << accidentals;
        }
    }
}

TEST(FrettedInstruments, ATypedFretSoundsAndIsShownInEveryKey) {
    const support::Score score("4/4 C\ntreble: 4c5");
    const KCFretInst guitar;
    constexpr int16_t kCapo = 2;
    for (const KeyMode mode : {kMajor, kMinor})
        for (int accidentals = -7; accidentals <= 7; ++accidentals) {
            const EKeySig key(linear_key(mode, accidentals));
            TENTRY entry(HENTRY(1));
            entry.AllocTabNoteInfo();
            for (int16_t string = 1; string <= 6; ++string)
                for (int16_t fret = 0; fret <= 12; ++fret) {
                    entry.tabNoteInfo[0].string = string;
                    entry.SetTabNoteFretNumber(0, fret, false, guitar, key, kCapo);
                    EXPECT_EQ(key.ConvertNoteToMIDIKeyNumber(entry.notes[0], FETCH_TCD_PARAMS(key, entry)),
                              guitar.GetStringPitch(string) + fret + kCapo);
                    guitar.PlaceEntry(entry, key, 0, false, kCapo);
                    EXPECT_EQ(places(entry), std::to_string(string) + '/' + std::to_string(fret));
                }
        }
}

TEST(FrettedInstruments, KeepTheStringThatWasChosen) {
    const support::Score score("4/4 C\ntreble: 4c5+e5");
    const KCFretInst guitar;
    const EKeySig key(0);
    TENTRY entry(HENTRY(1));
    entry.AllocTabNoteInfo();
    TABALTER{int16_t(entry.notes[0].id()), 3}.SaveTabAlter(entry.entnum);
    entry.flags |= kHasNoteAlterations;
    guitar.PlaceEntry(entry, key, 0, false, 0);
    EXPECT_EQ(places(entry), "3/17 2/17");
    guitar.PlaceEntry(entry, key, 0, true, 0);
    EXPECT_EQ(places(entry), "2/13 1/12");
    TABALTER chosen;
    EXPECT_EQ(chosen.FindLowest(entry.entnum), 0);
    EXPECT_EQ(chosen.string, 2);
    EXPECT_EQ(chosen.FindNextHigher(entry.entnum, 2), 1);
    EXPECT_EQ(chosen.FindNextHigher(entry.entnum, 1), -1);
}

TEST(FrettedInstruments, CanHaveFretsOnAScaleOnly) {
    KCFretInst dulcimer;
    char text[48];
    dulcimer.SetDiatonicTextDefinition("2,2,1,2,2,2,1");
    dulcimer.GetDiatonicTextDefinition(text, sizeof text);
    EXPECT_STREQ(text, "2,2,1,2,2,2,1");
    for (const char* const nonsense : {"2,0,1", "2,x", "30,3", "", "-1"}) {
        dulcimer.SetDiatonicTextDefinition(nonsense);
        EXPECT_EQ(dulcimer.FretToPitchOffset(3), 5) << nonsense;
    }
    EXPECT_EQ(dulcimer.FretToPitchOffset(8), 13);
    bool exact;
    EXPECT_EQ(dulcimer.PitchOffsetToFret(6, exact), 3);
    EXPECT_FALSE(exact);
    EXPECT_EQ(dulcimer.PitchOffsetToFret(7, exact), 4);
    EXPECT_TRUE(exact);
    dulcimer.SetDiatonicTextDefinition("1,1,1");
    EXPECT_TRUE(dulcimer.is_chromatic());
}

TEST(FrettedInstruments, CloseRanksWhenOneIsDeleted) {
    const support::Score score("4/4 C\ntreble:\ntreble:\ntreble:");
    for (int16_t number = 1; number <= 4; ++number) {
        KCFretInst instrument;
        instrument.SetNumStrings(12);
        instrument.SaveFretInst(true);
        instrument.SetNumStrings(number);
        instrument.SaveFretInst(false);
    }
    for (int16_t staff = 1; staff <= 3; ++staff) {
        STAFFSPEC record(staff);
        record.staffFlags |= kStaffIsTablature;
        record.fretInstrument = staff;
        record.SaveStaffSpec(staff);
    }
    gDefFretInstID = 4;
    EXPECT_TRUE(KCFretInst::Delete(2));
    EXPECT_FALSE(KCFretInst::Delete(4));
    EXPECT_EQ(gDefFretInstID, 3);
    EXPECT_EQ(KCFretInst(3).GetNumStrings(), 4);
    EXPECT_EQ(STAFFSPEC(1).fretInstrument, 1);
    EXPECT_EQ(STAFFSPEC(2).fretInstrument, 3) << "the document's standard one";
    EXPECT_EQ(STAFFSPEC(3).fretInstrument, 2);
    EXPECT_EQ(KCFretInst::CreateSingleStringInst(64), 1);
    EXPECT_EQ(KCFretInst::CreateSingleStringInst(50), 4);
}

}  // namespace
