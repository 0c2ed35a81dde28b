// Scores built through what importers of foreign files stand on; no reader of such files exists.
#include <gmock/gmock.h>

#include "app/pictures/foreign/encore_staves.h"
#include "app/pictures/foreign/foreign_texts.h"
#include "app/pictures/foreign/import_note.h"
#include "app/pictures/foreign/midi_scan.h"
#include "app/pictures/foreign/scanned_marks.h"
#include "app/pictures/foreign/windows_paper.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/chords.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/exceptions.h"
#include "engine/utility/files/chunk_file.h"
#include "engine/utility/files/hfile.h"
#include "platform/event_loop.h"
#include "support/program.h"
#include "support/score_picture.h"
#include "support/score_text.h"

using ImportDocumentLibrary::ImportNote;
using ImportDocumentLibrary::ImportStaffStruct;

namespace {

constexpr uint32_t fraction(uint32_t numerator, uint32_t denominator) {
    return numerator << 16 | denominator;
}
constexpr uint32_t kQuarter = fraction(1, 4), kEighth = fraction(1, 8), kHalf = fraction(1, 2);

class ForeignScores : public testing::Test {
protected:
    // A document without staves.
    support::Program program;
    Document& document = *Document::OpenDocument({}, kNewFromDefaults);
    support::Score empty{"4/4", document.front_window().GetDocumentID()};
    Edit edit{kUndoNameQuiet};

    ForeignScores() { SetDefaultOrvenaFonts(); }
    void look(const std::string& name) {
        support::space_music();
        edit.end();
        NewUpdateMusicView(0);
        platform::run_waiting();
        program.picture(name);
    }
};

// Reads notes as a recognition program has them: one after the other, chords by a common key.
class ScannedScores : public ForeignScores {
protected:
    SmartScoreDocument score;
    SSTimeSlice start{};
    int16_t key = 0;

    template <class Mark, class... Values>
    Mark& post(Values&&... values) {
        auto mark = std::make_unique<Mark>(std::forward<Values>(values)...);
        Mark& posted = *mark;
        score.Post(std::move(mark));
        return posted;
    }
    TENTRY* note(int measure, int height, uint32_t duration, int16_t staff = 1) {
        return score.CreateNote(
            staff, int16_t(measure), 0, false, start,
            {.notehead = 0, .height = int8_t(height), .duration = duration, .key = ++key});
    }
    TENTRY* also(int measure, int height, uint32_t duration) {
        return --key, note(measure, height, duration);
    }
    void finish() {
        score.ImportStaves();
        score.ImportPostItems(true);
    }
};

TEST_F(ScannedScores, BecomeMusicWithAllThatHangsOnIt) {
    score.units = SmartScoreDocument::kPoints, score.resolution = 1;
    score.texts = std::string("dolce\0Nimbus Sans\0", 18);
    score.fonts = {{.name = 6, .size = 240}};
    score.staves.AddStaff(score, {.id = 1, .name = "Flute ^2"});
    score.staves.AddStaff(score, {.id = 2, .name = "Cello"});

    post<SSPostItemChord>("A/G");
    post<SSPostItemLyric>("Hal-le-lu-jah", int16_t(0), int16_t(0));
    auto& slur = post<SSPostItemSmartShape>(int16_t(1), kSlurShape, SSPostItemSmartShape::End{1});
    post<SSPostItemDynamicTempoMarking>(
        int16_t(1), int16_t(1), int16_t(0),
        SSPostItemDynamicTempoMarking::Marking{.beat = fraction(3, 8), .tempo = 96, .height = -20});
    note(1, 3, kQuarter), also(1, 5, kQuarter), also(1, 7, kQuarter);
    auto& tuplet = post<SSPostItemTuplet>(int16_t(3), int16_t(2));
    note(1, 4, kEighth);
    post<SSPostItemBeam>();
    post<SSPostItemAccidental>(SSPostItemAccidental::kSharp);
    note(1, 5, kEighth);
    tuplet.is_open = false;
    post<SSPostItemBeam>();
    note(1, 4, kEighth);
    post<SSPostItemTie>();
    note(1, 6, kHalf);
    slur.end = {.measure = 2};
    note(2, 6, kHalf);
    auto& hairpin = post<SSPostItemSmartShape>(int16_t(2), kCrescendoShape,
                                               SSPostItemSmartShape::End{.measure = 1, .y = 20});
    hairpin.end = {.measure = 2, .time = 2048, .y = 30};
    note(2, 4, kHalf);
    for (int measure : {1, 2}) note(measure, 0, fraction(1, 1), 2);
    finish();

    EXPECT_EQ(note(2, 0, kHalf), nullptr);
    EXPECT_EQ(
        support::Score::text(),
        "4/4 C |\n"
        "treble: \"\uF071\uF06B\uF0C8\uF0BB\uF0A4\" 4a4+c5+e5[A/G] 3:2/8(8b4 8c#5 8b4) 2d5~ | 2~d5 2b4\n"
        "  shapes: slur 1.1-2.1\n"
        "  verse 1: Hal- le- lu- jah\n"
        "treble: 1e4 | 1e4\n"
        "  shapes: crescendo 1.1-2.2@-80");
    look("foreign-scanned");
}

TEST_F(ScannedScores, NotesFindTheirPlaces) {
    score.staves.AddStaff(score, {.id = 1});
    score.measure = 1;
    const auto place = [&](int16_t voice, int position, ImportNote note) {
        note.voice = voice, note.position = ODU(position), note.duration = kQuarterNote;
        return note.Create() != nullptr;
    };
    const ImportNote c{.document = score}, e{.document = score, .height = 2},
        f{.document = score, .height = 3};
    EXPECT_TRUE(place(0, 1024, c));   // behind a rest
    EXPECT_TRUE(place(0, 1024, e));   // a chord
    EXPECT_FALSE(place(0, 1500, e));  // within that
    EXPECT_FALSE(place(5, 0, c));     // no layer has that voice
    EXPECT_FALSE(place(0, 2048, {.document = score, .staff = 2}));
    EXPECT_TRUE(place(0, 2048, {.document = score, .height = 3, .accidental = 1}));
    EXPECT_TRUE(place(0, 3072, f));  // the sharp holds
    for (int i = 0; i < kMostNotes; ++i) EXPECT_TRUE(place(1, 0, {.document = score, .height = int16_t(i)}));
    EXPECT_FALSE(place(1, 0, {.document = score, .height = 20}));
    score.measure = 2;
    EXPECT_TRUE(place(0, 0, {.document = score, .measure = 2, .height = 4, .grace = true}));
    EXPECT_TRUE(place(0, 0, {.document = score, .measure = 2, .height = 3, .accidental = 1}));
    EXPECT_TRUE(place(0, 1024, {.document = score, .measure = 2, .height = 3, .accidental = 3}));
    EXPECT_TRUE(place(0, 2048, {.document = score, .measure = 2, .height = 3}));
    finish();
    EXPECT_EQ(support::Score::text(),
              "4/4 C |\n"
              "treble: 4r 4c4+e4 4f#4 4f#4 | g4g4 4f#4 4f4 4f4\n"
              "  layer 2: 4c4+d4+e4+f4+g4+a4+b4+c5+d5+e5+f5+g5");
}

TEST_F(ScannedScores, FilesAreReadInBothByteOrdersAndChecked) {
    const platform::FilePath path = program.home() / "scanned";
    platform::replace_file(path, std::string("\xFF\xFE\xFF\xFE\x01\x02\x03\x04RIFX!", 13));
    Brightplay::HFile file(path);
    ASSERT_TRUE(file.OpenForRead());
    Brightplay::MMFile chunks(file);
    SmartScoreDocument read(&chunks);
    EXPECT_EQ(read.Read16bit(), -2);
    read.little_endian = true;
    EXPECT_EQ(read.Read16bit(), -257);
    EXPECT_EQ(read.Read32bit(), 0x04030201);
    EXPECT_TRUE(SmartScoreDocument::IsValidFileType(read.ReadIDType()));
    EXPECT_THROW(read.Read16bit(), KCException);

    read.texts = "mf";
    EXPECT_EQ(read.text_at(1), "f");
    EXPECT_EQ(read.text_at(2), std::nullopt);
    EXPECT_EQ(read.text_at(-1), std::nullopt);
    EXPECT_EQ(read.GetOrvenaFont(0, true), std::nullopt);
    EXPECT_EQ(SmartScoreDocument::Rational2Odus(fraction(1, 3)), 1365);
    EXPECT_EQ(SmartScoreDocument::Rational2Odus(fraction(3, 0)), 0);
    EXPECT_EQ(GetWinPaperSize(9), (PaperInPoints{841, 595}));
    EXPECT_EQ(GetWinPaperSize(69), PaperInPoints());
    for (const uint32_t swapped : {0x58464952u, 0x584F4353u, 0x58444E4Du})
        EXPECT_FALSE(SmartScoreDocument::IsValidFileType(swapped) || EncoreDocument::IsEncoreTag(swapped) ||
                     MidiScanDocument::IsMidiScanTag(swapped));
}

TEST_F(ScannedScores, ALongShapeHasARecordForEachMeasureWithin) {
    score.staves.AddStaff(score, {.id = 1});
    ASSERT_TRUE(score.MeasureNeeded(7));
    EXPECT_EQ(score.CreateOduBasedSmartShape(1, 4, 0, 40, 8, 0, 40, kSlurShape), 0);
    EXPECT_EQ(score.CreateOduBasedSmartShape(2, 4, 0, 40, 7, 0, 40, kSlurShape), 0);
    const uint16_t shape = score.CreateOduBasedSmartShape(1, 4, 0, 40, 7, OVPU(100), 40, kSlurShape);
    std::vector<int> centres;
    for (int16_t measure = 3; measure <= 7; ++measure)
        for (const SMARTSHAPEMEASMARK& mark : LoadSmartShapeMeasMarks(measure))
            if (mark.shape == shape) centres.push_back(mark.centre);
    EXPECT_THAT(centres, testing::ElementsAre(0, 1, 2, 0));
}

TEST_F(ForeignScores, TablatureIsAStaffForEachString) {
    EncoreDocument file{.font_names = {"Nimbus Sans"}, .staff_name_font = {.size = 12}};
    EncoreImport::StaffList staves;
    EXPECT_EQ(staves.AddStaff(file, 1, {.kind = kForeignTablature}, true), nullptr);
    staves.AddStaff(file, 1, {.name = "Horn", .transposition = 7}, true);
    staves.AddStaff(file, 2,
                    {.name = "Guitar", .kind = kForeignTablature, .strings = {40, 45, 50, 55, 59, 64}}, true);
    staves.AddStaff(file, 3, {.name = "Sticks", .kind = kForeignRhythm, .drum_map = 5}, true);
    EXPECT_EQ(staves.Staff2Inst(2), 2);
    EXPECT_EQ(staves.Staff2Inst(2, true), 7);
    EXPECT_TRUE(staves.IsTablatureStaff(2));
    EXPECT_TRUE(staves.FindStaff(3)->IsDrummap(5));
    EXPECT_FALSE(staves.FindStaff(1)->IsDrummap(EncoreTrackRecord::kNoDrumMap));

    // A G major chord, a note on each string.
    constexpr int kStrings = 6, kFrets[kStrings] = {3, 0, 0, 0, 2, 3},
                  kOpen[kStrings] = {64, 59, 55, 50, 45, 40};
    for (int string = 0; string < kStrings; ++string) {
        TGRAF* music = staves.FindStaff(2, 2 * (kStrings - string), 0, true);
        ASSERT_NE(music, nullptr);
        const int16_t staff =
            staves.FindStaff(2)->staff_of(staves.FindStaff(2)->slot(2 * (kStrings - string), 0));
        const EKeySig key(staff, 1);
        TENTRY entry;
        entry.flags = kValidEntry | kNoteEntry;
        entry.duration = kWholeNote;
        int16_t alteration = 0;
        const int16_t step = key.ConvertMIDIKeyNumberToNoteTCD(kOpen[string] + kFrets[string], &alteration);
        entry.fr_harmonic(step, alteration, key);
        music->AddTGFEntry(entry);
        music->SaveTGRAF(staff, 1, 0, nullptr, kCheckTies, false, false, false);
    }
    EXPECT_EQ(staves.FindStaff(2, 2 * kStrings + 2, 0, true), nullptr);
    EXPECT_EQ(staves.FindStaff(2, 0, 0, true), nullptr);
    look("foreign-tablature");
}

}  // namespace
