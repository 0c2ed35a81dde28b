#include "engine/store/undo/undo_steps.h"

#include <utility>

#include "engine/store/document_store.h"

namespace {

bool undo_past_save = true;

// What the history of a document answers; 0 or false for a document that holds nothing yet.
template <class Answer, class... Arguments>
Answer ask(const eDocRec* store, Answer (UndoTransactionList::*question)(Arguments...) const,
           Arguments... arguments) {
    return store ? (store->history.*question)(arguments...) : Answer{};
}

}  // namespace

uint32_t UndoOrvenaEdit() {
    eDocRec* store = FindCurrentStore();
    return store ? store->history.UndoEdit() : 0;
}
uint32_t RedoOrvenaEdit() {
    eDocRec* store = FindCurrentStore();
    return store ? store->history.RedoEdit() : 0;
}

uint32_t GetCurrentOrvenaDocumentTransaction() {
    return ask(FindCurrentStore(), &UndoTransactionList::current_id);
}
uint32_t GetNextTransactionID(uint32_t id, bool with_system) {
    return ask(FindCurrentStore(), &UndoTransactionList::GetNextTransactionID, id, with_system);
}
uint32_t GetPrevTransactionID(uint32_t id, bool with_system) {
    return ask(FindCurrentStore(), &UndoTransactionList::GetPrevTransactionID, id, with_system);
}
uint32_t GetLastTransactionID() {
    return ask(FindCurrentStore(), &UndoTransactionList::GetLastTransactionID);
}
bool IsUndoTransactionEmpty(uint32_t id) {
    const eDocRec* store = FindCurrentStore();
    return !store || store->history.IsUndoTransactionEmpty(id);
}

void SetUndoToolData(uint32_t id, const void* data, size_t size) {
    const auto* bytes = static_cast<const uint8_t*>(data);
    if (eDocRec* store = FindCurrentStore()) store->history.set_tool_data(id, {bytes, bytes + size});
}

void MergeUndoTransactions(uint32_t first, uint32_t last, int32_t undo_name) {
    if (eDocRec* store = FindCurrentStore()) store->history.MergeUndoTransactions(first, last, undo_name);
}

int CountUndoTransactions(int16_t document, uint32_t id) {
    return ask(FindStore(document), &UndoTransactionList::CountUndoTransactions, id);
}
bool DeleteUndoTransactions(int16_t document, uint32_t first, uint32_t last) {
    eDocRec* store = FindStore(document);
    return store && store->history.DeleteUndoTransactions(first, last);
}
bool DeleteAllUndoRecords() {
    return DeleteUndoTransactions(CurrOrvenaDocClass::CurrentOrvenaDocument, 0, kLastTransaction);
}

void NoteDocumentSaved() {
    eDocRec* store = FindCurrentStore();
    if (!store) return;
    store->history.SetSaved();
    if (!undo_past_save) DeleteAllUndoRecords();
}
bool GetUndoPastSave() { return undo_past_save; }
bool SetUndoPastSave(bool keep) { return std::exchange(undo_past_save, keep); }

void LogEditSpecial(SpecialEdit special) {
    if (eDocRec* store = FindCurrentStore()) store->history.log_special(special);
}
