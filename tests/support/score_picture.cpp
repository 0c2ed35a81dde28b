#include "support/score_picture.h"

#include <cstdlib>
#include <fstream>
#include <iostream>
#include <iterator>
#include <stdexcept>

#include "engine/files/document_reader.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/layout/passes/drawing.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/records/region.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/open_documents.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "platform/files/files.h"
#include "support/drawing.h"
#include "support/score_text.h"
#include "support/support.h"

namespace support {
namespace {

bool draw_scroll_view(EPage& page, float percent, const std::string& name) {
    constexpr OVPU kMargin = 150, kForNames = 400;
    const IULIST staves(kScoreStaves);
    const OVPU height = 2 * kMargin + 4 * kStaffSpace - staves[staves.count() - 1].separation;
    OVPU width;
    {
        const Drawing measuring(1, 1, percent);
        if (!DrawScrollView(page, 1, nullptr, kScoreStaves, int16_t(percent))) return false;
        width = page.systems[0].tracker.right() + kForNames + kMargin;
    }
    const Drawing drawing(width, height, percent);
    GState& state = GState::CurGState;
    state.SetDeviceUpperLeft(state.OVPUtoHUNIT_X(kForNames), state.OVPUtoHUNIT_Y(kMargin));
    state.SetPageTop(0);
    DrawScrollView(page, 1, nullptr, kScoreStaves, int16_t(percent));
    drawing.save(name);
    return true;
}

}  // namespace

bool draw_page(EPage& page, int16_t number, float percent, const std::string& name) {
    if (!number) return draw_scroll_view(page, percent, name);
    {
        const Drawing measuring(1, 1);
        EnsureLayout(kScoreStaves, number);
    }
    page.SetPageNum(number);
    if (page.record.pageWidth == 0) return false;
    const Drawing drawing(OVPU(page.record.pageWidth), OVPU(page.record.pageHeight), percent);
    if (!DrawPage(page, kScoreStaves, nullptr, true)) return false;
    drawing.save(name);
    return true;
}

StPaperLook::StPaperLook()
    : colors_(GetUseOrvenaColoring()),
      barlines_(GetAntiAliasBarlines()),
      staff_lines_(GetAntiAliasStafflines()) {
    SetUseOrvenaColoring(false);
    SetAntiAliasBarlines(true);
    SetAntiAliasStafflines(true);
}

StPaperLook::~StPaperLook() {
    SetUseOrvenaColoring(colors_);
    SetAntiAliasBarlines(barlines_);
    SetAntiAliasStafflines(staff_lines_);
}

StNewDocumentOptions::StNewDocumentOptions() {
    ORVENAFILE file(platform::program_folder() / "data/components/default.ttm");
    EFILE_TYPE kind = kDocumentFile;
    const int16_t document = NewOrvenaDocument();
    const ORVENA_ERROR error = ReadMusicFile(file, kind, false, true);
    CloseOrvenaDocument(document);
    if (error) throw std::runtime_error("the default file can't be read");
}

StNewDocumentOptions::~StNewDocumentOptions() { ResetGlobals(); }

std::string read_score(const std::string& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

void space_music() {
    TMXREGION all;
    all.start.measure = 1, all.end.measure = kToTheEnd;
    ApplyNoteSpacing(DefaultLayoutOptions, all);
}

void shorten_a_note(int16_t measure, int32_t undo_name) {
    Edit edit(undo_name);
    TGRAF frame;
    frame.fetch_GHFRAME(1, measure, 0);
    HENTRY entry(frame.entry(1)->entnum);
    entry.duration = entry.duration / 2;
    entry.SaveEntry();
    edit.end();
}

int draw_command(int argc, char** argv) {
    if (argc < 3) {
        std::cerr << "draw SCORE [PAGE [PERCENT [NAME]]]\n";
        return EXIT_FAILURE;
    }
    const StNewDocumentOptions options;
    const Score score(read_score(argv[2]));
    space_music();
    const std::string name = argc > 5 ? argv[5] : "score";
    const StPaperLook look;
    EPage page;
    const float percent = argc > 4 ? float(std::atof(argv[4])) : 100;
    if (argc > 3 && argv[3] == std::string_view("all")) {
        int16_t pages = 0;
        while (draw_page(page, int16_t(pages + 1), percent, name + '-' + std::to_string(pages + 1))) ++pages;
        std::cout << pages << " pages: " << picture_path(name + "-*") << '\n';
        return pages ? EXIT_SUCCESS : EXIT_FAILURE;
    }
    if (!draw_page(page, int16_t(argc > 3 ? std::atoi(argv[3]) : 1), percent, name)) {
        std::cerr << "no such page\n";
        return EXIT_FAILURE;
    }
    std::cout << picture_path(name) << '\n';
    return EXIT_SUCCESS;
}

}  // namespace support
