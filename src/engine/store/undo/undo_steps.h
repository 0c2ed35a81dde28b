#pragma once

#include <cstdint>

#include "engine/store/undo/edits.h"

// The history of edits. Ids rise; 0 stands for no step. Where no document is named, the current one is meant.

constexpr uint32_t kLastTransaction = 0xFFFFFFFF;  // as the end of a range: all that follow

// Undoes or redoes one step and answers its id; 0 when there is none, or while an edit is open.
uint32_t UndoOrvenaEdit();
uint32_t RedoOrvenaEdit();

// The step that undo would revert next.
uint32_t GetCurrentOrvenaDocumentTransaction();
// The nearest step after or before another one; `with_system` counts those that no menu shows.
uint32_t GetNextTransactionID(uint32_t id, bool with_system);
uint32_t GetPrevTransactionID(uint32_t id, bool with_system);
uint32_t GetLastTransactionID();
bool IsUndoTransactionEmpty(uint32_t id);
// What the tool that made a step wants to know again, when it knows that only afterwards.
void SetUndoToolData(uint32_t id, const void* data, size_t size);

// Folds the steps after `first`, up to `last`, into `first`, under a new name.
void MergeUndoTransactions(uint32_t first, uint32_t last, int32_t undo_name);

// How many steps of a document have an id up to this one.
int CountUndoTransactions(int16_t document, uint32_t id);
// Forgets steps: they can't be undone or redone any more.
bool DeleteUndoTransactions(int16_t document, uint32_t first, uint32_t last);
bool DeleteAllUndoRecords();

// The current document was written as it stands. Whether its steps can still be undone is a setting.
void NoteDocumentSaved();
bool GetUndoPastSave();
bool SetUndoPastSave(bool keep);  // answers the setting before

// How many steps a document keeps; 0 or less: all. Answers the limit before.
int32_t SetMaxUndoLevels(int32_t levels);
int32_t GetMaxUndoLevels();

// State outside of the record store that the open edit touches: undo and redo both bring it up to date.
enum SpecialEdit : uint8_t {
    kSpecialOptions = 1,      // the options in use are read again from their records
    kSpecialTime = 2,         // when music sounds
    kSpecialTimeRoute = 4,    // in which order, too
    kSpecialAudioTracks = 8,  // which audio belongs to which track
};
void LogEditSpecial(SpecialEdit special);
