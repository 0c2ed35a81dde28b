#include "engine/files/conversion/texts/old_smart_shapes.h"

#include <map>
#include <vector>

#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/old_measures.h"
#include "engine/files/conversion/texts/smart_shape_steps.h"
#include "engine/records/bits.h"
#include "engine/records/measure_data.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/marks/old_assignments.h"
#include "engine/score/marks/smart_shape_marks.h"

namespace {

// In the flags of measure expressions, from release 3.0 on.
enum : uint16_t {
    kStaff = 0x00FF,
    kMarkerKind = 0x6000,
    kIsCentre = 0x2000,
    kIsEnd = 0x4000,
    kIsMarker = 0x8000
};

using Marker = MeasExprAssign_PreR13;  // a centre's offset to the right is its number

struct Markers {
    std::map<int16_t, Marker> starts, centres, ends;  // by measure

    static const Marker* find(const std::map<int16_t, Marker>& markers, int16_t measure) {
        const auto found = markers.find(measure);
        return found == markers.end() ? nullptr : &found->second;
    }
};
using MarkersOfShapes = std::map<uint16_t, Markers>;

// Takes all markers out of the measures.
MarkersOfShapes take_markers() {
    MarkersOfShapes shapes;
    for (eOtherKey key; key.SweepOthers(kMeasureExpressionTag); key.inci = kAfterLastInci) {
        const auto number = int16_t(key.cmper);
        const auto take = [&](const Marker& marker) {
            if (!(marker.staffAndFlags & kIsMarker)) return false;
            Markers& shape = shapes[uint16_t(marker.exprID)];
            const uint16_t kind = marker.staffAndFlags & kMarkerKind;
            (kind == kIsCentre ? shape.centres
             : kind == kIsEnd  ? shape.ends
                               : shape.starts)
                .try_emplace(number, marker);
            return true;
        };
        OLDMSPEC measure;
        if (conversion::erase_records<Marker>(kMeasureExpressionTag, key.cmper, take) > 0 ||
            !LoadOLDMSPEC(number, measure))
            continue;
        set_bits(measure.flags2, kHasMeasureExpressions, false);
        SaveOLDMSPEC(number, measure);
    }
    return shapes;
}

SSENDPTADJ offset(int x, int y) {
    SSENDPTADJ adjustment{saturated<int16_t>(x), saturated<int16_t>(y)};
    adjustment.flags.set_on(true);
    return adjustment;
}

// The curve of a slur, or the opening of a hairpin. Points were kept as distances from a standard curve, in
// 1/288 of the shape's length; now they are in 1/2048.
SSCTLPTADJ SSCntlPts300To320(int kind, int a, int b, int height) {
    constexpr int kStandard = 24, kLengthNow = 2048, kLengthThen = 288;
    SSCTLPTADJ controls;
    switch (kind) {
        case kSlurDownShape:
        case kSlurUpShape:
        case kDashedSlurDownShape:
        case kDashedSlurUpShape: {
            const bool is_down = kind == kSlurDownShape || kind == kDashedSlurDownShape;
            const int y = is_down ? -height - kStandard : height + kStandard;
            controls.x1 = saturated<int16_t>(scaled(a + b + kStandard, kLengthNow, kLengthThen));
            controls.x2 = saturated<int16_t>(-scaled(b - a + kStandard, kLengthNow, kLengthThen));
            controls.y1 = controls.y2 = saturated<int16_t>(y);
            break;
        }
        case kDecrescendoShape:
        case kCrescendoShape:
            controls.y1 = saturated<int16_t>(2 * height + kStandard);
            break;
        default:
            return controls;
    }
    controls.flags.set_on(true);
    return controls;
}

// A shape of release 3.0 with all its records.
class OldShape {
public:
    OldShape(uint16_t number, const Markers& markers) : number_(number), markers_(markers) {
        LoadOther(kOldShapeStartTag, number, 0, &start_);
        LoadOther(kOldShapeEndTag, number, 0, &end_);
        start_marker_ = Markers::find(markers.starts, start_.measure);
        end_marker_ = Markers::find(markers.ends, end_.measure);
    }

    int measures() const { return end_.measure - start_.measure + 1; }
    bool is_complete() const {
        OLDMSPEC measure;
        return start_marker_ && end_marker_ && start_.measure > 0 && measures() > 0 &&
               end_.measure <= kMostMeasures && LoadOLDMSPEC(end_.measure, measure);
    }

    void SmartShape300To320() const {
        const uint16_t number = SMARTSHAPE::NewSmartShapeNum();
        if (number == 0) return;
        shape().Save(number);
        uint16_t centres = 0;
        for (int16_t measure = start_.measure; measure <= end_.measure; ++measure) {
            SMARTSHAPEMEASMARK mark{number};
            CENTERSHAPE record;
            if (centre(measure, record)) record.SaveCenterSmartShape(number, mark.centre = ++centres);
            CreateOther(kSmartShapeMeasureMarkTag, uint16_t(measure), &mark);
            OLDMSPEC data;
            LoadOLDMSPEC(measure, data);
            set_bits(data.flags1, kHasSmartShapeMarks, true);
            SaveOLDMSPEC(measure, data);
        }
    }

private:
    SMARTSHAPE shape() const {
        struct {
            int16_t start_x, start_break[2], end_x, end_break[2];
        } offsets;
        struct {
            int16_t whole[2], start[2], end[2];
        } controls;
        LoadOther(kOldShapeOffsetsTag, number_, 0, &offsets);
        LoadOther(kOldShapeControlsTag, number_, 0, &controls);
        const auto controls_of = [this](const int16_t(&points)[2], int16_t height) {
            return SSCntlPts300To320(end_.kind, points[0], points[1], height);
        };
        const auto staff = int16_t(start_marker_->staffAndFlags & kStaff);

        SMARTSHAPE shape;
        shape.kind = end_.kind;
        shape.flags = kPresetShape | (end_.flags & (kContinuesAtMeasureEdge | kHorizontalShape));
        shape.controls = controls_of(controls.whole, end_.height);
        shape.start = {{staff, start_.measure, start_marker_->horzOffset},
                       offset(offsets.start_x, start_marker_->vertOffset),
                       controls_of(controls.start, end_.height),
                       offset(offsets.start_break[0], offsets.start_break[1])};
        shape.end = {{staff, end_.measure, end_marker_->horzOffset},
                     offset(offsets.end_x, end_marker_->vertOffset),
                     controls_of(controls.end, start_.height),
                     offset(offsets.end_break[0], offsets.end_break[1])};
        return shape;
    }

    // What was moved by hand on a system that begins with this measure. False when there is no such.
    bool centre(int16_t measure, CENTERSHAPE& record) const {
        const Marker* const marker = Markers::find(markers_.centres, measure);
        if (marker && marker->horzOffset) {
            struct {
                int16_t start_x, start_y, end_x, end_y, reserved;
            } offsets;
            struct {
                int16_t points[2], reserved, height, reserved_too;
            } controls;
            LoadDetail(kOldCentreOffsetsTag, number_, uint16_t(marker->horzOffset), 0, &offsets);
            LoadDetail(kOldCentreControlsTag, number_, uint16_t(marker->horzOffset), 0, &controls);
            record = {offset(offsets.start_x, marker->vertOffset + offsets.start_y),
                      offset(offsets.end_x, marker->vertOffset + offsets.end_y),
                      SSCntlPts300To320(end_.kind, controls.points[0], controls.points[1], controls.height)};
            return true;
        }
        if (measure == start_.measure || measure == end_.measure) return false;
        const SSENDPTADJ height = offset(0, (marker ? marker : start_marker_)->vertOffset);
        record = {height, height, SSCntlPts300To320(end_.kind, 0, 0, 0)};
        return true;
    }

    uint16_t number_;
    const Markers& markers_;
    OldShapeEnd start_, end_;
    const Marker *start_marker_, *end_marker_;
};

}  // namespace

void ConvertSmartShapes_32b7(Conversion&) {
    MarkersOfShapes markers = take_markers();
    int marks_left = 1 << 20;  // shapes through all measures could fill the memory
    for (eOtherKey key; key.SweepOthers(kOldShapeEndTag); key.inci = kAfterLastInci) {
        const OldShape shape(key.cmper, markers[key.cmper]);
        if (!shape.is_complete() || shape.measures() > marks_left) continue;
        marks_left -= shape.measures();
        shape.SmartShape300To320();
    }
    for (const int16_t tag : kOldShapeTags) SweepDeleteOthers(tag);
    for (const int16_t tag : {kOldCentreOffsetsTag, kOldCentreControlsTag}) SweepDeleteDetails(tag);
}
