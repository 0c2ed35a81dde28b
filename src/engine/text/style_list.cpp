#include "engine/text/style_list.h"

#include <algorithm>

#include "engine/store/caret_commands.h"

bool EMBEDINFO::operator==(const EMBEDINFO& other) const {
    if (tag != other.tag) return false;
    switch (tag) {
        case kCaretDate:
        case kCaretFileDate:
            return dateFormat == other.dateFormat;
        case kCaretTime:
            return withSeconds == other.withSeconds;
        case kCaretPageNumber:
            return pageOffset == other.pageOffset;
        case kCaretPerformanceTime:
            return timeFormat == other.timeFormat;
        case kCaretAs:
        case kCaretSt:
            return value == other.value;
        default:
            return true;
    }
}

int16_t TEXT_STYLE_LIST::NewStyleID() const {
    constexpr int16_t kLast = 0x7FFF;
    const int16_t last = count() ? end()[-1].id : 0;
    if (last < kLast) return int16_t(last + 1);
    // The first gap: before it each id is one more than its place.
    int16_t id = 1;
    while (id <= count() && storage()[id - 1].id == id) ++id;
    return id;
}

int32_t TEXT_STYLE_LIST::FindStyle(int16_t id) const {
    const auto found = std::ranges::lower_bound(begin(), end(), id, {}, &TEXTSTYLE_LISTELEM::id);
    return found != end() && found->id == id ? int32_t(found - begin()) : -1;
}

int16_t TEXT_STYLE_LIST::AddStyle(const TEXTSTYLE_LISTELEM& style) {
    for (const TEXTSTYLE_LISTELEM& known : *this)
        if (TEXTSTYLE_LISTELEM::Equivalent(known, style)) return known.id;
    TEXTSTYLE_LISTELEM added = style;
    added.id = NewStyleID();
    const auto next = std::ranges::lower_bound(begin(), end(), added.id, {}, &TEXTSTYLE_LISTELEM::id);
    InsertItems(int32_t(next - begin()), 1, &added);
    return added.id;
}
