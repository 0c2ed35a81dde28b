#include <gmock/gmock.h>

#include "engine/records/clef_chart.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/chords.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/pitch/spelling.h"
#include "engine/score/staves/staff.h"
#include "engine/store/tables/others.h"
#include "support/score_text.h"

namespace {

using support::Score;

std::vector<uint16_t> all_keys() {
    std::vector<uint16_t> keys;
    for (const KeyMode mode : {kMajor, kMinor})
        for (int accidentals = -7; accidentals <= 7; ++accidentals)
            keys.push_back(linear_key(mode, accidentals));
    return keys;
}

// "Bb4", from a pitch code.
std::string note_name(int16_t code, const EKeySig& key) {
    const int harmonic = pitch_step(code) + key.tonic_offset();
    const int letter = (harmonic % 7 + 7) % 7,
              accidental = pitch_alteration(code) + key.GetAlteration(letter);
    return "CDEFGAB"[letter] + std::string(size_t(std::abs(accidental)), accidental > 0 ? '#' : 'b') +
           std::to_string(4 + (harmonic - letter) / 7);
}

// An entry for each step of two octaves.
TGRAF scale() {
    TGRAF frame;
    for (int step = -7; step <= 7; ++step) {
        TENTRY entry;
        entry.flags = kValidEntry | kNoteEntry;
        entry.SetNumNotes(1);
        entry.notes[0] = {pitch_code(step, 0), kNoteInUse};
        frame.AddTGFEntry(entry);
    }
    return frame;
}
int sound(const TENTRY& entry, const EKeySig& key) {
    return key.ConvertNoteToMIDIKeyNumber(entry.notes[0], FETCH_TCD_PARAMS(key, entry));
}

TEST(Transposing, InstrumentsShowWhatSoundsInAllKeys) {
    const Score score("4/4 C\ntreble:");
    struct Instrument {
        const char* name;
        STAFF_TRANSPOSITION transposition;
        int semitones;  // that it is written higher
    };
    const Instrument kInstruments[] = {
        {"clarinet in B flat", STAFF_TRANSPOSITION::by_key(1, 2), 2},
        {"clarinet in A", STAFF_TRANSPOSITION::by_key(2, -3), 3},
        {"clarinet in E flat", STAFF_TRANSPOSITION::by_key(-2, 3), -3},
        {"alto saxophone", STAFF_TRANSPOSITION::by_key(5, 3), 9},
        {"tenor saxophone", STAFF_TRANSPOSITION::by_key(8, 2), 14},
        {"cor anglais", STAFF_TRANSPOSITION::by_key(4, 1), 7},
        {"piccolo", STAFF_TRANSPOSITION::by_key(-7, 0), -12},
        {"horn in F", STAFF_TRANSPOSITION::by_chromatic(4, 0), 7},
        {"trumpet in B flat", STAFF_TRANSPOSITION::by_chromatic(1, 0), 2},
        {"horn in E flat", STAFF_TRANSPOSITION::by_chromatic(5, 0), 9},
        {"trumpet in D", STAFF_TRANSPOSITION::by_chromatic(-1, 0), -2},
        {"clarinet in A without key", STAFF_TRANSPOSITION::by_chromatic(2, -1), 3},
    };
    for (const Instrument& instrument : kInstruments)
        for (const uint16_t value : all_keys()) {
            STAFFSPEC staff(1);
            staff.transposition = instrument.transposition;
            MeasSpecData measure;
            measure.key = value;
            int16_t interval;
            bool chromatic;
            const EKeySig concert(value),
                shown(GetKeySig(1, 1, true, &interval, &measure, &staff, &chromatic));
            EXPECT_EQ(chromatic, instrument.transposition.is_chromatic());

            const TGRAF sounding = scale();
            TGRAF written = sounding;
            written.Transpose(interval, chromatic, concert, shown, false, true);
            for (int16_t i = 0; i < sounding.CountEntries(); ++i)
                ASSERT_EQ(sound(*written.entry(i), shown) - sound(*sounding.entry(i), concert),
                          instrument.semitones)
                    << instrument.name << ' ' << value << ' ' << i;
            written.Transpose(interval, chromatic, shown, concert, true, false);
            for (int16_t i = 0; i < sounding.CountEntries(); ++i)
                ASSERT_EQ(written.entry(i)->notes[0].tcd, sounding.entry(i)->notes[0].tcd)
                    << instrument.name << ' ' << value << ' ' << i;
        }
}

TEST(Transposing, InstrumentsStayTransposedWithoutKeySignatures) {
    const Score score("4/4 C\ntreble:");
    const std::pair<STAFF_TRANSPOSITION, int> kInstruments[] = {
        {STAFF_TRANSPOSITION::by_key(1, 2), 2},    {STAFF_TRANSPOSITION::by_key(2, -3), 3},
        {STAFF_TRANSPOSITION::by_key(-2, 3), -3},  {STAFF_TRANSPOSITION::by_key(4, 1), 7},
        {STAFF_TRANSPOSITION::by_key(5, 3), 9},    {STAFF_TRANSPOSITION::by_key(12, 3), 21},
        {STAFF_TRANSPOSITION::by_key(-7, 0), -12}, {STAFF_TRANSPOSITION::by_chromatic(4, 0), 7},
    };
    for (const auto& [transposition, semitones] : kInstruments) {
        STAFFSPEC staff(1);
        staff.staffOptions |= kStaffIgnoresKeys;
        staff.transposition = transposition;
        MeasSpecData measure;
        measure.key = linear_key(kMajor, 4);
        int16_t interval;
        bool chromatic;
        const EKeySig shown(GetKeySig(1, 1, true, &interval, &measure, &staff, &chromatic));
        EXPECT_EQ(key_accidentals(shown.key), 0);
        const TGRAF sounding = scale();
        TGRAF written = sounding;
        written.Transpose(interval, chromatic, EKeySig(), shown, false, true);
        for (int16_t i = 0; i < sounding.CountEntries(); ++i)
            EXPECT_EQ(sound(*written.entry(i), shown) - sound(*sounding.entry(i), EKeySig()), semitones) << i;
    }
}

TEST(Transposing, NotesHaveTheNamesThatPlayersExpect) {
    const Score score("4/4 C\ntreble:");
    struct Case {
        STAFF_TRANSPOSITION transposition;
        int key;     // accidentals of the concert key
        int sounds;  // MIDI key
        int shown_key;
        const char* shown;
    };
    const STAFF_TRANSPOSITION clarinet = STAFF_TRANSPOSITION::by_key(1, 2),
                              alto = STAFF_TRANSPOSITION::by_key(5, 3),
                              horn = STAFF_TRANSPOSITION::by_chromatic(4, 0);
    const Case kCases[] = {
        {clarinet, 0, 60, 2, "D4"}, {clarinet, 6, 66, -4, "Ab4"}, {clarinet, 5, 71, 7, "C#5"},
        {alto, -1, 65, 2, "D5"},    {horn, 1, 66, 0, "C#5"},      {horn, -3, 63, 0, "Bb4"},
    };
    for (const Case& c : kCases) {
        STAFFSPEC staff(1);
        staff.transposition = c.transposition;
        MeasSpecData measure;
        measure.key = linear_key(kMajor, c.key);
        int16_t interval;
        bool chromatic;
        const EKeySig concert(measure.key),
            shown(GetKeySig(1, 1, true, &interval, &measure, &staff, &chromatic));
        EXPECT_EQ(key_accidentals(shown.key), c.shown_key);
        TENTRY entry;
        entry.flags = kValidEntry | kNoteEntry;
        entry.SetNumNotes(1);
        entry.notes[0] = {int16_t(c.sounds), kNoteInUse};
        note_th_gh(entry.notes[0], concert);
        if (chromatic)
            entry.Transpose_TENTRY_Chromatic(int16_t(interval_steps(interval)),
                                             int16_t(interval_alteration(interval)), concert, shown, false,
                                             false, true);
        else
            entry.Transpose_TENTRY_Diatonic(interval, concert, shown, false, false, true);
        EXPECT_EQ(note_name(entry.notes[0].tcd, shown), c.shown);
    }
}

TEST(Transposing, AddedNotesLeaveTheOldOnes) {
    const Score score("4/4 C\ntreble: 4c5+e5 2r");
    TGRAF frame;
    frame.fetch_GHFRAME(1, 1, 0);
    const EKeySig key(1, 1);
    EXPECT_TRUE(frame.entry(0)->Transpose_TENTRY_Diatonic(2, key, key, false, true, false));
    frame.SaveTGRAF(1, 1, 0, nullptr, kLeaveTies, false, false, false);
    EXPECT_EQ(score.text(), "4/4 C\ntreble: 4c5+e5+g5 2r");
    EXPECT_FALSE(frame.entry(1)->Transpose_TENTRY_Diatonic(2, key, key, false, true, false));
}

TEST(Transposing, ChordsOfAHornHaveTheNamesThatItReads) {
    // F sharp minor over A, in E major: C sharp minor over E without a key signature.
    ChordAssign chord;
    chord.set_root_degree(1);
    chord.set_bass_degree(3);
    chord.TransposeForDisplay(chromatic_interval(4, 0), true, EKeySig(uint16_t(4)), EKeySig());
    EXPECT_EQ(std::pair(chord.root_degree(), chord.root_alteration()), std::pair(0, 1));
    EXPECT_EQ(std::pair(chord.bass_degree(), chord.bass_alteration()), std::pair(2, 0));
}

TEST(Spelling, ChromaticKeysTakeTheNameThatTheKeySuggests) {
    struct Case {
        uint16_t key;
        SP_CHROMATIC_MODE mode;
        const char* names;  // of the keys from middle C up
    };
    const Case kCases[] = {
        {0x0000, SP_CHROMATIC_TABLE, "C4 Db4 D4 Eb4 E4 F4 F#4 G4 Ab4 A4 Bb4 B4"},
        {0x0100, SP_CHROMATIC_TABLE, "C4 C#4 D4 D#4 E4 F4 F#4 G4 G#4 A4 Bb4 B4"},
        {0x0001, SP_CHROMATIC_TABLE, "C4 C#4 D4 Eb4 E4 F4 F#4 G4 Ab4 A4 Bb4 B4"},
        {0x00FF, SP_CHROMATIC_CONTEXT, "C4 Db4 D4 Eb4 E4 F4 Gb4 G4 Ab4 A4 Bb4 B4"},
        {0x0001, SP_CHROMATIC_CONTEXT, "C4 C#4 D4 D#4 E4 F4 F#4 G4 G#4 A4 A#4 B4"},
        {0x0000, SP_CHROMATIC_FLATS, "C4 Db4 D4 Eb4 E4 F4 Gb4 G4 Ab4 A4 Bb4 B4"},
        {0x0000, SP_CHROMATIC_SHARPS, "C4 C#4 D4 D#4 E4 F4 F#4 G4 G#4 A4 A#4 B4"},
    };
    const SP_CHROMATIC_MODE before = GetChromaticSpellingMode();
    for (const Case& c : kCases) {
        SetChromaticSpellingMode(c.mode);
        const EKeySig key(c.key);
        std::string names;
        for (int i = 60; i < 72; ++i) {
            int16_t alteration;
            const int16_t step = key.ConvertMIDIKeyNumberToNoteTCD(i, &alteration);
            names += (names.empty() ? "" : " ") + note_name(pitch_code(step, alteration), key);
        }
        EXPECT_EQ(names, c.names) << c.key << ' ' << c.mode;

        for (const uint16_t value : all_keys())
            for (int i = 0; i < 128; ++i) {
                const EKeySig other(value);
                int16_t alteration;
                const int16_t step = other.ConvertMIDIKeyNumberToNoteTCD(i, &alteration);
                ASSERT_EQ(other.ConvertTcdAmtToMIDIKeyNumber(step, alteration), i) << value;
            }
    }
    SetChromaticSpellingMode(before);
}

TEST(Spelling, NotesAroundItDecideWhereTheKeyDoesNot) {
    const Score score("4/4 C\ntreble: 4c4+c#4 4c4 4c#4 4d4 4d4 4c#4 4c4");
    TGRAF frame;
    frame.fetch_GHFRAME(1, 1, 0);
    const EKeySig key(1, 1);
    frame.ghr_keynums(key);
    SetChromaticSpellingMode(SP_CHROMATIC_CONTEXT);
    for (const auto& [entry, note] : {std::pair(0, 1), {2, 0}, {5, 0}}) {
        uint32_t table[128] = {};
        frame.entry(int16_t(entry))
            ->notes[note]
            .set(ambigu(frame, int16_t(entry), frame.entry(int16_t(entry))->notes[note], table, 128, key),
                 true);
    }
    frame.thr_ghr(key);
    SetChromaticSpellingMode(SP_CHROMATIC_TABLE);
    frame.SaveTGRAF(1, 1, 0, nullptr, kLeaveTies, false, false, false);
    EXPECT_EQ(score.text(), "4/4 C\ntreble: 4c4+db4 4c4 4c#4 4d4 4d4 4db4 4c4");
}

TEST(Percussion, LinesStandForInstrumentsInAllKeys) {
    const Score score("4/4 C\nbass:");
    STAFFSPEC staff(1);
    staff.staffFlags |= kStaffIsPercussion;
    staff.SaveStaffSpec(1);
    for (const uint16_t value : all_keys()) {
        MSPEC measure(1);
        measure.key = value;
        measure.SaveMSPEC();
        const EKeySig key(1, 1);
        const StPercussion mode(staff);
        ENOTE note{0, kNoteInUse};
        AssembleTCD(note, 7, 0);
        EXPECT_EQ(fetch_tcd(note, FETCH_TCD_PARAMS()), 7);
        EXPECT_EQ(key.ConvertNoteToMIDIKeyNumber(note, FETCH_TCD_PARAMS()), 38) << "the snare";

        TENTRY entry;
        entry.flags = kValidEntry | kNoteEntry;
        entry.SetNumNotes(1);
        entry.notes[0] = note;
        entry.clef = kBassClef;
        EXPECT_EQ(entry.adjhval(0, 0, 1, 1, 0, 0, staff, key, nullptr), -36)
            << "the third space, whatever the clef";

        entry.flags |= kLaunchesVoice2;
        entry.NoteToRest();
        EXPECT_EQ(entry.adjhval(0, 0, 1, 1, 0, 0, staff, key, nullptr), -36) << "a rest in its place";
        entry.RestToNote(1, 1, 0, key);
        EXPECT_EQ(entry.adjhval(0, 0, 1, 1, 0, 0, staff, key, nullptr), -48) << "a note on the middle line";
    }
    EXPECT_FALSE(GetPercussionOn());
}

TEST(Percussion, StavesTakeTheirMapFromTheDocument) {
    const Score score("4/4 C\npercussion:\npercussion:");
    DRUMITEM bell;
    bell.key = 56;
    bell.info.level = 9;
    bell.info.playedKey = 80;
    bell.info.noteheads[0] = 225;
    DRUMLIB map;
    EXPECT_TRUE(map.AddDrumItem(bell));
    EXPECT_FALSE(map.AddDrumItem(bell));
    map.SaveDrumLib(4);
    map.SaveDrumLib(5);
    bell.info.playedKey = 81;
    map.SaveDrumItem(bell);
    map.SaveDrumLib(6);
    EXPECT_EQ(GetAvailableDrumLibCmper(), 1);

    STAFFSPEC staff(2);
    staff.staffFlags |= kStaffIsPercussion;
    staff.SaveStaffSpec(2);
    DRUMSTAFF assignment;
    assignment.map = 5;
    assignment.SaveDrumStaffAssignment(false, 2);
    DRUMLIB::DeleteDuplicates(1);
    std::vector<int> maps;
    for (uint16_t number = 0; SweepDrumLibs(&number);) maps.push_back(number);
    EXPECT_THAT(maps, testing::ElementsAre(4, 6));

    const StPercussion mode(STAFFSPEC(2, 1, 0));
    EXPECT_EQ(GetAMIDIKeyNumberFromHLev(9), 56);
    EXPECT_EQ(GetMIDIOutKeyFromMIDIInKey(56), 80);
    uint16_t character = 0;
    EXPECT_TRUE(GetPercussionTmxChar(56, 1024, character));
    EXPECT_EQ(character, 225);
    EXPECT_FALSE(GetPercussionTmxChar(56, 2048, character));
    EXPECT_EQ(GetAMIDIKeyNumberFromHLev(7), -1);
}

}  // namespace
