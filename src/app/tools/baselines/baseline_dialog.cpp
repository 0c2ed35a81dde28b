#include "app/tools/baselines/baseline_dialog.h"

#include <algorithm>
#include <vector>

#include "app/dialogs/dialog.h"
#include "app/dialogs/messages.h"
#include "app/shell/current_view.h"
#include "engine/records/far_limits.h"
#include "engine/records/staff_lists.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/text/staff_names.h"
#include "engine/utility/texts/texts.h"
#include "texts/10222-baseline-systems.h"
#include "texts/304-messages.h"

namespace {

enum BaselineItem : int16_t {
    kOffsetOfPiece = 14,
    kOffsetOfStaff,
    kOffsetOfSystem,
    kOffsetTotal = 18,
    kBaselineStaffName = 20,
    kBaselineSystemName,
    kStaffBefore,
    kStaffBehind,
    kSystemBefore,
    kSystemBehind,
};

constexpr int16_t kExtractedPartKey = -8;

// In the order in which the buttons step.
std::vector<int16_t> baseline_system_keys() {
    std::vector keys{int16_t(kStudioStaves)};
    for (int set = kFirstStaffSet; set <= kLastStaffSet; ++set) keys.push_back(int16_t(set));
    keys.insert(keys.end(), {kScrollSystem, kExtractedPartKey, 0});
    for (int16_t system = 1; system < INT16_MAX && SSPEC::Exist(system); ++system) keys.push_back(system);
    return keys;
}

std::string name_of_system_key(int16_t key) {
    const auto filled = [](int32_t text, int number) {
        return platform::fill_text(HardGetString(text), {number});
    };
    if (key > 0) return filled(kSystemNumberName, key);
    if (const int set = uint16_t(key); kFirstStaffSet <= set && set <= kLastStaffSet)
        return filled(kStaffSetName, set - kFirstStaffSet + 1);
    return std::string(HardGetString(key == 0                   ? kAllSystemsName
                                     : key == kExtractedPartKey ? kExtractedPartName
                                     : key == kScrollSystem     ? kScrollViewTitle
                                                                : kStudioViewTitle));
}

}  // namespace

// For all systems, the third would be the second once more.
std::vector<BaselineDlgData::Level> BaselineDlgData::levels() const {
    std::vector<Level> all{{kOffsetOfPiece, 0, 0}, {kOffsetOfStaff, 0, staff_}};
    if (system_) all.push_back({kOffsetOfSystem, system_, staff_});
    return all;
}

void BaselineDlgData::LogonBaselines() {
    SetDlgItemBlank(kOffsetOfSystem);
    EnableDlgItem(kOffsetOfSystem, system_ != 0);
    for (const auto& [item, system, staff] : levels()) {
        const std::optional<OVPU> offset = LoadOffset(system, staff);
        offset ? SetDlgItemUserLong(item, *offset) : SetDlgItemBlank(item);
    }
    SetDlgItemText(kBaselineStaffName, GetStaffName(staff_, 0, kStaffTrack));
    SetDlgItemText(kBaselineSystemName, name_of_system_key(system_));
    TotalBaselines();
}

void BaselineDlgData::LogoffBaselines() {
    for (const auto& [item, system, staff] : levels())
        if (const OVPU offset = within_limits(GetDlgItemUserLong(item));
            offset != LoadOffset(system, staff).value_or(OVPU()))
            SaveOffset(system, staff, offset);
}

void BaselineDlgData::TotalBaselines() {
    OVPU total;
    for (const Level& level : levels()) total += GetDlgItemUserLong(level.item);
    SetDlgItemUserLong(kOffsetTotal, total);
}

void BaselineDlgData::UpdateBaselines(const std::function<void()>& go_on) {
    LogoffBaselines();
    changed_ = true;
    go_on();
    LogonBaselines();
}

bool BaselineDlgData::OnInitDialog() {
    changed_ = false;
    if (IMTRACKER cell; find_imt(staff_, measure_, &cell) >= 0) {
        system_ = cell.system;
    } else {
        system_ = is_endless(GetTmxView()) ? kScrollSystem : int16_t(1);
        staff_ = GetInstFromIUSlot(kScoreStaves, 1);
    }
    LogonBaselines();
    return true;
}

intptr_t BaselineDlgData::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (notify != kItemHit) return false;
    if (item == kStaffBefore || item == kStaffBehind) {
        const int slot = GetIUSlotFromInst(kScoreStaves, staff_) + (item == kStaffBefore ? -1 : 1);
        if (const int16_t staff = GetInstFromIUSlot(kScoreStaves, int16_t(slot)))
            UpdateBaselines([&] { staff_ = staff; });
    } else if (item == kSystemBefore || item == kSystemBehind) {
        const std::vector<int16_t> keys = baseline_system_keys();
        const auto to =
            size_t(std::ranges::find(keys, system_) - keys.begin() + (item == kSystemBefore ? -1 : 1));
        if (to < keys.size()) UpdateBaselines([&] { system_ = keys[to]; });
    } else {
        TotalBaselines();
    }
    return true;
}

void BaselineDlgData::OnOK() {
    LogoffBaselines();
    KCTamsorDialog::OnOK();
}

void BaselineDlgData::OnCancel() { changed_ ? KCTamsorDialog::OnOK() : KCTamsorDialog::OnCancel(); }
