// The same short piece as five releases kept it: a document each in tests/files/old, written by hand.
#include <gtest/gtest.h>

#include <sstream>

#include "engine/files/asks.h"
#include "engine/files/conversion.h"
#include "engine/files/document_reader.h"
#include "engine/files/document_saving.h"
#include "engine/files/file_kind.h"
#include "engine/files/text_form/text_form.h"
#include "engine/records/staff_lists.h"
#include "engine/reports/page.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/store/document_store.h"
#include "engine/store/file_forms/file_records.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tags.h"
#include "engine/store/undo/edits.h"
#include "engine/text/page_texts.h"
#include "engine/text/staff_names.h"
#include "engine/utility/files/file_object.h"
#include "files/conversion/old_records.h"
#include "files/written_documents.h"
#include "platform/windows/alerts.h"
#include "support/records.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace {

struct OldScore {
    const char* release;
    const char* slur = "slur 1.1-1.4";
};
// The first slurs hung at measures, not at notes.
constexpr OldScore kScores[] = {{"2", "slur-above 1.1-1.4@24"}, {"3.5"}, {"4"}, {"8"}, {"12"}};

std::string piece(const OldScore& score) {
    return "3/4 G |: | | | | :\n"
           "treble: 4d5[G] 8b4 8c5 4d5 | 3:2/8(8e5 8f#5 8g5) 2d5~ | 4~d5 4c5 4b4 | 2.a4[D7] | 4b4+d5 4c5 4a4 "
           "| "
           "2.g4[G]\n"
           "  shapes: " +
           std::string(score.slur) +
           "\n"
           "  verse 1: Rain- drops are fall- ing on the roof, old man is snor- ing all night.\n"
           "bass: \"mf\" 2.g3 | 2.c3 | 2.d3 | 4f#3 4e3 4d3 | 2.d3 | 2.g2";
}

// The names, the bracket, and what stands on the page.
std::string frame_text() {
    std::string text;
    for (const int16_t staff : {1, 2})
        for (const bool full : {true, false})
            text += GetStaffName(staff, 1, kStaffTrack, {.full = full, .or_default = false}) + ' ';
    const NEWGROUP group(kScoreStaves, 1);
    text += group.bracketKind == kPianoBrace ? "brace " : "no brace ";
    text += std::to_string(group.firstStaff) + '-' + std::to_string(group.lastStaff);
    PageTextAssign title;
    uint16_t page = 0;
    for (int16_t index = -1; title.SweepPageTextAssign(page, index);)
        text += ' ' + GetGroupNameText(0, int16_t(title.textBlock), false) + " on " + std::to_string(page);
    return text;
}

// Tags that no document has had since release 5.
std::string retired_records() {
    std::string found;
    for (OtherRecR12 block; block.NextOther();)
        if (const int16_t tag = block.key.tag; (tag >= 247 && tag <= 273) || tag == 130 || tag == 142 ||
                                               tag == 184 || tag == 236 || tag == 239 || IsWorkingTag(tag))
            found += std::to_string(tag) + ' ';
    for (DetailRecR12 block; block.NextDetail();)
        if (const int16_t tag = block.key.tag; (tag >= 1073 && tag <= 1090) || IsWorkingTag(tag))
            found += std::to_string(tag) + ' ';
    return found;
}

class OldScores : public testing::Test {
protected:
    OldScores() {
        CurrOrvenaDocClass::CurrentOrvenaDocument = 1;
        DeleteAllDocumentRecords();
        ResetGlobals();
    }
    ~OldScores() override {
        DeleteAllDocumentRecords();
        ResetGlobals();
        CurrOrvenaDocClass::CurrentOrvenaDocument = 0;
        file.DeleteOrvenaFile();
    }

    // The records as they lie there; nothing is brought up to date.
    void load(const OldScore& score) {
        const StUndoOff no_undo(UndoSettings::kSuspended);
        ORVENAFILE old = text_of(score);
        EFILE_TYPE kind;
        bool lost_records = false;
        DeleteAllDocumentRecords();
        header = {};
        ASSERT_EQ(old.OpenOrvenaFile(EFILE_READ), 0);
        ASSERT_EQ(IdentifyOrvenaFile(old, kind), 0);
        ASSERT_EQ(ReadOXF(old, header, kind == kTransportableFile, lost_records), 0);
        ASSERT_EQ(old.CloseOrvenaFile(), 0);
        ASSERT_FALSE(lost_records);
    }
    void open(ORVENAFILE which) {
        EFILE_TYPE kind;
        ASSERT_EQ(ReadMusicFile(which, kind, false), 0);
        ASSERT_TRUE(alerts.alerts.empty()) << alerts.alerts[0].text;
    }
    static ORVENAFILE text_of(const OldScore& score) {
        return ORVENAFILE(std::filesystem::path("tests/files/old") / (std::string(score.release) + ".txt"));
    }

    const platform::AlertRecorder alerts;
    OrvenaFileHeader header;
    ORVENAFILE file{platform::temporary_folder() / "old.tqs"};
};

TEST_F(OldScores, OpenAsTheSamePiece) {
    for (const OldScore& score : kScores) {
        SCOPED_TRACE(score.release);
        load(score);
        write_document(file, document_forms()[0], false, &header);
        open(file);
        EXPECT_EQ(support::Score::text(), piece(score));
        EXPECT_EQ(frame_text(), "Voice V. Bass B. brace 1-2 L’été on 1");
        EXPECT_EQ(support::lost_records(), "");
        EXPECT_EQ(retired_records(), "");
        EXPECT_EQ(FileIntegrityCheck(file, false, false, true, true), 0);

        const std::string before = contents();
        ASSERT_EQ(SaveMusicFile(file), 0);
        open(file);
        EXPECT_TRUE(contents() == before);
        EXPECT_FALSE(FileWasConverted(CurrOrvenaDocClass::CurrentOrvenaDocument));

        const support::StPaperLook look;
        EPage page;
        EXPECT_TRUE(support::draw_page(page, 1, 150, std::string("old-") + score.release));
    }
}

// Articulations, a clef, a composite metre, an ending, a second layer and slashes, as three releases had
// them.
TEST_F(OldScores, KeepWhatWasAddedToThem) {
    constexpr std::string_view kAdded =
        "detail 1009 0 3: 1 9 0 12 0\ndetail 1009 0 4: 2 -2 0 12 0\n"
        "entry 3: 2 4 512 0 0xC0300000 0 | 48 0x80010000\n"
        "entry 4: 3 5 1024 0 0xC0300800 32 | 64 0x80010000\n"
        "other 146 13: 25L 25L 0 0\nentry 25: 0 0 3072 0 0xC0000800 0 | -64 0x80010000\nother 206 6: 1\n";
    constexpr std::string_view kSinceRelease3_3 =
        "other 121 1: 111 6144 0 0 0 0x4018 153 6144 0 0 12 1 0 0 0 0 0 0 0 0 0 0 0 0\n"
        "other 121 2: 62 6144 0 0 0 0x501C 154 6144 0 0 12 0 0 0 0 0 0 0 0 0 0 0 0 0\n"
        "measure 4: 271 1 1 1024 0x0086 16\nother 238 1: 2 0 1 1\n"
        "measure 6: 264 1 3 1024 6 22\nother 204 6: 0 0 6 6 0 2048 0 0 30 -6 0 0\n"
        "other 127 1: 0 0 0 75 -45 0 3 1024 0 75 -45 0\n";
    constexpr struct {
        const char* release;
        std::string_view definitions, cells;
    } kReleases[] = {
        {"2",
         "other 121 1: 111 6144 0 0 0 0x0018\nother 121 2: 62 6144 0 0 0 0x001C\n"
         "measure 4: 271 1 1 1 0x00C6 0\nother 238 1: 2 0 1 0\nother 237 1: 1024\n"
         "measure 6: 264 1 3 1024 6 6\nother 204 6: 0 0 0x061E 0x06FA 0 2048\nother 127 1: 3 100 0 75\n",
         "detail 1044 1 3: 1 0x0400 3 0\ndetail 1044 2 4: 3 0 10 1\ndetail 1076 1 0: 13\n"
         "detail 1044 2 5: 3 1 11 0"},
        {"3.5", kSinceRelease3_3,
         "detail 1044 1 3: 1 0x0400 3 0\ndetail 1044 2 4: 3 0 10 1\ndetail 1076 1 0: 13\n"
         "detail 1044 2 5: 3 1 11 0"},
        {"4", kSinceRelease3_3,
         "detail 1044 1 3: 1 0x0400 3 0 0 0 0 0 0 0\ndetail 1044 2 4: 3 0 10 13 0 0 0 0 0 0\n"
         "detail 1044 2 5: 3 1 11 0 0 0 0 0 0 0"},
    };
    for (const auto& [release, definitions, cells] : kReleases) {
        SCOPED_TRACE(release);
        load({release});
        for (const std::string_view records : {kAdded, definitions, cells}) load_records(records);
        write_document(file, document_forms()[0], false, &header);
        open(file);
        std::istringstream lines(support::Score::text());
        std::string metres, treble, line;
        std::getline(lines, metres), std::getline(lines, treble);
        while (std::getline(lines, line) && line.find("layer 2") == line.npos) continue;
        EXPECT_EQ(metres, "3/4 G |: | | composite | 3/4 | 1. :");
        EXPECT_EQ(treble,
                  "treble: 4d5[G] 8b4 8c5. 4d5> | 3:2/8(8e5 8f#5 8g5) 2d5~ | 4~d5 bass 4c5 4b4 | "
                  "treble 2.a4[D7] | 4b4+d5 4c5 4a4 | 2.g4[G]");
        EXPECT_EQ(line, "  layer 2: | | | 2.c4");
        EXPECT_EQ(STAFFSPEC(2, 5, 0).GetAlternateNotationStuff().style, kSlashNotation);
        EXPECT_NE(MusicSymbols[kSymbolSlashHead], 0);
        EXPECT_EQ(support::lost_records(), "");
    }
}

TEST_F(OldScores, OpenAlikeFromAllFormsOfFiles) {
    for (const OldScore& score : kScores) {
        std::string first;
        for (const DocumentForm& form : document_forms())
            for (const bool swapped : {false, true}) {
                load(score);
                write_document(file, form, swapped, &header);
                open(file);
                if (first.empty()) first = contents();
                EXPECT_TRUE(contents() == first) << score.release << ' ' << form.others << swapped;
            }
        if (&score != kScores) continue;  // of later ones no text was ever opened
        open(text_of(score));
        EXPECT_TRUE(contents() == first);
    }
}

}  // namespace
