// Deleting staves of a large score, with layout.
#include <algorithm>
#include <array>
#include <chrono>

#include "app/shell/documents/document.h"
#include "app/shell/life/start_up.h"
#include "app/tools/staves/staff_edits.h"
#include "support/bench.h"
#include "support/open_score.h"

BENCHES {
    InitApp();
    bench::open_orchestral_score(500);
    std::array<double, 5> times;
    for (int16_t staff = 10; double& time : times) {
        const auto start = std::chrono::steady_clock::now();
        DeleteStaves({ListedStaff{staff++}});
        time = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    }
    std::ranges::sort(times);
    bench::report("30 staves, 500 measures: one is deleted, with layout", times[times.size() / 2], 40);
    Document::CloseAll();
    ExitApp();
}
