#include "engine/utility/files/file_names.h"

#include <gtest/gtest.h>

#include "engine/utility/files/file_types.h"

TEST(FileNames, extensions) {
    const struct {
        std::string name;
        int32_t point;
        uint32_t type;
    } cases[] = {
        {"Score.mid", 5, file_type("mid ")},
        {"a.b", -1, file_type("b   ")},
        {"Score.music", -1, file_type("musi")},
        {"Score.", -1, file_type("    ")},
        {".hidden", -1, 0},
        {"Score", -1, 0},
        {"1.2 é.tqs", 6, file_type("tqs ")},
        {"x.éé", 1, 0xC3A9C3A9},
    };
    for (const auto& [name, point, type] : cases) {
        EXPECT_EQ(GetExtensionPos(name), point) << name;
        EXPECT_EQ(FindExtensionAsOSType(name), type) << name;
    }
    EXPECT_TRUE(ExtensionsMatch(file_type("AIFF"), file_type("aiff")));
    EXPECT_FALSE(ExtensionsMatch(file_type("aiff"), file_type("aifc")));
    EXPECT_FALSE(ExtensionsMatch(0, 0));
}

TEST(FileNames, a_name_stays_one_name) {
    for (const auto& [text, name] :
         {std::pair("Duo 1/2", "Duo 1-2"), {"..", "-"}, {"../../etc", "..-..-etc"}, {"é\n", "é-"}})
        EXPECT_EQ(safe_file_name(text), name);
    std::string name(28, 'n');
    AppendToFileName(name, " copy", 31);
    EXPECT_EQ(name, std::string(26, 'n') + " copy");
    EXPECT_EQ(safe_file_name(std::string(300, 'n')).size(), 255u);
}

TEST(FileTypes, contents_tell_before_the_extension) {
    const platform::FilePath folder = platform::temporary_folder();
    const struct {
        std::string name, bytes;
        uint32_t type;
    } cases[] = {
        {"a.tqs", "MThd", file_type("Midi")},
        {"a.TQL", "ORVENA BINARY FILE", file_type("LIB3")},
        {"a.old", "ORVENA BINARY FILE", file_type("TMX3")},
        {"a.wav", "RIFF", file_type("WAVE")},
        {"a", "", 0},
    };
    for (const auto& [name, bytes, type] : cases) {
        ASSERT_FALSE(platform::replace_file(folder / name, bytes));
        EXPECT_EQ(FSGetFileFDType(folder / name), type) << name;
        std::filesystem::remove(folder / name);
    }
    EXPECT_EQ(FSGetFileFDType(folder / "missing.tqs"), 0u);
}
