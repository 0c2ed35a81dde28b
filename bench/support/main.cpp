#include <benchmark/benchmark.h>
#include <malloc.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <vector>

#include "platform/application.h"
#include "platform/files/files.h"
#include "support/bench.h"
#include "support/no_devices.h"

namespace bench {

namespace {

struct Row {
    std::string name;
    double limit;
    bool compared;
    double bytes = 0, bare_bytes = 0;  // of a row that isn't timed
};

std::vector<Row>& rows() {
    static std::vector<Row> all;
    return all;
}

std::vector<void (*)()>& fillers() {
    static std::vector<void (*)()> all;
    return all;
}

std::map<std::string, double>& reported() {
    static std::map<std::string, double> all;
    return all;
}

bool is_to_be_timed(const Row& row) { return row.bare_bytes == 0 && !reported().contains(row.name); }

void add(const std::string& name, std::function<void()> work, std::function<void()> prepare = {}) {
    benchmark::RegisterBenchmark(
        name.c_str(),
        [work = std::move(work), prepare = std::move(prepare)](benchmark::State& state) {
            if (prepare) prepare();
            for (auto pass : state) work();
        })
        ->Unit(benchmark::kMillisecond)
        ->MinTime(0.2);
}

// Gathers the times by name instead of printing them as they come.
struct Times : benchmark::BenchmarkReporter {
    bool ReportContext(const Context&) override { return true; }
    void ReportRuns(const std::vector<Run>& runs) override {
        for (const Run& run : runs) ms[run.run_name.function_name] = run.GetAdjustedRealTime();
    }
    std::map<std::string, double> ms = reported();
};

int print(const Times& times) {
    int failures = 0;
    for (const Row& row : rows()) {
        const auto ours = times.ms.find(row.name);
        if (ours == times.ms.end() && row.bare_bytes == 0) continue;
        double judged = row.bare_bytes > 0 ? row.bytes / row.bare_bytes : ours->second;
        if (row.bare_bytes > 0) {
            std::printf("%-52s %10.4f MB  bare %10.4f MB  ratio %6.2f", row.name.c_str(), row.bytes / 1e6,
                        row.bare_bytes / 1e6, judged);
        } else if (row.compared) {
            const double bare = times.ms.at(row.name + "/bare");
            judged = ours->second / bare;
            std::printf("%-52s %10.4f ms  bare %10.4f ms  ratio %6.2f", row.name.c_str(), ours->second, bare,
                        judged);
        } else {
            std::printf("%-52s %10.4f ms", row.name.c_str(), judged);
        }
        const bool fails = row.limit > 0 && judged > row.limit;
        if (row.limit > 0) std::printf("  (limit %g%s)", row.limit, fails ? ", MISSED" : "");
        std::printf("\n");
        failures += fails;
    }
    return failures;
}

}  // namespace

void compare(const std::string& name, std::function<void()> ours, std::function<void()> bare, double limit,
             std::function<void()> prepare) {
    rows().push_back({name, limit, true});
    add(name, std::move(ours), prepare);
    add(name + "/bare", std::move(bare), prepare);
}

void measure(const std::string& name, std::function<void()> work, double limit_ms) {
    rows().push_back({name, limit_ms, false});
    add(name, std::move(work));
}

void compare_bytes(const std::string& name, size_t ours, size_t bare, double limit) {
    rows().push_back({name, limit, true, double(ours), double(bare)});
}

size_t heap_bytes() {
    const struct mallinfo2 heap = mallinfo2();
    return heap.uordblks + heap.hblkhd;
}

void report(const std::string& name, double ms, double limit_ms) {
    rows().push_back({name, limit_ms, false});
    reported()[name] = ms;
}

Registrar::Registrar(void (*fill)()) { fillers().push_back(fill); }

}  // namespace bench

int main(int argc, char** argv) {
    // Settings and data of a program that is started here are not those of the person who runs it.
    for (const char* place : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME"})
        setenv(place, (platform::temporary_folder() / place).c_str(), 1);
    support::hide_devices();
    platform::Application application(argc, argv);
    for (auto fill : bench::fillers()) fill();
    benchmark::Initialize(&argc, argv);
    bench::Times times;
    if (std::ranges::any_of(bench::rows(), bench::is_to_be_timed)) benchmark::RunSpecifiedBenchmarks(&times);
    return bench::print(times) ? 1 : 0;
}
