#include "app/tools/mirrors/frame_pane.h"

#include <cmath>

#include "engine/engraving/placing.h"
#include "engine/engraving/signs/signs.h"
#include "engine/engraving/signs/staff_lines.h"
#include "engine/engraving/ties/ties.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/records/measure_data.h"
#include "engine/reports/drawing_state.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr float kHandle = 24;                          // a side of the square, OVPU
constexpr OVPU kMiddleOfHead = 14;                     // from an entry's place
constexpr OVPU kBeforeMusic = 160, kBehindMusic = 60;  // for the clef, and the last notehead

}  // namespace

void FramePane::Show(int16_t staff, int16_t measure, uint16_t frame) {
    constexpr ODU kAll = LTGRAF::kWholeFrame;
    const STAFFSPEC definition(staff, measure, 0);
    const EKeySig key(staff, measure, &definition);
    drawn_ = STGRAF(staff, 0, measure);
    TGRAF& music = drawn_.frames[0];
    if (frame && music.frame_tgf(staff, measure, frame, true, &definition, true)) {
        music.ID_tgfnotes(false);
        music.fre_elDur(frame, true);
        music.InitClefs(GetCurrentClef(staff, measure, 0), 0, kAll);
        music.tgf_resec(key);
        music.harm_const(staff, measure, false, &key, true);
        music.SetupNoteheadFont(definition, 0, kAll);
        music.SetupStaffClefHval(0, 0, staff, measure, definition, key, kTopLine, 0, kAll);
        scale_pos(music, {.width = kRight - kLeft - kBeforeMusic - kBehindMusic}, TIMESIG(staff, measure),
                  true, kPositionByTime, 0, key, false);
        for (TENTRY& entry : music.entries) entry.hpos += kLeft + kBeforeMusic;
    }
    Redraw();
}

void FramePane::draw() {
    const int16_t staff = drawn_.staff, measure = drawn_.measure;
    const EKeySig key(staff, measure);
    DrawFiveLineStaff(kTopLine, kLeft, kRight);
    drawclef(ClefChart[size_t(GetCurrentClef(staff, measure, 0))], kLeft + OVPU(24), kTopLine, 100, 0,
             kDrawSign);
    const MDRAW_TIE_INFO ties{{}, 0, kRight};
    if (music().CountEntries()) drawn_.mdraw(kPassTies, ORVENASTATE(), TIMESIG(staff, measure), key, &ties);
}

float FramePane::x_of(int16_t entry) const {
    if (const TENTRY* found = music().entry(entry)) return EFLOAT(found->hpos + kMiddleOfHead);
    return EFLOAT(kRight - kBehindMusic / 2);
}

FPOINT FramePane::place_of(int16_t entry, int16_t note) const {
    const TENTRY& found = *music().entry(entry);
    return {x_of(entry), EFLOAT(found.staffBase + found.noteOffsets[note])};
}

void FramePane::draw_handle(FPOINT place, bool on) {
    const auto square = [place](float side, const ECOLOR& color) {
        SetTrueOrvenaColor(color);
        GetGraphicsContext().EGC_Rectangle(place.x - side / 2, place.y - side / 2, side, side, 0, true);
    };
    const SAVECOLOR color;
    square(kHandle, ECOLOR_BLACK);
    square(kHandle * 3 / 4, ECOLOR_WHITE);
    if (on) square(kHandle / 2, ECOLOR_BLACK);
}

bool FramePane::is_at_handle(FPOINT place, FPOINT handle) {
    return std::abs(place.x - handle.x) <= kHandle && std::abs(place.y - handle.y) <= kHandle / 2;
}
