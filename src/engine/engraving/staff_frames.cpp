#include "engine/engraving/staff_frames.h"
#include "engine/engraving/part_listener.h"

#include "engine/engraving/beams/tuplet_signs.h"
#include "engine/engraving/notes/noteheads.h"
#include "engine/engraving/ties/ties.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/reports/drawing_state.h"
#include "engine/store/options/option_variables.h"

static ECOLOR_ITEM color_of(const ORVENASTATE& state) {
    return state.staff == ORVENASTATE::kNoRealStaff ? ECI_STAFF : ECOLOR_ITEM(ECI_LAYER_1 + state.layer);
}

void STGRAF::mdraw(uint16_t flags, const ORVENASTATE& state, const TIMESIG& metre, const EKeySig& key,
                   const MDRAW_TIE_INFO* ties) {
    const SAVECOLOR color;
    SetOrvenaColorFromItem(color_of(state));
    if (gPartListener) gPartListener->layer(layer);
    const EntryPass pass{state, metre, key, flags};
    const auto draw_entries = [&] {
        for (int16_t i = 0; i >= 0 && i < frame().CountEntries();) i = bemdec(i, pass);
    };
    if (ties) {
        TIELIST own(*ties);
        const StTieList receives(&own);
        draw_entries();
        own.Draw();
    } else {
        draw_entries();
    }
    DrawNewTuplets(*this);
    if (gPartListener) gPartListener->frame(frame(), state);
}

void STGRAF::grace(int16_t first, int16_t last, const EntryPass& pass) {
    const ESCALING scaling;
    const bool tablature = frame().entry(first)->noteheadMode == kTablature;
    GState::CurGState.SetFontScalingRelative_Float(tablature ? TABGRACEPERC : GRACEPERC);
    SetStrokeExtra(frame(), first, last, pass.key);
    if (first == last)
        edraw(first, true, pass);
    else
        beam(first, last, true, pass);
}
