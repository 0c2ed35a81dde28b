#include "engine/store/undo/edits.h"

#include <vector>

#include "engine/store/document_store.h"
#include "engine/store/notices.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/undo_change_log.h"
#include "engine/store/undo/undo_commands.h"
#include "engine/store/undo/undo_log_file.h"

namespace {

// One for each StartTamsorEdit that wasn't ended yet, of all documents, the innermost last.
struct Level {
    int16_t document;
    bool opened;  // it opened the document's transaction
    bool forced;  // only to be cancelled: no step remains
    int32_t undo_before;
};
std::vector<Level> levels;

bool is_editing(int16_t document) {
    for (const Level& level : levels)
        if (level.document == document && level.opened) return true;
    return false;
}

// Steps that belong to the one before them join it.
void join_system_step(UndoTransactionList& history) {
    const uint32_t last = history.GetLastTransactionID();
    const DOCUNDOINFO* step = history.find(last);
    if (!step || !step->IsSystemTransaction()) return;
    const uint32_t earlier = history.GetPrevTransactionID(last, false);
    if (earlier) history.MergeUndoTransactions(earlier, last, history.find(earlier)->name_id);
}

// The options in use are those of the current document: taking back an edit of another one reads that one's.
void cancel(int16_t document, UndoTransactionList& history) {
    const bool elsewhere = document != CurrOrvenaDocClass::CurrentOrvenaDocument;
    if (elsewhere) PackGlobalsUnlogged();
    gUndoRedoChangeLog.Reset();
    {
        const StCurrentDocument edited(document);
        history.CancelEdit();
    }
    if (elsewhere) UnpackGlobals();
    RefreshAfterCancel();
}

bool end_innermost(bool keep, bool keep_when_empty) {
    const Level level = levels.back();
    if (keep && level.opened && level.document == CurrOrvenaDocClass::CurrentOrvenaDocument)
        notices::edit_ends();
    levels.pop_back();
    UndoSettings::undoEnabled = level.undo_before;
    eDocRec* store = level.opened ? FindStore(level.document) : nullptr;
    if (!store) return true;
    if (!keep) cancel(level.document, store->history);
    const StCurrentDocument document(level.document);
    bool kept = false;
    if (keep && level.forced) {
        store->history.DropEdit();
    } else if (keep) {
        kept = store->history.EndEdit(keep_when_empty);
        if (kept) join_system_step(store->history);
    }
    LogTransactionToUndoFile();
    return kept;
}

}  // namespace

uint32_t StartTamsorEdit(int32_t undo_name, bool force, TMXTOOLID tool, const void* tool_data,
                         int16_t tool_data_length, const char* name) {
    if (UndoSettings::undoEnabled == UndoSettings::kSuspended) return 0;
    const int16_t document = CurrOrvenaDocClass::CurrentOrvenaDocument;
    Level level{document, false, false, UndoSettings::undoEnabled};
    if (force || UndoSettings::undoEnabled == UndoSettings::kOn) {
        UndoSettings::undoEnabled = UndoSettings::kOn;
        eDocRec* store = is_editing(document) ? nullptr : MakeCurrentStore();
        if (store) {
            const auto* data = static_cast<const uint8_t*>(tool_data);
            std::vector<uint8_t> copy;
            if (data && tool_data_length > 0) copy.assign(data, data + tool_data_length);
            store->history.StartEdit(undo_name, tool, std::move(copy), name ? name : "");
            level.opened = true;
            level.forced = level.undo_before != UndoSettings::kOn;
        }
    }
    levels.push_back(level);
    return GetCurrentUndoID();
}

bool EndTamsorEdit(bool keep_when_empty) {
    if (UndoSettings::undoEnabled == UndoSettings::kSuspended) return false;
    return levels.empty() || end_innermost(true, keep_when_empty);
}

void CancelTamsorEdit() {
    if (UndoSettings::undoEnabled != UndoSettings::kSuspended && !levels.empty()) end_innermost(false, false);
}

uint32_t GetCurrentUndoID() {
    const eDocRec* store = FindCurrentStore();
    return store ? store->history.open_id() : 0;
}

Edit::Edit(int32_t undo_name, TMXTOOLID tool, bool force) {
    const size_t before = levels.size();
    StartTamsorEdit(undo_name, force, tool);
    level_ = levels.size() > before ? levels.size() : 0;
}

// Levels that were left open inside of this one go with it.
Edit::~Edit() {
    while (level_ && levels.size() >= level_) end_innermost(false, false);
}

bool Edit::end(bool keep_when_empty) {
    while (level_ && levels.size() > level_) end_innermost(true, false);
    const bool open = level_ && levels.size() == level_;
    level_ = 0;
    return open && end_innermost(true, keep_when_empty);
}

bool RollBackOpenEdits() {
    const bool any = !levels.empty();
    while (!levels.empty()) end_innermost(false, false);
    return any;
}
