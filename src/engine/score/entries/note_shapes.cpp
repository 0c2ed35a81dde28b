#include "engine/score/entries/note_shapes.h"

#include <algorithm>
#include <vector>

#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/details.h"

NOTESHAPES_LIST ShapeNotes;

namespace {

// What a detail record holds of them.
struct StoredShapes {
    NOTESHAPES shapes;
    uint16_t reserved = 0;
};

uint16_t notehead(const NOTESHAPES_LIST& list, int16_t degree, uint16_t NOTESHAPES::*head,
                  MusicSymbol ordinary) {
    const NOTESHAPES* shapes = list.GetItemPtr(degree);
    return shapes && shapes->*head ? shapes->*head : MusicSymbols[ordinary];
}

}  // namespace

bool NOTESHAPES_LIST::Load(uint16_t cmper, int16_t tag) {
    SetSize(0);
    StoredShapes record;
    while (LoadDetail(tag, cmper, 0, int16_t(count()), &record)) AddItem(record.shapes);
    return count() > 0;
}
void NOTESHAPES_LIST::Save(uint16_t cmper, int16_t tag) const {
    std::vector<StoredShapes> records;
    for (const NOTESHAPES& shapes : *this) records.push_back({shapes});
    SaveAllDetails(tag, cmper, 0, records.data(), int(records.size()));
}
bool NOTESHAPES_LIST::DeleteNoteShapes(uint16_t cmper, int16_t tag) {
    return DeleteDetailsMultiple(tag, cmper, 0);
}

uint16_t NOTESHAPES_LIST::GetQuarterNoteHead(int16_t degree) const {
    return notehead(*this, degree, &NOTESHAPES::quarter, kSymbolQuarterHead);
}
uint16_t NOTESHAPES_LIST::GetHalfNoteHead(int16_t degree) const {
    return notehead(*this, degree, &NOTESHAPES::half, kSymbolHalfHead);
}
uint16_t NOTESHAPES_LIST::GetWholeNoteHead(int16_t degree) const {
    return notehead(*this, degree, &NOTESHAPES::whole, kSymbolWholeHead);
}
uint16_t NOTESHAPES_LIST::GetDoubleWholeNoteHead(int16_t degree) const {
    return notehead(*this, degree, &NOTESHAPES::doubleWhole, kSymbolDoubleWholeHead);
}

bool STAFFSPEC::SetShapeNotes() const {
    if (has(kStaffHasNoteShapes) && !is_percussion() && !is_tablature()) {
        ShapeNotes.Load(noteShapes.cmper, noteShapes.tag);
        return true;
    }
    if (DoShapeNotes) ShapeNotes.Load(0, kStaffNoteShapesTag);
    return DoShapeNotes;
}
