#include "app/settings/signatures/metre_preview.h"

#include <algorithm>

#include "app/dialogs/display.h"
#include "engine/engraving/signs/signs.h"
#include "engine/engraving/signs/staff_lines.h"
#include "engine/engraving/staff_frames.h"
#include "engine/engraving/ties/ties.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/records/rounding.h"
#include "engine/reports/drawing_state.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/composite_metre.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr int kMostPreviewNotes = 128;

// The units of a beat are tied to one another.
TGRAF notes_on_beats(const TIMESIG& metre) {
    constexpr int kStepOfA = 5;
    std::vector<MetreBeat> beats;
    ExpandBeats(metre, beats);
    TGRAF frame;
    for (const MetreBeat& beat : beats)
        for (int unit = 0; unit < beat.divisions && frame.CountEntries() < kMostPreviewNotes; ++unit) {
            TENTRY entry;
            entry.entnum = -1 - frame.CountEntries();  // of no document; ties find their ends by it
            entry.flags = kValidEntry | kNoteEntry;
            set_bits(entry.flags, kBeamStart, unit == 0);
            entry.duration = std::clamp(
                std::min(beat.divisions > 1 ? beat.unit : beat.duration, beat.duration - beat.unit * unit),
                kQuarterNote / 32, 2 * kWholeNote);
            entry.numNotes = 1;
            ENOTE& note = entry.notes[0];
            note.tcd = pitch_code(kStepOfA, 0);
            note.set(kTieEnd, unit > 0), note.set(kTieStart, unit + 1 < beat.divisions);
            frame.AddTGFEntry(entry);
        }
    frame.relDur(0, true);
    return frame;
}

void draw_beats(const TIMESIG& metre, const STAFFSPEC& definition, OVPU left, OVPU right, OVPU top_line) {
    constexpr ODU kAll = LTGRAF::kWholeFrame;
    const EKeySig& key = GlobalKey_CMajor();
    STGRAF staff;
    TGRAF& frame = staff.frame() = notes_on_beats(metre);
    frame.InitClefs(0, 0, kAll);
    frame.SetupNoteheadFont(definition, 0, kAll);
    frame.SetupStaffClefHval(0, 0, staff.staff, 0, definition, key, top_line, 0, kAll);
    const ODU length = std::max(frame.CalcTotalElapsedDuration(), ODU(1));
    for (TENTRY& entry : frame.entries)
        entry.hpos = left + OVPU(scaled((right - left).value, entry.elldur.value, length.value));
    const MDRAW_TIE_INFO ties{{}, 0, right};
    staff.mdraw(kPassTies, ORVENASTATE(), metre, key, &ties);
}

}  // namespace

intptr_t TIFrameProc(ControlRef control, unsigned message, intptr_t wParam, intptr_t lParam, void* data) {
    constexpr float kPercent = 125;
    constexpr OVPU kSide = 36;
    EHRECT place;
    if (message != WM_PAINT || !GetCntlClientRect(control, place))
        return DefCntlProc(control, message, wParam, lParam);
    const TIMESIG& metre = *static_cast<const TIMESIG*>(data);
    const PaintScope paint(paint_canvas(lParam), kPercent);
    const GrafGlobals at_origin;
    const STAFFSPEC definition;
    const ERECT box = GState::CurGState.EHRECTtoERECT(place);
    const OVPU top_line = (box.top + box.bottom) / 2 + 2 * kStaffSpace, right = box.right - kSide;
    OVPU x = box.left + kSide;
    DrawFiveLineStaff(top_line, x, right);
    x = drawclef(ClefChart[0], x + OVPU(DefMusSepar.beforeClef), top_line, 100, 0, kDrawSign);
    x = DrawTimeSig(metre, x + OVPU(DefMusSepar.afterClef), top_line, definition, kDrawSign) + kSide;
    if (x < right - kSide) draw_beats(metre, definition, x, right - kSide, top_line);
    return 1;
}
