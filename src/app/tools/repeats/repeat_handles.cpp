#include "app/tools/repeats/repeat_handles.h"

#include <algorithm>

#include "app/tools/selection_table.h"
#include "engine/layout/passes/cell_pass.h"
#include "engine/layout/passes/endings.h"
#include "engine/reports/asks.h"
#include "engine/reports/cell.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/group_reports.h"
#include "engine/reports/hit_list.h"
#include "engine/reports/page.h"
#include "engine/score/marks/separates.h"
#include "engine/store/options/option_variables.h"

namespace {

// Adds the handles of one cell. Their places are counted as the brackets are drawn.
class CellRepeatHandles {
public:
    CellRepeatHandles(const CellPass& cell, const IMTREPORT& drawn, HandleShape shape)
        : cell_(cell), drawn_(drawn), shape_(shape), repeats_(FindRepeats(cell.system, cell.pass)) {}

    void add_all() {
        const MEASUREPASS& pass = cell_.pass;
        const OVPU bottom = drawn_.cell.bottomLine;
        if (pass.record.HasForwardRepeatBar() && !pass.is_continued())
            add({kForwardBarElement, pass.measure, false, kForwardRepeatObject}, kWholeRepeat,
                {cell_.left, bottom});
        if (RepeatBack bar; !pass.is_cut() && MSPEC(pass.lastMeasure).HasBackwardRepeatBar())
            add({kBackwardBarElement, pass.lastMeasure,
                 bar.LoadRepeatBack(pass.lastMeasure) && bar.IndividualPositioning(), kBackwardRepeatObject},
                kWholeRepeat, {cell_.right, bottom});
        if (repeats_.closing && GetRepeatObjectID(kEndingEndObject)) add_closing_bracket(*repeats_.closing);
        if (repeats_.ending && GetRepeatObjectID(kEndingStartObject)) add_ending(*repeats_.ending);
        for (const MeasureRepeats::Text& text : repeats_.texts)
            if (text.measure == pass.measure && GetRepeatObjectID(kTextRepeatObject, text.index))
                add_text(text);
    }

private:
    struct Element {
        RepeatElement kind;
        int16_t measure;
        bool individual;
        Repeat_Object_Type drawn_as;
        int16_t index = 0;
    };

    uint32_t GetRepeatObjectID(Repeat_Object_Type type, int16_t index = 0) const {
        for (const Repeat_Object& object : drawn_.attached.list<Repeat_Object>())
            if (object.type == type && object.item == index) return object.objectID;
        return 0;
    }

    template <class Place>
    Place own_place(const Element& element) const {
        Place place;
        if (element.individual)
            place.FindSEPARATES(element.measure, cell_.staff,
                                element.kind == kTextRepeatElement ? element.index : int16_t(-1));
        return place;
    }

    OVPU right_edge() const { return cell_.right + cell_.own(repeats_.widths.back); }
    OVPU left(int offset) const {
        return cell_.left - cell_.own(repeats_.widths.front) +
               cell_.stretched(OVPU(offset) + uRepeatBracketStartInset);
    }
    OVPU right(int offset) const {
        return right_edge() + cell_.stretched(OVPU(offset) - uRepeatBracketEndInset);
    }
    OVPU height(int offset) const { return cell_.top + uRepeatBracketHeight + OVPU(offset); }

    void add_closing_bracket(const RepeatBack& bar) {
        const Element element{kBackwardBarElement, cell_.pass.lastMeasure, bar.IndividualPositioning(),
                              kEndingEndObject};
        const auto own = own_place<SEPARATES_RepeatBack>(element);
        add(element, kClosingBracketOpenEnd,
            {left(bar.openHorz + own.end_horz()), height(bar.openVert + own.end_vert())});
        add(element, kClosingBracketHook,
            {right(bar.hookHorz + own.start_horz()),
             height(bar.hookVert + own.start_vert()) - uRepeatBracketHookLen});
    }

    void add_ending(const RepeatEndingStart& ending) {
        constexpr OVPU kUsualTextOffset = 24;
        const Element element{kEndingElement, repeats_.endingMeasure, ending.IndividualPositioning(),
                              kEndingStartObject};
        const auto line = own_place<SEPARATES_RepeatEndingLine>(element);
        const auto text = own_place<SEPARATES_RepeatEndingText>(element);
        const EPOINT hook{left(ending.startHorz + line.start_horz()),
                          height(ending.startVert + line.start_vert()) - uRepeatBracketHookLen};
        const OVPU end = right(ending.openHorz + line.end_horz());
        add(element, kEndingStartHook, hook);
        add(element, kEndingOpenEnd, {end, height(ending.openVert + line.end_vert())},
            -GetSelectionHandleHeight());
        add(element, kEndingNumber,
            {hook.x + cell_.stretched(OVPU(ending.textHorz + text.horz()) + uRepeatBracketTextHPos -
                                      kUsualTextOffset),
             hook.y + OVPU(ending.textVert + text.vert()) + uRepeatBracketTextVPos - kUsualTextOffset});
        add(element, kEndingLastHook,
            {end, height(ending.closeVert + text.hook_vert()) - uRepeatBracketEndHookLen});
    }

    void add_text(const MeasureRepeats::Text& text) {
        const TextRepeatAssign& assignment = text.assignment;
        const Element element{kTextRepeatElement, text.measure, assignment.IndividualPositioning(),
                              kTextRepeatObject, text.index};
        const auto own = own_place<SEPARATES_TextRepeat>(element);
        const TextRepeatJustification side = text.definition.GetJustification();
        const OVPU x = side == kTextRepeatRight    ? right_edge()
                       : side == kTextRepeatCentre ? (cell_.left + right_edge()) / 2
                                                   : cell_.left;
        add(element, kWholeRepeat,
            {x + cell_.stretched(OVPU(assignment.horzOffset + own.horz())),
             cell_.top + OVPU(assignment.vertOffset + own.vert())});
    }

    // The place is in the units of the staff; a cell's x is in those of its system.
    void add(const Element& element, RepeatPart part, EPOINT place, DUNIT aside = 0) {
        const IMTRACKER& cell = drawn_.cell;
        SELECTIONS& handle = SelectTable().AddSelect(
            {uint16_t(element.measure), uint16_t(cell.staff), element.kind, element.index, part});
        handle.aux = RepeatSelection{element.kind,    part,
                                     element.measure, cell.staff,
                                     element.index,   element.individual,
                                     cell.staffScale, cell_.stretched(OVPU(10000)).value};
        handle.shape = shape_;
        handle.objectID = GetRepeatObjectID(element.drawn_as, element.index);
        const EHPOINT point =
            cell.CellToDevice({scaled(place.x, cell.staffScale, std::max(cell.systemScale, 1)),
                               place.y - cell_.top + cell.topLine});
        handle.SetDevicePoint({point.v, point.h + aside});
    }

    const CellPass& cell_;
    const IMTREPORT& drawn_;
    const HandleShape shape_;
    const MeasureRepeats repeats_;
};

void add_repeat_handles(EPage& page, const IMTREPORT& drawn, HandleShape shape) {
    const SSYSINFO* system = page.find_sysinfo(drawn.cell.system);
    if (!system || drawn.cell.trackType != kStaffTrack || drawn.cell.staff == kTapTempoStaff) return;
    const MEASUREPASS pass = PassOfCell(*system, drawn.cell);
    constexpr uint16_t kRepeats = kForwardRepeat | kBackwardRepeat | kHasEnding | kHasTextRepeats;
    if (!((pass.record.flags2 | MSPEC(pass.lastMeasure).flags2) & kRepeats)) return;
    const SystemPass drawing(*system);
    for (const ShownStaff& staff : ShownStaves(*system, pass.measure))
        if (staff.staff == pass.staff)
            CellRepeatHandles(CellPass(*system, staff, pass), drawn, shape).add_all();
}

Repeat_Object_Type drawn_as(const RepeatSelection& repeat) {
    switch (repeat.element) {
        case kForwardBarElement:
            return kForwardRepeatObject;
        case kBackwardBarElement:
            return repeat.part == kWholeRepeat ? kBackwardRepeatObject : kEndingEndObject;
        case kEndingElement:
            return kEndingStartObject;
        default:
            return kTextRepeatObject;
    }
}

}  // namespace

const RepeatSelection& RepeatOf(const SELECTIONS& handle) {
    return std::any_cast<const RepeatSelection&>(handle.aux);
}

void BuildRepeatHandles(bool hidden) {
    SelectTable().Rebuild([hidden](SELTABLE&) {
        if (EPage* page = GetCurrentEPagePtr())
            for (const IMTREPORT& drawn : page->cells)
                add_repeat_handles(*page, drawn, hidden ? kInvisibleHandle : kHollowHandle);
    });
}

std::vector<RepeatSelection> SelectedRepeats() {
    std::vector<RepeatSelection> repeats;
    for (const SELECTIONS& handle : SelectTable().selected()) repeats.push_back(RepeatOf(handle));
    return repeats;
}

void SelectCompanionSelections() {
    for (const RepeatSelection& selected : SelectedRepeats())
        for (SELECTIONS& handle : SelectTable().active())
            handle.selected |= !selected.individual && RepeatOf(handle).IsSameElement(selected) &&
                               RepeatOf(handle).part == selected.part;
    SelectTable().sel_update();
}

bool RP_SelectItemTask(const HitList_Item& item, bool all_parts) {
    const auto* across = dynamic_cast<const Group_Repeat_Object*>(item.report());
    const auto* single = item.cell() ? dynamic_cast<const Repeat_Object*>(item.report()) : nullptr;
    // The object tells it where a long rest has its bar in another measure than its cell.
    const auto is_hit = [&](const SELECTIONS& handle) {
        const RepeatSelection& repeat = RepeatOf(handle);
        if (across) return drawn_as(repeat) == across->type && repeat.measure == across->measure;
        return single && drawn_as(repeat) == single->type && repeat.staff == item.cell()->staff &&
               handle.objectID == single->objectID;
    };
    bool found = false;
    for (SELECTIONS& handle : SelectTable().active()) {
        handle.selected = (all_parts || !found) && is_hit(handle);
        found |= handle.selected;
    }
    SelectTable().sel_update();
    return found;
}
