#include <gmock/gmock.h>

#include <vector>

#include "engine/records/tags.h"
#include "engine/score/entries/note_alterations.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/chords.h"
#include "engine/store/current_document.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tables/entry_details.h"
#include "engine/store/tables/others.h"
#include "support/score_text.h"

namespace {

using testing::ElementsAre;

constexpr int32_t kEntry = 1;

class RecordsOfNotes : public testing::Test {
protected:
    const support::Score score_{"4/4 C |\ntreble: 4c5+e5 4d5 2e5"};
};

TEST_F(RecordsOfNotes, AnArticulationThatGoesLeavesTheNextOneWhole) {
    ArticAssign first, second;
    first.articNum = 1;
    second.articNum = 2, second.vertOffset = 30;
    ARTICULATION column;
    column.articFlags = kColumnOfSymbols << 5;
    second.InitStretch(column);
    EXPECT_EQ(first.CreateArticAssign(kEntry), 0);
    EXPECT_EQ(second.CreateArticAssign(kEntry), 1);
    EXPECT_TRUE(ArticAssign::DeleteArticAssign(kEntry, 0));

    int16_t count;
    ArticAssign left;
    EXPECT_TRUE(left.LoadArticAssign(kEntry, 0, &count));
    EXPECT_EQ(count, 1);
    EXPECT_EQ(left, second);
    EXPECT_EQ(left.lowerEnd, 6);
    // Half a record is none.
    DeleteEntryDetail(kArticulationAssignmentTag, kEntry, 1);
    EXPECT_FALSE(left.LoadArticAssign(kEntry, 0, &count));
    EXPECT_EQ(count, 0);
    EXPECT_EQ(left, ArticAssign());
}

TEST_F(RecordsOfNotes, ArticulationsAreEqualWhenTheyLookAndSoundAlike) {
    ARTICULATION accent;
    accent.mainFont = 0x1805;
    EXPECT_EQ(accent.GetOrvenaFontMain(), (ORVENAFONT{5, 24, 0}));
    EXPECT_FALSE(accent.SetOrvenaFontMain({256, 24, 0}));
    EXPECT_TRUE(accent.SetOrvenaFontAlt({6, 12, kFontItalic}));
    accent.set_alt_character('>');
    EXPECT_EQ(accent.GetOrvenaFontAlt(), (ORVENAFONT{6, 12, kFontItalic}));

    // Two shapes of the same instructions.
    const OTHERBLOCK instructions{{7, 8, 9}};
    for (const uint16_t list : {1, 2}) {
        const OTHERBLOCK shape{{list}};
        SaveOther(kShapeInstructionsTag, list, 0, &instructions);
        SaveOther(kShapeTag, list, 0, &shape);
    }
    accent.mainShape = 1;
    accent.SaveArticulation(3);
    const int16_t copy = ARTICULATION::DuplicateArticulation(3);
    EXPECT_EQ(copy, 1);
    ARTICULATION other(copy);
    other.kept[0] = 99;
    other.mainShape = 2;
    EXPECT_EQ(other, accent);
    other.velTop = 5;
    EXPECT_FALSE(other == accent);
    EXPECT_FALSE(other.LoadArticulation(2));
    EXPECT_EQ(other, ARTICULATION());
}

TEST_F(RecordsOfNotes, NotesKeepTheirArticulationsWhenNumbersChange) {
    constexpr int16_t kNumbers[] = {1, 2, 3, 5};  // one is missing
    for (const int16_t number : kNumbers) {
        ARTICULATION definition;
        definition.defVert = int16_t(10 * number);
        definition.SaveArticulation(number);
        ArticAssign assignment;
        assignment.articNum = uint16_t(number);
        assignment.CreateArticAssign(kEntry);
    }
    const auto shown = [] {
        std::vector<int> heights;
        ArticAssign assignment;
        for (int16_t i = 0; assignment.LoadArticAssign(kEntry, i); ++i)
            heights.push_back(ARTICULATION(int16_t(assignment.articNum)).defVert);
        return heights;
    };
    ARTICULATION::SwapArticulation(2, 3);
    EXPECT_EQ(ARTICULATION(2).defVert, 30);
    EXPECT_THAT(shown(), ElementsAre(10, 20, 30, 50));
    ARTICULATION::SwapArticulation(3, 4);
    EXPECT_FALSE(ARTICULATION::ExistArticulation(3));
    EXPECT_THAT(shown(), ElementsAre(10, 20, 30, 50));

    ArticAssign::DeleteArticAssign(kEntry, 0);
    ARTICULATION::DeleteLibraryElementAndClose(1);
    EXPECT_EQ(ARTICULATION(1).defVert, 30);
    EXPECT_THAT(shown(), ElementsAre(20, 30, 50));
}

TEST_F(RecordsOfNotes, ChordSymbolsMoveInPartsAndKeepTheirFretboards) {
    KCPartDefinition().SavePartDefinition(1);
    ChordAssign first, second;
    second.set_root_degree(4);
    first.CreateChordAssign(kEntry);
    second.CreateChordAssign(kEntry);
    {
        const StCurrentPart part(1);
        ChordAssign moved(second);
        moved.chordVert = 200;
        moved.set_root_degree(3);
        moved.SaveChordAssign(kEntry, 1);
        EXPECT_EQ(ChordAssign::GetLinkState(kEntry, 1, true, false), kPartlyLinked);
        EXPECT_EQ(ChordAssign::GetLinkState(kEntry, 1, false, true), kLinked);
    }
    ChordAssign chord;
    EXPECT_TRUE(chord.LoadChordAssign(kEntry, 1));
    EXPECT_EQ(chord.chordVert, 144);
    EXPECT_EQ(chord.root_degree(), 3);

    const FNGRBRDOFFSET hidden{.flags = 0x0800};
    SaveEntryDetail(kFretboardOffsetTag, kEntry, 1, &hidden);
    EXPECT_TRUE(ChordAssign::DeleteChordAssign(kEntry, 0));
    FNGRBRDOFFSET left;
    EXPECT_TRUE(LoadEntryDetail(kFretboardOffsetTag, kEntry, 0, &left) && left.hidden());
    EXPECT_TRUE(chord.LoadChordAssign(kEntry, 0));
    EXPECT_EQ(chord.root_degree(), 3);
}

TEST_F(RecordsOfNotes, BaselinesAreThoseOfThePieceTheStaffAndTheSystem) {
    KCPartDefinition().SavePartDefinition(1);
    const auto set = [](int16_t system, int16_t staff, int16_t verse, int32_t displacement) {
        BASELINES line;
        line.displacement = displacement;
        line.SaveLyricBaselinesRecord(kVerseTag, system, staff, verse);
    };
    const auto lines = [](int16_t verse) {
        std::vector<int32_t> lines;
        for (const auto& [system, staff] : {std::pair{0, 0}, {0, 2}, {3, 2}}) {
            BASELINES line;
            line.LoadLyricBaselinesRecord(kVerseTag, int16_t(system), int16_t(staff), verse);
            lines.push_back(line.displacement);
        }
        return lines;
    };
    set(0, 0, 1, -144);
    set(0, 0, 2, -184);
    set(0, 2, 2, 10);
    set(3, 2, 2, 5);
    EXPECT_THAT(lines(1), ElementsAre(-144, 0, 0));
    EXPECT_THAT(lines(2), ElementsAre(-184, 10, 5));
    {
        const StCurrentPart part(1);  // has systems of its own
        EXPECT_THAT(lines(2), ElementsAre(-184, 10, 0));
        set(0, 2, 2, 11);
        set(3, 2, 2, 6);
        EXPECT_THAT(lines(2), ElementsAre(-184, 11, 6));
    }
    EXPECT_THAT(lines(2), ElementsAre(-184, 10, 5));

    std::string found;
    int16_t system = 0, staff = 0, inci = -1;
    while (BASELINES::SweepAllBaselinesRecords(kVerseTag, system, staff, inci))
        found += std::to_string(system) + std::to_string(staff) + std::to_string(inci) + ' ';
    EXPECT_EQ(found, "000 001 020 320 ");

    BASELINES::DeleteStaffBaselines(2);
    EXPECT_THAT(lines(2), ElementsAre(-184, 0, 0));
    const StCurrentPart part(1);
    EXPECT_THAT(lines(2), ElementsAre(-184, 0, 0));
}

TEST_F(RecordsOfNotes, DetailsFollowNotesThatGetOtherIds) {
    for (const int16_t note : {1, 2, 3}) {
        ACCIALTER accidental;
        accidental.horzOffset = int16_t(10 * note);
        accidental.SaveAcciAlter(kEntry, note);
        TABALTER{note, int16_t(note + 3)}.SaveTabAlter(kEntry);
        CROSSSTAF::SaveCross(kEntry, note, int16_t(note + 6));
    }
    MOVE_NOTE_DETAILS_TABLE moves;  // 1 and 2 change places, and 4 takes the id of 3, which is gone
    moves.Set(0, 1, 2);
    moves.Set(1, 2, 1);
    moves.Set(3, 4, 3);
    moves.MoveNoteDetails(kEntry);
    std::string found;
    for (const int16_t note : {1, 2, 3, 4}) {
        TABALTER string;
        CROSSSTAF cross;
        string.LoadTabAlter(kEntry, note);
        cross.fetch_cross(kEntry, note);
        found += std::to_string(ACCIALTER(kEntry, note).horzOffset) + ' ' + std::to_string(string.string) +
                 ' ' + std::to_string(cross.staff) + " | ";
    }
    EXPECT_EQ(found, "20 5 8 | 10 4 7 | 0 0 0 | 0 0 0 | ");
}

}  // namespace
