#include "engine/engraving/notes/accidental_columns.h"

#include <algorithm>
#include <cstdlib>

void AssignColumns(std::vector<AcciPosInfo>& all, const ColumnRules& rules) {
    std::ranges::stable_sort(all, {}, &AcciPosInfo::y);
    std::vector<AcciPosInfo*> left;
    for (AcciPosInfo& item : all)
        if (!(item.manual && rules.skipsManual)) left.push_back(&item);

    const auto fits = [&](const AcciPosInfo& item, int16_t column) {
        return std::ranges::none_of(all, [&](const AcciPosInfo& other) {
            return other.column == column && std::abs((other.y - item.y).value) < rules.clearance;
        });
    };
    bool from_top = true;
    for (int16_t column = 0; !left.empty(); ++column) {
        size_t placed = 0;
        if (from_top) std::ranges::reverse(left);
        for (const AcciPosInfo* item : left) {
            if (item->column >= 0) continue;
            std::vector<AcciPosInfo*> together;
            for (AcciPosInfo* other : left)
                if (other == item || (rules.octave && other->column < 0 && other->step != item->step &&
                                      (other->step - item->step) % rules.octave == 0))
                    together.push_back(other);
            if (!std::ranges::all_of(together, [&](const AcciPosInfo* one) { return fits(*one, column); }))
                continue;
            for (AcciPosInfo* one : together) one->column = column, ++placed;
        }
        if (from_top) std::ranges::reverse(left);
        std::erase_if(left, [](const AcciPosInfo* item) { return item->column >= 0; });
        if (placed == 1) from_top = !from_top;
    }
    std::ranges::stable_sort(all, {}, &AcciPosInfo::column);
}
