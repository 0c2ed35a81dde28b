#include <functional>

#include "engine/records/tags.h"
#include "engine/score/entries/note_details.h"
#include "engine/store/tables/entry_details.h"

namespace {

// The record whose string comes first, of those that `counts` takes.
template <class Before, class Counts>
int16_t find_string(int32_t entry, TABALTER& out, Before before, Counts counts) {
    int16_t found = -1;
    TABALTER record;
    for (int16_t inci = -1; record.SweepLoadTabAlter(entry, inci);) {
        if (!counts(record.string) || (found >= 0 && !before(record.string, out.string))) continue;
        found = inci;
        out = record;
    }
    return found;
}

constexpr auto kAny = [](int16_t) { return true; };

}  // namespace

int16_t TABALTER::LoadTabAlter(int32_t entry, int16_t note) {
    const int16_t inci = LoadNoteDetail(kTablatureStringTag, entry, note, this);
    if (inci < 0) *this = {note};
    return inci;
}
void TABALTER::SaveTabAlter(int32_t entry) const {
    if (entry > 0) SaveNoteDetail(kTablatureStringTag, entry, noteID, this);
}
bool TABALTER::SweepLoadTabAlter(int32_t entry, int16_t& inci) {
    ++inci;
    if (LoadEntryDetail(kTablatureStringTag, entry, inci, this)) return true;
    inci = -1;
    return false;
}
bool TABALTER::Exist(int32_t entry) { return ExistEntryDetail(kTablatureStringTag, entry); }
bool TABALTER::Delete(int32_t entry) { return DeleteEntryDetailsMultiple(kTablatureStringTag, entry); }
bool TABALTER::Delete(int32_t entry, int16_t note) {
    return DeleteNoteDetail(kTablatureStringTag, entry, note);
}

int16_t TABALTER::FindHighest(int32_t entry) { return find_string(entry, *this, std::less(), kAny); }
int16_t TABALTER::FindLowest(int32_t entry) { return find_string(entry, *this, std::greater(), kAny); }
int16_t TABALTER::FindNextHigher(int32_t entry, int16_t string) {
    return find_string(entry, *this, std::greater(), [=](int16_t other) { return other < string; });
}
int16_t TABALTER::FindNextLower(int32_t entry, int16_t string) {
    return find_string(entry, *this, std::less(), [=](int16_t other) { return other > string; });
}
