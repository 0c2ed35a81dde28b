#include "engine/store/tables/details.h"

#include "engine/containers/list.h"
#include "engine/store/document_store.h"
#include "engine/store/tables/entry_details.h"
#include "engine/store/tables/sweep.h"

namespace {

const RecordManager<kDetailSize>* seen_details(int16_t tag) {
    const eDocRec* store = FindCurrentStore();
    return store ? store->details.find(tag) : nullptr;
}

RecordManager<kDetailSize>* changed_details(int16_t tag) {
    eDocRec* store = MakeCurrentStore();
    return store ? store->details.make(tag) : nullptr;
}

uint32_t pair(uint16_t cmper1, uint16_t cmper2) { return uint32_t{cmper1} << 16 | cmper2; }
uint32_t pair(int32_t entry) { return static_cast<uint32_t>(entry); }

// The calls on details and on entry details, by number.

int load_block(int16_t tag, uint32_t number, int first, int n, void* records, int16_t* count) {
    const auto* manager = seen_details(tag);
    const int loaded = manager ? manager->load(number, first, n, records) : 0;
    if (loaded && count) *count = static_cast<int16_t>(manager->count(number));
    return loaded;
}

bool load(int16_t tag, uint32_t number, int inci, DetailOut record, int16_t* count) {
    if (load_block(tag, number, inci, 1, record.bytes, count)) return true;
    std::memset(record.bytes, 0, kDetailSize);
    return false;
}

int count(int16_t tag, uint32_t number) {
    const auto* manager = seen_details(tag);
    return manager ? manager->count(number) : 0;
}

bool save(int16_t tag, uint32_t number, int inci, DetailIn record) {
    auto* manager = changed_details(tag);
    return manager && manager->save(number, inci, record.bytes);
}

int16_t create(int16_t tag, uint32_t number, DetailIn record) {
    const int inci = count(tag, number);
    return static_cast<int16_t>(save(tag, number, inci, record) ? inci : -1);
}

bool insert(int16_t tag, uint32_t number, int inci, DetailIn record) {
    auto* manager = changed_details(tag);
    return manager && manager->insert(number, inci, record.bytes);
}

bool erase(int16_t tag, uint32_t number, int first, int n) {
    return count(tag, number) && changed_details(tag)->erase(number, first, n);
}

bool copy(int16_t tag, uint32_t from, uint32_t to, bool append) {
    if (from == to) return false;
    const int records = count(tag, from);
    if (!records) return !append && erase(tag, to, 0, kMaxIncis);
    auto* manager = changed_details(tag);
    const LoggedChange change(FindCurrentStore()->history);
    const int at = append ? manager->count(to) : 0;
    const int copied = manager->copy(from, 0, records, to, at);
    if (!append) manager->erase(to, copied, kMaxIncis);
    return copied > 0;
}

bool sweep(eDetailKey& key, int16_t tag, const SweepFilter& filter, bool forward) {
    const auto* manager = seen_details(tag);
    uint32_t number = pair(key.cmper1, key.cmper2);
    const bool found = manager && Sweep(manager->rows(), filter, number, key.inci, forward);
    key.cmper1 = static_cast<uint16_t>(number >> 16);
    key.cmper2 = static_cast<uint16_t>(number);
    return found;
}

}  // namespace

bool LoadDetail(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t inci, DetailOut record,
                int16_t* count) {
    return load(tag, pair(cmper1, cmper2), inci, record, count);
}
bool LoadDetail(const eDetailKey& key, DetailOut record, int16_t* count) {
    return load(key.tag, pair(key.cmper1, key.cmper2), key.inci, record, count);
}
int16_t LoadDetailsBlock(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t first, int16_t n,
                         void* records, int16_t* count) {
    return static_cast<int16_t>(load_block(tag, pair(cmper1, cmper2), first, n, records, count));
}
bool LoadAllDetails(int16_t tag, uint16_t cmper1, uint16_t cmper2, TMXLIST<DETAILBLOCK>& records) {
    const int16_t count = CountDetailIncis(tag, cmper1, cmper2);
    return count && records.SetSize(count) &&
           LoadDetailsBlock(tag, cmper1, cmper2, 0, count, records.storage());
}
bool ExistDetail(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t inci) {
    return inci >= 0 && inci < CountDetailIncis(tag, cmper1, cmper2);
}
int16_t CountDetailIncis(int16_t tag, uint16_t cmper1, uint16_t cmper2) {
    return static_cast<int16_t>(count(tag, pair(cmper1, cmper2)));
}

bool SaveDetail(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t inci, DetailIn record) {
    return save(tag, pair(cmper1, cmper2), inci, record);
}
bool SaveAllDetails(int16_t tag, uint16_t cmper1, uint16_t cmper2, const void* records, int n) {
    auto* manager = changed_details(tag);
    return manager && manager->replace(pair(cmper1, cmper2), records, n);
}
int16_t CreateDetail(int16_t tag, uint16_t cmper1, uint16_t cmper2, DetailIn record) {
    return create(tag, pair(cmper1, cmper2), record);
}
bool InsertDetail(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t inci, DetailIn record) {
    return insert(tag, pair(cmper1, cmper2), inci, record);
}

bool DeleteDetail(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t inci) {
    return erase(tag, pair(cmper1, cmper2), inci, 1);
}
bool DeleteDetailsMultiple(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t inci) {
    return erase(tag, pair(cmper1, cmper2), inci, kMaxIncis);
}
void SweepDeleteDetails(int16_t tag, uint16_t cmper1, uint16_t cmper2) {
    if (!seen_details(tag)) return;
    const LoggedChange change(FindCurrentStore()->history);
    for (eDetailKey key; key.SweepDetails(tag, cmper1, cmper2); key.inci = kAfterLastInci)
        DeleteDetailsMultiple(key.tag, key.cmper1, key.cmper2);
}

bool CopyDetailsAppend(int16_t tag, uint16_t from1, uint16_t from2, uint16_t to1, uint16_t to2) {
    return copy(tag, pair(from1, from2), pair(to1, to2), true);
}
bool CopyDetailsReplace(int16_t tag, uint16_t from1, uint16_t from2, uint16_t to1, uint16_t to2) {
    return copy(tag, pair(from1, from2), pair(to1, to2), false);
}
bool MoveDetailsReplace(int16_t tag, uint16_t from1, uint16_t from2, uint16_t to1, uint16_t to2) {
    if (!seen_details(tag)) return false;
    const LoggedChange change(FindCurrentStore()->history);
    return CopyDetailsReplace(tag, from1, from2, to1, to2) && DeleteDetailsMultiple(tag, from1, from2);
}

int16_t MoveDetailInci(int16_t tag, uint16_t from1, uint16_t from2, int16_t inci, uint16_t to1,
                       uint16_t to2) {
    if (from1 == to1 && from2 == to2) return inci;
    if (!ExistDetail(tag, from1, from2, inci)) return -1;
    const LoggedChange change(FindCurrentStore()->history);
    const int16_t moved = CountDetailIncis(tag, to1, to2);
    if (!changed_details(tag)->copy(pair(from1, from2), inci, 1, pair(to1, to2), moved)) return -1;
    DeleteDetail(tag, from1, from2, inci);
    return moved;
}

uint16_t GetNewDetailsCmp1(int16_t tag, uint16_t cmper1, uint16_t cmper2) {
    while (CountDetailIncis(tag, cmper1, cmper2))
        if (++cmper1 == 0) break;
    return cmper1;
}
uint16_t GetNewDetailsCmp2(int16_t tag, uint16_t cmper1, uint16_t cmper2) {
    while (CountDetailIncis(tag, cmper1, cmper2))
        if (++cmper2 == 0) break;
    return cmper2;
}

bool eDetailKey::SweepDetails(int16_t of_tag, uint16_t of_cmper1, uint16_t of_cmper2, bool forward) {
    if (!tag && !cmper1 && !cmper2) *this = {of_tag, of_cmper1, of_cmper2, kBeforeFirstInci};
    return sweep(*this, of_tag,
                 {pair(of_cmper1, of_cmper2), (of_cmper1 ? 0xFFFF0000u : 0) | (of_cmper2 ? 0xFFFFu : 0)},
                 forward);
}
bool eDetailKey::SweepEntryDetails(int16_t of_tag, int32_t entry, bool forward) {
    const uint32_t number = pair(entry);
    const auto high = static_cast<uint16_t>(number >> 16);
    const auto low = static_cast<uint16_t>(number);
    if (!tag && !cmper1 && !cmper2) *this = {of_tag, high, low, kBeforeFirstInci};
    return sweep(*this, of_tag, {number, entry ? 0xFFFFFFFFu : 0}, forward);
}

bool LoadEntryDetail(int16_t tag, int32_t entry, int16_t inci, DetailOut record, int16_t* count) {
    return load(tag, pair(entry), inci, record, count);
}
bool ExistEntryDetail(int16_t tag, int32_t entry, int16_t inci) {
    return inci >= 0 && inci < CountEntryDetailIncis(tag, entry);
}
int16_t CountEntryDetailIncis(int16_t tag, int32_t entry) {
    return static_cast<int16_t>(count(tag, pair(entry)));
}

bool SaveEntryDetail(int16_t tag, int32_t entry, int16_t inci, DetailIn record) {
    return save(tag, pair(entry), inci, record);
}
int16_t CreateEntryDetail(int16_t tag, int32_t entry, DetailIn record) {
    return create(tag, pair(entry), record);
}
bool InsertEntryDetail(int16_t tag, int32_t entry, int16_t inci, DetailIn record) {
    return insert(tag, pair(entry), inci, record);
}

bool DeleteEntryDetail(int16_t tag, int32_t entry, int16_t inci) { return erase(tag, pair(entry), inci, 1); }
bool DeleteEntryDetailsMultiple(int16_t tag, int32_t entry, int16_t inci) {
    return erase(tag, pair(entry), inci, kMaxIncis);
}

bool CopyEntryDetailsAppend(int16_t tag, int32_t from, int32_t to) {
    return copy(tag, pair(from), pair(to), true);
}
bool CopyEntryDetailsReplace(int16_t tag, int32_t from, int32_t to) {
    return copy(tag, pair(from), pair(to), false);
}

int16_t LoadNoteDetail(int16_t tag, int32_t entry, int16_t note, DetailOut record, int16_t* count) {
    for (int16_t inci = 0; LoadEntryDetail(tag, entry, inci, record, count); ++inci) {
        int16_t id;
        std::memcpy(&id, record.bytes, sizeof id);
        if (id == note) return inci;
    }
    return -1;
}

int16_t SaveNoteDetail(int16_t tag, int32_t entry, int16_t note, DetailIn record) {
    NOTE_DETAIL found, changed;
    if (record.bytes) std::memcpy(&changed, record.bytes, sizeof changed);
    changed.words[0] = static_cast<uint16_t>(note);
    const int16_t inci = LoadNoteDetail(tag, entry, note, &found);
    if (inci < 0)
        CreateEntryDetail(tag, entry, &changed);
    else
        SaveEntryDetail(tag, entry, inci, &changed);
    return inci;
}

bool DeleteNoteDetail(int16_t tag, int32_t entry, int16_t note) {
    NOTE_DETAIL found;
    const int16_t inci = LoadNoteDetail(tag, entry, note, &found);
    return inci >= 0 && DeleteEntryDetail(tag, entry, inci);
}
