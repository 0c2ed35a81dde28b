#include "engine/score/pitch/clefs.h"

#include <algorithm>

#include "engine/records/tags.h"
#include "engine/score/frames/cells.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"

namespace {

constexpr CLEFMODE clef_mode(bool mode1, bool mode2) {
    return mode2 ? kClefAlwaysOwnSize : mode1 ? kClefAlways : kClefWhenChanged;
}

int16_t legal_clef(int16_t clef) { return clef >= 0 && clef < kClefs ? clef : uDEFCLEF; }

}  // namespace

CLEFMODE CLEFENUM::GetClefMode() const {
    return clef_mode(flags & kClefChangeMode1, flags & kClefChangeMode2);
}
void CLEFENUM::SetClefMode(CLEFMODE mode) {
    set_bits(flags, kClefChangeMode1, mode == kClefAlways);
    set_bits(flags, kClefChangeMode2, mode == kClefAlwaysOwnSize);
}

CLEFMODE GFHOLD::GetClefMode() const { return clef_mode(flags & kCellClefMode1, flags & kCellClefMode2); }
void GFHOLD::SetClefMode(CLEFMODE mode) {
    set_bits(flags, kCellClefMode1, mode == kClefAlways);
    set_bits(flags, kCellClefMode2, mode == kClefAlwaysOwnSize);
}

bool GFHOLD::TestClefList() const {
    return flags & kCellHasClefList && clef && ExistOther(kClefListTag, uint16_t(clef));
}

bool GFHOLD::GetMidMeasureClef(int16_t index, CLEFENUM* out) const {
    return TestClefList() && LoadOther(kClefListTag, uint16_t(clef), index, out);
}

bool GFHOLD::DeleteClefList() {
    if (!(flags & kCellHasClefList)) return false;
    DeleteOthersMultiple(kClefListTag, uint16_t(clef));
    set_bits(flags, kCellHasClefList, false);
    clef = 0;
    return true;
}

int16_t GetCurrentClef(int16_t staff, int16_t measure, ODU position, const STAFFSPEC* definition,
                       int16_t index, MIDCLEFDATA* found, ClefLook* look, const GFHOLD* cell) {
    ClefLook ignored;
    ClefLook& shown = look ? *look : ignored;
    shown = {kClefWhenChanged, uEMCPERCENT, false};
    if (found) *found = {};

    if (staff && measure >= 1) {
        GFHOLD stored;
        if (!cell && stored.LoadGFHOLD(staff, measure)) cell = &stored;
        if (cell && cell->TestClefList()) {
            // The last one that starts at or before the position, unless one was asked for.
            CLEFENUM change, next;
            int16_t i = 0;
            if (index == -1 || !cell->GetMidMeasureClef(index, &change)) {
                cell->GetMidMeasureClef(0, &change);
                while (cell->GetMidMeasureClef(int16_t(i + 1), &next) && ODU(next.position) <= position)
                    change = next, ++i;
            } else {
                i = index;
            }
            if (found) *found = {change, measure, i, true};
            shown = {change.GetClefMode(), change.percent, (change.flags & kClefChangeHidden) != 0};
            return legal_clef(change.clef);
        }
        if (cell && !(cell->flags & kCellHasClefList)) {
            shown = {cell->GetClefMode(), cell->percent, (cell->flags & kCellClefHidden) != 0};
            return legal_clef(cell->clef);
        }
        // Without a cell, or with a damaged one, the clef before goes on.
        int16_t before = measure;
        while (GFHOLD::load_before(staff, before, stored)) {
            CLEFENUM change;
            if (!(stored.flags & kCellHasClefList)) return legal_clef(stored.clef);
            if (stored.GetMidMeasureClef(int16_t(CountOtherIncis(kClefListTag, uint16_t(stored.clef)) - 1),
                                         &change))
                return legal_clef(change.clef);
        }
    }
    STAFFSPEC loaded;
    if (!definition && loaded.LoadStaffSpec(staff, 1, 0)) definition = &loaded;
    return definition ? legal_clef(definition->first_clef()) : uDEFCLEF;
}

int16_t GetTransposedClef(int16_t staff, int16_t measure, ODU position, int16_t* index,
                          const STAFFSPEC* definition, ClefLook* look, const GFHOLD* cell) {
    STAFFSPEC loaded;
    if (!definition) loaded.LoadStaffSpec(staff, measure, position), definition = &loaded;
    if (index) *index = -1;
    if (definition->DoTransposedClef()) {
        if (look) *look = {kClefWhenChanged, uEMCPERCENT, false};
        return legal_clef(definition->transposed_clef());
    }
    MIDCLEFDATA found;
    const int16_t clef = GetCurrentClef(staff, measure, position, definition, -1, &found, look, cell);
    if (index && found.found) *index = found.index;
    return clef;
}
