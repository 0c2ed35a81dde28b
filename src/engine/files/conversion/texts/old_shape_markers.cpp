#include <algorithm>
#include <map>
#include <optional>
#include <set>
#include <utility>

#include "engine/files/conversion.h"
#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/old_measures.h"
#include "engine/files/conversion/texts/old_smart_shapes.h"
#include "engine/files/conversion/texts/smart_shape_steps.h"
#include "engine/records/bits.h"
#include "engine/records/tags.h"
#include "engine/score/marks/old_assignments.h"

namespace {

// In the flags of measure expressions, in release 2.
enum : uint16_t { kOldStaff = 0x00FF, kOldCentre = 0x1000, kOldMarker = 0x4000, kOldStart = 0x8000 };
constexpr uint16_t kMeasureHasExpressions = 0x0010;  // OLDMSPEC::flags2

// A shape is sound when it has markers for the same staff at both ends. One at each end stays, and what lies
// between them.
struct MarkedShape {
    int16_t first = 0, last = 0;      // measures
    std::set<uint16_t> starts, ends;  // the staves for which there are markers
    std::optional<uint16_t> staff;    // that it is for
    bool start_found = false, end_found = false;

    void count(int16_t measure, uint16_t flags) {
        if (flags & kOldCentre) return;
        if (flags & kOldStart && measure == first) starts.insert(flags & kOldStaff);
        if (!(flags & kOldStart) && measure == last) ends.insert(flags & kOldStaff);
    }
    void choose_staff() {
        if (first <= 0 || first > last) return;
        const auto found =
            std::ranges::find_if(starts, [this](uint16_t each) { return ends.contains(each); });
        if (found != starts.end()) staff = *found;
    }
    bool keeps(int16_t measure, uint16_t flags) {
        if (!staff) return false;
        if (flags & kOldCentre) return first < measure && measure < last;
        if (measure != (flags & kOldStart ? first : last) || (flags & kOldStaff) != *staff) return false;
        return !std::exchange(flags & kOldStart ? start_found : end_found, true);
    }
};

std::map<uint16_t, MarkedShape> marked_shapes() {
    std::map<uint16_t, MarkedShape> shapes;
    OldShapeEnd end;
    for (eOtherKey key; key.SweepOthers(kOldShapeStartTag); key.inci = kAfterLastInci)
        if (LoadOther(kOldShapeStartTag, key.cmper, 0, &end)) shapes[key.cmper].first = end.measure;
    for (eOtherKey key; key.SweepOthers(kOldShapeEndTag); key.inci = kAfterLastInci)
        if (LoadOther(kOldShapeEndTag, key.cmper, 0, &end)) shapes[key.cmper].last = end.measure;
    return shapes;
}

}  // namespace

void fullwash_dysmarts_Tmx30a1(Conversion& document) {
    if (document.skip_flags & kSkipDynamics) return;
    std::map<uint16_t, MarkedShape> shapes = marked_shapes();
    for (eOtherKey key; key.SweepOthers(kMeasureExpressionTag);) {
        MeasExprAssign_PreR13 marker;
        LoadOther(key, &marker);
        const auto shape = shapes.find(uint16_t(marker.exprID));
        if (marker.staffAndFlags & kOldMarker && shape != shapes.end())
            shape->second.count(int16_t(key.cmper), marker.staffAndFlags);
    }
    for (auto& [number, shape] : shapes) shape.choose_staff();

    for (eOtherKey key; key.SweepOthers(kMeasureExpressionTag); key.inci = kAfterLastInci) {
        const auto goes = [&](const MeasExprAssign_PreR13& marker) {
            if (!(marker.staffAndFlags & kOldMarker)) return false;
            const auto shape = shapes.find(uint16_t(marker.exprID));
            return shape == shapes.end() || !shape->second.keeps(int16_t(key.cmper), marker.staffAndFlags);
        };
        OLDMSPEC measure;
        if (conversion::erase_records<MeasExprAssign_PreR13>(kMeasureExpressionTag, key.cmper, goes) > 0 ||
            !LoadOLDMSPEC(int16_t(key.cmper), measure))
            continue;
        set_bits(measure.flags2, kMeasureHasExpressions, false);
        SaveOLDMSPEC(int16_t(key.cmper), measure);
    }

    for (const auto& [number, shape] : shapes)
        if (!shape.staff)
            for (const int16_t tag : kOldShapeTags) DeleteOthersMultiple(tag, number);
}
