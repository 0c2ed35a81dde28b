#include "engine/layout/pages/printed_pages.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "engine/containers/list.h"
#include "engine/layout/pages/marks_over_music.h"
#include "engine/layout/pages/name_room.h"
#include "engine/layout/pages/page_layout.h"
#include "engine/layout/pages/part_titles.h"
#include "engine/layout/pages/words_room.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/records/tags.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/score/staves/top_staff.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"
#include "engine/text/staff_names.h"
#include "engine/utility/exceptions.h"
#include "engine/utility/texts/texts.h"
#include "texts/4600-edits.h"

namespace {

constexpr int16_t kPageLayoutTags[] = {kPageTag, kSystemTag, kMeasureRestTag, kFrozenMeasuresTag,
                                       kFrozenSplitTag};

struct SavedLayoutRecords {
    int16_t tag;
    uint16_t number;
    TMXLIST<OTHERBLOCK> records;
};
std::optional<std::vector<SavedLayoutRecords>> saved_layout;

struct StKeptPartsFormat {
    ~StKeptPartsFormat() { ExtractPartsInfo.pageFormat = before; }
    const PAGEFORMAT before = ExtractPartsInfo.pageFormat;
};

constexpr NameForm kGivenName{.or_default = false};

bool has_own_name(int16_t staff) { return !GetStaffName(staff, 0, kStaffTrack, kGivenName).empty(); }

// Of an organ's two groups, one within the other, only the outer one holds the pedal.
bool are_one_instrument(uint16_t list, int16_t staff, int16_t next) {
    const auto is_in_group_of = [list](int16_t other, int16_t one) {
        int16_t first, last;
        const int16_t group = GetNamedGroupOf(list, one), slot = GetIUSlotFromInst(list, other);
        return group && NEWGROUP(list, group).GetSlots(list, first, last) && first <= slot && slot <= last;
    };
    return !has_own_name(staff) && !has_own_name(next) &&
           (is_in_group_of(staff, next) || is_in_group_of(next, staff));
}

// All lines of a lone staff are its player's.
void leave_out_short_name(int16_t staff) {
    STAFFSPEC definition(staff);
    definition.abbrevNameBlock = 0;
    definition.SaveStaffSpec(staff);
}

bool hides_staff(int16_t style) {
    const STAFFSTYLE record(style);
    return record.staffOptionsMask & record.staffOptions & kStaffIsHidden;
}

// What the score leaves out of all a player's staves is there for that player, if only as rests.
void show_missing_measures(const PrintedPart& staves) {
    std::vector<bool> missing{false};  // by measure
    for (int16_t measure = 1; measure <= CountMeasures(); ++measure)
        missing.push_back(std::ranges::all_of(staves, [=](int16_t staff) {
            return STAFFSPEC(staff, measure, GetMeasureStart(measure)).has(kStaffIsHidden);
        }));
    const auto count = std::ranges::count(missing, true);
    if (count == 0) return;
    std::optional<OVPU> height;
    for (const INSTUSED& slot : IULIST(kPrintedStaves)) {
        if (std::exchange(height, slot.separation) == slot.separation) continue;  // they take turns
        STAFFSTYLE_ASSIGN_LIST kept;
        for (int16_t measure = 1; measure <= CountMeasures(); ++measure)
            for (const STAFFSTYLE_ASSIGN_REC& record :
                 STAFFSTYLE_ASSIGN_LIST(slot.staff, {measure, 0, measure, kMeasureEnd}, true, false))
                if (!missing[size_t(measure)] || !hides_staff(record.assignment.style)) kept.AddItem(record);
        kept.SaveStaffStyleAssignmentList(slot.staff);
        if (count < CountMeasures()) continue;
        STAFFSPEC definition(slot.staff);
        definition.staffOptions &= ~kStaffIsHidden;
        definition.SaveStaffSpec(slot.staff);
    }
    for (int16_t measure = 1; measure <= CountMeasures(); ++measure)
        if (missing[size_t(measure)]) SpaceMeasure(measure, DefaultLayoutOptions);  // its notes had no room
}

// As far apart as in the score, with the brackets that hold none but them.
void list_staves_of_part(const PrintedPart& staves, OVPU top) {
    INSTUSED::Delete(kPrintedStaves, false);
    const IULIST score(kScoreStaves);
    INSTUSED first;
    for (const int16_t staff : staves) {
        INSTUSED in_score, slot;
        score.GetIUSlotFromInst(staff, kStaffTrack, &in_score);
        if (staff == staves.front()) first = in_score;
        slot.staff = staff;
        slot.separation = top + in_score.separation - first.separation;
        slot.Save(kPrintedStaves, -1, false);
    }
    const auto is_in_part = [&staves](int16_t staff) {
        return std::ranges::find(staves, staff) != staves.end();
    };
    for (int16_t id = 0; NEWGROUP::SweepGroups(kScoreStaves, id);)
        if (const NEWGROUP group(kScoreStaves, id);
            is_in_part(group.firstStaff) && is_in_part(group.lastStaff))
            group.SaveNewGroup(kPrintedStaves, id);
    show_missing_measures(staves);
    if (!staves.empty()) {
        ShowMarksOfTopStaff(staves.front());
        RaiseEndingsOver(staves.front()), RaiseTempoMarksOver(staves.front());
    }
    if (staves.size() == 1) leave_out_short_name(staves.front());
}

}  // namespace

void GetPageSizeInPoints(int16_t page, double& width, double& height) {
    double points = 72. / kOvpuPerInch.value;
    PAGESPEC record;
    if (!record.LoadPageSpec(page))
        record.pageWidth = uPageFormat.pageWidth, record.pageHeight = uPageFormat.pageHeight;
    else if (record.pagePercent > 0 && !(record.pageFlags & kPageIsScaled))
        points *= record.pagePercent / 100.;
    width = record.pageWidth * points;
    height = record.pageHeight * points;
}

bool SavePageFormatRecords() {
    if (saved_layout) return false;
    std::vector<SavedLayoutRecords> all;
    for (const int16_t tag : kPageLayoutTags) {
        TMXLIST<uint16_t> numbers;
        BuildOtherCmperList(tag, 0, UINT16_MAX, numbers);
        for (const uint16_t number : numbers) {
            all.push_back({tag, number, {}});
            LoadAllOthers(tag, number, all.back().records);
        }
    }
    saved_layout = std::move(all);
    for (const int16_t tag : kPageLayoutTags) SweepDeleteOthers(tag);
    return true;
}

void RestorePageFormatRecords() {
    const auto saved = std::exchange(saved_layout, std::nullopt);
    if (!saved) return;
    for (const int16_t tag : kPageLayoutTags) SweepDeleteOthers(tag);
    for (const SavedLayoutRecords& each : *saved)
        SaveAllOthers(each.tag, each.number, each.records.storage(), each.records.count());
}

StSavedPageLayout::StSavedPageLayout() {
    if (!SavePageFormatRecords()) throw KCException("A page layout is saved already");
}

std::vector<PrintedPart> PartsToPrint(uint16_t list) {
    std::vector<PrintedPart> parts;
    OVPU height;
    for (const INSTUSED& slot : IULIST(list)) {
        if (slot.GetIUTrackType() != kStaffTrack || slot.staff == kTapTempoStaff) continue;
        if (parts.empty() ||
            (slot.separation != height && !are_one_instrument(list, parts.back().back(), slot.staff)))
            parts.emplace_back();
        parts.back().push_back(slot.staff);
        height = slot.separation;
    }
    return parts;
}

std::string NameOfPart(uint16_t list, const PrintedPart& part) {
    const int16_t staff = part.front(), group = GetNamedGroupOf(list, staff);
    int16_t first, last;
    if (!group || has_own_name(staff) || !NEWGROUP(list, group).GetSlots(list, first, last))
        return GetStaffName(staff, 0, kStaffTrack);
    const int place = GetIUSlotFromInst(list, staff) - first + 1;
    return GetGroupName(list, group) + (place > 1 ? ' ' + std::to_string(place) : "");
}

StPrintedPart::StPrintedPart(const PrintedPart& staves)
    : taken_back_(kUndoPrintParts, kNoTool, true), below_titles_(SSPEC(1).topMargin) {
    const StPartLook look;
    const StKeptPartsFormat kept;
    PAGEFORMAT& format = ExtractPartsInfo.pageFormat = GetCurrentPageFormat();

    // The room above a staff is the setting for parts. What the format gives each system counts towards it.
    const int32_t spacing = ExtractPartsInfo.staffSpacing;
    const int32_t separation = std::min(spacing - format.systemTop - format.systemDistance, 0);
    list_staves_of_part(staves, OVPU(separation));
    const OVPU below_words =
        ClosestBelowWords(staves.back()) - OVPU(separation + format.systemTop + format.systemDistance);
    format.systemBottom = std::min(format.systemBottom, saturated<int16_t>(below_words.value));
    if (!std::exchange(format.useFirstSystem, true)) {
        format.firstSystemTop = format.systemTop, format.firstSystemLeft = format.systemLeft;
        format.firstSystemDistance = format.systemDistance;
    }
    const OVPU below_titles = FitTitlesToPart(format, OVPU(below_titles_));
    format.firstSystemTop = saturated<int16_t>(
        std::min<int32_t>(format.firstSystemTop + spacing, below_titles.value) - separation);
    IndentSystemsForNames(format, kPrintedStaves);

    CreateMultiMeasureRests(kPrintedStaves, 1, CountMeasures());
    SettleLayout(kPrintedStaves);  // recalc would tell the windows of pages that they never show
}

StPartLook::StPartLook()
    : transposed_(std::exchange(uDOTRANSPOSE, true)), mode_(std::exchange(PartExtractMode, kPrintsPart)) {}

StPartLook::~StPartLook() {
    uDOTRANSPOSE = transposed_;
    PartExtractMode = mode_;
}
