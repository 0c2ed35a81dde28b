#include "engine/store/tables/lyric_assignments.h"

#include <algorithm>

#include "engine/records/tags.h"
#include "engine/store/tables/entry_details.h"

namespace {

constexpr int16_t kLyricTags[] = {kChorusTag, kSectionTag, kVerseTag};

}  // namespace

bool LYRICS::ExistLyricAssignment(int32_t entry) {
    return std::ranges::any_of(kLyricTags, [entry](int16_t tag) { return ExistEntryDetail(tag, entry); });
}

bool LYRICS::GetLyricAssignment(int32_t entry, int16_t index, int16_t lyric, int16_t only_tag) {
    *this = LYRICS();
    for (const int16_t kind : kLyricTags) {
        if (only_tag && kind != only_tag) continue;
        const int16_t count = CountEntryDetailIncis(kind, entry);
        if (index >= count) {
            index -= count;
            continue;
        }
        for (; index < count; ++index) {
            LyricData found;
            LoadEntryDetail(kind, entry, index, &found);
            if (lyric && found.lyric_number() != lyric) continue;
            tag = kind;
            inci = index;
            data = found;
            return true;
        }
        return false;
    }
    return false;
}
