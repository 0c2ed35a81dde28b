// Plug-ins ask where entries stand on their page.
#include <algorithm>

#include "app/plugins/call_context.h"
#include "app/plugins/host_table.h"
#include "app/plugins/music/all_layers.h"
#include "app/plugins/music/lent_frame.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/layout/passes/drawing.h"
#include "engine/layout/update.h"
#include "engine/reports/entry_report.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/page.h"
#include "engine/score/measures/measure.h"
#include "engine/store/open_documents.h"
#include "engine/store/options/option_variables.h"
#include "platform/drawing/canvas.h"

namespace {

// The page that was asked about last.
EPage& page_of_plug_in() {
    static EPage page;
    return page;
}

bool shows(const EPage& page, int16_t number) {
    return page.number == number && page.document == CurrOrvenaDocClass::CurrentOrvenaDocument &&
           page.part == CurrOrvenaDocClass::CurrentOrvenaPart;
}

// Draws it if it must. False when the measure is on no page.
bool turn_to(int16_t measure, bool clear) {
    int16_t number = FindPage(measure);
    if (!number && MSPEC::Exist(measure) && plugins::provide(PlugInNeeds::kChanges)) {
        recalc(curIUpage);
        number = FindPage(measure);
    }
    EPage& page = page_of_plug_in();
    if (!number || (!clear && shows(page, number))) return number != 0;
    platform::Canvas no_ink;
    const PaintScope paint(no_ink, 100);
    const MeasureScope measuring;
    const StAllLayersShown all;
    page.ClearEPage();
    page.SetPageNum(number);
    DrawPage(page, curIUpage, nullptr, true);
    return true;
}

// A side that is missing stays the marker that it is.
int32_t side(OFIX at) { return at == OFIX::max() || at == OFIX::min() ? at.value : to_ovpu(at).value; }

void put_area(int32_t (&to)[4], const EBOUNDRECT& area) {
    to[0] = side(area.left), to[1] = side(area.top), to[2] = side(area.right), to[3] = side(area.bottom);
}

void put_metrics(EEntryMetrics& to, const ENTREPORT& entry) {
    to.layer = entry.layer;
    to.position = entry.elapsed.value;
    to.duration = int16_t(entry.duration.value);
    to.count = int16_t(std::min<int32_t>(entry.notes.count(), std::size(to.notes)));
    to.flags = entry.entryFlags;
    int32_t area[4];
    put_area(area, entry.bounds);
    std::ranges::copy(area, to.notes_area);
    put_area(area, entry.stem);
    std::ranges::copy(area, to.stem_area);
    to.stem_kind = int16_t(entry.stemType);
    to.accidentals_x = entry.accidentalsX.value;
    to.dots_x = entry.dotsX.value;
    for (int16_t i = 0; i < to.count; ++i) {
        const EBOUNDRECT& head = entry.notes[i].bounds;
        const int32_t left = side(head.left);
        const bool is_drawn = head.left <= head.right;
        to.notes[i] = {entry.GetHVal(i).value, left, int16_t(is_drawn ? side(head.right) - left : 0),
                       entry.notes[i].item};
    }
}

void put_metrics(EMeasureMetrics& to, const IMTRACKER& cell) {
    to = {cell.system,
          cell.staffList,
          cell.slot,
          cell.x.value,
          int16_t(cell.width.value),
          int16_t(cell.GetMusicWidth().value),
          cell.systemScale,
          cell.staffScale,
          cell.stretch,
          cell.pageOffset.value,
          cell.referenceY.value,
          cell.topLine.value,
          cell.bottomLine.value,
          cell.flags,
          cell.clef,
          cell.keyValue,
          cell.hard.top.value,
          cell.hard.left.value,
          cell.hard.bottom.value,
          cell.hard.right.value,
          cell.hard.topLine.value};
}

bool report(int16_t staff, int16_t measure, int32_t entry, EEntryMetrics& metrics,
            EMeasureMetrics* of_measure) {
    const StCurrentEPage current(page_of_plug_in());
    ENTREPORT found;
    IMTRACKER cell;
    if (!entry || !GetEntryReport(staff, measure, entry, &found, &cell)) return false;
    put_metrics(metrics, found);
    if (of_measure) put_metrics(*of_measure, cell);
    return true;
}

}  // namespace

int32_t PX_GetEntryMetrics(int16_t staff, int16_t measure, int32_t entry, EEntryMetrics* metrics,
                           EMeasureMetrics* of_measure, int32_t clear) {
    return ServePlugIn(PlugInNeeds::kDocument, [&] {
        return int32_t(metrics && turn_to(measure, clear != 0) &&
                       report(staff, measure, entry, *metrics, of_measure));
    });
}

int32_t PX_GetTGFEntryMetrics(const EXTGFR10a* frame, EEntryMetrics* metrics, EMeasureMetrics* of_measure,
                              int32_t clear) {
    return ServePlugIn(PlugInNeeds::kDocument, [&] {
        const LentFrame* lent = LentFrame::find(frame);
        if (!lent || !metrics || !turn_to(frame->measure, clear != 0)) return 0;
        const std::span<const EXENTRY> entries = lent->entries();
        for (const EXENTRY& entry : entries) {
            if (!report(frame->staff, frame->measure, entry.number, *metrics++, of_measure)) return 0;
            of_measure = nullptr;
        }
        return int32_t(!entries.empty());
    });
}

const HostCalls kMetricsCalls([](TamsorFuncs& table) {
    table.PX_GetEntryMetrics = PX_GetEntryMetrics;
    table.PX_GetTGFEntryMetrics = PX_GetTGFEntryMetrics;
});
