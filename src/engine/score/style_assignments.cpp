#include <algorithm>
#include <tuple>
#include <vector>

#include "engine/records/tags.h"
#include "engine/score/staff_styles.h"
#include "engine/store/others.h"

namespace {

constexpr int kIncis = sizeof(STAFFSTYLE_ASSIGN) / kOtherSize;

}  // namespace

STAFFSTYLE_ASSIGN_LIST::STAFFSTYLE_ASSIGN_LIST(int16_t staff) {
    std::vector<STAFFSTYLE_ASSIGN> stored(
        size_t(CountOtherIncis(kStaffStyleAssignmentTag, uint16_t(staff)) / kIncis));
    if (stored.empty()) return;
    LoadOthersBlock(kStaffStyleAssignmentTag, uint16_t(staff), 0, int16_t(stored.size() * kIncis),
                    stored.data());
    for (int16_t i = 0; i < int16_t(stored.size()); ++i) AddItem({stored[size_t(i)], i});
    sort();
}
STAFFSTYLE_ASSIGN_LIST::STAFFSTYLE_ASSIGN_LIST(int16_t staff, MEASPOINT) : STAFFSTYLE_ASSIGN_LIST(staff) {}

void STAFFSTYLE_ASSIGN_LIST::sort() {
    std::stable_sort(begin(), end(), [](const auto& one, const auto& other) {
        const MEASRANGE a = one.assignment.range, b = other.assignment.range;
        return std::tie(a.start, b.end) < std::tie(b.start, a.end);
    });
}
