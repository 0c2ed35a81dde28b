// Whole pages as PostScript, judged by Ghostscript and by the tools that take pages out.
#include <gmock/gmock.h>

#include <array>
#include <filesystem>
#include <fstream>

#include "engine/graphics/contexts/paint.h"
#include "engine/layout/pages/print_state.h"
#include "engine/layout/pages/printed_pages.h"
#include "engine/layout/passes/drawing.h"
#include "engine/layout/update.h"
#include "engine/postscript/output_file.h"
#include "engine/postscript/score_pages.h"
#include "engine/records/staff_lists.h"
#include "engine/reports/page.h"
#include "engine/score/pages/pages.h"
#include "platform/drawing/printing.h"
#include "postscript/judges.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr const char* kQuietly = "gs -q -dNOPAUSE -dBATCH -dSAFER ";

// A score on its pages, and a folder for what is written of it.
class PostScriptPages : public testing::Test {
protected:
    ~PostScriptPages() override { fs::remove_all(folder); }

    std::string file(const std::string& name) const { return (folder / name).string(); }

    void open(const std::string& text) {
        score.reset();
        score = std::make_unique<support::Score>(text);
        support::space_music();
        for (int16_t page = 1; page <= std::max<int16_t>(CountPages(), 1); ++page)
            EnsureLayout(kScoreStaves, page);
        GetPageSizeInPoints(1, paper.paper_width, paper.paper_length);
    }

    void write(const std::string& name, PSFileInfo info = {}) const {
        info.sheets = 0;
        for (int16_t page = 1; page <= CountPages(); ++page) info.sheets += with_page(paper, page).tiles();
        info.paper_width = paper.paper_width, info.paper_length = paper.paper_length;
        PSOutFile output;
        ASSERT_FALSE(output.create_psf(file(name), info));
        for (int16_t page = 1; page <= CountPages(); ++page)
            ASSERT_TRUE(WriteScorePage(output, kScoreStaves, page, paper));
        ASSERT_FALSE(output.close_psf());
    }

    void print(const std::string& name) const {
        const platform::Paper sheet{paper.paper_width, paper.paper_length};
        platform::PrintJob job;
        job.file = file(name);
        platform::Printer printer(job, sheet, kPrintResolution);
        for (int16_t number = 1; number <= CountPages(); ++number) {
            platform::Canvas& canvas = printer.next_page();
            const TmxOrvenaPrintState state(kOutputPrinting, kPrintResolution, false);
            const PaintScope paint(canvas, 100);
            GState::CurGState.SetPageTop(HUNIT(sheet.height * kPrintResolution / 72.));
            EPage page;
            page.SetPageNum(number);
            DrawPage(page, kScoreStaves, nullptr, true);
        }
        ASSERT_FALSE(printer.finish());
    }

    const support::StNewDocumentOptions options;
    std::unique_ptr<support::Score> score;
    psPageInfo paper;
    const fs::path folder = [] {
        const fs::path made = platform::temporary_folder() / "listings";
        fs::create_directories(made);
        return made;
    }();
};

// The drawn page as rows of dots, dark or not.
struct Ink {
    explicit Ink(const std::string& pgm) {
        std::ifstream file(pgm, std::ios::binary);
        std::string kind, comment;
        int most;
        std::getline(file, kind);
        std::getline(file, comment);
        file >> width >> height >> most;
        file.get();
        dots.resize(size_t(width) * size_t(height));
        file.read(dots.data(), std::streamsize(dots.size()));
    }
    bool dark(int x, int y) const {
        return x >= 0 && y >= 0 && x < width && y < height &&
               uint8_t(dots[size_t(y) * size_t(width) + size_t(x)]) < 128;
    }
    // Dots that lie further from any ink of the other.
    int beyond(const Ink& other, int reach) const {
        int count = 0;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                if (dark(x, y) && !other.dark(x, y) && !other.near(x, y, reach)) ++count;
        return count;
    }
    bool near(int x, int y, int reach) const {
        for (int dy = -reach; dy <= reach; ++dy)
            for (int dx = -reach; dx <= reach; ++dx)
                if (dark(x + dx, y + dy)) return true;
        return false;
    }
    int width = 0, height = 0;
    std::string dots;
};

// Between them the scores have all signs, slurs, hairpins, lyrics, chord diagrams and ossias.
TEST_F(PostScriptPages, LookAsPrintedOnes) {
    for (const char* name : {"signs", "slurs", "guitar", "ossias"}) {
        SCOPED_TRACE(name);
        open(support::read_score(std::string("tests/scores/") + name + ".txt"));
        write("page.ps");
        print("page.pdf");
        for (const char* kind : {"ps", "pdf"})
            EXPECT_THAT(run(kQuietly + std::string("-sDEVICE=pgmraw -r300 -dLastPage=1 -o ") +
                            file(std::string(kind) + ".pgm") + " " + file(std::string("page.") + kind)),
                        IsEmpty());
        const Ink postscript(file("ps.pgm")), pdf(file("pdf.pgm"));
        ASSERT_GT(pdf.width, 0);
        EXPECT_EQ(postscript.beyond(pdf, 1), 0);
        EXPECT_EQ(pdf.beyond(postscript, 1), 0);
    }
}

// Pages, each with all that it needs: another program can take out any.
TEST_F(PostScriptPages, StandOnTheirOwn) {
    std::string measures, tune;
    for (int i = 0; i < 99; ++i) measures += " |", tune += "4c5 8d5 8e5 2f5 |";
    open("4/4" + measures + "\ntreble: " + tune + "\n  verse 1: Grüß dé jä\ntitle \"Three\\Pages\"");
    ASSERT_GE(CountPages(), 2);
    PSFileInfo info;
    info.title = "Two\nlines\r%%EOF";
    write("all.ps", info);
    const std::string second = file("second.ps");
    run("psselect -q -p2 " + file("all.ps") + " " + second);
    EXPECT_THAT(run(kQuietly + ("-sDEVICE=pgmraw -r100 -o " + file("alone.pgm")) + " " + second), IsEmpty());
    run(kQuietly + ("-sDEVICE=pgmraw -r100 -dFirstPage=2 -dLastPage=2 -o " + file("among.pgm")) + " " +
        file("all.ps"));
    const Ink alone(file("alone.pgm")), among(file("among.pgm"));
    ASSERT_GT(alone.width, 0);
    EXPECT_EQ(alone.dots, among.dots);
    EXPECT_THAT(run("head -c 300 " + file("all.ps")), HasSubstr("%%Title: Two lines %%EOF\n%%Pages: "));
    run("ps2pdf " + file("all.ps") + " " + file("all.pdf"));
    EXPECT_THAT(run("pdftotext " + file("all.pdf") + " -"),
                testing::AllOf(HasSubstr("Grüß"), HasSubstr("jä")));
}

// A page twice as wide as the paper: two sheets, which show it whole.
TEST_F(PostScriptPages, AreTiledAndTurned) {
    const struct {
        psPageInfo info;
        std::vector<std::array<double, 3>> moves;  // turned, right, up
    } cases[] = {
        {{.page_width = 300, .page_height = 400}, {{0, 0, 392}}},
        {{.page_width = 300, .page_height = 400, .centred = true}, {{0, 156, 196}}},
        {{.page_width = 792, .page_height = 612, .lengthwise = true}, {{-90, -792, 0}}},
        {{.page_width = 1100, .page_height = 792}, {{0, 0, 0}}},
        {{.page_width = 1100, .page_height = 792, .tiled = true}, {{0, 0, 0}, {0, -540, 0}}},
        {{.page_width = 792, .page_height = 1100, .lengthwise = true, .tiled = true},
         {{-90, -792, -488}, {-90, -792, 52}}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        ASSERT_EQ(c.info.tiles(), std::ssize(c.moves));
        for (int tile = 0; tile < c.info.tiles(); ++tile) {
            const PSMove move = doTransformationPS(c.info, tile);
            EXPECT_THAT((std::array{move.degrees, move.dx, move.dy}),
                        testing::ElementsAreArray(c.moves[size_t(tile)]));
        }
    }
}

TEST_F(PostScriptPages, ADiskThatIsFullLeavesTheOldFile) {
    open("4/4\ntreble: 1c5");
    std::ofstream(file("kept.ps")) << "old";
    platform::refuse_file_step = [](platform::FileStep step, const platform::FilePath&) {
        return step == platform::FileStep::kWrite ? make_error_code(std::errc::no_space_on_device)
                                                  : std::error_code();
    };
    {
        PSOutFile output;
        EXPECT_EQ(output.create_psf(file("kept.ps"), {}), std::errc::no_space_on_device);
        EXPECT_FALSE(WriteScorePage(output, kScoreStaves, 1, paper));
        EXPECT_EQ(output.close_psf(), std::errc::no_space_on_device);
    }
    platform::refuse_file_step = {};
    EXPECT_EQ(run("cat " + file("kept.ps")), "old");
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 1);
}

}  // namespace
