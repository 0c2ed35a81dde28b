#include "app/midi/window/music_strip.h"

#include <algorithm>
#include <cmath>

#include "app/settings/choosers/paper_paint.h"
#include "engine/graphics/contexts/canvas_context.h"
#include "engine/layout/passes/drawing.h"
#include "engine/records/staff_lists.h"
#include "engine/reports/page.h"
#include "engine/reports/page_space.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/undo/edits.h"
#include "platform/drawing/canvas.h"

namespace {

constexpr double kStripMargin = 10;  // left of the staff

}  // namespace

StStaffAlone::StStaffAlone(int16_t staff) {
    if (depth_++) return;
    const StUndoOff off;
    DeleteIUList(kTemporaryStaves, false);
    INSTUSED slot;
    slot.staff = staff;
    AppendIU(kTemporaryStaves, 0, slot);
}

StStaffAlone::~StStaffAlone() {
    if (--depth_) return;
    const StUndoOff off;
    DeleteIUList(kTemporaryStaves, false);
    SetCurrentOrvenaDocumentDirtyFlag(dirty_before_);
}

void MusicStrip::Draw(platform::Canvas& canvas, EPage& page) const {
    const StUndoOff off;
    const StStaffAlone staff(wanted_.staff);
    GState::CurGState.SetDeviceUpperLeft(DUNIT(kStripMargin), DUNIT(top_));
    const OVPU reach(wanted_.one_measure ? 1.
                                         : (wanted_.width - kStripMargin) * kOvpuPerInch.value /
                                               HardContext().dots_per_inch_x);
    const ERECT area{0, 0, reach, 0};
    page.SetPageNum(0);
    const platform::Canvas::Scope scope(canvas);
    DrawScrollView(page, wanted_.measure, &area, kTemporaryStaves, 100);
}

void MusicStrip::LayOut(const Wanted& wanted) {
    wanted_ = wanted, top_ = 0;
    measures_.clear(), notes_.clear();
    platform::Canvas no_ink;
    const PaperPaint paint(no_ink);
    EPage page;
    const StCurrentEPage current(page);
    Draw(no_ink, page);
    if (page.cells.count() == 0) return;

    constexpr OVPU kFar = 10000;
    const auto x_of = [](const IMTRACKER& cell, OVPU x) {
        return double(cell.CellToDevice({cell.x + x, cell.topLine}).h);
    };
    const IMTRACKER& first = page.cells[0].cell;
    const double middle = double(first.CellToDevice({first.x, (first.topLine + first.bottomLine) / 2}).v);
    top_ = std::round(wanted.height / 2 - middle);
    for (const IMTREPORT& report : page.cells) {
        const IMTRACKER& cell = report.cell;
        const double left = x_of(cell, 0);
        if (left >= wanted.width) break;
        measures_.push_back({cell, left, x_of(cell, cell.width), (x_of(cell, kFar) - left) / double(kFar)});
        AddNotes(report);
    }
}

void MusicStrip::AddNotes(const IMTREPORT& report) {
    const int16_t measure = report.cell.measure;
    TGRAF frame;
    if (!frame.fetch_GHFRAME(wanted_.staff, measure, GetCurrentLayer(), true)) return;
    frame.ID_tgfnotes(false);
    frame.ghr_keynums(EKeySig(wanted_.staff, measure));
    for (int16_t i = 0; i < frame.CountEntries(); ++i) {
        const TENTRY& entry = *frame.entry(i);
        const auto drawn = std::ranges::find(report.entries, entry.entnum, &ENTREPORT::entnum);
        if (!entry.is_valid() || !entry.is_note() || drawn == report.entries.end()) continue;
        for (int16_t n = 0; n < entry.numNotes; ++n) {
            const auto id = int16_t(entry.notes[n].id());
            const int16_t at = drawn->GetNoteOffset(id);
            const EBOUNDRECT head = (at >= 0 ? drawn->notes[at].bounds : drawn->bounds);
            const EHPOINT place = page_to_device(
                {to_ovpu((head.left + head.right) / 2), to_ovpu((head.top + head.bottom) / 2)});
            notes_.push_back({entry.entnum,
                              id,
                              measure,
                              n,
                              entry.elldur,
                              entry.actdur,
                              entry.notes[n].tcd,
                              {double(place.h), double(place.v) + top_}});
        }
    }
}

void MusicStrip::Paint(platform::Canvas& canvas) const {
    const PaperPaint paint(canvas);
    EPage page;
    const StCurrentEPage current(page);
    Draw(canvas, page);
}

double MusicStrip::XOf(const Measure& measure, ODU position) const {
    return measure.left + double(measure.cell.IMTOduToOvpu(position, true)) * measure.dots_per_ovpu;
}

double MusicStrip::XOf(int16_t number, ODU position) const {
    const auto found = std::ranges::find(measures_, number, [](const Measure& m) { return m.cell.measure; });
    return found == measures_.end() ? 0 : XOf(*found, position);
}

MEASPOINT MusicStrip::TimeAt(double x) const {
    if (measures_.empty()) return {};
    const Measure* measure = &measures_.front();
    for (const Measure& next : measures_)
        if (next.left <= x) measure = &next;
    ODU before = measure->cell.IMTStartODU(), behind = measure->cell.IMTEndODU();
    while (before < behind) {
        const ODU half = before + (behind - before) / 2;
        XOf(*measure, half) < x ? void(before = half + 1) : void(behind = half);
    }
    return {measure->cell.measure, before};
}
