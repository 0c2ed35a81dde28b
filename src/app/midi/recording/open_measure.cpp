#include "app/midi/recording/open_measure.h"

#include <algorithm>

#include "app/shell/music_view.h"
#include "app/shell/view_positions.h"
#include "app/tools/page_overlay.h"
#include "engine/engraving/notes/noteheads.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/records/music_symbols.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/spelling.h"
#include "engine/score/pitch/transposition.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"

namespace {

// Over what the staff has there, which would be in the way of the noteheads.
constexpr ECOLOR kVeil{0xFFFF, 0xFFFF, 0xFFFF, 0xC000};

// A filled notehead with its ledger lines, at the scale of its staff. Measures from a cell.
struct Notehead {
    float size;  // of the staff on the page
    OVPU x, y, top, bottom, spacing;

    Notehead(const IMTRACKER& cell, ODU time, int steps_below_top)
        : size(float(cell.staffScale) / float(GetCurrentEPagePtr()->viewScale)),
          x(scaled(cell.x + cell.IMTOduToOvpu(time, true), cell.systemScale, cell.staffScale)),
          y(cell.topLine - to_ovpu(cell.lineSpacing * steps_below_top / 2)),
          top(cell.topLine),
          bottom(cell.bottomLine),
          spacing(std::max(to_ovpu(cell.lineSpacing), OVPU(1))) {}

    EFRECT extent() const {
        constexpr float kReach = 48;
        return {(float(x) - kReach) * size, (float(std::max(y, top)) + kReach) * size,
                (float(x) + kReach) * size, (float(std::min(y, bottom)) - kReach) * size};
    }

    void draw() const {
        const ESCALING scaling(GState::CurGState.document_scaling * size);
        EGraphicsContext& context = GetGraphicsContext();
        context.font.SetFont(kFontNoteheads);
        const uint16_t head = MusicSymbols[kSymbolQuarterHead];
        const OVPU width(context.EGC_CharWidth(head));
        context.EGC_Char(head, float(x), float(y));
        doledg(int16_t((y - top).value / spacing.value), top, spacing, x, width);
        doledg(int16_t((bottom - y).value / spacing.value), bottom, -spacing, x, width);
    }
};

// How many steps a key stands below the top line, as the staff shows it.
int steps_below_top_line(int16_t staff, int16_t measure, uint8_t key) {
    constexpr int kTopOverMiddle = 4;
    FRAMEDEF shown;
    shown.FillFrameDef(staff, measure);
    const int moved = shown.chromatic ? interval_steps(shown.interval) : shown.interval;
    const int step = hvalas(ENOTE{key, kNoteInUse}, EKeySig(staff, measure)) + moved;
    return CalcMidLine(shown.clef, staff) + kTopOverMiddle - step;
}

}  // namespace

OpenMeasure::OpenMeasure(MusicView& view) : view_(view), items_(view.overlay()) {}

void OpenMeasure::show(const PlayedMeasure& measure, const std::vector<INPUTMAP_INFO>& inputs) {
    items_.clear();
    if (inputs.empty() || !MSPEC::Exist(measure.measure)) return;
    view_.page_cache();
    MoveToMeasure(inputs[0].staff, measure.measure);
    view_.page_cache();
    for (const INPUTMAP_INFO& input : inputs) {
        IMTRACKER cell;
        if (find_imt(input.staff, measure.measure, &cell) < 0) continue;
        const FPOINT from = ToOverlay(cell.CellToDevice({cell.x, cell.topLine})),
                     to = ToOverlay(cell.CellToDevice({cell.x + cell.width, cell.bottomLine}));
        const EFRECT staff(from.x, from.y, to.x, to.y);
        items_.add(OverlayItem::fill(staff, kVeil));
        items_.add(OverlayItem::frame(staff, kGuideColor));
    }
    for (const Key& key : keys_) draw(key);
}

void OpenMeasure::add(const PlayedMeasure& measure, ODU time, const MIDIPACKET& key,
                      const std::vector<INPUTMAP_INFO>& inputs) {
    for (const INPUTMAP_INFO& input : inputs) {
        if (!input.takes(key.virtChan, key.data1)) continue;
        keys_.push_back({measure, time, input.staff, key.data1});
        draw(keys_.back());
    }
}

void OpenMeasure::forget_before(ODU time) {
    std::erase_if(keys_, [=](const Key& key) { return key.measure.start < time; });
}

void OpenMeasure::draw(const Key& key) {
    IMTRACKER cell;
    if (find_imt(key.staff, key.measure.measure, &cell) < 0) return;
    const ODU time = std::max(key.time, key.measure.music) - key.measure.start;
    const Notehead head(cell, time, steps_below_top_line(key.staff, key.measure.measure, key.key));
    items_.add(OverlayItem::drawing(head.extent(), 1, ECOLOR_BLACK, [head] { head.draw(); }));
}
