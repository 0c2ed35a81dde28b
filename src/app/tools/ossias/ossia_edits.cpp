#include "app/tools/ossias/ossia_edits.h"

#include "app/shell/current_view.h"
#include "app/tools/nudges.h"
#include "app/tools/ossias/ossia_dialogs.h"
#include "app/tools/selection_table.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/reports/cell.h"
#include "engine/reports/page.h"
#include "engine/reports/page_space.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "platform/texts.h"
#include "texts/3600-ossia-edits.h"

namespace {

// What the last ossia that was made from a page became.
bool page_ossias_stand_in_measures = false;

void show_ossias(Edit& edit) {
    if (edit.end()) NewUpdateMusicView(kUpdateSoon);
}

int32_t page_scale() { return rounded(GetCurrentEPagePtr()->percent() * 100); }

// The measure itself, as it is written.
OssiaRecords ossia_of(const IMTRACKER& cell) {
    OssiaRecords ossia;
    ossia.music.percent = 100;
    ossia.music.staff = cell.staff, ossia.music.measure = cell.measure;
    ossia.music.SetMeasurePositioningMode(OssiaMusic::kPositioningOfMeasure);
    ossia.header.clef = cell.clef;
    ossia.header.key = cell.keyValue;
    ossia.header.SetTimeSig(TIMESIG(cell.staff, cell.measure));
    ossia.header.SetBarlineStyle(kNormalBarline);
    return ossia;
}

// 0 when there is no room for another one.
uint16_t store(const OssiaRecords& ossia) {
    const uint16_t number = GetNewOthersCmper(kOssiaMusicTag, 1, 0xFFFF, true);
    if (number) ossia.Save(number);
    return number;
}

bool place_in_measure(const OssiaRecords& ossia, const IMTRACKER& cell, EHPOINT place) {
    const EPOINT at = cell.DeviceToCell(place);
    MeasOssiaAssign assignment;
    assignment.horz =
        saturated<int16_t>(scaled((at.x - cell.x).value, cell.systemScale, std::max(cell.staffScale, 1)));
    assignment.vert = saturated<int16_t>((at.y - cell.referenceY).value);
    if (!MeasOssiaAssignDialog(assignment) || !(assignment.ossia = store(ossia))) return false;
    MSPEC measure(cell.measure);
    measure.flags2 |= kHasOssias;
    measure.SaveMSPEC();
    return assignment.SaveMeasOssiaAssign(cell.staff, cell.measure, -1) >= 0;
}

bool place_on_page(const OssiaRecords& ossia, EHPOINT place) {
    constexpr int16_t kUsualWidth = 600;
    const EPage& page = *GetCurrentEPagePtr();
    const EPOINT at = device_to_page(place);
    ERECT margins;
    page.record.GetMarginRect(margins);
    PageOssiaAssign assignment;
    assignment.horz = saturated<int16_t>(scaled(at.x.value, 10000, page_scale()) - margins.left.value);
    assignment.vert = saturated<int16_t>(scaled(at.y.value, 10000, page_scale()) - margins.top.value);
    assignment.width = kUsualWidth;
    if (!PageOssiaAssignDialog(assignment) || !(assignment.ossia = store(ossia))) return false;
    return assignment.SavePageOssiaAssign(PAGESPEC::AdjustPageNumForCoverPages(page.number, false, false),
                                          -1) >= 0;
}

uint16_t number_of(const PlacedOssia& ossia) {
    MeasOssiaAssign in_measure;
    PageOssiaAssign on_page;
    if (ossia.in_measure)
        return in_measure.LoadMeasOssiaAssign(ossia.staff, ossia.measure, ossia.index) ? in_measure.ossia
                                                                                       : uint16_t(0);
    return on_page.LoadPageOssiaAssign(ossia.measure, ossia.index) ? on_page.ossia : uint16_t(0);
}

// Whether `change` allowed it.
template <class Change>
bool change_place(const PlacedOssia& ossia, LINK_ITEMS_TYPE items, Change change) {
    if (MeasOssiaAssign assignment; ossia.in_measure) {
        if (!assignment.LoadMeasOssiaAssign(ossia.staff, ossia.measure, ossia.index) || !change(assignment))
            return false;
        return assignment.SaveMeasOssiaAssign(ossia.staff, ossia.measure, ossia.index, false, items) >= 0;
    }
    PageOssiaAssign assignment;
    if (!assignment.LoadPageOssiaAssign(ossia.measure, ossia.index) || !change(assignment)) return false;
    return assignment.SavePageOssiaAssign(ossia.measure, ossia.index, false, items) >= 0;
}

void add_ossia(SELTABLE& table, const PlacedOssia& ossia, const Report_Object& drawn, HandleShape shape) {
    SELECTIONS& handle =
        table.AddSelect({.cmper1 = uint16_t(ossia.staff),
                         .cmper2 = uint16_t(ossia.measure),
                         .tag = ossia.in_measure ? int16_t(kOssiaAssignmentTag) : int16_t(kPageOssiaTag),
                         .inci = ossia.index});
    handle.aux = ossia;
    handle.objectID = drawn.objectID;
    handle.shape = shape;
    handle.SetBeside(drawn.bounds);
}

}  // namespace

const PlacedOssia& OssiaOf(const SELECTIONS& handle) { return std::any_cast<const PlacedOssia&>(handle.aux); }

void BuildOssiaHandles(bool hidden) {
    SelectTable().Rebuild([shape = hidden ? kInvisibleHandle : kHollowHandle](SELTABLE& table) {
        EPage& page = *GetCurrentEPagePtr();
        for (const Page_Att_Ossia_Object& drawn : page.items.list<Page_Att_Ossia_Object>())
            add_ossia(table, {false, 0, drawn.record, drawn.item, page_scale()}, drawn, shape);
        for (const IMTREPORT& report : page.cells)
            for (const Meas_Att_Ossia_Object& drawn : report.attached.list<Meas_Att_Ossia_Object>())
                add_ossia(table,
                          {true, report.cell.staff, report.cell.measure, drawn.item, report.cell.staffScale},
                          drawn, shape);
    });
}

bool SelectOssia(const HitList_Item& item) {
    const Report_Object* report = item.report();
    if (!report || report->GetObjectTool() != TTID_Ossia) return false;
    for (SELECTIONS& handle : SelectTable().active())
        handle.selected = handle.objectID != 0 && handle.objectID == report->objectID;
    SelectTable().sel_update();
    return true;
}

void NewMeasOssia(const IMTRACKER& cell, EHPOINT place) {
    Edit edit(kUndoNewOssia);
    OssiaRecords ossia = ossia_of(cell);
    OssiaAnchor anchor{.measure = cell.measure, .page = GetCurrentEPagePtr()->number};
    if (OssiaMeasureDesignerDialog(ossia, anchor) && place_in_measure(ossia, cell, place)) show_ossias(edit);
}

void NewPageOssia(const IMTRACKER& cell, EHPOINT place) {
    Edit edit(kUndoNewPageOssia);
    OssiaRecords ossia = ossia_of(cell);
    OssiaAnchor anchor{cell.measure, GetCurrentEPagePtr()->number, page_ossias_stand_in_measures, true};
    if (!OssiaMeasureDesignerDialog(ossia, anchor)) return;
    page_ossias_stand_in_measures = anchor.in_measure;
    if (anchor.in_measure ? place_in_measure(ossia, cell, place) : place_on_page(ossia, place))
        show_ossias(edit);
}

void EditOssia(const PlacedOssia& placed) {
    Edit edit(kUndoEditOssia);
    const uint16_t number = number_of(placed);
    OssiaRecords ossia;
    OssiaAnchor anchor{.in_measure = placed.in_measure};
    (placed.in_measure ? anchor.measure : anchor.page) = placed.measure;
    if (!number || !ossia.Load(number) || !OssiaMeasureDesignerDialog(ossia, anchor)) return;
    ossia.Save(number);
    show_ossias(edit);
}

void EditOssiaPlace(const PlacedOssia& ossia) {
    struct Ask {
        bool operator()(MeasOssiaAssign& assignment) const { return MeasOssiaAssignDialog(assignment); }
        bool operator()(PageOssiaAssign& assignment) const { return PageOssiaAssignDialog(assignment); }
    };
    Edit edit(ossia.in_measure ? kUndoEditOssia : kUndoPlaceOssia);
    if (change_place(ossia, kLinkAll, Ask())) show_ossias(edit);
}

void MoveSelectedOssias(EHPOINT dots) {
    Edit edit(kUndoMoveOssia);
    for (const SELECTIONS& handle : SelectTable().selected()) {
        const EPOINT by = DotsInStaff(dots, OssiaOf(handle).scale);
        change_place(OssiaOf(handle), kLinkPositions, [by](auto& assignment) {
            assignment.horz = saturated<int16_t>(assignment.horz + by.x.value);
            assignment.vert = saturated<int16_t>(assignment.vert + by.y.value);
            return true;
        });
    }
    show_ossias(edit);
}

bool OssiaDragHelper::EndDrag(EHPOINT start, EHPOINT end, bool moved) {
    if (moved) MoveSelectedOssias({end.v - start.v, end.h - start.h});
    return true;
}
