#include "app/editing/region_highlight.h"

#include <algorithm>
#include <map>

#include "app/editing/cell_geometry.h"
#include "app/editing/current_region.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/music_view.h"
#include "app/shell/view/asks.h"
#include "engine/reports/asks.h"
#include "engine/reports/page.h"
#include "engine/reports/page_space.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"

namespace {

void enclose(ERECT& all, const ERECT& more) {
    all = {std::min(all.left, more.left), std::max(all.top, more.top), std::max(all.right, more.right),
           std::min(all.bottom, more.bottom)};
}

ERECT covered_part(const IMTRACKER& cell, const TMXREGION& region, bool stack) {
    constexpr OVPU kAroundStack = 24;
    const MeasureSpan span = RegionSpan(region, cell.measure);
    ERECT rect = ComputeIMTRect(cell, span.from, span.to);
    const OVPU around = stack ? cell.CellToPage({0, kAroundStack}).y : OVPU(0);
    rect.top += around, rect.bottom -= around;
    return rect;
}

}  // namespace

std::vector<ERECT> RegionRects(const TMXREGION& region, bool tap_tempo) {
    if (region.IsOrvenaRegionEmpty()) return {};
    const bool stack = IsStackSelection(region);
    const std::vector<int16_t> staves = RegionStaves(region);
    std::map<std::pair<int16_t, int16_t>, ERECT> strips;  // by system and staff
    for (const IMTREPORT& report : GetCurrentEPagePtr()->cells) {
        const IMTRACKER& cell = report.cell;
        if (cell.measure < region.start.measure || cell.measure > region.end.measure) continue;
        if (cell.trackType == kAudioTrack || (cell.staff == kTapTempoStaff && !tap_tempo)) continue;
        if (!std::ranges::count(staves, cell.staff)) continue;
        const ERECT rect = covered_part(cell, region, stack);
        if (rect.right <= rect.left) continue;
        enclose(strips.try_emplace({cell.system, stack ? 0 : cell.staff}, rect).first->second, rect);
    }
    std::vector<ERECT> rects;
    for (const auto& [where, rect] : strips) rects.push_back(rect);
    return rects;
}

bool IsClickInRegion(const TMXREGION& region, EHPOINT place) {
    IMTRACKER cell;
    if (HitTestIMT(place, {}, &cell) >= 0)
        return IsMusicPointInRegion(region,
                                    MusicPointOf(cell, CalcODUFromX(cell, place.h), region.start.list));
    const EPOINT on_page = device_to_page(place);
    return std::ranges::any_of(RegionRects(region, false), [=](const ERECT& r) {
        return r.left <= on_page.x && on_page.x <= r.right && r.bottom <= on_page.y && on_page.y <= r.top;
    });
}

std::vector<ERECT> SelectedMusicOnPage() {
    const ToolReceiver::Traits& tool = GetTamsorToolFromID(GetChosenTool()).traits();
    std::vector<ERECT> rects;
    if (!tool.shows_region) return rects;
    for (const TMXREGION& run : GetCurrentRegionRuns())
        for (const ERECT& rect : RegionRects(run, tool.studio_staves)) rects.push_back(rect);
    return rects;
}

void mass_update_current() { NewUpdateMusicView(kReplay); }

void SelectRegion(const TMXREGION& region) {
    const bool changes = region != GetCurrentRegion(false) || GetCurrentRegionRuns().size() > 1;
    SetCurrentRegion(region);
    if (changes) mass_update_current();
}

void HighlightCell(const IMTRACKER& cell, bool on) {
    SelectRegion(on ? TMXREGION{MusicPointOf(cell, 0), MusicPointOf(cell, kMeasureEnd)} : TMXREGION());
}
