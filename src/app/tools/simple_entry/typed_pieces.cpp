#include "app/tools/simple_entry/typed_pieces.h"

#include <algorithm>
#include <optional>

#include "app/tools/simple_entry/edited_frame.h"
#include "app/tools/simple_entry/selection.h"

namespace {

// As it was typed: a rest before a rest, or a chord that is tied on.
bool LeadsTo(const TENTRY& entry, const TENTRY& last) {
    return entry.is_note() == last.is_note() && !(entry.flags & kHasTuplets) &&
           (entry.is_rest() || std::all_of(entry.notes, entry.notes + entry.numNotes,
                                           [](const ENOTE& note) { return note.has(kTieStart); }));
}

}  // namespace

std::vector<TypedPiece> PiecesOfTypedNote(const EditedFrame& frame, int16_t index) {
    const TENTRY& last = *frame.entry(index);
    const TypedPiece selected{frame.measure, last.entnum, last.duration};
    std::vector<TypedPiece> pieces{selected};
    std::optional<EditedFrame> earlier;
    const EditedFrame* at = &frame;
    while (gSimpleSelStart && pieces.back().entnum != gSimpleSelStart) {
        index = at->PrevEntryVoice(index);
        if (index < 0) {
            const auto measure = int16_t(at->measure - 1);
            if (measure < 1) return {selected};
            at = &earlier.emplace(frame.staff, measure);
            index = at->LastIndex();
            while (index > 0 && at->entry(index)->IsVoice2()) --index;
        }
        const TENTRY* entry = at->entry(index);
        if (!entry || !LeadsTo(*entry, last)) return {selected};
        pieces.push_back({at->measure, entry->entnum, entry->duration});
    }
    std::ranges::reverse(pieces);
    return pieces;
}
