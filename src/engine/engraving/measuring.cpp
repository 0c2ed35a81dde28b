#include "engine/engraving/measuring.h"

#include <utility>

#include "engine/engraving/beams/beams.h"
#include "engine/engraving/notes/noteheads.h"
#include "engine/engraving/part_listener.h"
#include "engine/engraving/staff_frames.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/fonts/active_font.h"
#include "engine/records/callbacks.h"
#include "engine/records/drawing.h"
#include "engine/score/entries/note_details.h"
#include "engine/store/options/option_variables.h"

// What other passes have set, and where they gather the bounds of what they draw.
struct MeasuringScope::Before {
    const GState state = GState::CurGState;
    const OrvenaCallBackTable callbacks = std::exchange(OrvenaCallBacks, {});
    PartListener* const listener = std::exchange(gPartListener, nullptr);
    const uint16_t draw_flags = std::exchange(DrawFlags, uint16_t(kPassPage));
    ACTIVEFONT font;
    EOBJDATA outermost;
};

MeasuringScope::MeasuringScope() : before_(new Before) {
    GState& state = GState::CurGState;
    before_->font = state.SetOutputState(kOutputLayout).font;
    state.ResetOrvenaScaling(100);
    state.music_left = 0;
    state.bounds_only = true;
    state.clip_band.on = false;
    before_->outermost.StartOrvenaObject(kObjectAny);
}

MeasuringScope::~MeasuringScope() {
    before_->outermost.EndOrvenaObject(false);
    GetGraphicsContext().font = before_->font;
    GState::CurGState = before_->state;
    OrvenaCallBacks = before_->callbacks;
    gPartListener = before_->listener;
    DrawFlags = before_->draw_flags;
}

void MeasureEntry(STGRAF& staff, int16_t index, bool beamed, const EntryPass& pass, ENTRYBOUNDRECTS& drawn,
                  Entry_Attached_Table& items) {
    const SAVEFONT font;
    const TENTRY& entry = *staff.frame().entry(index);
    const int percent = (entry.flags & kHasNoteAlterations ? LoadEntrySize(entry.entnum) : 100) *
                        (!entry.IsGraceNote()               ? 100
                         : entry.noteheadMode == kTablature ? TABGRACEPERC
                                                            : GRACEPERC);
    const EntryPass alone = pass.with(uint16_t(pass.flags | kPassAlone | kPassWithoutReports));
    const auto measure = [&] {
        SetStrokeExtra(staff.frame(), index, index, pass.key);
        staff.edraw(index, !beamed, alone, nullptr, &drawn, &items);
    };
    if (percent == 100 * 100) return measure();
    const ESCALING scaling;
    GState::CurGState.SetFontScalingRelative_Float(float(percent) / 100);
    measure();
}

std::vector<bool> FindBeamedEntries(LTGRAF& frame) {
    std::vector<bool> beamed(size_t(frame.CountEntries()));
    for (int16_t first = 0; first < frame.CountEntries(); ++first) {
        if (beamed[size_t(first)] || frame.entry(first)->duration >= kQuarterNote) continue;
        bool grace = false;
        const int16_t last = group_entries(frame, first, &grace);
        if (last == first) continue;
        const bool up = calcbeam(frame, first, last, grace).up;
        for (int16_t i = first; i >= 0 && i <= last; i = frame.NextEntryVoice(i)) {
            TENTRY& entry = *frame.entry(i);
            if (entry.IsGraceNote() != grace) continue;
            beamed[size_t(i)] = true;
            set_bits(entry.flags, kStemUp, up);
        }
    }
    return beamed;
}
