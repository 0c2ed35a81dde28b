// The same short piece as five releases kept it: a document each in tests/files/old, written by hand.
#include <gtest/gtest.h>

#include "engine/files/asks.h"
#include "engine/files/conversion.h"
#include "engine/files/document_reader.h"
#include "engine/files/document_saving.h"
#include "engine/files/file_kind.h"
#include "engine/files/text_form/text_form.h"
#include "engine/records/staff_lists.h"
#include "engine/reports/page.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/store/document_store.h"
#include "engine/store/file_forms/file_records.h"
#include "engine/store/options/options.h"
#include "engine/store/tags.h"
#include "engine/store/undo/edits.h"
#include "engine/text/page_texts.h"
#include "engine/text/staff_names.h"
#include "engine/utility/files/file_object.h"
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
        ASSERT_EQ(ReadMusicFile(nullptr, which, kind, false), 0);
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
