#include "engine/store/undo/undo_info.h"

#include "engine/store/document_store.h"
#include "engine/utility/texts/texts.h"

bool DOCUNDOINFO::GetUndoInfo(uint32_t step) {
    const eDocRec* store = FindCurrentStore();
    const DOCUNDOINFO* info = store ? store->history.find(step) : nullptr;
    *this = info ? *info : DOCUNDOINFO();
    return info;
}

bool DOCUNDOINFO::GetCurrentUndoInfo(bool with_system) {
    const uint32_t current = GetCurrentOrvenaDocumentTransaction();
    if (!GetUndoInfo(current)) return false;
    return with_system || !IsSystemTransaction() || GetUndoInfo(GetPrevTransactionID(current, false));
}

bool DOCUNDOINFO::GetCurrentRedoInfo(bool with_system) {
    return GetUndoInfo(GetNextTransactionID(GetCurrentOrvenaDocumentTransaction(), with_system));
}

bool DOCUNDOINFO::IsSystemTransaction() const {
    return name_id == kUndoNameSystem || name_id == kUndoNameLayout || name_id == kUndoNamePlayback ||
           name_id == kUndoNameQuiet;
}

std::string DOCUNDOINFO::GetString() const { return name_id ? HardGetString(name_id) : name; }
