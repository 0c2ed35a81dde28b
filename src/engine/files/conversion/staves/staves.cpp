#include "engine/files/asks.h"
#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/staves/staff_records.h"
#include "engine/files/conversion/staves/staff_steps.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/separates.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"

using namespace conversion;

// ---- layers

namespace {

void change_layers(uint16_t flags, bool on) {
    for (int16_t number = 0; number < kLayers; ++number) {
        LAYERATTS layer(number);
        set_bits(layer.layerFlags, flags, on);
        layer.SaveLayerAttributes(number);
    }
}

}  // namespace

void ConvertLayerAttributes_TmxR7a6(Conversion&) { change_layers(kLayerPlays | kLayerAlwaysSet, true); }
void ConvertLayerAttributes_TmxR7b15(Conversion&) { change_layers(kLayerOnlyWhenForced, false); }

// ---- staves and staff styles

void ConvertStaffSpec_TmxR8v2(Conversion&) {
    for (int16_t number = 0; STAFFSPEC_BASE::Sweep(number);) STAFFSPEC_BASE().ConvertToTmxR8v2(number);
    STAFFSTYLE style;
    for (int16_t number = 0; STAFFSTYLE::Sweep(number);) {
        if (!style.ConvertToTmxR8v2(number)) continue;
        style.styleName[STAFFSTYLE::kNameSize - 1] = 0;  // where earlier acts had marked it
        style.SaveStaffStyle(number);
    }
}

void Convert_STAFFSPEC_R11v11(Conversion&) {
    change_staves([](STAFFSPEC_BASE& staff, int16_t number) {
        set_bits(staff.staffFlags, kStaffHasStyles, STAFFSTYLE_ASSIGN::Exist(number, 0));
    });
}

void ConvertStaffSpecAndStyle_TmxR13v3(Conversion&) {
    change_staves(
        [](STAFFSPEC_BASE& staff, int16_t) { set_bits(staff.staffFlags, kStaffColorsNotes, false); });
    for (int16_t number = 0; STAFFSTYLE::Sweep(number);) {
        STAFFSTYLE style;
        if (!style.LoadStaffStyle(number)) continue;
        style.SetShowNoteColors(kStyleUnset);
        style.SaveStaffStyle(number);
    }
}

void ConvertAddSeqINSTUSED_R11a6(Conversion&) {
    const StUnpackedOptions options;
    STAFFSPEC::CreateTapTempoStaff();
    AddTapTempoNotes();
    INSTUSED::DuplicateIULISTForStudio(kScoreStaves);
}

// ---- places of repeats and expressions on single staves

void ConvertSeparatesForTmxR12(Conversion&) {
    for (const int16_t tag : {kExpressionPlacesTag, kTextRepeatPlacesTag})
        change_others(tag, [](OTHERBLOCK& place) { place.words[5] = 0; });
    for (const int16_t tag : {kBackwardRepeatPlacesTag, kEndingLinePlacesTag, kEndingTextPlacesTag})
        change_others(tag, [](OTHERBLOCK& place) { place.words[1] = 0; });
}
