#include "engine/engraving/notes/cross_staff.h"

#include "engine/records/note.h"
#include "engine/score/asks.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/pages/systems.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"

std::optional<CrossStaff> cross_serch(int32_t entry, ODU position, const ENOTE& note, int16_t staff,
                                      int16_t measure, uint16_t list, int16_t system, OVPU reference) {
    CROSSSTAF record;
    if (record.fetch_cross(entry, int16_t(note.id())) < 0 || record.staff == staff) return {};
    const uint16_t staves = GetIUListOfSystem(system, list);
    INSTUSED own, other;
    STAFFSPEC definition;
    if (!GetIUSlotFromInst(staves, staff, kStaffTrack, &own) ||
        !GetIUSlotFromInst(staves, record.staff, kStaffTrack, &other) ||
        !definition.LoadStaffSpec(record.staff, measure, position))
        return {};

    const int16_t own_size = std::max<int16_t>(GetStaffPerc(system, staff), 1);
    const int16_t other_size = GetStaffPerc(system, record.staff);
    const auto shown = [&](OVPU length) { return scaled(length, other_size, own_size); };
    const int16_t clef = GetTransposedClef(record.staff, measure, position, nullptr, &definition);
    CrossStaff found;
    found.staff = record.staff;
    found.reference = reference + scaled(other.separation - own.separation, 100, own_size);
    found.topLine = found.reference + shown(definition.GetStaffTopOVPU(0));
    found.bottomLine = found.reference + shown(definition.GetStaffBottomOVPU(0));
    found.space = shown(definition.GetLineSpacing());
    found.middleC =
        found.reference + shown(definition.GetLineSpacing() / 2 * ClefChart[size_t(clef)].middleC);
    return found;
}

OVPU crosshadj(int32_t entry, ODU position, const ENOTE& note, OVPU height, int16_t staff, int16_t measure,
               uint16_t list, int16_t system, int16_t clef, OVPU top, int32_t& location) {
    const STAFFSPEC own(staff, measure, position);
    const auto found = cross_serch(entry, position, note, staff, measure, list, system, top);
    if (!found) {
        const OVPU over_top = height + own.GetLineSpacing() / 2 * ClefChart[size_t(clef)].middleC;
        location = own.GetStaffLocation(over_top);
        return top + over_top;
    }
    const OVPU y = found->middleC + scaled(height, found->space.value, own.GetLineSpacing().value);
    const STAFFSPEC shown_on(found->staff, measure, position);
    location = shown_on.GetStaffLocation(
        scaled(y - found->reference, shown_on.GetLineSpacing().value, std::max(found->space.value, 1)));
    return y;
}
