#include <gtest/gtest.h>

#include <algorithm>
#include <ios>

#include "engine/files/conversion/steps.h"
#include "engine/store/document_store.h"
#include "engine/utility/files/file_object.h"
#include "files/conversion/old_records.h"

namespace {

FileVersions versions(uint32_t file, uint32_t compatibility, uint32_t program) {
    FileVersions versions;
    versions.file = file;
    versions.compatibility = compatibility;
    versions.program = program;
    return versions;
}

TEST(ConversionGates, LetAStepRunForTheVersionsThatNeedIt) {
    constexpr uint32_t kNew = 0x0D000401;
    struct {
        FileVersions versions;
        int step;
        int acts;  // how many of the step run
    } const cases[] = {
        // Without a header all that go up to a version run, and none that begins with one.
        {versions(0, 0, 0), 1, 1},
        {versions(0, 0, 0), 14, 0},
        {versions(0, 0, 0), 24, 3},
        {versions(0, 0, 0), 33, 0},
        {versions(0, 0, 0), 79, 0},
        {versions(0, 0, 0), 142, 2},
        // Today's form that says it is compatible with older programs
        {versions(0x0D000003, 0x0D000001, kNew), 3, 1},
        {versions(0x0D000003, 0x0D000001, kNew), 131, 0},
        {versions(0x0D000003, 0x0D000001, kNew), 133, 0},
        {versions(0x0D000003, 0x0D000001, kNew), 135, 1},
        {versions(0x0D000003, 0x0C01021A, kNew), 130, 1},
        {versions(0x0D000003, 0x0C01021B, kNew), 130, 0},
        {versions(0x0D000002, 0x0D000002, kNew), 133, 1},
        // The form that had slur connections of its own
        {versions(0x03200207, 0x03200207, kNew), 13, 0},
        {versions(0x03200207, 0x03200207, kNew), 14, 1},
        {versions(0x03200207, 0x03200207, kNew), 23, 1},
        {versions(0x03200209, 0x03200209, kNew), 14, 0},
        {versions(0x03200209, 0x03200209, kNew), 23, 0},
        {versions(0x03200209, 0x0301030D, kNew), 23, 1},
        {versions(0x04FFFFFF, 0x04FFFFFF, kNew), 62, 2},
        {versions(0x05000000, 0x05000000, kNew), 62, 1},
        {versions(0x06000001, 0x06000001, kNew), 79, 0},
        {versions(0x06000001, 0x06000001, kNew), 80, 1},
        {versions(0x06000050, 0x06000050, kNew), 79, 1},
        {versions(0x06000050, 0x06000050, kNew), 80, 0},
        {versions(0x06000150, 0x06000150, 0x06000201), 82, 1},
        {versions(0x06000150, 0x06000150, 0x06000250), 82, 0},
        {versions(0x06000150, 0x06000150, 0x06000250), 83, 2},
    };
    for (const auto& c : cases) {
        const auto runs = [&c](const ConversionStep& step) {
            return step.number == c.step && step.gate.holds(c.versions);
        };
        EXPECT_EQ(std::ranges::count_if(conversion_steps(), runs), c.acts)
            << std::hex << c.versions.file << std::dec << ", step " << c.step;
    }
}

using ConversionDriver = ConversionActs;

TEST_F(ConversionDriver, RunsTheStepsThatADocumentNeeds) {
    // Options that a record had no room for are those of a new document.
    const struct {
        uint32_t file;
        const char* brackets_and_endings;  // these changed with 9.0 and 10.0
    } cases[] = {
        {0x09000000, "option 28: 1 2 3 -12 5 6\noption 83: 224 0 217 126 219 96"},
        {0x09000001, "option 28: 1 2 3 7 5 6\noption 83: 224 0 217 126 219 96"},
        {0x0A000001, "option 28: 1 2 3 7 5 6\noption 83: 224 0 217 126 219 96"},
        {0x0A000002, "option 28: 1 2 3 7 5 6\noption 83: 224 1 217 126 219 96"},
    };
    for (const auto& c : cases) {
        DeleteAllDocumentRecords();
        load_records("option 28: 1 2 3 7 5 6\noption 83: 224 1");
        OrvenaFileHeader header;
        header.UpdateOrvenaFileHeader(false, kDocumentFile);
        constexpr uint32_t kSoundProgram = 0x06000108;
        EFILEVERSIONINFO& saved = header.versions[kLastSavedRecord];
        saved.file_version = saved.compatibility = c.file;
        saved.program_version = kSoundProgram;
        ORVENAFILE file;
        EXPECT_EQ(ConvertOldFile(file, &header, 1, 0, "", false), 0);
        EXPECT_FALSE(GetFileConversionInProgress());
        EXPECT_EQ(records_under({28, 83}), lines_under({28, 83}, c.brackets_and_endings))
            << std::hex << c.file;
    }
}

}  // namespace
