#include <gmock/gmock.h>

#include <functional>

#include "engine/records/tags.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/entries/note_alterations.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/lyrics.h"
#include "engine/score/marks/separates.h"
#include "engine/score/staves/staff_record.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tables/entry_details.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_steps.h"
#include "support/records.h"
#include "support/score_text.h"

namespace {

// What the score's text has no words for: each note and entry has every small detail, and items of measures
// have places on both staves.
void hang_the_rest() {
    for (int32_t number = 0; (number = GetNextEntryNumber(number));) {
        HENTRY entry(number);
        entry.flags |= kHasNoteAlterations | kHasDotOrTieAlterations | kHasPerformanceData |
                       kHasBeamAlterations | kHasLyrics;
        SaveEntrySize(number, 80);
        const StemAdjustment stem{.upEnd = 6};
        SaveEntryDetail(kStemTag, number, 0, &stem);
        LyricEntryInfo lyrics;
        lyrics.SetLyricAlign(kLyricAtLeft);
        lyrics.SaveLyricEntryInfo(number);
        for (int n = 0; n < entry.numNotes; ++n) {
            const int16_t id = int16_t(entry.notes[n].id());
            NOTEALTER head;
            head.size = 90;
            head.SaveNoteAlter(number, id, false);
            ACCIALTER().SaveAcciAlter(number, id);
            TABALTER{id, 1}.SaveTabAlter(number);
            for (const int16_t tag : {kDotOffsetTag, kPerformanceTag}) {
                const NOTE_DETAIL detail;
                SaveNoteDetail(tag, number, id, &detail);
            }
            const int16_t tie[15] = {id};
            for (int i = 0; i < 3; ++i)
                CreateEntryDetail(kTieStartTag, number, reinterpret_cast<const DETAILBLOCK*>(tie + 5 * i));
            if (n) continue;
            entry.flags |= kHasCrossStaffNotes;
            entry.notes[n].set(kCrossStaffNote, true);
            CROSSSTAF::SaveCross(number, id, 2);
        }
        entry.SaveEntry();
    }
    for (int16_t staff = 1; staff <= 2; ++staff) {
        SEPARATES_DYNAMIC expression;
        expression.FindSEPARATES(1, staff, MeasExprAssign(1, 0).posID);
        expression.SaveSEPARATES(1, -1);
        SEPARATES_RepeatBack repeat;
        repeat.FindSEPARATES(2, staff);
        repeat.SaveSEPARATES(2, -1);
        BASELINES line;
        line.displacement = 12;
        line.SaveLyricBaselinesRecord(kVerseTag, 0, staff, 1);
        line.SaveBaselinesRecord(kChordBaselineTag, 1, staff);
    }
}

void edit(int16_t measure, std::function<void(TGRAF&)> change) {
    TGRAF frame;
    frame.fetch_GHFRAME(1, measure, 0);
    change(frame);
    frame.SaveTGRAF(1, measure, 0, nullptr, kCheckTies, false, false, false);
}

TEST(EverythingAttached, GoesWithWhatItHangsOnAndReturnsWithIt) {
    const support::Score score(
        "4/4 D \"Allegro\" |: 3/4 1.2. : | 3.\n"
        "treble: \"p\" 4d5.>[D]\"dolce\" 3:2/8(8e5+g5 8f#5- 8g5) 2a5~U | 2.~a5[F#m7/C#] | 4d5 bass 2e3\n"
        "  shapes: slur 1.1-1.3, glissando 1.2-1.4, slur 1.5-3.1, 8va 2.1-3.2\n"
        "  layer 2: 1a4. | 2.a4 | 4d4 2e4\n"
        "  verse 1: Hal- le- lu- jah _ a- men\n"
        "  chorus 1: la la la la\n"
        "bass: \"f\" 1d3[G]\"solo\" | 8e3 8f#3 alto 2g3 | 2.d3\n"
        "  shapes: crescendo 1.1-2.3\n"
        "  verse 1: No el");
    for (const uint16_t part : {0, 1}) KCPartDefinition().SavePartDefinition(part);
    hang_the_rest();
    ASSERT_EQ(support::lost_records(), "");

    const std::pair<const char*, std::function<void()>> kSteps[] = {
        {"enter a note",
         [] {
             edit(3, [](TGRAF& frame) {
                 TENTRY& entry = *frame.InsertTGFEntry(1);
                 entry.flags = kValidEntry | kNoteEntry;
                 entry.duration = kQuarterNote;
                 entry.SetNumNotes(1);
                 entry.notes[0] = frame.entry(0)->notes[0];
                 entry.notes[0].set_id(1);
                 entry.notes[0].set(kCrossStaffNote, false);
             });
         }},
        {"tie it", [] { edit(3, [](TGRAF& frame) { SetTies(frame.entry(0), frame.entry(1), true); }); }},
        {"split",
         [] { edit(1, [](TGRAF& frame) { frame.SplitTGF(kQuarterNote + 512, true, false, 0, true); }); }},
        {"delete a note of a chord",
         [] { edit(1, [](TGRAF& frame) { frame.entry(1)->DeleteTGFNote(1, true, false); }); }},
        {"delete an entry", [] { edit(1, [](TGRAF& frame) { frame.DeleteTGFEntry(0, true, true, true); }); }},
        {"delete a measure's music",
         [] {
             for (int16_t layer = 0; layer < 2; ++layer) del_GHFR(1, 1, layer);
         }},
        {"delete a staff", [] { STAFFSPEC_BASE::DeleteStaffSpecAndCompanionRecords(2); }},
        {"delete the other one", [] { STAFFSPEC_BASE::DeleteStaffSpecAndCompanionRecords(1); }},
    };
    std::vector<std::string> states;
    for (const auto& [what, change] : kSteps) {
        states.push_back(support::all_records());
        Edit step(kUndoNameQuiet);
        change();
        EXPECT_TRUE(step.end()) << what;
        EXPECT_EQ(support::lost_records(), "") << what;
    }
    EXPECT_EQ(GetNextEntryNumber(0), 0);
    for (size_t i = states.size(); i-- > 0;) {
        UndoOrvenaEdit();
        EXPECT_EQ(support::all_records(), states[i]) << kSteps[i].first;
    }
}

}  // namespace
