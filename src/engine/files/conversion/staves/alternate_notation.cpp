#include <map>
#include <set>
#include <vector>

#include "engine/files/conversion/staves/staff_records.h"
#include "engine/files/conversion/staves/staff_steps.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/old_cells.h"
#include "engine/utility/texts/texts.h"
#include "texts/10003-alternate-notation.h"

using namespace conversion;

// What measures show in place of their notes was said by each cell. Staff styles do that now.

namespace {

constexpr char kConvertedMark = 55;  // at the end of a style's name: its record is that of release 8

// The ways that cells knew, and the styles that they become.
struct CellStyle {
    AlternateNotation notation;
    int32_t name;
    bool is_always_made = true;
};
constexpr CellStyle kCellStyles[] = {
    {kNormalNotation, kNormalNotationName},     {kSlashNotation, kSlashNotationName},
    {kRhythmicNotation, kRhythmicNotationName}, {kOneBarRepeat, kOneBarRepeatName},
    {kTwoBarRepeat, kTwoBarRepeatName, false},  {kRestsOnly, kRestsOnlyName, false},
};
// The second measure of a two-bar repeat had a number of its own.
constexpr int kSecondOfTwoBars = 5;

int16_t create_style(const CellStyle& what) {
    const int16_t number = STAFFSTYLE::GetNewStaffStyleCmper();
    if (number <= 0) return 0;
    const bool shows_others = what.notation != kOneBarRepeat && what.notation != kTwoBarRepeat;
    STAFFSTYLE style;
    style.SetAlternateNotationStuff(true, {.style = what.notation,
                                           .showsOwnItems = shows_others,
                                           .showsOtherLayers = shows_others,
                                           .showsOtherItems = shows_others});
    style.SetStyleName(HardGetString(what.name).c_str());
    style.styleName[STAFFSTYLE::kNameSize - 1] = kConvertedMark;
    style.styleFlags |= kStyleTravels;
    style.SaveStaffStyle(number);
    return number;
}

struct NotationOfCell {
    int16_t staff, measure;
    int notation;
};

std::vector<NotationOfCell> take_notations() {
    std::vector<NotationOfCell> cells;
    GFHOLD_preR9v14 cell;
    for (int16_t staff = 0, measure = 0; GFHOLD::SweepGFHOLD(staff, measure);) {
        if (!cell.LoadGFHOLD(staff, measure)) continue;
        const int notation = get_field<0, 4>(cell.flags);
        if (notation == 0) continue;
        cells.push_back({staff, measure, notation == kSecondOfTwoBars ? int(kTwoBarRepeat) : notation});
        set_field<0, 4>(cell.flags, 0);
        cell.SaveGFHOLD(staff, measure);
    }
    return cells;
}

}  // namespace

void ConvertAltNotation_TmxR5(Conversion&) {
    change_old_staves([](STAFFSPEC_BASE& staff, int16_t) { staff.SetAlternateNotationStuff({}); });

    const std::vector<NotationOfCell> cells = take_notations();
    std::set<int> used;
    for (const NotationOfCell& cell : cells) used.insert(cell.notation);
    std::map<int, int16_t> styles;
    for (const CellStyle& style : kCellStyles)
        if (style.is_always_made || used.contains(style.notation))
            styles[style.notation] = create_style(style);

    std::map<int16_t, std::vector<STAFFSTYLE_ASSIGN>> staves;
    for (const NotationOfCell& cell : cells) {
        const auto style = styles.find(cell.notation);
        if (style == styles.end() || style->second == 0) continue;
        std::vector<STAFFSTYLE_ASSIGN>& list = staves[cell.staff];
        if (!list.empty() && list.back().style == style->second &&
            list.back().range.endMeasure == cell.measure - 1)
            list.back().range.endMeasure = cell.measure;
        else
            list.emplace_back(style->second, MEASRANGE(cell.measure, 0, cell.measure, kMeasureEnd));
    }
    constexpr int kRecords = sizeof(STAFFSTYLE_ASSIGN) / kOtherSize;
    for (const auto& [staff, list] : staves)
        SaveAllOthers(kStaffStyleAssignmentTag, uint16_t(staff), list.data(),
                      int(std::min<size_t>(list.size(), kMaxIncis / kRecords)) * kRecords);
}

namespace {

void update_notation(STAFFSPEC_BASE& staff) {
    ALTNOTSTUFF notation = staff.GetAlternateNotationStuff();
    notation.kept[0] = true;
    notation.kept[1] = notation.style != kOneBarRepeat && notation.style != kTwoBarRepeat;
    staff.SetAlternateNotationStuff(notation);
}

}  // namespace

void ConvertAlternateNotation_TmxR7a6(Conversion&) {
    change_old_staves([](STAFFSPEC_BASE& staff, int16_t) { update_notation(staff); });
    STAFFSTYLE style;
    for (int16_t number = 0; STAFFSTYLE::Sweep(number);) {
        if (!style.ConvertToTmxR8v2(number)) continue;
        update_notation(style);
        style.styleName[STAFFSTYLE::kNameSize - 1] = kConvertedMark;
        style.SaveStaffStyle(number);
    }
}
