#include <gmock/gmock.h>

#include <random>

#include "engine/files/document_reader.h"
#include "engine/files/document_saving.h"
#include "engine/files/document_writer.h"
#include "engine/files/file_header.h"
#include "engine/files/file_kind.h"
#include "engine/files/oldest_documents.h"
#include "engine/files/segments.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/store/document_store.h"
#include "engine/store/file_forms/field_formats.h"
#include "engine/store/file_forms/file_graphics.h"
#include "engine/store/file_forms/file_records.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/graphics.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"
#include "engine/utility/files/file_object.h"
#include "files/written_documents.h"
#include "platform/windows/alerts.h"

namespace {

using platform::FileStep;
namespace fs = std::filesystem;

class Documents : public testing::Test {
protected:
    Documents() {
        fs::create_directories(folder);
        CurrOrvenaDocClass::CurrentOrvenaDocument = 1;
        DeleteAllDocumentRecords();
        ResetGlobals();
    }
    ~Documents() override {
        platform::refuse_file_step = {};
        DeleteAllDocumentRecords();
        CurrOrvenaDocClass::CurrentOrvenaDocument = 0;
        fs::remove_all(folder);
    }

    ORVENA_ERROR open() {
        EFILE_TYPE kind;
        ORVENAFILE file(target);
        return ReadMusicFile(file, kind, false);
    }
    ORVENA_ERROR save() {
        ORVENAFILE file(target);
        return SaveMusicFile(file);
    }
    std::string bytes() {
        std::string all;
        platform::read_file(target, all);
        return all;
    }
    size_t count_files() { return size_t(std::distance(fs::directory_iterator(folder), {})); }

    std::mt19937 random{11};
    platform::AlertRecorder alerts;
    const platform::FilePath folder = platform::temporary_folder() / "documents";
    const platform::FilePath target = folder / "score.tqs";
};

TEST_F(Documents, ReopenEqual) {
    fill_document(random, 2);
    const std::string before = contents();
    ASSERT_GT(before.size(), 50000u);
    ASSERT_EQ(save(), 0);
    EXPECT_EQ(GetCurrentOrvenaDocumentDirtyFlag(), kDocumentClean);
    CurrOrvenaDocClass::CurrentOrvenaDocument = 2;
    ASSERT_EQ(open(), 0);
    EXPECT_TRUE(contents() == before);
    EXPECT_EQ(GetCurrentOrvenaDocumentDirtyFlag(), kDocumentClean);
}

TEST_F(Documents, OfAllFormsAndByteOrdersAreReadAlike) {
    fill_document(random, 0, true);  // the oldest forms know no parts
    const std::string before = contents();
    for (const DocumentForm& form : document_forms())
        for (const bool swapped : {false, true}) {
            CurrOrvenaDocClass::CurrentOrvenaDocument = 1;
            write_document(ORVENAFILE(target), form, swapped);
            CurrOrvenaDocClass::CurrentOrvenaDocument = 2;
            ASSERT_EQ(open(), 0) << form.others << swapped;
            EXPECT_TRUE(contents() == before) << form.others << swapped;
        }
}

TEST_F(Documents, StayWholeWhateverTheDiskRefuses) {
    fill_document(random, 0);
    ASSERT_EQ(save(), 0);
    for (const FileStep refused :
         {FileStep::kOpen, FileStep::kWrite, FileStep::kClose, FileStep::kSync, FileStep::kRename}) {
        const std::string before = bytes();
        const OTHERBLOCK change{{uint16_t(refused), 1}};
        SaveOther(200, 1, 0, &change);
        for (int failing = 1;;
             ++failing) {  // each step of its kind in turn, until there is none left to fail
            int steps = 0;
            platform::refuse_file_step = [&](FileStep step, const platform::FilePath& path) {
                const bool is_ours = path == folder || path.parent_path() == folder;
                const bool fails = is_ours && step == refused && ++steps == failing;
                return fails ? std::make_error_code(std::errc::no_space_on_device) : std::error_code();
            };
            ORVENAFILE file(target);
            const ORVENA_ERROR error = SaveMusicFile(file);
            platform::refuse_file_step = {};
            if (steps < failing) {
                EXPECT_EQ(error, 0);
                EXPECT_GT(failing, 1) << int(refused);
                break;
            }
            const std::string where = std::to_string(int(refused)) + ", time " + std::to_string(failing);
            ASSERT_NE(error, 0) << where;
            EXPECT_NE(file.system_error, 0) << where;
            EXPECT_TRUE(bytes() == before) << where;
            EXPECT_EQ(count_files(), 1u) << where;
            EXPECT_EQ(GetCurrentOrvenaDocumentDirtyFlag(), kDocumentChanged);
        }
        EXPECT_FALSE(bytes() == before);
        EXPECT_EQ(count_files(), 1u);
    }
}

TEST_F(Documents, KeepThePlaceOfAPictureWhoseDataAreLost) {
    for (const uint8_t byte : {1, 2, 3}) {
        FileGraphic graphic;
        graphic.kind = kTiffFile;
        graphic.data = {byte};
        ASSERT_TRUE(graphic.CreateFromFile());
    }
    ORVENAFILE second;
    ASSERT_TRUE(LoadGraphic(second, 2));
    fs::remove(second.GetFullPath());
    ASSERT_EQ(save(), 0);
    EXPECT_EQ(alerts.alerts.size(), 1u);
    ASSERT_EQ(open(), 0);
    std::vector<std::vector<uint8_t>> read;
    for (FileGraphic graphic; graphic.NextGraphic();) read.push_back(graphic.data);
    EXPECT_THAT(
        read, testing::ElementsAre(std::vector<uint8_t>{1}, std::vector<uint8_t>{}, std::vector<uint8_t>{3}));
}

TEST_F(Documents, OfOtherVersionsAndKindsAreRefusedOnceWithTheirReason) {
    fill_document(random, 0);
    ASSERT_EQ(save(), 0);
    const std::string document = bytes();
    const auto with_versions = [&](uint32_t file, uint32_t program) {
        std::string changed = document;
        constexpr size_t kLastSaved = 140, kProgram = 18, kFile = 22;
        std::memcpy(&changed[kLastSaved + kProgram], &program, sizeof program);
        std::memcpy(&changed[kLastSaved + kFile], &file, sizeof file);
        return changed;
    };
    struct {
        std::string file;
        ORVENA_ERROR error;
        const char* reason;
    } const cases[] = {
        {with_versions(0x0D000004, 0x0D000401), kFileTooNew, "newer version"},
        {with_versions(0x0C00022D, 0x0C008224), kFileTooNew, "beta versions"},
        {document.substr(0, document.size() - 100), kFileEnded, "ends too early"},
        {"ORVENA TRANSPORTABLE FILE", kTransportableNotRead, "text files"},
        {"[Lesson 1]", kLessonNotRead, "lesson"},
        {"once upon a time", kFileKindUnknown, "doesn’t know"},
    };
    for (const auto& c : cases) {
        alerts.alerts.clear();
        ASSERT_FALSE(platform::replace_file(target, c.file));
        EXPECT_EQ(open(), c.error);
        EXPECT_EQ(contents(), "");
        ASSERT_EQ(alerts.alerts.size(), 1u) << c.reason;
        const std::string told = alerts.alerts[0].text + alerts.alerts[0].explanation;
        EXPECT_THAT(told, testing::HasSubstr(c.reason));
        EXPECT_THAT(told, testing::AnyOf(testing::HasSubstr("score.tqs"), testing::HasSubstr("beta")));
    }
}

TEST_F(Documents, CutBetweenTwoSegmentsAreRefused) {
    for (const EFILE_TYPE kind : {kDocumentFile, kWorksheetFile}) {
        fill_document(random, 0);
        ORVENAFILE file(target);
        file.kind = kind;
        ASSERT_EQ(SaveMusicFile(file), 0);
        const std::string whole = bytes();
        std::vector<size_t> heads;
        file.OpenOrvenaFile(EFILE_READ);
        OrvenaFileHeader().ReadOrvenaFileHeader(file);
        for (SegmentWalk walk(file); walk.next();)
            heads.push_back(file.GetOrvenaFilePos() - kSegmentHeadSize);
        file.CloseOrvenaFile();
        ASSERT_GE(heads.size(), 5u);
        EXPECT_EQ(open(), 0);
        for (const size_t head : heads) {
            ASSERT_FALSE(platform::replace_file(target, whole.substr(0, head)));
            EXPECT_EQ(open(), kFileEnded) << kind << " at " << head;
        }
    }
}

TEST_F(Documents, LeaveOutWhatIsExcluded) {
    const OTHERBLOCK record;
    for (const int16_t tag : {200, 201}) SaveOther(tag, 1, 0, &record);
    ORVENAFILE file(target);
    const auto write = [&](const int16_t* excluded, bool skip_entries) {
        EXPECT_EQ(file.OpenOrvenaFile(EFILE_WRITE), 0);
        EXPECT_EQ(WriteBinaryFile(file, excluded, excluded, skip_entries), 0);
        EXPECT_EQ(file.CloseOrvenaFile(), 0);
    };
    const int16_t excluded[] = {201, 0};
    write(excluded, false);
    EXPECT_EQ(VerifyOrvenaFile(file, kDocumentFile), 0);
    EXPECT_EQ(open(), 0);
    EXPECT_TRUE(ExistOther(200, 1));
    EXPECT_FALSE(ExistOther(201, 1));

    write(nullptr, true);
    EXPECT_EQ(VerifyOrvenaFile(file, kDocumentFile), kNotADocument);
    EXPECT_EQ(VerifyOrvenaFile(file, kDocumentWithoutEntries), 0);
}

TEST_F(Documents, OfTheFirstReleasesAreReadFromBothByteOrders) {
    for (const bool swapped : {false, true}) {
        ASSERT_FALSE(platform::replace_file(target, oldest_document(swapped)));
        DeleteAllDocumentRecords();
        const StUndoOff no_undo(UndoSettings::kSuspended);
        ORVENAFILE file(target);
        uint8_t skip_flags;
        ASSERT_EQ(file.OpenOrvenaFile(EFILE_READ), 0);
        ASSERT_EQ(ReadOldestDocument(file, skip_flags), 0);
        EXPECT_TRUE(file.IsEndOfFile());
        EXPECT_EQ(contents(),
                  "146 3 0 785634120900000001000200  \n"
                  "1044 1 2 0 05000600070008000900  \n"
                  "1 0 0000000000000000000400000000008000000300100000000080200000000080 \n"
                  "1 1 3000000000800000000000000000000000000000000000000000000000000000 \n"
                  "^block(2) Hello ^end\n^verse(1)la^end\n");
    }
    EXPECT_EQ(open(), 0);
}

}  // namespace
