#include "engine/utility/files/file_object.h"

#include <gtest/gtest.h>

#include <random>

#include "support/support.h"

using platform::FileStep;

namespace {

class FileObject : public testing::Test {
protected:
    FileObject() { std::filesystem::create_directories(folder); }
    ~FileObject() override {
        platform::refuse_file_step = {};
        std::filesystem::remove_all(folder);
    }

    ORVENAFILE file(const std::string& name, const std::string& bytes = {}) {
        if (!bytes.empty()) platform::replace_file(folder / name, bytes);
        return ORVENAFILE(folder / name);
    }
    std::string bytes(const ORVENAFILE& file) {
        std::string bytes;
        if (platform::read_file(file.GetFullPath(), bytes)) return "(missing)";
        return bytes;
    }
    void refuse(FileStep refused, std::errc why) {
        platform::refuse_file_step = [=](FileStep step, const platform::FilePath&) {
            return step == refused ? std::make_error_code(why) : std::error_code();
        };
    }

    // Not the temporary folder itself: files there have two forks.
    const platform::FilePath folder = platform::temporary_folder() / "file-object";
};

std::string random_bytes(std::mt19937& random, size_t count) {
    std::string bytes(count, 0);
    for (char& byte : bytes) byte = static_cast<char>(random());
    return bytes;
}

}  // namespace

// Random transfers of all sizes around the buffer's, beside the same on a plain string.
TEST_F(FileObject, transfers_like_a_string_in_memory) {
    std::mt19937 random(7);
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    for (int round = 0; round < 3 || std::chrono::steady_clock::now() < end; ++round) {
        std::string model;
        ORVENAFILE file = this->file("random");
        ASSERT_EQ(file.OpenOrvenaFile(EFILE_READ_WRITE), 0);
        for (int step = 0; step < 60; ++step) {
            const size_t position = random() % (model.size() + 10);
            const size_t sizes[] = {random() % 10, random() % 3000, 24574 + random() % 4, random() % 60000};
            const size_t count = sizes[random() % 4];
            if (random() % 3) file.SetOrvenaFilePos(static_cast<int32_t>(position));
            const size_t at = static_cast<size_t>(file.GetOrvenaFilePos());
            if (random() % 2) {
                const std::string written = random_bytes(random, count);
                if (count && at + count > model.size()) model.resize(at + count);
                if (count) model.replace(at, count, written);
                ASSERT_EQ(file.WriteOrvenaFileBuf(written.data(), static_cast<int32_t>(count)), 0);
            } else {
                const std::string expected = at < model.size() ? model.substr(at, count) : "";
                std::string read(count, 0);
                int32_t delivered = -1;
                ASSERT_EQ(file.ReadOrvenaFileBuf(read.data(), static_cast<int32_t>(count), &delivered),
                          expected.size() < count ? kFileEnded : 0);
                ASSERT_EQ(static_cast<size_t>(delivered), expected.size());
                read.resize(expected.size());
                ASSERT_TRUE(read == expected) << "at " << at << ", " << count << " bytes";
            }
            int32_t length;
            file.GetOrvenaFileLen(length);
            ASSERT_EQ(static_cast<size_t>(length), model.size());
        }
        ASSERT_EQ(file.CloseOrvenaFile(), 0);
        ASSERT_TRUE(bytes(file) == model);
    }
}

TEST_F(FileObject, numbers_keep_the_files_byte_order) {
    for (const bool swapped : {false, true}) {
        ORVENAFILE file = this->file("numbers");
        file.swapped = swapped;
        file.OpenOrvenaFile(EFILE_WRITE);
        file.WriteNumber(int16_t{0x0102});
        file.WriteNumber(uint32_t{0x0A0B0C0D});
        file.CloseOrvenaFile();
        EXPECT_EQ(bytes(file), swapped ? "\1\2\n\v\f\r" : "\2\1\r\f\v\n");
        int16_t small;
        uint32_t large;
        file.OpenOrvenaFile(EFILE_READ);
        EXPECT_EQ(file.ReadNumber(small), 0);
        EXPECT_EQ(file.ReadNumber(large), 0);
        EXPECT_EQ(small, 0x0102);
        EXPECT_EQ(large, 0x0A0B0C0Du);
        EXPECT_TRUE(file.IsEndOfFile());
    }
}

TEST_F(FileObject, reading_never_creates_and_stays_inside) {
    ORVENAFILE missing = file("missing");
    EXPECT_EQ(missing.OpenOrvenaFile(EFILE_READ), kFileNotOpened);
    EXPECT_EQ(missing.system_error, kFileNotFound);
    EXPECT_FALSE(missing.OrvenaFileExists());

    ORVENAFILE file = this->file("four", "1234");
    ASSERT_EQ(file.OpenOrvenaFile(EFILE_READ), 0);
    EXPECT_EQ(file.SetOrvenaFilePos(5), kPositionBeyondEnd);
    EXPECT_EQ(file.SetOrvenaFilePos(4), 0);
    EXPECT_TRUE(file.IsEndOfFile());
    EXPECT_EQ(file.WriteOrvenaFileByte('x'), kFileNotWritten);
    const ORVENAFILE copy = file;
    EXPECT_FALSE(copy.IsOpen());
    EXPECT_EQ(copy.GetFullPath(), file.GetFullPath());
    EXPECT_EQ(file.CloseOrvenaFile(), 0);
    EXPECT_EQ(bytes(file), "1234");
}

TEST_F(FileObject, close_tells_that_the_last_bytes_are_lost) {
    ORVENAFILE file = this->file("full");
    ASSERT_EQ(file.OpenOrvenaFile(EFILE_WRITE), 0);
    refuse(FileStep::kWrite, std::errc::no_space_on_device);
    EXPECT_EQ(file.WriteOrvenaFileBuf("abc", 3), 0);  // still in the buffer
    EXPECT_EQ(file.CloseOrvenaFile(), kFileNotClosed);
    EXPECT_EQ(file.system_error, kDiskFull);
    EXPECT_FALSE(file.IsOpen());
}

TEST_F(FileObject, copy_leaves_the_target_whole_until_it_is_complete) {
    ORVENAFILE source = file("source", "new"), target = file("target", "old"), missing = file("missing");
    EXPECT_EQ(ORVENAFILE::CopyOrvenaFile(missing, target, COPY_BOTH_FORKS, true, false), kFileNotOpened);
    EXPECT_EQ(bytes(target), "old");
    for (const FileStep step : {FileStep::kWrite, FileStep::kSync, FileStep::kClose, FileStep::kRename}) {
        refuse(step, std::errc::no_space_on_device);
        EXPECT_LT(ORVENAFILE::CopyOrvenaFile(source, target, COPY_BOTH_FORKS, true, false), 0);
        EXPECT_EQ(source.system_error, kDiskFull);
        EXPECT_EQ(bytes(target), "old");
    }
    platform::refuse_file_step = {};
    EXPECT_EQ(ORVENAFILE::CopyOrvenaFile(source, target, COPY_BOTH_FORKS, true, false), 0);
    EXPECT_EQ(bytes(target), "new");

    std::filesystem::create_symlink("source", folder / "link");
    ORVENAFILE link = file("link");
    EXPECT_TRUE(ORVENAFILE::CompareOrvenaFile(source, link));
    EXPECT_EQ(ORVENAFILE::CopyOrvenaFile(source, link, COPY_BOTH_FORKS, true, false), 0);
    EXPECT_TRUE(std::filesystem::is_symlink(folder / "link"));
}

TEST_F(FileObject, writing_without_memory_leaves_the_old_file_and_says_why) {
    ORVENAFILE file = this->file("score", "old");
    EXPECT_EQ(file.ReplaceOrvenaFile([](ORVENAFILE&) -> ORVENA_ERROR { throw std::bad_alloc(); }),
              kNotEnoughMemory);
    EXPECT_EQ(bytes(file), "old");
}

TEST_F(FileObject, rename_takes_no_other_files_place) {
    ORVENAFILE file = this->file("a", "1"), taken = this->file("b", "2"), free = this->file("c");
    EXPECT_EQ(ORVENAFILE::RenameOrvenaFile(file, taken), kFileNotRenamed);
    EXPECT_EQ(file.system_error, kFileExists);
    EXPECT_EQ(ORVENAFILE::RenameOrvenaFile(file, free), 0);
    EXPECT_EQ(bytes(file), "1");
    EXPECT_EQ(file.CopyFileName(), "c");
    EXPECT_EQ(file.DeleteOrvenaFile(), 0);
    EXPECT_EQ(file.DeleteOrvenaFile(), kFileNotDeleted);
}

TEST_F(FileObject, temporary_files_have_a_resource_fork_and_others_an_empty_one) {
    ORVENAFILE temporary, other;
    ASSERT_EQ(temporary.CreateOrvenaTempFile(), 0);
    ASSERT_EQ(other.CreateOrvenaTempFile(), 0);
    EXPECT_NE(temporary.CopyFileName(), other.CopyFileName());

    ASSERT_EQ(temporary.OpenOrvenaFileFork(EFILE_WRITE, false), 0);
    temporary.WriteOrvenaFileBuf("icon", 4);
    ASSERT_EQ(temporary.CloseOrvenaFile(), 0);
    EXPECT_EQ(ORVENAFILE::CopyOrvenaFile(temporary, other, COPY_BOTH_FORKS, true, false), 0);
    char read[4] = {};
    ASSERT_EQ(other.OpenOrvenaFileFork(EFILE_READ, false), 0);
    EXPECT_EQ(other.ReadOrvenaFileBuf(read, 4), 0);
    EXPECT_EQ(std::string(read, 4), "icon");

    ORVENAFILE plain = file("plain", "data");
    EXPECT_EQ(ORVENAFILE::CopyOrvenaFile(temporary, plain, COPY_BOTH_FORKS, true, false), 0);
    ASSERT_EQ(plain.OpenOrvenaFileFork(EFILE_READ, false), 0);
    EXPECT_TRUE(plain.IsEndOfFile());
    EXPECT_EQ(plain.OpenOrvenaFileFork(EFILE_WRITE, false), kFileNotOpened);
    temporary.DeleteOrvenaFile();
    other.CloseOrvenaFile();
    other.DeleteOrvenaFile();
}
