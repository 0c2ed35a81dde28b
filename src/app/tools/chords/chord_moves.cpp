#include "app/tools/chords/chord_moves.h"

#include "app/shell/current_view.h"
#include "app/tools/nudges.h"
#include "app/tools/selection_table.h"
#include "engine/engraving/items/fretboards.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/chords/fret_presets.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/chords.h"
#include "engine/score/pages/parts.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/2300-chord-edits.h"

namespace {

constexpr OVPU kRoomForFretboards = 144, kFretboardsAboveChords = 102;

bool is_same_chord(const SELECTIONS& a, const SELECTIONS& b) {
    return a.tag == b.tag && a.GetEntryNumber() == b.GetEntryNumber() && a.inci == b.inci;
}

void move_offset(int16_t& offset, OVPU by) { offset = saturated<int16_t>(int64_t(offset) + by.value); }

}  // namespace

SELECTIONS* GetAssociatedFretboardHandle(const SELECTIONS& chord) {
    for (SELECTIONS& handle : SelectTable().active())
        if (handle.data[0] == kFretboardHandle && is_same_chord(handle, chord)) return &handle;
    return nullptr;
}

SELECTIONS* GetAssociatedChordHandle(const SELECTIONS& fretboard) {
    for (SELECTIONS& handle : SelectTable().active())
        if (handle.data[0] != kFretboardHandle && is_same_chord(handle, fretboard)) return &handle;
    return nullptr;
}

void AlterChordSelect(EHPOINT dots) {
    for (SELECTIONS& handle : SelectTable().selected()) {
        ChordAssign chord;
        IMTRACKER cell;
        if (handle.tag != kChordTag || !chord.LoadChordAssign(handle.GetEntryNumber(), handle.inci) ||
            find_imt(handle.data[1], handle.data[2], &cell) < 0)
            continue;
        const EPOINT by = DotsInStaff(dots, cell.staffScale);
        const bool is_fretboard = handle.data[0] == kFretboardHandle;
        move_offset(is_fretboard ? chord.fretHorz : chord.chordHorz, by.x);
        move_offset(is_fretboard ? chord.fretVert : chord.chordVert, by.y);
        chord.SaveChordAssign(handle.GetEntryNumber(), handle.inci);
        handle.MoveSelectHandle(dots.h, dots.v);
    }
}

bool ChordDragHelper::EndDrag(EHPOINT start, EHPOINT end, bool moved) {
    if (!moved) return true;
    Edit edit(kUndoDragChord);
    AlterChordSelect({end.v - start.v, end.h - start.h});
    edit.end();
    NewUpdateMusicView(kUpdateSoon);
    return true;
}

void ToggleGlobalShowFretboards() {
    const bool show = gFretboardOptions == 0;
    gFretboardOptions = show ? uint16_t(kFretboardsEverywhere | kFretboardWithoutBass) : uint16_t(0);
    PackGlobals();
    if (show) MakeOrvenaGuitarRecords();
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart shown(part);
        BASELINES chords;
        // A part that is linked goes along with the score.
        if (part && BASELINES::GetLinkState(kChordBaselineTag, 0, 0) > kPartlyLinked) continue;
        if (!chords.LoadBaselinesRecord(kChordBaselineTag, 0, 0)) continue;
        if (show) {
            BASELINES fretboards = chords;
            fretboards.displacement += kFretboardsAboveChords.value;
            fretboards.SaveBaselinesRecord(kFretboardBaselineTag, 0, 0);
        }
        chords.displacement += show ? kRoomForFretboards.value : -kRoomForFretboards.value;
        chords.SaveBaselinesRecord(kChordBaselineTag, 0, 0);
    }
    SelectTable().clr_select();
}
