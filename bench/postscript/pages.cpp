#include <chrono>
#include <fstream>
#include <stdexcept>

#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/postscript/output_file.h"
#include "engine/postscript/score_pages.h"
#include "engine/records/staff_lists.h"
#include "engine/score/measures/measure.h"
#include "support/bench.h"
#include "support/score_text.h"

// The first page of an orchestral score, once and 200 times in one file.

BENCHES {
    std::ifstream file("tests/scores/orchestra.txt");
    const support::Score score(std::string(std::istreambuf_iterator<char>(file), {}));
    ApplyAutomaticSpacing(1, CountMeasures(), 0);
    recalc(kScoreStaves);

    const auto milliseconds_for = [](int pages) {
        const auto start = std::chrono::steady_clock::now();
        PSOutFile output;
        output.create_psf(platform::temporary_folder() / "orchestra.ps", {.sheets = pages});
        for (int i = 0; i < pages; ++i) WriteScorePage(output, kScoreStaves, 1, {});
        if (output.close_psf()) throw std::runtime_error("not written");
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    };
    constexpr int kPages = 200;
    constexpr double kMillisecondsForPage = 16;
    milliseconds_for(1);  // fonts are loaded
    bench::report("write a page as PostScript, with fonts and disk", milliseconds_for(1));
    bench::report("write 200 pages as PostScript", milliseconds_for(kPages), kPages * kMillisecondsForPage);
}
