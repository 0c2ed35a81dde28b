#include <filesystem>
#include <stdexcept>

#include "app/documents/printing/print_run.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/records/staff_lists.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/pages.h"
#include "engine/store/options/option_variables.h"
#include "support/bench.h"
#include "support/score_text.h"

#include <chrono>
#include <fstream>

// The first page of an orchestral score, once and 200 times in one PDF.

BENCHES {
    std::ifstream file("tests/scores/orchestra.txt");
    const support::Score score(std::string(std::istreambuf_iterator<char>(file), {}));
    ApplyAutomaticSpacing(1, CountMeasures(), 0);
    recalc(kScoreStaves);

    KCPrintManager manager;
    KCPrintPageFormat format;
    SetMaxResolution(format, true);
    KCPrintSettings settings;
    settings.file = platform::temporary_folder() / "orchestra.pdf";
    const auto milliseconds_for = [&](int pages) {
        gPrintSettings.pageRanges.clear();
        for (int i = 0; i < pages; ++i) gPrintSettings.pageRanges += "1,";
        const auto start = std::chrono::steady_clock::now();
        if (PrintSelectedPages(kScoreStaves, manager, format, settings))
            throw std::runtime_error("not printed");
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    };
    constexpr int kPages = 200;
    constexpr double kMillisecondsForPage = 10;
    constexpr size_t kBytesForPage = 20 * 1024;
    milliseconds_for(1);  // fonts are loaded
    bench::report("print a page as PDF, with fonts and disk", milliseconds_for(1));
    const double all = milliseconds_for(kPages);
    bench::report("print 200 pages as PDF", all, kPages * kMillisecondsForPage);
    bench::compare_bytes("a page of that PDF, against 20 KB",
                         std::filesystem::file_size(settings.file) / kPages, kBytesForPage, 1);
}
