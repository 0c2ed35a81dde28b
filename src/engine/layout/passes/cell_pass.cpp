#include "engine/layout/passes/cell_pass.h"

#include <utility>

#include "engine/engraving/staff_frames.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/pages/separations.h"
#include "engine/store/options/option_variables.h"

namespace {

OVPU front_of(const MEASUREPASS& pass) { return OVPU(GetFrontMusicSepar(DefMusSepar, pass.record)); }
OVPU back_of(const MEASUREPASS& pass) { return OVPU(GetBackMusicSepar(DefMusSepar, pass.record)); }
bool is_piece(const MEASUREPASS& pass) { return pass.is_continued() || pass.is_cut(); }

OVPU stored_music_width(const MEASUREPASS& pass) {
    return OVPU(pass.record.width) - front_of(pass) - back_of(pass);
}

// From the start of the music.
OVPU place_in(const MEASUREPASS& pass, ODU time, OVPU music_width) {
    return OduToOvpuExt(pass.measure, time, pass.record.positioning(), music_width,
                        pass.record.GetMeasureDuration(), 0, kFromMusicStart);
}

}  // namespace

IMTREPORT* FindCell(const SSYSINFO& system, int16_t staff, int16_t measure) {
    if (!system.page) return nullptr;
    const StCurrentEPage current(*system.page);
    return GetIMTReport(FindSysIMT(system.tracker.system, staff, measure, nullptr));
}

StaffScale::StaffScale(const SSYSINFO& system, const ShownStaff& staff)
    : scaling_(float(scaled(system.tracker.systemScale, staff.percent, 100)) / 100),
      percent_(staff.percent) {}

CellPass::CellPass(const SSYSINFO& system, const ShownStaff& shown, const MEASUREPASS& pass)
    : StaffScale(system, shown),
      system(system),
      pass(pass),
      definition(shown.definition),
      staff(shown.staff),
      slot(shown.slot),
      markSlot(shown.markSlot),
      barlineX(own(pass.barlineX)),
      left(own(pass.left)),
      right(own(pass.right())),
      musicLeft(own(pass.left + front_of(pass))),
      musicRight(own(pass.right() - back_of(pass))),
      reference(own(shown.reference)),
      top(definition.GetStaffTopOVPU(reference)),
      report(FindCell(system, staff, pass.measure)),
      music_left_before_(std::exchange(GState::CurGState.music_left, musicLeft)),
      top_before_(SetTopStaffLinePos(top)) {}

CellPass::~CellPass() {
    GState::CurGState.music_left = music_left_before_;
    SetTopStaffLinePos(top_before_);
}

MusicPlace CellPass::music_place() const {
    if (!is_piece(pass)) {
        const OVPU width = musicRight - musicLeft;
        return {.width = width, .naturalWidth = scaled(width, 10000, pass.stretch), .reference = reference};
    }
    const OVPU natural = stored_music_width(pass);
    return {.width = stretched(natural),
            .naturalWidth = natural,
            .from = pass.is_continued() ? pass.splitStart - front_of(pass) : OVPU(),
            .to = pass.is_cut() ? pass.splitEnd - front_of(pass) : natural,
            .reference = reference};
}

OVPU CellPass::x_of(ODU time) const {
    if (!is_piece(pass)) return musicLeft + place_in(pass, time, musicRight - musicLeft);
    return musicLeft + stretched(place_in(pass, time, stored_music_width(pass)) - music_place().from);
}

bool CellPass::shows(ODU time) const {
    if (!is_piece(pass)) return true;
    const OVPU place = front_of(pass) + place_in(pass, time, stored_music_width(pass));
    return place >= pass.splitStart && (!pass.is_cut() || place < pass.splitEnd);
}
