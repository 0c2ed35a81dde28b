#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/early/shape_steps.h"
#include "engine/records/bits.h"
#include "engine/records/tags.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/separates.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

// Expressions on notes and in measures. Markers of the first smart shapes lay among the latter.

void ConvertNoteExprAssigns_Tmx30a1(Conversion&) {
    constexpr uint16_t kKept = 0x8800;
    struct {
        uint16_t bit, place;
    } constexpr kPlaceOfBit[] = {{0x0080, 1}, {0x0040, 2}, {0x0020, 14}, {0x0010, 15}};
    conversion::change_details<NoteExprAssign>(kNoteExpressionTag, [&](NoteExprAssign& expression) {
        const uint16_t old = expression.noteAssignFlags;
        uint16_t flags = old & (kKept | kNoteExpressionPlaceIsHeard);
        for (const auto& [bit, place] : kPlaceOfBit)
            if (old & bit) {
                set_field<4, 4>(flags, place);
                break;
            }
        expression.noteAssignFlags = flags;
        expression.reserved = 0;
    });
}

namespace {

struct OldMeasureExpression {
    uint16_t before[5], flags;
};

constexpr uint16_t kIsMarker = 0x8000;  // from release 3.0 on

uint16_t flags_of_release_3(uint16_t old) {
    enum : uint16_t {
        kOldMarkerOfStart = 0x8000,
        kOldMarker = 0x4000,
        kOldStaff = 0x2000,
        kOldCentre = 0x1000
    };
    enum : uint16_t { kEndMarker = 0x4000, kCentreMarker = 0x2000 };
    uint16_t flags = old & 0x0FFF;
    if (old & kOldMarker) {
        flags |= kIsMarker;
        if (!(old & kOldMarkerOfStart)) flags |= old & kOldCentre ? kCentreMarker : kEndMarker;
    } else if (!(old & kOldMarkerOfStart)) {
        flags |= kExpressionIsShape;
    }
    if (old & kOldStaff) flags |= kExpressionOnOneStaff;
    return flags;
}

}  // namespace

void ConvertMeasExprAssign_Step1(Conversion&) {
    conversion::change_others<OldMeasureExpression>(kMeasureExpressionTag, [](auto& expression) {
        expression.flags = flags_of_release_3(expression.flags);
    });
}

void StripOldSmartObjects(Conversion&) {
    const auto is_marker = [](const OldMeasureExpression& expression) {
        return (expression.flags & kIsMarker) != 0;
    };
    for (eOtherKey key; key.SweepOthers(kMeasureExpressionTag); key.inci = kAfterLastInci)
        conversion::erase_records<OldMeasureExpression>(kMeasureExpressionTag, key.cmper, is_marker);
}

// Distances from the barline became times. The places on single staves count from the expression's own.
void ConvertMeasExprAssign_Step2(Conversion&) {
    int16_t measure = 0, inci = -1;
    while (MeasExprAssign::SweepMeasExprAssigns(measure, inci)) {
        MeasExprAssign expression(measure, inci);
        const OVPU width(MSPEC(measure).width);
        const auto time_at = [&](int distance) {
            return OvpuToOdu(width, OVPU(distance), 0, measure, kAlsoBeforeMeasure).value;
        };
        const int16_t distance = expression.horzOffset;
        expression.horzOffset = saturated<int16_t>(time_at(distance));
        expression.SaveExprAssign(measure, inci);
        if (!expression.has(kExpressionPlacedPerStaff)) continue;
        SEPARATES_DYNAMIC place;
        for (int16_t i = 0; place.LoadSEPARATES(measure, i); ++i) {
            if (place.words[1] != expression.posID) continue;
            place.set_offset(saturated<int16_t>(time_at(place.horz() + distance) - expression.horzOffset),
                             place.vert());
            place.SaveSEPARATES(measure, i);
        }
    }
}
