#include "engine/store/tables/entries.h"

#include "engine/store/asks.h"
#include "engine/store/document_store.h"
#include "engine/store/notices.h"
#include "engine/store/tables/entry_time_notices.h"

namespace {

// Numbers near the end of the range stay free: the next one must always exist.
constexpr int32_t kHighestEntry = INT32_MAX - 1;

const EntryPool* seen_entries() {
    const eDocRec* store = FindCurrentStore();
    return store ? &store->entries : nullptr;
}

EntryPool* changed_entries() {
    eDocRec* store = MakeCurrentStore();
    return store ? &store->entries : nullptr;
}

}  // namespace

bool HENTRY::LoadEntry(int32_t entry) {
    const EntryPool* pool = seen_entries();
    return pool && pool->load(entry, *this);
}

void HENTRY::SaveEntry() const {
    EntryPool* pool = changed_entries();
    if (!pool) return;
    HENTRY before;
    pool->load(entnum, before);
    pool->save(entnum, *this);
    if (!StSaveEntryTimeChangedProcessing::GetSaveEntryTimeChangedProcessing()) return;
    if (((flags ^ before.flags) & kHasTuplets) ||
        ((flags2 ^ before.flags2) & kHasNoteExpressions &&
         (before.flags2 & kHasNoteExpressions || HasTimedExpression(entnum))))
        notices::times_changed(false);
}

int32_t HENTRY::CreateEntry(int32_t entry) {
    EntryPool* pool = changed_entries();
    if (!pool) return 0;
    if (entry == 0) entry = pool->highest() + 1;
    if (entry < 0 || entry > kHighestEntry) return 0;
    entnum = entry;
    pool->save(entry, *this);
    return entry;
}

bool HENTRY::ExistEntry(int32_t entry) {
    const EntryPool* pool = seen_entries();
    return pool && pool->exists(entry);
}

bool HENTRY::DeleteEntry(int32_t entry) {
    EntryPool* pool = changed_entries();
    return pool && pool->erase(entry);
}

int32_t CreateEntry() { return HENTRY().CreateEntry(0); }

int32_t GetNextEntryNumber(int32_t entry) {
    const EntryPool* pool = seen_entries();
    return pool && entry < INT32_MAX ? pool->first_from(entry + 1) : 0;
}

int32_t GetPrevEntryNumber(int32_t entry) {
    const EntryPool* pool = seen_entries();
    return pool ? pool->last_to(entry - 1) : 0;
}
