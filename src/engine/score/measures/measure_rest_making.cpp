#include <algorithm>
#include <vector>

#include "engine/records/tags.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/expressions.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_lists.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/details.h"

// Which runs of measures become one rest.

namespace {

struct Slot {
    int16_t staff, slot;
};

bool shows_something(const TENTRY& entry) {
    const auto shows = [&](EntryShown what, bool exists) { return exists && entry.visibility & what; };
    return shows(kShowsEntry, true) || shows(kShowsChords, entry.flags & kHasChords) ||
           shows(kShowsLyrics, entry.flags & kHasLyrics) ||
           shows(kShowsArticulations, entry.flags & kHasArticulations) ||
           shows(kShowsNoteExpressions, entry.flags2 & kHasNoteExpressions) || entry.flags2 & kHasSmartShapes;
}

// Hides what a blank notation hides.
void leave_blank(TGRAF& frame, int layer, const STAFFSPECRANGE& part, int16_t measure) {
    const ALTNOTSTUFF notation = part.definition.GetAlternateNotationStuff();
    if (notation.style != kBlankNotation) return;
    constexpr uint16_t kItems = kShowsAll & ~kShowsEntry;
    const bool own = layer == notation.layer;
    uint16_t hidden = own ? notation.showsOwnItems ? 0 : kItems : notation.showsOtherItems ? 0 : kItems;
    if (own || !notation.showsOtherLayers) hidden |= kShowsEntry;
    const ODU from = part.range.start.measure < measure ? ODU(0) : part.range.start.odu;
    frame.HideEntries(hidden, from, part.range.end.odu);
}

class EmptyMeasures {
public:
    EmptyMeasures(uint16_t list) : list_(list) {
        layers_.LoadLayerAttributesList();
        INSTUSED slot;
        for (int16_t i = 0; slot.Load(list, i); ++i)
            if (slot.staff && slot.GetIUTrackType() == kStaffTrack)
                staves_.push_back({slot.staff, int16_t(i + 1)});
    }

    bool is_empty(int16_t measure) const {
        return std::ranges::all_of(staves_, [&](const Slot& slot) { return is_empty(slot.staff, measure); });
    }

    // Whether a rest that begins at `start` can't go on to the next measure.
    bool is_cut_before(int16_t next, int16_t start) const {
        const int16_t measure = int16_t(next - 1);
        const MSPEC before(measure), after(next);
        return GetPickupValue(measure) > 0 || before.flags2 & (kBreaksMeasureRest | kBackwardRepeat) ||
               after.flags2 & kForwardRepeat || has_text_repeat(before, true) ||
               has_text_repeat(after, false) ||
               (after.flags2 & kHasEnding && RepeatEndingStart::Exist(next)) ||
               std::ranges::any_of(staves_,
                                   [&](const Slot& slot) {
                                       return EKeySig(slot.staff, measure).key !=
                                                  EKeySig(slot.staff, next).key ||
                                              !(TIMESIG(slot.staff, measure) == TIMESIG(slot.staff, next)) ||
                                              comes_back(slot.staff, start, next);
                                   }) ||
               has_breaking_expression(next);
    }

private:
    bool is_empty(int16_t staff, int16_t measure) const {
        STAFFRANGELIST parts;
        parts.LoadStaffRangeList(staff, measure);
        for (const STAFFSPECRANGE& part : parts) {
            const AlternateNotation style = part.definition.GetAlternateNotationStuff().style;
            if (style != kNormalNotation && style != kRhythmicNotation && style != kBlankNotation)
                return false;
        }
        // Who rests there must read it in its place: it may say where to end or to go back.
        if (ExistDetail(kMeasureTextTag, uint16_t(staff), uint16_t(measure), 0)) return false;
        if (!GFHOLD::ExistGFHOLD(staff, measure)) return true;
        for (int16_t layer = 0; layer < kLayers; ++layer) {
            if (!GetShowLayer(layer, &layers_[layer])) continue;
            TGRAF frame;
            frame.fetch_GHFRAME(staff, measure, layer, true, nullptr, true);
            if (frame.CountEntries() == 1) return false;  // also a whole rest that somebody entered
            frame.set_positions(measure, 0, true);
            frame.HideIgnoredEntries(0, ODU::max());
            for (const STAFFSPECRANGE& part : parts) leave_blank(frame, layer, part, measure);
            for (int16_t i = 0; i < frame.CountEntries(); ++i)
                if (shows_something(*frame.entry(i))) return false;
        }
        return true;
    }

    // A rest shows the staves of its first measure. One that comes back begins with a clef.
    static bool comes_back(int16_t staff, int16_t start, int16_t measure) {
        return STAFFSPEC(staff, start, 0).has(kStaffIsHidden) &&
               !STAFFSPEC(staff, measure, 0).has(kStaffIsHidden);
    }

    // Those on the right belong to the end of their measure.
    static bool has_text_repeat(const MSPEC& measure, bool on_the_right) {
        TextRepeatAssign text;
        for (int16_t i = 0; measure.flags2 & kHasTextRepeats && text.LoadTextRepeatAssign(measure.measure, i);
             ++i)
            if ((TextRepeatDef(text.defNum).GetJustification() == kTextRepeatRight) == on_the_right)
                return true;
        return false;
    }

    bool has_breaking_expression(int16_t measure) const {
        MeasExprAssign assignment;
        for (int16_t i = 0; assignment.LoadExprAssign(measure, i); ++i) {
            const bool is_shape = assignment.has(kExpressionIsShape);
            ExpressionDefinition definition;
            definition.LoadDefinition(is_shape ? kShapeExpressionTag : kTextExpressionTag, assignment.exprID);
            if (definition.has(is_shape ? kShapeBreaksRests : kTextBreaksRests) && shows(assignment, measure))
                return true;
        }
        return false;
    }

    bool shows(const MeasExprAssign& assignment, int16_t measure) const {
        return std::ranges::any_of(staves_, [&](const Slot& slot) {
            if (STAFFSPEC(slot.staff, measure, 0).has(kStaffExpressionsOnlyForced)) return false;
            if (!assignment.staffOrList) return true;
            return assignment.has(kExpressionOnOneStaff)
                       ? assignment.staffOrList == slot.staff
                       : SearchScorePartsStaffLists(assignment.staffOrList, slot.staff, kScoreStaffListTag,
                                                    kPartsStaffListTag, list_, slot.slot);
        });
    }

    uint16_t list_;
    std::vector<Slot> staves_;
    LayerAttributesList layers_;
};

}  // namespace

bool CreateMultiMeasureRests(uint16_t list, int16_t first, int16_t last) {
    last = std::min(last, CountMeasures());
    first = std::min(first, last);
    bool changed = DeleteMultiMeasureRests(first, last);
    if (first < 1) return changed;
    const EmptyMeasures measures(list);
    for (int16_t start = first, end; start <= last; start = end) {
        end = int16_t(start + 1);
        if (!measures.is_empty(start)) continue;
        while (end <= last && !measures.is_cut_before(end, start) && measures.is_empty(end)) ++end;
        if (end - start < DefaultMultiMeasRest.minimumMeasures) continue;
        MULTIMEASREST rest(DefaultMultiMeasRest);
        rest.endMeasure = end;
        rest.Save(start);
        changed = true;
    }
    return changed;
}

void EndMultiMeasureRestsAtMusic(uint16_t list, int16_t first, int16_t last) {
    if (!FindMultiMeasureRests(first, last)) return;
    const EmptyMeasures measures(list);
    for (int16_t start = 0; MULTIMEASREST::Sweep(start) && start <= last;) {
        const auto end = int16_t(MULTIMEASREST(start).endMeasure - 1);
        int16_t measure = std::max(first, start);
        while (measure <= std::min(last, end) && measures.is_empty(measure)) ++measure;
        if (measure <= std::min(last, end)) CreateMultiMeasureRests(list, start, end);
    }
}
