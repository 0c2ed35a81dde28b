#include "engine/score/entries/note_details.h"

#include <algorithm>

#include "engine/records/tags.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/store/tables/entry_details.h"

bool IsOnlyTiedTo(std::span<const ENOTE> notes) {
    return std::ranges::all_of(notes, [](const ENOTE& note) { return note.has(kTieEnd); });
}

// ---- sizes

namespace {

constexpr int16_t kFullSize = 100, kLargestSize = 1000;  // percent

struct EntrySize {
    int16_t reserved = 0;
    int16_t percent = 0;
    int16_t reserved2[3] = {};
};

}  // namespace

int16_t LoadEntrySize(int32_t entry) {
    EntrySize size;
    LoadEntryDetail(kEntrySizeTag, entry, 0, &size);
    return size.percent < 1 ? kFullSize : std::min(size.percent, kLargestSize);
}
void SaveEntrySize(int32_t entry, int16_t percent) {
    const EntrySize size{.percent = percent};
    if (percent == kFullSize)
        DeleteEntryDetailsMultiple(kEntrySizeTag, entry);
    else if (entry > 0)
        SaveEntryDetail(kEntrySizeTag, entry, 0, &size);
}

// ---- notes on other staves

int16_t CROSSSTAF::fetch_cross(int32_t entry, int16_t note) {
    return LoadNoteDetail(kCrossStaffTag, entry, note, this);
}
void CROSSSTAF::SaveCross(int32_t entry, int16_t note, int16_t staff) {
    const CROSSSTAF record{note, staff};
    if (entry > 0) SaveNoteDetail(kCrossStaffTag, entry, note, &record);
}
bool CROSSSTAF::Delete(int32_t entry, int16_t note) { return DeleteNoteDetail(kCrossStaffTag, entry, note); }

// ---- notes with other ids

void MOVE_NOTE_DETAILS_TABLE::Set(int16_t index, int16_t old_id, int16_t new_id) {
    if (index >= 0 && index < kMostNotes) moves_[index] = {old_id, new_id};
}

int16_t MOVE_NOTE_DETAILS_TABLE::GetNewNoteID(int16_t old_id) const {
    const auto move = std::ranges::find(moves_, old_id, &Move::from);
    return old_id && move != std::end(moves_) ? move->to : int16_t(0);
}

void MOVE_NOTE_DETAILS_TABLE::MoveNoteDetails(int32_t entry) const {
    if (entry <= 0 || std::ranges::all_of(moves_, [](const Move& move) { return !move.to; })) return;
    for (const EMASKTAGS& kind : eEtags)
        for (const int16_t tag : kind.tags) {
            const int16_t incis = IncisOfNoteDetail(tag);
            // From the last to the first, since some go. Each record stays where it is, so that notes can
            // exchange their ids, and linked parts keep what they changed.
            for (int i = incis ? CountEntryDetailIncis(tag, entry) / incis : 0; i-- > 0;) {
                NOTE_DETAIL record;
                LoadEntryDetail(tag, entry, int16_t(i * incis), &record);
                const int16_t old_id = int16_t(record.words[0]), new_id = GetNewNoteID(old_id);
                if (new_id) {
                    record.words[0] = uint16_t(new_id);
                    SaveEntryDetail(tag, entry, int16_t(i * incis), &record);
                } else if (std::ranges::count(moves_, old_id, &Move::to)) {  // of a note that is gone
                    for (int n = incis; n-- > 0;) DeleteEntryDetail(tag, entry, int16_t(i * incis + n));
                }
            }
        }
    MoveNoteSmartShapes(entry, *this);
}
