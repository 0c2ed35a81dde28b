#include <gmock/gmock.h>

#include <random>

#include "engine/files/file_header.h"
#include "engine/files/text_form/text_form.h"
#include "engine/records/tags.h"
#include "engine/store/current_document.h"
#include "engine/store/document_store.h"
#include "engine/store/file_forms/file_records.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/tags.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/files/file_object.h"
#include "files/conversion/old_records.h"
#include "files/written_documents.h"
#include "platform/windows/alerts.h"

namespace {

using testing::HasSubstr;

class TextForm : public testing::Test {
protected:
    TextForm() {
        CurrOrvenaDocClass::CurrentOrvenaDocument = 1;
        DeleteAllDocumentRecords();
        ResetGlobals();
    }
    ~TextForm() override {
        DeleteAllDocumentRecords();
        CurrOrvenaDocClass::CurrentOrvenaDocument = 0;
        file.DeleteOrvenaFile();
    }

    std::string write(bool texts_only = false) {
        EXPECT_EQ(file.OpenOrvenaFile(EFILE_WRITE), 0);
        EXPECT_EQ(WriteOXF(file, false, texts_only), 0);
        EXPECT_EQ(file.CloseOrvenaFile(), 0);
        std::string text;
        platform::read_file(file.GetFullPath(), text);
        return text;
    }
    ORVENA_ERROR read(const std::string& text, bool current_form = true) {
        DeleteAllDocumentRecords();
        EXPECT_FALSE(platform::replace_file(file.GetFullPath(), text));
        EXPECT_EQ(file.OpenOrvenaFile(EFILE_READ), 0);
        header = {};
        const ORVENA_ERROR error = ReadOXF(file, header, current_form, lost_records);
        EXPECT_EQ(file.CloseOrvenaFile(), 0);
        return error;
    }

    const StCurrentPart score{0};
    const StUndoOff no_undo{UndoSettings::kSuspended};
    std::mt19937 random{5};
    ORVENAFILE file{platform::temporary_folder() / "score.oxf"};
    OrvenaFileHeader header;
    bool lost_records = false;
};

std::string with_line_ends(const std::string& text, const std::string& end) {
    std::string result;
    for (const char c : text) c == '\r' ? result += end : result += c;
    return result;
}

// Any bytes but control characters: texts end at a zero, and line ends are the reader's business.
template <class Record>
Record record_of_letters(std::mt19937& random) {
    Record record;
    for (size_t at = 0; at < sizeof record; ++at)
        reinterpret_cast<uint8_t*>(&record)[at] = uint8_t(' ' + random() % (256 - ' '));
    return record;
}

void fill_with_records(std::mt19937& random) {
    for (int16_t tag = 15; tag < 1200; ++tag) {
        const int16_t code = NewToOldDetailTag(tag);
        for (int inci = 0; inci < 6; ++inci) {
            const OTHERBLOCK other = record_of_letters<OTHERBLOCK>(random);
            const DETAILBLOCK detail = record_of_letters<DETAILBLOCK>(random);
            if (NewToOldOtherTag(tag) && tag != kFileHeaderTag && tag != kMeasureTag)
                CreateOther(tag, uint16_t(inci < 3 ? 7 : 65534), &other);
            else if (code && code >> 8 != '+' && !IsWorkingTag(tag))
                CreateDetail(tag, 1, uint16_t(inci < 4 ? 3 : 40000), &detail);
        }
    }
    for (int16_t measure = 1; measure <= 3; ++measure)
        MakeCurrentStore()->measures.insert(measure, record_of_letters<MeasSpecData>(random));
    for (int notes = 0; notes <= kMostNotes; ++notes) {
        HENTRY entry = record_of_letters<HENTRY>(random);
        entry.numNotes = int16_t(notes);
        std::fill(entry.notes + notes, std::end(entry.notes), ENOTE());
        entry.CreateEntry(notes * notes + 1);
    }
}

TEST_F(TextForm, KeepsAllThatItCarriesWhateverEndsItsLines) {
    fill_with_records(random);
    put_text(kBlockText, 3, "^size(12)\"caf\x8E\" \\ ^^end ^^ \rand a line");
    put_text(kVerseText, 1, "la- la");
    put_text(kVerseText, 2, "");
    const std::string before = contents(), text = write();
    for (const char* end : {"\r", "\n", "\r\n"}) {
        ASSERT_EQ(read(with_line_ends(text, end)), 0);
        EXPECT_FALSE(lost_records);
        EXPECT_TRUE(contents() == before);
        EXPECT_EQ(file.version, kCurrentFileVersion);
        EXPECT_EQ(header.versions[kLastSavedRecord].program_version, kCurrentProgramVersion);
    }
}

TEST_F(TextForm, IsWrittenInLinesForPeople) {
    load_records(R"(
        other 185 3: -1 0x1234 0 0 0 32767
        detail 1071 2 65535: 3 0 0 0 -9
        entry 5: 0 6 1024 -3 0x80000000 1 | 16 0x80010000)");
    put_text(kBlockText, 2,
             "^\x86\x01\x01\x01\x0D"
             "Allegro");
    put_text(kVerseText, 1, "la");
    const std::string text = write();
    EXPECT_THAT(text, testing::StartsWith("ORVENA TRANSPORTABLE FILE\r\r^header\r^01 \""));
    EXPECT_THAT(text, HasSubstr("\r^17 218103811 \r"));
    EXPECT_THAT(text, HasSubstr("\r^30 \r\r\r^others\r"));
    const std::string texts =
        "^text\r\r^block(2)^size(12)Allegro^end\r\r\r\r\r^lyrics\r\r^verse(1)la^end\r\r\r\r";
    EXPECT_EQ(text.substr(text.find("^details")),
              "^details\r\r^Ts(2,65535) 3 0 0 0 -9 \r\r\r^entries\r\r"
              "^eE(5) 0 6 1024 -3 $80000000 1 1 \r    16 $80010000 \r\r\r" +
                  texts);
    EXPECT_EQ(write(true), texts);
}

TEST_F(TextForm, TellsWhenTheDiskIsFull) {
    fill_with_records(random);
    ASSERT_EQ(file.OpenOrvenaFile(EFILE_WRITE), 0);
    platform::refuse_file_step = [](platform::FileStep step, const platform::FilePath&) {
        return step == platform::FileStep::kWrite ? std::make_error_code(std::errc::no_space_on_device)
                                                  : std::error_code();
    };
    EXPECT_EQ(WriteOXF(file, true, false), kFileNotWritten);
    platform::refuse_file_step = {};
    EXPECT_EQ(file.system_error, kDiskFull);
    file.CloseOrvenaFile();
}

// Nothing in it tells a version.
constexpr char kOfFirstRelease[] =
    "ORVENA transportable file\r\r^others\r"
    "^fg(1) 1 -2 3 4 5 $F \r^fg(1) \"a\\\"b\"\r^fg(2) -1 0 0 0 0 $-1 \r^_d(1) 1 2 3 4 5 6 \r\r"
    "^details\r\r^#v12(3,4) 5 6 7 8 \r^sB(1,2) 1 2 3 4 5 \r\r"
    "^entries\r\r^eE(0) 0 0 0 0 0 0 $0 $0 $0 \r^eE(1) 0 0 0 2 1024 0 $80000000 $80000010 $80000020 \r"
    "^eE(2) 0 0 1 0 0 0 $0 $80000030 $0 \r\r"
    "^text\r\r^block(2) Hello,\ryou^end\r\r^lyrics\r\r^verse(1)la^end\r\r";

TEST_F(TextForm, OfFirstReleasesIsReadAsItLies) {
    const platform::AlertRecorder alerts;
    ASSERT_EQ(read(kOfFirstRelease, false), 0);
    EXPECT_FALSE(lost_records);
    ASSERT_EQ(alerts.alerts.size(), 1u);
    EXPECT_THAT(alerts.alerts[0].text, HasSubstr("secondary beams"));
    const std::set<int16_t> tags{0, 148, kVerseBaselineTag, kBeamBreakTag, kBlockText, kVerseText};
    EXPECT_EQ(records_under(tags), lines_under(tags, R"(
        other 148 1: 1 -2 3 4 5 15 0x2261 0x62 0 0 0 0
        other 148 2: -1 0 0 0 0 -1
        detail 1016 3 4: 5 0 12 7 8
        detail 1061 1 2: 1 2 3 4 5
        entry 1: 0 0 1024 0 0x80000000 0 | 16 0x80000000 | 32 0x80000000 | 48 0x80000000
        text 2001 1: la
        text 2004 2: Hello,)"
                                                     "\ryou"));
}

TEST_F(TextForm, ThatIsDamagedIsRefused) {
    struct {
        const char* text;
        ORVENA_ERROR error;
    } const cases[] = {
        {"^header\r^17 218103812 \r^others", kFileTooNew},
        {"^others\r^OC(1) 1 2 3 4 5 ", kFileDamaged},
        {"^others\r^OC(1) 1 2 3 4 5 \r^OC(2) 1 2 3 4 5 6 \r", kFileDamaged},
        {"^others\r^FN(1) \"Times", kFileDamaged},
        {"^entries\r^eE(1) 0 0 1024 0 $80000000 0 13 \r", kFileDamaged},
        {"^entries\r^eE(1) 0 0 1024 0 $80000000 0 -1 \r", kFileDamaged},
        {"^entries\r^eE(1) 0 0 1024 0 $80000000 0 1 \r", kFileDamaged},
        {"^entries\r^eE(0) 0 0 1024 0 $80000000 0 0 \r", kFileDamaged},
        {"^entries\r^eE(-1) 0 0 1024 0 $80000000 0 0 \r", kFileDamaged},
    };
    for (const auto& c : cases) EXPECT_EQ(read(c.text), c.error) << c.text;
}

TEST_F(TextForm, CutOffAnywhereIsWholeOrSaysSo) {
    load_records(R"(
        other 185 3: 1 2 3 4 5 6
        detail 1071 2 3: 3 0 0 0 9
        entry 5: 0 6 1024 -3 0x80000000 1 | 16 0x80010000)");
    put_text(kBlockText, 2, "Allegro");
    const std::string text = write();
    const size_t in_texts = text.find("^text") + 5, opened = text.find("^block") + 3,
                 closed = text.rfind("^end") + 4;
    for (size_t length = 0; length < text.size(); ++length) {
        const ORVENA_ERROR error = read(text.substr(0, length));
        if (length < in_texts) {
            EXPECT_TRUE(error || lost_records) << length;
            continue;
        }
        EXPECT_EQ(error, 0) << length;
        EXPECT_EQ(GetNextEntryNumber(0), 5) << length;
        EXPECT_EQ(lost_records, length >= opened && length < closed) << length;
    }
}

TEST_F(TextForm, WithAnythingInItIsReadOrRefused) {
    const platform::AlertRecorder alerts;
    fill_with_records(random);
    put_text(kBlockText, 3, "^size(12)Allegro");
    const std::string samples[] = {write(), kOfFirstRelease};
    const std::string pieces[] = {"32767", "-32768", "$FFFFFFFF", "^",    "\"",  "\\", " ",    "(", ",",
                                  "^end",  "^text",  "^entries",  "^eE(", "^#v", "",   "\xFF", "\r"};
    for (int round = 0; round < 200; ++round) {
        const bool current_form = random() % 2;
        std::string text = samples[current_form ? 0 : 1];
        for (int i = 0; i < 5; ++i)
            text.replace(random() % text.size(), random() % 8, pieces[random() % std::size(pieces)]);
        read(text, current_form);
        contents();
    }
}

}  // namespace
