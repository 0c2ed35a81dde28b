#include <gmock/gmock.h>

#include <filesystem>
#include <functional>
#include <random>

#include "app/dialogs/answers.h"
#include "app/editing/care/integrity.h"
#include "app/editing/care/maintenance.h"
#include "app/editing/care/status_dialog.h"
#include "app/editing/care/strip_down.h"
#include "app/editing/care/text_references.h"
#include "app/editing/care/unused_data.h"
#include "app/editing/clearing.h"
#include "app/editing/measures/measures.h"
#include "app/editing/measures/new_staves.h"
#include "app/editing/measures/rebar.h"
#include "app/editing/measures/signatures.h"
#include "engine/files/asks.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/records/entry_flags.h"
#include "engine/records/tags.h"
#include "engine/records/text_kinds.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/caret_commands.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/file_info.h"
#include "engine/text/page_texts.h"
#include "engine/text/stored_texts.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/message_box.h"
#include "engine/utility/scoped_value.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event_loop.h"
#include "platform/windows/alerts.h"
#include "platform/windows/windows.h"
#include "support/edit_checks.h"
#include "support/program.h"
#include "support/records.h"
#include "support/score_picture.h"
#include "support/score_text.h"
#include "support/support.h"

namespace {

using testing::HasSubstr;

CLEANUP_STATS mend() {
    CLEANUP_STATS stats;
    PassStatus status;
    EXPECT_EQ(MendDocument(stats, status), OD_STAT_CONTINUE);
    return stats;
}

void picture_of(EDLG dialog, const std::string& name) {
    platform::run_waiting();
    dialog.form()->picture().save(support::picture_path(name));
}

TEST(Integrity, SoundScoresStayAsTheyAre) {
    for (const auto& file : std::filesystem::directory_iterator("tests/scores")) {
        if (file.path().extension() != ".txt") continue;
        SCOPED_TRACE(file.path());
        const support::StNewDocumentOptions options;
        const support::Score score(support::read_score(file.path()));
        const std::string before = support::records_of_all_parts();
        EXPECT_FALSE(mend().ProblemsFound());
        CheckTextReferences(true, true);
        EXPECT_TRUE(support::records_of_all_parts() == before);
    }
}

// Entries 1 to 3, 4 to 6 and 7 to 9.
constexpr const char* kThreeMeasures = "3/4 C | |\ntreble: 4c5 4d5> 4e5 | 4f5 4g5 4a5 | 4b5 4c6 4d6";

void change_entry(int32_t number, int32_t HENTRY::*link, int32_t to) {
    HENTRY entry(number);
    entry.*link = to;
    entry.SaveEntry();
}

void change_frame(int16_t measure, int32_t first, int32_t last) {
    FRAMESPEC{first, last}.SaveFrameSpec(GFHOLD(1, measure).frames[0], 0);
}

void share_frame(int16_t measure, int16_t layer, int16_t with) {
    GFHOLD cell(1, measure);
    cell.frames[layer] = GFHOLD(1, with).frames[0];
    cell.SaveGFHOLD(1, measure);
}

void add_orphaned_detail() {
    ArticAssign articulation;
    articulation.CreateArticAssign(500);
}

const struct {
    const char* what;
    void (*damage)();
    const char* music;  // null: all of it
    bool is_minor = false;
} kDamages[] = {
    {"lost entries", [] { change_frame(1, 77, 77); }, ": | 4f5 4g5 4a5 | 4b5 4c6 4d6"},
    {"a lost link", [] { change_entry(1, &HENTRY::next, 0); }, nullptr},
    {"a link to nowhere", [] { change_entry(5, &HENTRY::prev, 77); }, nullptr},
    {"a loop", [] { change_entry(9, &HENTRY::next, 1); }, nullptr},
    {"a lost end", [] { change_frame(1, 1, 77); }, nullptr},
    {"a lost start", [] { change_frame(2, 77, 6); }, nullptr},
    {"a frame that reaches into the next", [] { change_frame(1, 1, 5); }, nullptr},
    {"a shared frame", [] { share_frame(3, 1, 1); }, nullptr},
    {"an orphaned detail", add_orphaned_detail, nullptr, true},
    {"an entry in no frame", [] { HENTRY(1).CreateEntry(0), change_entry(10, &HENTRY::next, 0); }, nullptr,
     true},
    {"shared entries", [] { change_frame(3, 1, 3); }, "4c5 4d5> 4e5 | 4f5 4g5 4a5"},
    {"a lost frame", [] { DeleteFrameRecords(GFHOLD(1, 1).frames[0]); }, ": | 4f5 4g5 4a5 | 4b5 4c6 4d6"},
    {"an entry that is none",
     [] {
         HENTRY entry(2);
         entry.flags &= ~kValidEntry;
         entry.SaveEntry();
     },
     "4c5 4e5 | 4f5", true},
};

TEST(Integrity, DamageIsMendedWithAsMuchMusicAsCanBeSaved) {
    for (const auto& one : kDamages) {
        SCOPED_TRACE(one.what);
        const support::Score score(kThreeMeasures);
        const std::string sound = score.text();
        one.damage();
        const CLEANUP_STATS stats = mend();
        EXPECT_TRUE(stats.ProblemsFound());
        EXPECT_EQ(stats.MinorProblemsOnly(), one.is_minor);
        EXPECT_THAT(score.text(), HasSubstr(one.music ? one.music : sound));
        EXPECT_EQ(support::lost_records(), "");
        EXPECT_FALSE(mend().ProblemsFound());
    }
}

TEST(Integrity, DamagedScoresCanBeEditedBeforeTheyAreMended) {
    const TMXREGION first = MakeStackRegion(kScoreStaves, 1, 1);
    const struct {
        const char* what;
        std::function<void()> run;
    } kEdits[] = {
        {"delete", [&] { (void)MMDeleteRegion(first); }},
        {"erase", [&] { (void)MMEraseRegion(first, Gap::kRests, true); }},
        {"insert", [] { (void)MMInsertMeasures(1, 1, true); }},
        {"rebar", [&] { (void)MMReBarMusic(first, {}); }},
    };
    for (const auto& one : kDamages)
        for (const auto& edit : kEdits) {
            SCOPED_TRACE(std::string(one.what) + ", " + edit.what);
            const support::Score score(kThreeMeasures);
            one.damage();
            edit.run();
            mend();
            EXPECT_EQ(support::lost_records(), "");
        }
}

TEST(Integrity, DamagedTupletsLetTheMetreChange) {
    // Of the fourth entry, with which the tuplet begins, and of the one behind it.
    const auto take_length = [] {
        TUPLETDEF tuplet;
        tuplet.LoadTupletDef(4, 0);
        tuplet.symbolicDur = 0;
        tuplet.SaveTupletDef(4, 0);
    };
    const auto make_invalid = [] {
        HENTRY entry(5);
        entry.flags &= ~kValidEntry;
        entry.SaveEntry();
    };
    const struct {
        const char* music;
        std::function<void()> damage;
        const char* behind;
    } cases[] = {{"4/4 C | |\ntreble: 2c5 4d5 4e5~ | 3:2/8(8~e5 8f5 8g5) 4a5 4b5 | 1c6", take_length,
                  "4a5 4b5 4c6~ | 2.~c6"},
                 {"6/8 C | |\ntreble: 4c5 4d5 4e5 | 2:3/8(8f5 8g5) 4.a5 | 2.b5", make_invalid,
                  "2:3/8(8f5 8r) 8r 4r | 2.b5"}};
    for (const auto& c : cases) {
        const support::Score score(c.music);
        c.damage();
        TIMESIG real = TIMESIG::of(3, kQuarterNote), shown = real;
        EXPECT_TRUE(SetTimeSignature(real, shown, MakeStackRegion(kScoreStaves, 1, 3)));
        EXPECT_THAT(score.text(), HasSubstr(c.behind));
    }
}

TEST(Integrity, OneRunMendsWhateverIsWrongWithLinksAndFrames) {
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    for (unsigned seed = 0; seed < 20 || std::chrono::steady_clock::now() < end; ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        const auto below = [&](int limit) { return int16_t(random() % unsigned(limit)); };
        const support::Score score(kThreeMeasures);
        for (int faults = 1 + below(5); faults > 0; --faults) {
            change_entry(1 + below(9), below(2) ? &HENTRY::next : &HENTRY::prev, below(11));
            if (!below(3)) change_frame(int16_t(1 + below(3)), below(11), below(11));
            if (!below(5)) share_frame(int16_t(1 + below(3)), below(2), int16_t(1 + below(3)));
        }
        mend();
        ASSERT_EQ(support::lost_records(), "");
        ASSERT_FALSE(mend().ProblemsFound());
    }
}

TEST(Integrity, EntriesThatOnlyAMirrorShowsStay) {
    const support::Score score(kThreeMeasures);
    GFHOLD cell(1, 3);
    cell.flags |= kMirrorCell;
    cell.SaveGFHOLD(1, 3);
    FRAMESPEC{2, 2}.SaveFrameSpec(cell.frames[0], 1);
    const std::string before = support::all_records();
    EXPECT_FALSE(mend().ProblemsFound());
    EXPECT_EQ(support::all_records(), before);
}

TEST(Integrity, TheReportNamesWhatWasMendedAndWhere) {
    support::Program program;
    const support::Score score(kThreeMeasures);
    change_entry(1, &HENTRY::next, 0);
    share_frame(3, 1, 1);
    add_orphaned_detail();
    const ORVENAFILE file(program.home() / "Old Song.ttm");
    DialogScripts scripts({[](EDLG report) {
        const double small = report.window()->frame().height();
        picture_of(report, "integrity-report");
        press(report, 6);
        picture_of(report, "integrity-report-large");
        EXPECT_GT(report.window()->frame().height(), small);
        EXPECT_THAT(GetDlgItemText(report, 7), HasSubstr("Measure 3\n    Staff: [Staff 1]\n    Layer: 2"));
        press(report, 6);
        platform::run_waiting();
        EXPECT_EQ(report.window()->frame().height(), small);
        press(report, 1);
    }});
    EXPECT_EQ(FileIntegrityCheck(file, true, false, true, false), OD_STAT_ERRORS_FOUND);
    EXPECT_EQ(FileIntegrityCheck(file, true, false, true, false), OD_STAT_CONTINUE);
    EXPECT_THAT(scripts.opened, testing::ElementsAre(213));
}

TEST(Integrity, ALongCheckShowsItselfAndStopsByItsButton) {
    support::Program program;
    const support::Score score(kThreeMeasures);
    add_orphaned_detail();
    const StValue at_once(StatusDialog::patience, std::chrono::milliseconds(0));
    platform::Timer person([] {
        const EDLG status(platform::active_window());
        picture_of(status, "integrity-status");
        press(status, 1);
    });
    person.once(0);
    EXPECT_EQ(FileIntegrityCheck(ORVENAFILE(program.home() / "Old Song.ttm"), true, true, true, false),
              OD_STAT_STOPPED);
    EXPECT_TRUE(mend().ProblemsFound());
}

TEST(UnusedData, FontsGoUnlessSomethingNamesThemAndDoublesBecomeOne) {
    const support::Score score("4/4 C\ntreble: 1c5\n  verse 1: la");
    SetDefaultOrvenaFonts();
    constexpr EFONTINFO kCyrillic{.character_set = 0x1007};
    SetOrvenaFontInfo(300, "Unused", {});
    SetOrvenaFontInfo(301, "Fancy", {});
    SetOrvenaFontInfo(302, "FANCY", {});
    SetOrvenaFontInfo(303, "Fancy", kCyrillic);
    put_text(kVerseText, 1, "^font(Fancy,4096)a^font(Fancy,4103)b");
    const StValue tuplets(OrvenaFonts[kFontTuplets].id, int16_t(302));
    ASSERT_EQ(SaveFileInfoString("Ελλάδα", kCaretTitle), "");
    StripUnusedFonts();
    EXPECT_FALSE(ExistOrvenaFont(300) || ExistOrvenaFont(302));
    EXPECT_TRUE(ExistOrvenaFont(301) && ExistOrvenaFont(303));
    EXPECT_EQ(OrvenaFonts[kFontTuplets].id, 301);
    EXPECT_EQ(GetFileInfoString(kCaretTitle), "Ελλάδα");
}

std::vector<std::string> texts_of_pages() {
    std::vector<std::string> texts;
    PageTextAssign text;
    uint16_t page = 0;
    for (int16_t index = -1; text.SweepPageTextAssign(page, index);)
        texts.emplace_back(get_text(kBlockText, NEWTEXTBLOCK(text.textBlock).rawText));
    return texts;
}

TEST(StripDown, TheDefaultScoreKeepsItsPageNumbersAndTakesNewStaves) {
    for (const bool remove_measures : {false, true}) {
        support::Program program;
        program.choose(platform::command("NewD"));
        const std::vector<std::string> texts = texts_of_pages();
        ASSERT_FALSE(texts.empty());
        PageTextAssign{.textBlock = CreateTextBlock("", OrvenaFonts[kFontTextBlocks])}.SavePageTextAssign(1,
                                                                                                          -1);
        const MeasNumbRegion numbers(0);
        StripDownOrvenaFile(remove_measures);
        EXPECT_EQ(texts_of_pages(), texts);
        EXPECT_EQ(MeasNumbRegion(0).endMeas, numbers.endMeas);
        EXPECT_EQ(CountMeasures(), remove_measures ? 0 : 32);
        EXPECT_FALSE(STAFFSPEC_BASE::Exists(1) || CountInstruments(kScoreStaves));
        if (!remove_measures) {
            EXPECT_EQ(MMAppendInst({}, 0, true), 1);
        }
        EXPECT_EQ(support::lost_records(), "");
    }
}

TEST(StripDown, MusicGoesWithAllThatHangsOnItAndTheAudioTrackStays) {
    for (const bool remove_measures : {false, true}) {
        const support::StNewDocumentOptions options;
        const support::Score score(
            support::read_score(remove_measures ? "tests/scores/signs.txt" : "tests/scores/song.txt"));
        STAFFSPEC track;
        track.InitStaffSpecToDefaults(kAudioTrack);
        track.SaveStaffSpec(32000);
        INSTUSED slot;
        slot.staff = 32000;
        slot.SetIUTrackType(kAudioTrack);
        InsertIU(kStudioStaves, 1, slot);
        StripDownOrvenaFile(remove_measures);
        EXPECT_EQ(support::lost_by_edits(), "");
        for (const int16_t tag : {kFrameTag, kSmartShapeTag, kStaffStyleAssignmentTag})
            EXPECT_LE(CountOtherCmpers(tag, 0, false), tag == kFrameTag ? CountMeasures() : 0) << tag;
        EXPECT_EQ(GetInstFromIUSlot(kStudioStaves, 1), remove_measures ? 0 : 32000);
        EXPECT_EQ(STAFFSPEC_BASE::Exists(32000), !remove_measures);
    }
}

TEST(Maintenance, ATempoChangeOutOfOrderGoesAlone) {
    const support::Score score(kThreeMeasures);
    for (const int16_t measure : {1, 3})
        for (const int position : {0, 5, 1, 5, 9}) {
            TempoDef change;
            change.position = ODU(position);
            change.SaveTempoDef(measure, -1);
        }
    int32_t removed = 0;
    EXPECT_EQ(DoTempoDataCheck(false, removed), OD_STAT_ERRORS_FOUND);
    EXPECT_EQ(removed, 4);
    EXPECT_EQ(TempoDef(3, 2).position, ODU(9));
    EXPECT_EQ(DoTempoDataCheck(false, removed), OD_STAT_CONTINUE);
}

TEST(Maintenance, DamagedRecordsAreMendedWhenThePersonAgrees) {
    const support::Score score("4/4 C |\ntreble: 1c5");
    MSPEC measure(1);
    measure.width = 0;
    measure.SaveMSPEC();
    GFHOLD cell(1, 1);
    cell.flags |= kCellHasClefList;
    cell.clef = 7;  // which isn't there
    cell.SaveGFHOLD(1, 1);
    const MeasExprAssign emptied{};
    CreateOther(kMeasureExpressionTag, 1, &emptied);
    for (const auto kind :
         {CheckedRecords::kMeasures, CheckedRecords::kClefs, CheckedRecords::kExpressions}) {
        const platform::AlertRecorder person({kCancelAnswer});
        EXPECT_FALSE(CheckRecords(kind, true));
        EXPECT_FALSE(CheckRecords(kind, false));
        EXPECT_TRUE(CheckRecords(kind, true));
        EXPECT_TRUE(CheckRecords(kind, true));
        EXPECT_EQ(person.alerts.size(), kind == CheckedRecords::kMeasures ? 2 : 3);
    }
}

TEST(Maintenance, ItsChoicesAreKeptOnlyOnOK) {
    const support::Program program;
    const StValue choice(KCDataCheckFileMaintDialog::removeDupShapeExprs, true);
    for (const int16_t button : {2, 1}) {
        DialogScripts scripts({[=](EDLG dialog) {
            press(dialog, 7);
            picture_of(dialog, "file-maintenance");
            press(dialog, button);
        }});
        KCDataCheckFileMaintDialog().DoModal();
        EXPECT_EQ(KCDataCheckFileMaintDialog::removeDupShapeExprs, button == 2);
    }
}

}  // namespace
