#include "app/tools/shapes/shape_handles.h"

#include <algorithm>
#include <set>
#include <tuple>

#include "app/shell/current_view.h"
#include "app/tools/selection_table.h"
#include "engine/records/tags.h"
#include "engine/reports/asks.h"
#include "engine/reports/page_tables.h"
#include "engine/store/current_document.h"

namespace {

struct SMART_TOOL_VARS {
    ShapeToolMode mode = kShapesShown;
    bool logged = false;
    ShapeHandle last;      // logged now, or before
    int16_t document = 0;  // of that, among word extensions
    PageOverlay frame;
} shape_tool;

template <class Visit>
void for_each_shape_report(Visit visit) {
    GetMultiPointTable().for_each_list([&]<class Report>(TMXLIST<Report>& reports) {
        if constexpr (Report::kKind == kReportSmartShape)
            for (const Report& report : reports) visit(report);
    });
}

// What the points of a report stand for.
std::vector<SSTRACKPART> parts_of_points(const Smartshape_Object& drawn) {
    switch (const PRESET_SMART_SHAPE kind = drawn.type.preset) {
        case kWordExtensionShape:
            return {kEndPart};
        case kCrescendoShape:
            return {kWholePart, kEndPart, kOpeningBeforeEndPart, kStartPart};
        case kDecrescendoShape:
            return {kWholePart, kEndPart, kOpeningBehindStartPart, kStartPart};
        case kBendHatShape:
            return {kWholePart, kEndPart, kPeakPart, kStartPart};
        default:
            if (!GetShapeKind(kind).has(kKindIsSlur)) return {kWholePart, kEndPart, kStartPart};
            return {kWholePart, kEndPart, kSecondControlPart, kContourPart, kFirstControlPart, kStartPart};
    }
}

int16_t staff_of_segment(const Smartshape_Object& drawn, int16_t start_staff, int16_t end_staff) {
    SSYSDISPINFO system;
    const bool last = start_staff != end_staff && GetDispSSys(drawn.system, system) &&
                      GetSmartSegType(SMARTSHAPE(drawn.shape), system) == kLastSegment;
    return last ? end_staff : start_staff;
}

SELECTIONS new_shape_record(const ShapeHandle& handle, const StaffPoint& place, uint32_t object) {
    SELECTIONS record{handle.shape, uint16_t(handle.system), kSmartShapeTag, int16_t(handle.part)};
    record.aux = handle, record.objectID = object, record.position = place.at;
    record.SetDevicePoint(place.device());
    // Beside the tip, so that it doesn't cover the handle of the end.
    if (handle.part == kOpeningBeforeEndPart) record.MoveSelectHandle(-GetSelectionHandleWidth(), 0);
    if (handle.part == kOpeningBehindStartPart) record.MoveSelectHandle(GetSelectionHandleWidth(), 0);
    if (shape_tool.mode == kShapesHidden) record.shape = kInvisibleHandle;
    if (shape_tool.mode == kShapesShown && handle.part != kWholePart) record.shape = kDiamondHandle;
    return record;
}

// Those of the logged segment come last, where a click finds them first.
std::vector<SELECTIONS> records_of_page() {
    std::vector<SELECTIONS> records, of_logged;
    for_each_shape_report([&]<class Report>(const Report& report) {
        constexpr bool kOfLyrics = std::is_same_v<Report, Lyric_Att_Smartshape_Object>;
        if (kOfLyrics != (shape_tool.mode == kWordExtensions)) return;
        const Smartshape_Object& drawn = report.shape;
        ShapeHandle handle{drawn.shape,  drawn.centre,
                           drawn.system, staff_of_segment(drawn, report.start.staff, report.end.staff),
                           kWholePart,   drawn.direction};
        if constexpr (kOfLyrics) handle.startEntry = report.start.entry;
        STAFF_ASPECT aspect;
        GetStaffAspect(handle.system, handle.staff, aspect);
        const bool logged = IsLoggedSegment(handle);
        const std::vector<SSTRACKPART> parts = parts_of_points(drawn);
        for (int i = 0; i < std::min(logged ? int(parts.size()) : 1, drawn.points.count()); ++i) {
            handle.part = parts[size_t(i)];
            (logged ? of_logged : records)
                .push_back(new_shape_record(handle, {drawn.points[i], aspect}, report.objectID));
        }
    });
    std::ranges::move(of_logged, std::back_inserter(records));
    return records;
}

void show_shape_handles() {
    const bool framed = shape_tool.logged && shape_tool.mode == kShapesShown;
    const std::optional<LOGSHAPE> log = framed ? shape_tool.last.load() : std::nullopt;
    shape_tool.frame.Show(log ? ControlFrameOf(*log) : std::vector<OverlayItem>());
    SelectTable().sel_update();
}

// In scroll view it is found on whichever system it was logged.
bool is_last_word_extension(const ShapeHandle& handle) {
    return shape_tool.mode == kWordExtensions && handle.shape == shape_tool.last.shape &&
           (handle.system == shape_tool.last.system || GetTmxView() != kPageView);
}

}  // namespace

const ShapeHandle& ShapeHandleOf(const SELECTIONS& record) {
    return std::any_cast<const ShapeHandle&>(record.aux);
}

std::vector<ShapeHandle> SelectedShapeHandles() {
    std::vector<ShapeHandle> handles;
    for (const SELECTIONS& record : SelectTable().selected()) handles.push_back(ShapeHandleOf(record));
    return handles;
}

// ---- the table

void SmartShapeToolInit(ShapeToolMode mode) {
    shape_tool.mode = mode, shape_tool.logged = false;
    const int16_t document = CurrOrvenaDocClass::CurrentOrvenaDocument;
    if (std::exchange(shape_tool.document, document) != document) shape_tool.last = {};
    SelectTable().clr_select();
    BuildSmartShapeSel();
}

void SmartShapeToolExit() {
    shape_tool.logged = false;
    shape_tool.frame.Hide();
    if (shape_tool.mode != kWordExtensions) SelectTable().clr_select();
}

ShapeToolMode GetShapeToolMode() { return shape_tool.mode; }

void BuildSmartShapeSel() {
    const auto key = [](const SELECTIONS& record) {
        return std::tuple(record.cmper1, record.cmper2, record.inci);
    };
    std::set<std::tuple<uint16_t, uint16_t, int16_t>> selected;
    for (const SELECTIONS& record : SelectTable().selected()) selected.insert(key(record));

    std::vector<SELECTIONS>& records = SelectTable().all() = records_of_page();
    for (SELECTIONS& record : records)
        record.selected = selected.contains(key(record)) || is_last_word_extension(ShapeHandleOf(record));
    if (shape_tool.logged && (records.empty() || !IsLoggedSegment(ShapeHandleOf(records.back()))))
        shape_tool.logged = false;
    // An undo may have taken away the part that was selected.
    if (shape_tool.logged && !SelectTable().NextSelect(nullptr, true))
        SelectTable()
            .Find({.cmper1 = shape_tool.last.shape, .cmper2 = uint16_t(shape_tool.last.system)})
            ->selected = true;
    show_shape_handles();
}

void DeleteSmartShapeSel(uint16_t shape) {
    std::erase_if(SelectTable().all(), [=](const SELECTIONS& record) {
        return shape == UINT16_MAX || (record.tag == kSmartShapeTag && record.cmper1 == shape);
    });
}

void HideShapeHandles() {
    shape_tool.frame.Hide();
    SelectTable().zip_select();
}

std::vector<uint32_t> CollectShapeIds(const std::function<bool(uint16_t)>& wanted) {
    std::vector<uint32_t> objects;
    for_each_shape_report([&](const auto& report) {
        if (report.objectID && wanted(report.shape.shape)) objects.push_back(report.objectID);
    });
    return objects;
}

std::vector<OverlayItem> ControlFrameOf(const LOGSHAPE& log) {
    constexpr ECOLOR kLightGrey{0xB000, 0xB000, 0xB000};
    if (!log.shape().IsSmartShapeSlur()) return {};
    const EPOINT corners[] = {log.points.ends[kShapeStart].point, log.points.controls[0],
                              log.points.controls[1], log.points.ends[kShapeEnd].point};
    const auto corner = [&](size_t i) {
        return ToOverlay(StaffPoint{corners[i % std::size(corners)], log.aspect}.device());
    };
    std::vector<OverlayItem> lines;
    for (size_t i = 0; i < std::size(corners); ++i)
        lines.emplace_back(OverlayItem::line(corner(i), corner(i + 1), kLightGrey)).below_music = true;
    return lines;
}

// ---- logging

bool IsShapeLogged() { return shape_tool.logged; }

bool IsLoggedSegment(const ShapeHandle& handle) {
    return shape_tool.logged && shape_tool.last.is_of_segment(handle);
}

bool LogOnShape(ShapeHandle handle) {
    shape_tool.last = handle, shape_tool.logged = true;
    SelectTable().deselect();
    BuildSmartShapeSel();
    if (SELECTIONS* record =
            SelectTable().Find({handle.shape, uint16_t(handle.system), {}, int16_t(handle.part)})) {
        SelectTable().deselect();
        record->selected = true;
        SelectTable().sel_update();
    }
    return shape_tool.logged;
}

bool LogOnShape(const LOGSHAPE& edited) {
    const ShapeSegment& segment = edited.segment;
    return LogOnShape(ShapeHandle{segment.shape.number, segment.centre, segment.system.system,
                                  segment.staff(), edited.trackPart});
}

bool LogOnShape(const HitList_Item& item) {
    std::optional<ShapeHandle> found;
    const Report_Object* there = item.report() ? GetMultiPointTable().FindItem(*item.report()) : nullptr;
    for_each_shape_report([&](const auto& report) {
        if (&report == there) found = {report.shape.shape, report.shape.centre, report.shape.system};
    });
    return found && LogOnShape(*found);
}

void LogOffShape() {
    if (std::exchange(shape_tool.logged, false)) BuildSmartShapeSel();
}

uint16_t GetLoggedShapeNum() { return shape_tool.last.shape; }

void SetLoggedShapeInfo(uint16_t shape, uint16_t centre, int16_t system) {
    shape_tool.last.shape = shape, shape_tool.last.centre = centre;
    if (system >= 0) shape_tool.last.system = system;
}

void LogOnLastShape() {
    if (const SELECTIONS* record = SelectTable().NextSelect(nullptr, true))
        LogOnShape(ShapeHandleOf(*record));
}

void SelectNextShapeHandle(bool backwards) {
    std::vector<SELECTIONS*> round;
    for (SELECTIONS& record : SelectTable().active())
        if (record.IsInMusicWindow() && (!shape_tool.logged || IsLoggedSegment(ShapeHandleOf(record))))
            round.push_back(&record);
    if (round.empty()) return;
    if (!shape_tool.logged)
        std::ranges::sort(round, {}, [](const SELECTIONS* record) {
            const ShapeHandle& handle = ShapeHandleOf(*record);
            return std::tuple(handle.system, handle.staff, record->handle.h, record->handle.v);
        });
    if (backwards) std::ranges::reverse(round);
    const auto now = std::ranges::find(round, SelectTable().NextSelect(nullptr, true));
    SelectTable().deselect();
    (now == round.end() || now + 1 == round.end() ? round.front() : now[1])->selected = true;
    SelectTable().sel_update();
}
