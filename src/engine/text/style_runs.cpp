#include "engine/text/style_runs.h"

#include <algorithm>
#include <utility>

namespace {

// Inserted blocks stand before the runs in them.
bool stands_before(const STYLERUN& a, const STYLERUN& b) {
    return std::pair(a.start, a.inner) < std::pair(b.start, b.inner);
}

bool goes_on(const STYLERUN& run, const STYLERUN& before) {
    return run.type == kPlainText && before.type == kPlainText && run.style == before.style &&
           run.inner == before.inner;
}

}  // namespace

int32_t STYLE_RUN_LIST::FindStyleRun(int32_t at, bool outermost) const {
    const STYLERUN key{.start = std::max(at, 0), .inner = true};
    auto index = int32_t(std::upper_bound(begin(), end(), key, stands_before) - begin()) - 1;
    while (outermost && index > 0 && storage()[index].inner) --index;
    return index;
}

int32_t STYLE_RUN_LIST::NextRun(int32_t index, bool outermost) const {
    do ++index;
    while (outermost && index < count() && storage()[index].inner);
    return index;
}

int32_t STYLE_RUN_LIST::GetRunEnd(int32_t index, int32_t length, bool outermost) const {
    const STYLERUN* next = GetItemPtr(NextRun(index, outermost));
    return next ? next->start : length;
}

const TEXTSTYLE_LISTELEM* STYLE_RUN_LIST::GetStyle(int32_t at, STYLERUN* run) const {
    const STYLERUN* found = GetItemPtr(FindStyleRun(at));
    if (!found) return nullptr;
    if (run) *run = *found;
    return styles.FindStylePtr(found->style);
}

int32_t STYLE_RUN_LIST::GetStyleRefCount(int16_t style) const {
    return int32_t(std::ranges::count(*this, style, &STYLERUN::style));
}

int32_t STYLE_RUN_LIST::AddRun(const STYLERUN& run) {
    auto index = int32_t(std::lower_bound(begin(), end(), run, stands_before) - begin());
    if (index < count() && !stands_before(run, storage()[index])) {
        if (storage()[index].style == run.style) {
            DeleteItem(index);
        } else {
            DeleteRun(index);
        }
    }
    if (index > 0 && goes_on(run, storage()[index - 1])) return index - 1;
    InsertItems(index, 1, &run);
    return index;
}

void STYLE_RUN_LIST::DuplicateRun(int32_t at) {
    const int32_t index = FindStyleRun(at);
    if (index < 0 || storage()[index].start >= at || storage()[index].type != kPlainText) return;
    STYLERUN copy = storage()[index];
    copy.start = at;
    InsertItems(index + 1, 1, &copy);
}

void STYLE_RUN_LIST::DeleteRun(int32_t index) {
    const STYLERUN* run = GetItemPtr(index);
    if (!run) return;
    const int16_t style = run->style;
    DeleteItem(index);
    if (GetStyleRefCount(style) == 0) styles.DeleteStyle(style);
}

void STYLE_RUN_LIST::DeleteRunRange(int32_t from, int32_t to) {
    const auto begins_at = [this](int32_t at) {
        return int32_t(std::ranges::lower_bound(begin(), end(), at, {}, &STYLERUN::start) - begin());
    };
    DuplicateRun(to);
    const int32_t first = begins_at(from);
    for (int32_t left = begins_at(to) - first; left > 0; --left) DeleteRun(first);
}

void STYLE_RUN_LIST::AdjustTextIndexes(int32_t at, int32_t delta) {
    for (STYLERUN& run : *this)
        if (run.start >= at) run.start += delta;
}

void STYLE_RUN_LIST::CondenseRuns(int32_t first, int32_t last) {
    first = std::max(first, 0);
    while (first < last && first + 1 < count()) {
        if (goes_on(storage()[first + 1], storage()[first])) {
            DeleteItem(first + 1);
            --last;
        } else {
            ++first;
        }
    }
}

void STYLE_RUN_LIST::CondenseTextRegionRuns(int32_t from, int32_t to) {
    CondenseRuns(FindStyleRun(from) - 1, FindStyleRun(to - 1, false) + 1);
}

bool operator==(const STYLE_RUN_LIST& a, const STYLE_RUN_LIST& b) {
    return std::ranges::equal(a, b) && std::ranges::equal(a.styles, b.styles);
}
