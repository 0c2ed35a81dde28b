#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "platform/clipboard.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"
#include "platform/drawing/images.h"
#include "platform/drawing/printing.h"
#include "platform/web.h"
#include "platform/windows/cursors.h"
#include "platform/windows/screens.h"
#include "support/support.h"

using namespace platform;

namespace {

TEST(Clipboard, HoldsOneThingInSeveralForms) {
    clear_clipboard();
    EXPECT_FALSE(clipboard_has(kPlainText));
    Image dots(2, 1);
    dots.fill({200, 10, 10});
    put_on_clipboard("TMX^", std::string("a\0b", 3));
    put_on_clipboard(kPlainText, "Übung");
    put_on_clipboard(dots);
    EXPECT_EQ(clipboard_data("TMX^"), std::string("a\0b", 3));
    EXPECT_EQ(clipboard_data(kPlainText), "Übung");
    ASSERT_TRUE(clipboard_image());
    EXPECT_EQ(clipboard_image()->dot(1, 0), (Color{200, 10, 10}));
    EXPECT_FALSE(clipboard_data("styl"));
}

TEST(Web, OnlyWebPagesAndMailLeaveTheProgram) {
    std::vector<std::string> opened;
    address_opener = [&](const std::string& address) { return opened.push_back(address), true; };
    EXPECT_TRUE(open_web_page("https://example.org/a page"));
    EXPECT_TRUE(open_web_page("mailto:someone@example.org"));
    for (const char* refused :
         {"file:///etc/passwd", "/bin/sh", "javascript:alert(1)", "ssh://host", "", "http"})
        EXPECT_FALSE(open_web_page(refused)) << refused;
    EXPECT_THAT(opened, testing::ElementsAre("https://example.org/a%20page", "mailto:someone@example.org"));
    address_opener = {};
}

TEST(Web, HelpOpensThePageOrElseTheContents) {
    std::vector<std::string> opened;
    address_opener = [&](const std::string& address) { return opened.push_back(address), true; };
    EXPECT_TRUE(OpenHelpItem("tutorials"));
    EXPECT_TRUE(OpenHelpItem("nothing-of-that-name"));
    EXPECT_FALSE(OpenHelpItem(""));
    address_opener = {};
    EXPECT_THAT(opened, testing::ElementsAre(testing::EndsWith("/data/help/tutorials.htm"),
                                             testing::EndsWith("/data/help/quillet_csh.htm")));
}

TEST(Printer, WritesItsPagesToAFile) {
    const std::string path = support::picture_path("printed") + ".pdf";
    std::filesystem::remove(path);
    PrintJob job;
    job.file = path;
    Printer printer(job, {842, 595}, 600);
    for (int page = 0; page < 2; ++page) {
        Canvas& canvas = printer.next_page();
        EXPECT_EQ(canvas.dots_per_inch(), 600);
        canvas.clip({0, 0, 100.0 + page, 100});  // ends with the page
        EXPECT_EQ(canvas.clip_bounds().right, 100 + page);
        canvas.fill_rectangle({10, 10, 90, 90}, kBlack);
    }
    printer.next_page().text(Font(kSerifFamily, 100), u"Largo", {100, 200});
    EXPECT_FALSE(std::filesystem::exists(path));
    EXPECT_FALSE(printer.finish());
    std::ifstream file(path);
    const std::string bytes{std::istreambuf_iterator<char>(file), {}};
    EXPECT_THAT(bytes, testing::HasSubstr("/Count 3"));
    EXPECT_THAT(bytes, testing::HasSubstr("/FontFile2"));

    EXPECT_TRUE(restore_paper(save_paper({842, 595})).value().landscape());
    EXPECT_FALSE(restore_paper(std::vector<std::byte>(20)));
}

TEST(Cursors, EveryNumberOfTheToolsHasAShape) {
    for (int number : {0,   1,   128, 139, 140, 141, 142, 145, 152, 153, 154, 155, 158,
                       160, 161, 162, 163, 164, 171, 172, 177, 178, 185, 191, 192, 210})
        EXPECT_TRUE(has_cursor(number)) << number;
    EXPECT_FALSE(has_cursor(200));
}

}  // namespace
