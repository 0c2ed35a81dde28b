#include "engine/score/articulations.h"
#include "engine/score/beat_chart.h"
#include "engine/score/chords.h"
#include "engine/score/expression_assignments.h"
#include "engine/score/frame.h"
#include "engine/score/key.h"
#include "engine/score/note_details.h"
#include "engine/score/staff.h"
#include "engine/score/staff_slots.h"

// What drawing asks of the score that isn't built yet. Who writes a body deletes its lines here.

// ---- Nothing hangs on entries, and all have the same size.
bool ArticAssign::LoadArticAssign(int32_t, int16_t, int16_t*) { return false; }
ChordAssign::ChordAssign() = default;
bool ChordAssign::LoadChordAssign(int32_t, int16_t, int16_t*) { return false; }
bool NoteExprAssign::LoadExprAssign(int32_t, int16_t, int16_t*) { return false; }
int16_t LoadEntrySize(int32_t) { return 100; }

// ---- Keys have no signs of their own; transposing staves show the pitch that sounds.
bool EKeySig::GetAccidentalSymbol(int, ORVENAFONT&, char*, std::size_t) const { return false; }
bool LTGRAF::Transpose(ODU, ODU, int16_t, bool, const EKeySig&, const EKeySig&, bool, bool) { return false; }

// ---- Music spreads evenly in time.
OVPU OduToOvpuExt(int16_t, ODU position, uint16_t, OVPU width, ODU duration, OVPU front, uint16_t flags) {
    const OVPU x = OVPU(scaled(position.value, width.value, duration.value));
    return flags & kFromMusicStart ? x : x + front;
}

// ---- Staves stay the same within a measure.
bool STAFFRANGELIST::LoadStaffRangeList(int16_t staff, int16_t measure) {
    SetSize(1);
    return (*this)[0].definition.LoadStaffSpec(staff, measure, 0);
}
const STAFFSPEC& STAFFRANGELIST::GetStaffSpec(ODU) const { return (*this)[0].definition; }
int16_t IULIST::Load(uint16_t list) {
    SetSize(0);
    INSTUSED slot;
    for (int16_t i = 0; slot.Load(list, i); ++i) AddItem(slot);
    return int16_t(count());
}
