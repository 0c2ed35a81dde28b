#include "engine/score/entries/created_entries.h"

#include <algorithm>

#include "engine/records/tags.h"
#include "engine/score/entries/entry.h"
#include "engine/score/entries/entry_details.h"
#include "engine/store/current_document.h"
#include "engine/store/tables/entry_details.h"
#include "engine/store/undo/edits.h"

namespace {

// Marks of slurs and the like name their entry in the shape, too: they stay with it.
bool is_copied(int16_t tag) {
    return tag && tag != kSmartShapeEntryMarkTag && tag != kSmartShapeLyricMarkTag;
}

template <class Act>
void for_each_copied_tag(Act act) {
    for (const EMASKTAGS& kind : eEtags)
        for (const int16_t tag : kind.tags)
            if (is_copied(tag)) act(tag);
}

}  // namespace

QuietStore::QuietStore()
    : undo_before_(std::exchange(UndoSettings::undoEnabled, UndoSettings::kOff)),
      dirty_before_(GetCurrentOrvenaDocumentDirtyFlag()) {}
QuietStore::~QuietStore() {
    UndoSettings::undoEnabled = undo_before_;
    SetCurrentOrvenaDocumentDirtyFlag(EDIRTYFLAG(dirty_before_));
}

CreatedEntries::CreatedEntries() : document_(CurrOrvenaDocClass::CurrentOrvenaDocument) {}

CreatedEntries::~CreatedEntries() {
    if (empty()) return;
    const StCurrentDocument document(document_);
    const QuietStore quiet;
    for (const int32_t number : numbers_) {
        HENTRY::DeleteEntry(number);
        for_each_copied_tag([&](int16_t tag) { DeleteEntryDetailsMultiple(tag, number); });
    }
}

void CreatedEntries::take_over(TENTRY& entry) {
    if (std::ranges::find(numbers_, entry.entnum) != numbers_.end()) return;
    const QuietStore quiet;
    const int32_t original = std::exchange(entry.entnum, 0);
    const int32_t number = entry.SaveTENTRY(0, 0, 0);
    if (!number) return;
    numbers_.push_back(number);
    entry.entnum = number;
    if (original) for_each_copied_tag([&](int16_t tag) { CopyEntryDetailsReplace(tag, original, number); });
}
