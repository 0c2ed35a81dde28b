#include "app/editing/notes/marks_in_region.h"

#include "app/editing/mass_edit.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/smart_shape.h"
#include "engine/score/marks/smart_shape_marks.h"

namespace {

void take_tuplet_looks(TupletData& tuplet, const TupletData& model, const TupletData& mask) {
    using T = TupletData;
    for (const auto field : {&T::tupHorz, &T::tupVert, &T::brackHorz, &T::brackVert, &T::leftHook,
                             &T::leftExtend, &T::rightHook, &T::rightExtend, &T::slope})
        if (mask.*field) tuplet.*field = model.*field;
    for (const auto word : {&T::tupFlags, &T::tupStyle})
        tuplet.*word = uint16_t((tuplet.*word & ~(mask.*word)) | (model.*word & mask.*word));
    if (mask.number_style()) tuplet.set_number_style(model.number_style());
    if (mask.placement()) tuplet.set_placement(model.placement());
    if (mask.bracket()) tuplet.set_bracket(model.bracket());
    if (mask.GetAutoBracketStyle()) tuplet.SetAutoBracketStyle(model.GetAutoBracketStyle());
}

}  // namespace

bool VisitSelectedEntries(const TMXREGION& region, const std::function<void(const TENTRY&)>& visit) {
    Progress progress(region);
    TGRAF frame;
    for (const int16_t measure : RegionMeasures(region)) {
        const MeasureSpan span = RegionSpan(region, measure);
        for (const int16_t staff : RegionStaves(region)) {
            if (!progress.step(staff, measure)) return false;
            for (const int16_t layer : LayersWithin(Reach::kSelection)) {
                if (!frame.fetch_GHFRAME(staff, measure, layer)) continue;
                for (int16_t i = 0; const TENTRY* entry = frame.entry(i); ++i)
                    if (span.holds(entry->elldur)) visit(*entry);
            }
        }
    }
    return true;
}

bool RemoveSlurAdjustments(const TMXREGION& region) {
    return VisitSelectedEntries(region, [](const TENTRY& entry) {
        for (const uint16_t number : LoadSmartShapeEntryMarks(entry.entnum))
            if (SMARTSHAPE shape;
                shape.Load(number) && shape.IsSmartShapeSlur() && shape.ResetManualPositioning())
                shape.Save(number);
    });
}

bool ChangeTuplets(const TMXREGION& region, const TupletData& model, const TupletData& mask) {
    return VisitSelectedEntries(region, [&](const TENTRY& entry) {
        TUPLETDEF tuplet;
        for (int16_t index = 0; tuplet.LoadTupletDef(entry.entnum, index); ++index) {
            take_tuplet_looks(tuplet, model, mask);
            tuplet.SaveTupletDef(entry.entnum, index);
        }
    });
}
