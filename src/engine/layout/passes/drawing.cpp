#include "engine/layout/passes/drawing.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "engine/engraving/system_shapes.h"
#include "engine/engraving/ties/ties.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/display/display_list.h"
#include "engine/layout/asks.h"
#include "engine/layout/pages/locks.h"
#include "engine/layout/pages/page_layout.h"
#include "engine/layout/passes/attached_texts.h"
#include "engine/layout/passes/kept_systems.h"
#include "engine/layout/passes/measure_pass.h"
#include "engine/layout/passes/names.h"
#include "engine/layout/passes/ossia_pass.h"
#include "engine/layout/update.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page.h"
#include "engine/score/pages/systems.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr OVPU kAroundSystem = 576;  // how far what belongs to a system may lie over and under its staves

// A pass over a page or the scroll view: its cache is current and empty, and the view has its scaling.
class PagePass {
public:
    static inline bool running = false;

    PagePass(EPage& page, uint16_t list, float view_percent, const ERECT* band)
        : current_(page), band_(GState::CurGState.clip_band) {
        running = true;
        GState& state = GState::CurGState;
        state.view_scaling = view_percent;
        state.clip_band = band ? CLIPDEF{band->left, band->top, band->right, band->bottom, true} : CLIPDEF();
        page.ClearReports();
        page.staffList = list;
        page.viewScale = rounded(view_percent * 100);
    }
    ~PagePass() {
        GState::CurGState.clip_band = band_;
        running = false;
    }

private:
    StCurrentEPage current_;
    SAVEFONT font_;
    SAVECOLOR color_;
    ESCALING scaling_;
    CLIPDEF band_;
};

class StWithoutExtraction {
public:
    ~StWithoutExtraction() { PartExtractMode = before_; }

private:
    EXTRACTMODE before_ = std::exchange(PartExtractMode, kNoExtraction);
};

bool lies_in_band(const SSYSINFO& system) {
    const OVPU top = system.tracker.top;
    OVPU bottom = top;
    for (const IMTSTAFFINFO& staff : system.staves) bottom = std::min(bottom, top + staff.record.separation);
    return GState::CurGState.IsInVertClip(top + kAroundSystem, bottom - kAroundSystem) == GState::kInBand;
}

// All its cells are filed before any ink: shapes, ties and lyrics look ahead.
std::vector<MEASUREPASS> place_system(SSYSINFO& system, OVPU limit = OVPU::max()) {
    const SystemPass measuring(system);
    LoadStaves(system);
    return PlaceMeasures(system, limit);
}

void DrawSystem(SSYSINFO& system, const std::vector<MEASUREPASS>& passes) {
    const SystemPass drawing(system);
    std::optional<MeasureScope> without_ink;
    if (!lies_in_band(system)) without_ink.emplace();

    TIELIST ties;
    const StTieList receives(&ties);
    SSYSDISPINFO shown;
    GetDispSSys(system.tracker.system, shown);
    DrawSystemShapes(shown, kShapesOnMeasures);
    if (DrawFlags & kDrawStaves) DrawNamesAndBrackets(system);
    for (const MEASUREPASS& pass : passes) DrawMeasure(system, drawing.state, pass);
    ties.Draw();
    DrawSystemShapes(shown, kShapesOnEntries | kShapesOnLyrics);
    DrawMirrorSmartShapes(shown);
}

SSYSTRACKER tracker_of(const SSPEC& record, const EPage& page) {
    const int16_t number = record.systemNumber;
    const int32_t reduction = std::max(record.ComputeReduction(), 1);
    ERECT margins;
    page.record.GetMarginRect(margins);

    SSYSTRACKER tracker;
    tracker.system = number;
    tracker.staffList = GetIUListOfSystem(number, page.staffList);
    tracker.firstMeasure = record.startMeasure, tracker.endMeasure = record.endMeasure;
    tracker.left = scaled(margins.left + OVPU(record.leftMargin), 10000, reduction);
    tracker.top = scaled(GetSystemTop(page.number, number), 10000, reduction);
    tracker.systemScale = std::max(rounded(page.percent() * reduction / 100), 1);
    tracker.stretch = record.GetHorzStretch();
    if (FROZENSPLIT split; split.LoadFROZENSPLIT(number)) {
        if (split.secondMeasure == record.startMeasure) tracker.firstFrom = OVPU(split.splitPosition);
        if (split.firstMeasure == record.endMeasure && split.firstPosition > 0)
            tracker.lastUpTo = OVPU(split.firstPosition), ++tracker.endMeasure;
    }
    return tracker;
}

// Pages without music don't count. 0: there is none.
int16_t first_system_behind(int16_t page) {
    for (PAGESPEC next; next.LoadPageSpec(++page);)
        if (next.firstSystem > 0) return next.firstSystem;
    return 0;
}

void draw_page_items(EPage& page) {
    const ESCALING scaling{float(page.percent())};
    DrawPageOssias(page);
    if (DrawFlags & kDrawPageItems) DrawPageTexts(page);
}

// Without `kept` all is drawn.
bool run_page_pass(EPage& page, uint16_t list, const ERECT* area, bool draw, KeptSystems* kept) {
    if (PagePass::running) return false;
    if (draw) EnsureLayout(list, page.number);
    if (!page.record.LoadPageSpec(page.number)) return false;

    const PagePass pass(page, list, GState::CurGState.document_scaling,
                        DISPLIST::recording() ? nullptr : area);
    page.place_paper();
    if (kept)
        kept->keep_or_draw_below(page, [&] { DrawPageGraphics(page); });
    else if (draw)
        DrawPageGraphics(page);

    const int16_t end = first_system_behind(page.number);
    SSPEC record;
    for (int16_t number = page.record.firstSystem; number > 0 && number != end && record.Load(number);
         ++number) {
        SSYSINFO& system = *page.AddSSys(tracker_of(record, page));
        const std::vector<MEASUREPASS> passes = place_system(system);
        if (kept)
            kept->keep_or_draw(system, passes, [&] { DrawSystem(system, passes); });
        else if (draw)
            DrawSystem(system, passes);
    }
    if (kept)
        kept->draw_the_rest(page, [&] { draw_page_items(page); });
    else if (draw)
        draw_page_items(page);
    return true;
}

}  // namespace

bool DrawPage(EPage& page, uint16_t list, const ERECT* area, bool draw, RECALC_MODE mode) {
    return run_page_pass(page, list, area, draw && mode == kShowLayout, nullptr);
}

bool DrawPage(EPage& page, uint16_t list, KeptSystems& kept) {
    return run_page_pass(page, list, nullptr, true, &kept);
}

bool InitPageIMT(EPage& page, int16_t number, uint16_t list) {
    if (PagePass::running || !PAGESPEC::ExistPageSpec(number)) return false;
    page.ClearEPage();
    page.SetPageNum(number);
    return DrawPage(page, list, nullptr, false);
}

bool DrawScrollView(EPage& page, int16_t measure, const ERECT* area, uint16_t list, int16_t percent,
                    KeptSystems* kept) {
    if (PagePass::running || percent <= 0 || !MSPEC::Exist(measure) || !CountInstruments(list)) return false;
    const PagePass pass(page, list, percent, nullptr);
    const StWithoutExtraction whole_score;
    page.number = 0;

    SSYSTRACKER tracker;
    tracker.system = kScrollSystem;
    tracker.staffList = list;
    tracker.firstMeasure = measure;
    tracker.endMeasure = kToTheEnd;
    tracker.systemScale = percent * 100;
    SSYSINFO& system = *page.AddSSys(tracker);
    const std::vector<MEASUREPASS> passes =
        place_system(system, area ? scaled(area->right, 100, percent) : OVPU::max());
    if (!kept) return DrawSystem(system, passes), true;
    kept->keep_or_draw(system, passes, [&] { DrawSystem(system, passes); });
    kept->draw_the_rest(page, [] {});
    return true;
}
