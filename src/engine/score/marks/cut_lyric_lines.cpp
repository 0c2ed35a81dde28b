#include "engine/score/marks/cut_lyric_lines.h"

#include <set>
#include <tuple>

#include "engine/store/current_document.h"

namespace {

// By document, staff, measure and entry. Those that nobody takes may name what has changed since.
std::set<std::tuple<int16_t, int16_t, int16_t, int32_t>> cut_lines;

}  // namespace

void NoteCutLyricLine(const SSENDPT& start) {
    cut_lines.emplace(CurrOrvenaDocClass::CurrentOrvenaDocument, start.staff, start.measure, start.position);
}

std::vector<SSENDPT> TakeCutLyricLines(int16_t staff) {
    std::vector<SSENDPT> taken;
    std::erase_if(cut_lines, [&](const auto& line) {
        const auto [document, of_staff, measure, entry] = line;
        const bool takes = document == CurrOrvenaDocClass::CurrentOrvenaDocument && of_staff == staff;
        if (takes) taken.push_back({staff, measure, entry});
        return takes;
    });
    return taken;
}
