#include <algorithm>

#include "engine/files/conversion/early/old_slots.h"
#include "engine/files/conversion/early/staff_list_steps.h"
#include "engine/records/bits.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/staves/staff_record.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/store/tags.h"

namespace {

constexpr int16_t kOldLineTag = 256;

struct OldLines {
    uint16_t tablature;
    int16_t lines;
    int16_t notehead_font;
    uint16_t notehead_size;
    uint16_t flags;
    int16_t reserved;
};

// A negative number of lines meant a single one, that far down.
void set_lines(STAFFSPEC_BASE& staff, int lines) {
    constexpr int kSpace = 24, kLowest = 16;
    if (lines < 0) {
        const int line = std::min(-lines, kLowest);
        staff.SetCustomStaffLines(1u << (STAFFSPEC_BASE::kReferenceLineBit + line - 1));
        staff.topBarlineOffset = int16_t(kSpace * (line - 1));
    } else if (lines == 1) {
        staff.SetCustomStaffLines(1u << (STAFFSPEC_BASE::kReferenceLineBit + 2));
        staff.topBarlineOffset = 2 * kSpace;
        staff.bottomBarlineOffset = -2 * kSpace;
    } else {
        staff.SetNormalStaffLines(int16_t(lines));
    }
}

// The staff position of rests followed from the clef's own place.
int16_t place_of_rests(const STAFFSPEC_BASE& staff) {
    constexpr int kClefsThen = 8;
    const bool transposed = (staff.transposition.word & STAFF_TRANSPOSITION::kShowsOtherClef) != 0;
    const int clef = transposed ? staff.transposed_clef() : staff.first_clef();
    struct {
        int16_t middle_c, shift, reserved[4];
    } definition;
    if (clef >= kClefsThen || !LoadOther(MakeGlobalNumericTag(28 + clef), kOptionsCmper, 0, &definition))
        return -4;
    return saturated<int8_t>(definition.middle_c + definition.shift);
}

}  // namespace

void ConvertIspecAndInstatts(Conversion&) {
    constexpr uint16_t kTranspositionBits = 0xEFFF, kHasLines = 0x0040;
    for (eOtherKey key; key.SweepOthers(kStaffTag); key.inci = kAfterLastInci) {
        OldStaffAttributes old;
        LoadOther(kStaffTag, key.cmper, 0, &old);
        STAFFSPEC_BASE staff;
        staff.clefs = old.clefs;
        staff.transposition.word = old.transposition & kTranspositionBits;
        staff.staffOptions = old.options;

        OldLines lines;
        const bool has_lines = LoadOther(kOldLineTag, key.cmper, 0, &lines);
        set_lines(staff, has_lines && lines.flags & kHasLines ? lines.lines : 5);
        staff.tabFretOffsets = lines.tablature;
        staff.noteheadFont = lines.notehead_font;
        staff.noteheadFontSizeEfx = lines.notehead_size;
        staff.staffFlags = lines.flags & ~kHasLines;

        staff.referenceLine = place_of_rests(staff);
        const auto byte = uint8_t(staff.referenceLine);
        staff.restOffsetsLong = staff.restOffsetsShort = uint16_t(byte << 8 | byte);
        SaveArrayToOthers(kStaffTag, key.cmper, 0, &staff, STAFFSPEC_BASE::kOldBytes);
    }
    SweepDeleteOthers(kOldLineTag);
}
