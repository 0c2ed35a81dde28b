#include <gtest/gtest.h>

#include "engine/utility/files/chunk_file.h"
#include "engine/utility/files/ini_file.h"

namespace {

using namespace Brightplay;

class UtilityFiles : public testing::Test {
protected:
    void TearDown() override {
        platform::refuse_file_step = nullptr;
        std::filesystem::remove(path);
    }
    void put(std::string_view bytes) { ASSERT_FALSE(platform::replace_file(path, bytes)); }
    std::string bytes() {
        std::string all;
        platform::read_file(path, all);
        return all;
    }
    const FSSpec path = platform::temporary_folder() / "settings.ini";
};

TEST_F(UtilityFiles, LinesOfAllSystems) {
    put("a\r\nb\n\rc\r\rd\n" + std::string(600, 'e') + "\n");
    HFile file(path);
    ASSERT_TRUE(file.OpenForRead());
    CharString line;
    EOL_TYPE ending;
    const std::pair<std::string, EOL_TYPE> expected[] = {
        {"a", EOL_TYPE::kPair}, {"b", EOL_TYPE::kPair}, {"c", EOL_TYPE::kCR},
        {"", EOL_TYPE::kCR},    {"d", EOL_TYPE::kLF},   {std::string(600, 'e'), EOL_TYPE::kEndOfFile}};
    for (const auto& [text, end] : expected) {
        EXPECT_FALSE(file.IsEOF());
        EXPECT_TRUE(file.ReadLine(line, &ending));
        EXPECT_EQ(line.str(), text);
        EXPECT_EQ(ending, end) << text;
    }
    EXPECT_TRUE(file.IsEOF());
    EXPECT_FALSE(file.ReadLine(line, &ending));
}

TEST_F(UtilityFiles, CopyKeepsTheTargetUntilAllIsThere) {
    put("old");
    HFile target(path);
    EXPECT_EQ(target.Copy(HFile(path.parent_path(), "missing")), 0);
    EXPECT_EQ(target.error(), std::errc::no_such_file_or_directory);
    EXPECT_EQ(bytes(), "old");

    HFile source(path.parent_path(), "source");
    ASSERT_TRUE(source.Create());
    const std::string long_text(100000, 's');
    EXPECT_EQ(source.Write(long_text.data(), 100000), 100000);
    EXPECT_TRUE(source.Close());
    EXPECT_FALSE(source.Rename("settings.ini")) << "the name is taken";
    EXPECT_EQ(target.Copy(source), 100000);
    EXPECT_EQ(bytes(), long_text);
    EXPECT_TRUE(source.Delete());
}

TEST_F(UtilityFiles, ChunksAreReadToTheirEnd) {
    put("datarest");
    HFile file(path);
    ASSERT_TRUE(file.OpenForRead());
    MMFile chunks(file);
    char text[9] = {};
    const MMFILEHDR header{0, 4}, damaged{0, 0xFFFFFFFF};
    EXPECT_TRUE(chunks.BufferRead(&header));
    EXPECT_EQ(chunks.Read(text, 3), 3);
    EXPECT_EQ(chunks.Read(text + 3, 3), 1);
    EXPECT_EQ(chunks.Read(text + 4, 1), 1) << "straight from the file";
    EXPECT_TRUE(chunks.BufferRead(&damaged));
    EXPECT_EQ(chunks.Read(text + 5, 100), 3);
    EXPECT_STREQ(text, "datarest");
}

CharString read(const INIFile& ini, const char* section, const char* key) {
    return ini.ReadString(section, key, "-");
}

TEST_F(UtilityFiles, SettingsAreRead) {
    put("ignored=1\n[Main]\r\n  Size = 12 \nEmpty=\nName=x=y\nhex=0x1F\noctal=010\nword=abc\n[ Other \n"
        "a=1\nA=2\n[main]\nsize=99\n");
    const INIFile ini{HFile(path)};
    EXPECT_EQ(read(ini, "MAIN", "size"), "12");
    EXPECT_EQ(read(ini, "Main", "Empty"), "-");
    EXPECT_EQ(read(ini, "Main", "Name"), "x=y");
    EXPECT_EQ(read(ini, " Other ", "A"), "1");
    for (const auto& [key, value] : {std::pair("hex", 31), {"octal", 8}, {"word", 0}, {"none", 7}}) {
        EXPECT_EQ(ini.ReadInteger("Main", key, 7), value) << key;
    }
    EXPECT_EQ(ini.ReadSections().size(), 3u);
    EXPECT_EQ(ini.ReadSectionValues("Main").size(), ini.ReadSection("Main").size());
}

TEST_F(UtilityFiles, SettingsSurviveAFailedWrite) {
    put("[A]\r\nk1=1\r\nk2=2\r\n\r\n[B]\r\nk=1\r\n\r\n");
    const std::string old = bytes();
    INIFile ini{HFile(path)};
    ini.WriteString("a", "K1", "one\ntwo");
    ini.WriteString("B", "k", "");
    ini.WriteString("B", "missing", "");
    ini.WriteInteger("C", "k", -5);
    for (const auto step :
         {platform::FileStep::kWrite, platform::FileStep::kSync, platform::FileStep::kRename}) {
        platform::refuse_file_step = [step](platform::FileStep asked, const FSSpec&) {
            return asked == step ? std::make_error_code(std::errc::no_space_on_device) : std::error_code();
        };
        EXPECT_FALSE(ini.Flush());
        EXPECT_EQ(bytes(), old);
    }
    platform::refuse_file_step = nullptr;
    EXPECT_TRUE(ini.Flush());
    EXPECT_EQ(bytes(), "[A]\r\nk1=one two\r\nk2=2\r\n\r\n[B]\r\n\r\n[C]\r\nk=-5\r\n\r\n");
    ini.DeleteSection("c");
    EXPECT_TRUE(ini.Flush());
    EXPECT_EQ(INIFile{HFile(path)}.ReadSections().size(), 2u);
}

}  // namespace
