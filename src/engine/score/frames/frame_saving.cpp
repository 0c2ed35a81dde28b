#include <algorithm>

#include "engine/records/tags.h"
#include "engine/score/asks.h"
#include "engine/score/entries/created_entries.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/frames/tie_settling.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff_flags.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/open_edit.h"
#include "engine/utility/exceptions.h"
#include "platform/refusal.h"

constexpr int32_t kScoreIsFull = 29202;  // the alert

bool LTGRAF::tgf_ENTRY(int32_t previous, int32_t next) {
    if (!entry(0) || !entry(0)->is_valid()) return false;
    ID_tgfnotes(false);
    for (int16_t i = 0; entry(i) && entry(i)->is_valid(); ++i) {
        TENTRY& stored = *entry(i);
        const int16_t follower = NextEntry(i);
        const bool selected = stored.IsSelectedEntry();
        // A shape may have gone with its other end since the frame was loaded.
        if (stored.entnum && stored.flags2 & kHasSmartShapes)
            ClearEmptyDetailFlags(stored.entnum, stored.flags, stored.flags2, 0, kHasSmartShapes);
        previous = stored.SaveTENTRY(stored.entnum, previous, follower < 0 ? next : entry(follower)->entnum);
        if (!previous) return false;
        stored.entnum = previous;
        if (selected) TENTRY::selEntNum = previous;
    }
    return true;
}

// A frame's own records: the start of its music when that isn't the measure's, then its entries.
static void save_frame_record(uint16_t frame, ODU start, int32_t first, int32_t last) {
    FRAMESPEC records[2] = {{start.value, 0, kFrameStartsLater}, {first, last, 0}};
    const int from = start > 0 ? 0 : 1;
    SaveAllOthers(kFrameTag, frame, records + from, 2 - from);
}

void TGRAF::SaveTGRAF(int16_t staff, int16_t measure, int16_t layer, GFHOLD* given, CheckTiesParmVals ties,
                      bool trim_to_pickup, bool update_hyphens, bool tap_tempo) {
    if (created_ && !created_->empty()) return;
    if (layer < 0 || layer >= kLayers || (staff == kTapTempoStaff && layer != 0)) return;
    ReverseEnharmonicSpelling(staff, measure);

    GFHOLD loaded;
    GFHOLD& cell = given ? *given : loaded;
    if (!given && !cell.LoadGFHOLD(staff, measure)) cell.clef = GetCurrentClef(staff, measure, 0);

    int32_t previous = 0, next = 0, ignored;
    if (measure > 1) GetFramesEntryBounds(staff, int16_t(measure - 1), layer, ignored, previous);
    GetFramesEntryBounds(staff, int16_t(measure + 1), layer, next, ignored);
    const ODU duration = TIMESIG(staff, measure).CalcTotalDuration();
    const ODU pickup = duration - GetMeasureStart(measure);
    if (trim_to_pickup && pickup < duration)
        for (relDur(0, true); CountEntries() > 0 && CalcTotalElapsedDuration() > pickup; relDur(0, true))
            DeleteTGFEntry(0, true, true, true);
    if (ties != kLeaveTies) {
        set_positions(measure, 0, true);
        if (CheckEntryTies(previous, next, staff, measure, duration, ties))
            harm_const(staff, measure, false, nullptr, true);
    }

    NoteTiesToSettle(*this, previous, staff, measure, layer);
    NoteChangedMusic(staff, measure);

    uint16_t& frame = cell.frames[layer];
    if (CountEntries() > 0) {
        if (!tgf_ENTRY(previous, next)) throw KCException("An entry could not be stored.");
        int16_t last = 0;
        while (NextEntry(last) >= 0) ++last;
        if (!frame) frame = GetNewOthersCmper(kFrameTag, 1, 65533, true);
        if (!frame) throw platform::Refusal(platform::alert(kScoreIsFull));
        set_positions(measure, 0, true);
        const ODU start = measure == 1 ? std::min(entry(0)->elldur, GetMeasureStart(measure)) : ODU(0);
        save_frame_record(frame, start, entry(0)->entnum, entry(last)->entnum);
        cell.SafeSaveGFHOLD(staff, measure);
    } else if (frame) {
        cell.SafeSaveGFHOLD(staff, measure);
        del_FRAME(staff, measure, frame);
        frame = 0;
    }

    if (staff == kTapTempoStaff && tap_tempo) {
        TGRAF fitted = *this;
        fitted.CoerceTapTempoTGRAF(measure, frame);
        fitted.SaveTGRAF(staff, measure, layer, nullptr, ties, trim_to_pickup, update_hyphens, false);
        return;
    }
    ApplyEnharmonicSpelling(EKeySig(staff, measure));
    if (!update_hyphens) return;
    UpdateLyricHyphens(staff, measure);
    // Saved once more, the frame would take back what that did to the stored entries.
    for (int16_t i = 0; i < CountEntries(); ++i)
        set_bits(entry(i)->flags2, kHasSmartShapes, (HENTRY(entry(i)->entnum).flags2 & kHasSmartShapes) != 0);
}
