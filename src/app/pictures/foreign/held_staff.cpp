#include "app/pictures/foreign/held_staff.h"

#include "app/editing/measures/new_staves.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"

HeldStaff::HeldStaff(int16_t id, ForeignStaffKind kind, std::vector<int16_t> staves)
    : id(id), kind(kind), staves(std::move(staves)) {}
HeldStaff::~HeldStaff() = default;

int HeldStaff::slot(int height, int voice) const {
    if (voice < 0 || voice >= kVoices) return -1;
    if (kind != kForeignTablature) return voice;
    const int strings = int(staves.size()), string = (2 * strings - height) / 2;
    return string >= 0 && string < strings ? voice + kVoices * string : -1;
}

int16_t AppendForeignStaff(const ForeignStaffLook& look) {
    const OVPU separation = look.separation == 0 ? GetDefaultStaffSepar() : look.separation;
    const int16_t number = AddStaves(kScoreStaves, 1, separation, 0, false);
    if (!number) return 0;
    STAFFSPEC staff(number);
    if (look.kind == kForeignRhythm) {
        staff.FactoryStaffSetup(kOneLine);
        staff.SetCustomStaffLines(0);
        ALTNOTSTUFF notation = staff.GetAlternateNotationStuff();
        notation.style = kRhythmicNotation;
        staff.SetAlternateNotationStuff(notation);
    }
    staff.staffOptions |= look.options;
    if (number > 1) staff.staffOptions |= kStaffRepeatsOnlyForced | kStaffHidesMeasureNumbers;
    staff.fullNameBlock = int16_t(look.name);
    staff.transposition = look.transposition;
    staff.SaveStaffSpec(number);
    if (look.options & (kStaffHasOwnKey | kStaffHasOwnMetre))
        UpdateFloatKeyAndTimeRecords(number, 1, INT16_MAX);
    return number;
}
