#include "platform/files/resources.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>
#include <fstream>

#include "platform/texts.h"

namespace fs = std::filesystem;

namespace {

// Packs a folder that holds this one file and answers what the packer complains about.
std::string pack(const std::string& file, const std::string& contents) {
    const fs::path folder = fs::temp_directory_path() / ("quillet-pack-" + std::to_string(::getpid()));
    fs::create_directories((folder / "resources" / file).parent_path());
    std::ofstream(folder / "resources" / file) << contents;
    const std::string command = "tools/pack-resources " + (folder / "block").string() + " " +
                                (folder / "resources").string() + " 2>&1";
    std::string said;
    FILE* pipe = ::popen(command.c_str(), "r");
    for (int c; (c = std::fgetc(pipe)) != EOF;) said += static_cast<char>(c);
    const int status = ::pclose(pipe);
    fs::remove_all(folder);
    EXPECT_EQ(status != 0, !said.empty());
    return said;
}

}  // namespace

TEST(Resources, packer_names_each_fault) {
    const std::string head = "list: 9\nabout: x\ntexts:\n";
    const struct {
        std::string contents, complaint;
    } cases[] = {
        {head + "  1: fine\n  3: '%d bars, 100%'\n",
         "9-t.yaml:5: 3: a text with arguments says what it takes"},
        {head + "  1: a\n  1: b\n", "9-t.yaml:5: 1 stands here twice"},
        {head + "  1: yes\n", "9-t.yaml:4: 1: this is no text; put quotation marks around it"},
        {head + "  1: {text: 'bar %d', takes: {bar: text}}\n",
         "9-t.yaml:4: 1: the text uses ['number'], but it takes ['text']"},
        {head + "  1: {text: '%2$s in bar %1$d', takes: {bar: number, staff: text}}\n", ""},
        {"list: 8\nabout: x\ntexts: {1: a}\n", "9-t.yaml:1: the name of the file should begin with 8-"},
        {"texts: [", "9-t.yaml:2: did not find expected node content"},
    };
    for (const auto& [contents, complaint] : cases) {
        const std::string said = pack("texts/9-t.yaml", contents);
        EXPECT_TRUE(complaint.empty() ? said.empty() : said.starts_with("resources/texts/" + complaint))
            << said;
    }
}

TEST(Resources, packer_names_faults_of_dialogs) {
    const struct {
        std::string row, complaint;
    } cases[] = {
        {"{check: 3, text: Same}", ""},
        {"{check: 3, text: On}", "9-d.yaml:3: text is words; put quotation marks around them, not True"},
        {"[{edit: 3}, {edit: 3}]", "9-d.yaml:3: item 3 stands"},
        {"{label: 3, limit: 4}", "9-d.yaml:3: label knows no 'limit'"},
        {"['&Top:', '&Tone:']", "9-d.yaml:2: Alt+T leads to another item already"},
        {"{chek: 3}", "9-d.yaml:3: an item is one of"},
    };
    for (const auto& [row, complaint] : cases) {
        const std::string said = pack("dialogs/9-d.yaml", "dialog: 9\nrows:\n  - " + row + "\n");
        EXPECT_TRUE(complaint.empty() ? said.empty() : said.starts_with("resources/dialogs/" + complaint))
            << said;
    }
}

TEST(Resources, finds_texts_by_number) {
    EXPECT_EQ(platform::text(306, 1), "Yes");
    EXPECT_EQ(platform::text(306, 5), "Ignore");
    for (const auto& [list, index] : {std::pair(306, 8), {306, 0}, {306, -1}, {305, 1}, {10201, 16}})
        EXPECT_EQ(platform::text(list, index), "") << list << " " << index;
    EXPECT_EQ(platform::resource("texts").data(), nullptr);
    EXPECT_EQ(reinterpret_cast<uintptr_t>(platform::resource("texts", 306).data()) % 16, 0u);
}

TEST(Texts, arguments_go_where_the_text_wants_them) {
    using platform::fill_text;
    EXPECT_EQ(fill_text("“%s”, bar %d of %d: %.1f%%", {"50%s", 7, 120l, 99.55}),
              "“50%s”, bar 7 of 120: 99.5%");
    EXPECT_EQ(fill_text("%2$s before %1$03d", {7, std::string("ä")}), "ä before 007");
    EXPECT_EQ(fill_text("%s and %d and %9$s%", {3}), "3 and  and ");
    EXPECT_EQ(platform::cut_text("Bär", 2), "B");
}
