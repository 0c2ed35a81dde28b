#include "engine/files/conversion/staves/staff_records.h"
#include "engine/files/conversion/staves/staff_steps.h"

using namespace conversion;

// The barlines of groups, and how their names stand.

void ModifyNEWGROUP(Conversion&) {
    constexpr uint16_t kOwnBarline = 0x0008, kKept = 0xFF01;
    change_groups([](NEWGROUP& group) {
        const uint16_t old = group.groupFlags;
        const int style = get_field<1, 2>(old);
        group.barlineFlags = old & 0x00F0;  // the kind of barline
        if (style < 3) set_field<8, 2>(group.barlineFlags, style);
        group.SetIndependentBarline((old & kOwnBarline) != 0);
        group.groupFlags = old & kKept;
    });
}

void ConvertNEWGROUP(Conversion&) {
    constexpr auto alignment_of = [](JUSTIFY justification) {
        return justification == kJustifyFull ? kAlignCentre : HRZALIGN(justification);
    };
    change_groups([=](NEWGROUP& group) {
        const uint16_t old = group.barlineFlags;
        group.barlineFlags = old & 0xF003;
        set_field<3, 2>(group.barlineFlags, get_field<2, 2>(old));  // justification of the short name
        set_field<6, 6>(group.barlineFlags, get_field<4, 6>(old));  // kind and style of the barline
        group.nameFlags = 0;
        group.SetAlignFull(alignment_of(group.GetJustifyFull()));
        group.SetAlignAbrv(alignment_of(group.GetJustifyAbrv()));
    });
}
