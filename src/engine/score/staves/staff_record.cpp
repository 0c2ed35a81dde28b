#include "engine/score/staves/staff_record.h"

#include "engine/records/tags.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

STAFFSPEC_BASE::STAFFSPEC_BASE() { set_first_clef(uDEFCLEF); }

bool STAFFSPEC_BASE::LoadStaffSpecBase(int16_t staff) {
    if (staff > 0 && LoadArrayFromOthers(kStaffTag, uint16_t(staff), 0, this, sizeof *this) == sizeof *this)
        return true;
    *this = STAFFSPEC_BASE();
    return false;
}

bool STAFFSPEC_BASE::Exists(int16_t staff) { return staff > 0 && ExistOther(kStaffTag, uint16_t(staff)); }

bool STAFFSPEC_BASE::Sweep(int16_t& staff, bool forward) {
    eOtherKey key{kStaffTag, uint16_t(staff), forward ? kAfterLastInci : int16_t(0)};
    const bool found = key.SweepOthers(kStaffTag, 0, forward) && key.cmper > 0;
    if (found) staff = int16_t(key.cmper);
    return found;
}

int16_t STAFFSPEC_BASE::GetNewStaffNumber(IU_TRACK_TYPE track, int16_t minimum) {
    if (track != kAudioTrack)
        return int16_t(
            GetNewOthersCmper(kStaffTag, uint16_t(std::max<int16_t>(minimum, 1)), kTapTempoStaff, true));
    // Audio tracks take their numbers from the top.
    int16_t staff = 32000;
    while (staff > 0 && Exists(staff)) --staff;
    return staff;
}

bool STAFFSPEC_BASE::DoTransposedClef() const {
    return uDOTRANSPOSE && transposition.word & STAFF_TRANSPOSITION::kShowsOtherClef;
}

int16_t STAFFSPEC_BASE::GetRestAdjust(ODU duration) const {
    const uint16_t offsets = duration >= 4096 ? restOffsetsLong : restOffsetsShort;
    const bool longer = duration >= 8192 || (duration >= 2048 && duration < 4096);
    return int8_t(longer ? offsets : offsets >> 8);
}

STEM_DIRECTION STAFFSPEC_BASE::GetStemDirection() const {
    return has(kStemsForcedUp) ? kStemsAlwaysUp : has(kStemsForcedDown) ? kStemsAlwaysDown : kStemsNormal;
}
void STAFFSPEC_BASE::SetStemDirection(STEM_DIRECTION direction) {
    set_bits(stemSettings, kStemsForcedUp, direction == kStemsAlwaysUp);
    set_bits(stemSettings, kStemsForcedDown, direction == kStemsAlwaysDown);
}

ALTNOTSTUFF STAFFSPEC_BASE::GetAlternateNotationStuff() const {
    const auto flag = [this](int i) { return (altNotation >> (8 + i) & 1) != 0; };
    return {AlternateNotation(get_field<0, 4>(altNotation)),
            int16_t(get_field<4, 4>(altNotation)),
            flag(0),
            flag(1),
            flag(2),
            flag(3),
            flag(4),
            {flag(5), flag(6)}};
}
void STAFFSPEC_BASE::SetAlternateNotationStuff(const ALTNOTSTUFF& notation) {
    set_field<0, 4>(altNotation, notation.style);
    set_field<4, 4>(altNotation, notation.layer);
    const bool flags[] = {notation.showsOwnItems, notation.showsOtherLayers, notation.showsOtherItems,
                          notation.aboveStaff,    notation.byMetre,          notation.kept[0],
                          notation.kept[1]};
    for (int i = 0; i < 7; ++i) set_bits(altNotation, 0x0100 << i, flags[i]);
}

ORVENAFONT STAFFSPEC_BASE::GetOrvenaFont() const {
    return {noteheadFont, int16_t(noteheadFontSizeEfx >> 8), uint16_t(noteheadFontSizeEfx & 0xFF)};
}
void STAFFSPEC_BASE::SetOrvenaFont(const ORVENAFONT& font) {
    noteheadFont = font.id;
    noteheadFontSizeEfx = uint16_t(font.size << 8 | (font.effects & 0xFF));
}
