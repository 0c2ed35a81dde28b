#include "engine/store/tags.h"

#include <algorithm>
#include <vector>

#include "engine/store/record_kinds.h"

namespace {

using KindsByCode = std::vector<const RecordKind*>;

// Those that have a code, ascending.
KindsByCode sort_codes(bool details) {
    KindsByCode kinds;
    for (const RecordKind& kind : RecordKinds())
        if (kind.code && (kind.tag >= kFirstDetailTag) == details) kinds.push_back(&kind);
    std::ranges::sort(kinds, {}, &RecordKind::code);
    return kinds;
}
const KindsByCode& others() {
    static const KindsByCode kinds = sort_codes(false);
    return kinds;
}
const KindsByCode& details() {
    static const KindsByCode kinds = sort_codes(true);
    return kinds;
}

int16_t tag_of(const KindsByCode& kinds, int16_t code) {
    const auto found = std::ranges::lower_bound(kinds, code, {}, &RecordKind::code);
    return found != kinds.end() && (*found)->code == code ? (*found)->tag : int16_t(0);
}
int16_t code_at(const KindsByCode& kinds, int index) {
    return index >= 0 && size_t(index) < kinds.size() ? kinds[size_t(index)]->code : int16_t(0);
}

}  // namespace

int16_t OldToNewOtherTag(int16_t code) { return tag_of(others(), code); }
int16_t OldToNewDetailTag(int16_t code) { return tag_of(details(), code); }
int16_t NewToOldOtherTag(int16_t tag) { return tag < kFirstDetailTag ? KindOf(tag).code : int16_t(0); }
int16_t NewToOldDetailTag(int16_t tag) { return tag >= kFirstDetailTag ? KindOf(tag).code : int16_t(0); }
int16_t GetOldOtherTag(int index) { return code_at(others(), index); }
int16_t GetOldDetailTag(int index) { return code_at(details(), index); }
