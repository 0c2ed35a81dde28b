// Dragging and nudging the handles of a tuplet.
#include "app/shell/current_view.h"
#include "app/tools/nudges.h"
#include "app/tools/selection_table.h"
#include "app/tools/tuplets/tuplet_edits.h"
#include "engine/engraving/beams/tuplet_signs.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "platform/event.h"
#include "texts/2400-tuplet-edits.h"

namespace {

// Moves a handle from where it stood when this was made. Needs an open edit.
class TupletMove {
public:
    explicit TupletMove(const TupSelection& which) : which_(which) {
        loaded_ = before_.LoadTupletDef(which.entry, which.index) &&
                  find_imt(which.staff, which.measure, &cell_) >= 0;
    }

    void TUPalt_select(EHPOINT dots) const {
        if (!loaded_) return;
        const ESCALING scaling(float(cell_.staffScale) / 100);
        EPOINT by;
        if (before_.tupStyle & kTupletMovesSideways) SetHardwareNudgeX(dots.h, by.x);
        SetHardwareNudgeY(dots.v, by.y);
        moved(by).SaveTupletDef(which_.entry, which_.index, false, kLinkPositions);
    }

private:
    static void shift(int16_t& offset, OVPU by) { offset = saturated<int16_t>(int64_t(offset) + by.value); }
    OVPU outwards(OVPU up) const { return which_.above ? up : -up; }

    TUPLETDEF moved(EPOINT by) const {
        TUPLETDEF tuplet = before_;
        // Else the first steps would only use up the push out of the staff.
        if (by.y != 0) shift(tuplet.tupVert, outwards(which_.pushed));
        const OVPU out = outwards(by.y);
        const bool equal_ends = tuplet.tupStyle & kTupletEqualEnds;
        switch (which_.handle) {
            case kTupletNumberHandle:
                shift(tuplet.brackHorz, -by.x), shift(tuplet.brackVert, -out);
                [[fallthrough]];
            case kWholeTupletHandle:
                shift(tuplet.tupHorz, by.x), shift(tuplet.tupVert, out);
                break;
            case kTupletBracketHandle:
                shift(tuplet.brackHorz, by.x), shift(tuplet.brackVert, out);
                break;
            case kTupletSlopeHandle:
                // The bracket turns about its middle; a level one only rises.
                if (tuplet.tupFlags & kTupletLevel) {
                    shift(tuplet.brackVert, out);
                } else {
                    shift(tuplet.slope, 2 * (CanFlipTuplet(tuplet) ? out : by.y));
                    shift(tuplet.brackVert, -out);
                }
                break;
            case kTupletLeftEndHandle:
                shift(tuplet.leftExtend, by.x), shift(tuplet.leftHook, out);
                if (equal_ends) shift(tuplet.rightHook, out);
                break;
            case kTupletRightEndHandle:
                shift(tuplet.rightExtend, by.x), shift(tuplet.rightHook, out);
                if (equal_ends) shift(tuplet.leftHook, out);
                break;
        }
        return tuplet;
    }

    const TupSelection which_;
    TUPLETDEF before_;
    IMTRACKER cell_;
    bool loaded_;
};

void move_tuplet_by(const TupSelection& which, EHPOINT dots, int32_t undo_name) {
    Edit edit(undo_name);
    TupletMove(which).TUPalt_select(dots);
    if (edit.end()) NewUpdateMusicView(kUpdateSoon);
}

}  // namespace

void DragTuplet(const TupSelection& which, EHPOINT start) {
    const TupletMove move(which);
    Edit edit(kUndoDragTuplet);
    TrackMouse(start, kConstrainByShift, [&](const DragState& drag) {
        move.TUPalt_select(drag.total.dots);
        NewUpdateMusicView(kUpdateNow | kUpdateCurrentWindow);
        SelectTable().DrawSelectionCrosshairs(true);
        return true;
    });
    SelectTable().DrawSelectionCrosshairs(false);
    if (edit.end()) NewUpdateMusicView(kUpdateSoon);
}

void TP_DoNudge(const TupSelection& which, int32_t arrow) {
    move_tuplet_by(which, DotOfArrow(arrow), kUndoNudgeTuplet);
}

bool TupletDragHelper::EndDrag(EHPOINT start, EHPOINT end, bool moved) {
    if (moved) move_tuplet_by(tuplet_, {end.v - start.v, end.h - start.h}, kUndoDragTuplet);
    return true;
}
