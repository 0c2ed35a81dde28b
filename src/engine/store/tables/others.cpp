#include "engine/store/tables/others.h"

#include "engine/containers/list.h"
#include "engine/store/document_store.h"
#include "engine/store/tables/sweep.h"

namespace {

const RecordManager<kOtherSize>* seen_others(int16_t tag) {
    const eDocRec* store = FindCurrentStore();
    return store ? store->others.find(tag) : nullptr;
}

RecordManager<kOtherSize>* changed_others(int16_t tag) {
    eDocRec* store = MakeCurrentStore();
    return store ? store->others.make(tag) : nullptr;
}

}  // namespace

bool LoadOther(int16_t tag, uint16_t cmper, int16_t inci, OtherOut record, int16_t* count) {
    if (LoadOthersBlock(tag, cmper, inci, 1, record.bytes, count)) return true;
    std::memset(record.bytes, 0, kOtherSize);
    return false;
}

bool LoadOther(const eOtherKey& key, OtherOut record, int16_t* count) {
    return LoadOther(key.tag, key.cmper, key.inci, record, count);
}

int16_t LoadOthersBlock(int16_t tag, uint16_t cmper, int16_t first, int16_t n, void* records,
                        int16_t* count) {
    const auto* manager = seen_others(tag);
    const int loaded = manager ? manager->load(cmper, first, n, records) : 0;
    if (loaded && count) *count = static_cast<int16_t>(manager->count(cmper));
    return static_cast<int16_t>(loaded);
}

void LoadAllOthers(int16_t tag, uint16_t cmper, TMXLIST<OTHERBLOCK>& records) {
    const int16_t count = CountOtherIncis(tag, cmper);
    if (count && records.SetSize(count)) LoadOthersBlock(tag, cmper, 0, count, records.storage());
}

bool ExistOther(int16_t tag, uint16_t cmper, int16_t inci) {
    return std::max<int>(inci, 0) < CountOtherIncis(tag, cmper);
}

int16_t CountOtherIncis(int16_t tag, uint16_t cmper) {
    const auto* manager = seen_others(tag);
    return static_cast<int16_t>(manager ? manager->count(cmper) : 0);
}

bool SaveOther(int16_t tag, uint16_t cmper, int16_t inci, OtherIn record) {
    auto* manager = changed_others(tag);
    return manager && manager->save(cmper, inci, record.bytes);
}

bool SaveAllOthers(int16_t tag, uint16_t cmper, const void* records, int n) {
    auto* manager = changed_others(tag);
    return manager && manager->replace(cmper, records, n);
}

int16_t CreateOther(int16_t tag, uint16_t cmper, OtherIn record) {
    auto* manager = changed_others(tag);
    if (!manager) return -1;
    const int inci = manager->count(cmper);
    return static_cast<int16_t>(manager->save(cmper, inci, record.bytes) ? inci : -1);
}

bool InsertOther(int16_t tag, uint16_t cmper, int16_t inci, OtherIn record) {
    auto* manager = changed_others(tag);
    return manager && manager->insert(cmper, inci, record.bytes);
}

bool DeleteOther(int16_t tag, uint16_t cmper, int16_t inci) {
    return ExistOther(tag, cmper) && changed_others(tag)->erase(cmper, inci, 1);
}

bool DeleteOthersMultiple(int16_t tag, uint16_t cmper, int16_t inci) {
    return ExistOther(tag, cmper) && changed_others(tag)->erase(cmper, inci, kMaxIncis);
}

void SweepDeleteOthers(int16_t tag, uint16_t cmper) {
    if (!seen_others(tag)) return;
    const LoggedChange change(FindCurrentStore()->history);
    for (eOtherKey key; key.SweepOthers(tag, cmper); key.inci = kAfterLastInci)
        DeleteOthersMultiple(key.tag, key.cmper);
}

bool CopyOthers(int16_t tag, uint16_t from, uint16_t to) {
    if (from == to) return false;
    const int count = CountOtherIncis(tag, from);
    if (!count) return DeleteOthersMultiple(tag, to);
    auto* manager = changed_others(tag);
    const LoggedChange change(FindCurrentStore()->history);
    manager->copy(from, 0, count, to, 0);
    manager->erase(to, count, kMaxIncis);
    return true;
}

bool MoveOthers(int16_t tag, uint16_t from, uint16_t to) {
    if (!seen_others(tag)) return false;
    const LoggedChange change(FindCurrentStore()->history);
    return CopyOthers(tag, from, to) && DeleteOthersMultiple(tag, from);
}

int16_t CopyOther(int16_t tag, uint16_t from, int16_t inci, uint16_t to) {
    if (from == to) return inci;
    if (!ExistOther(tag, from, inci)) return -1;
    const int16_t copy = CountOtherIncis(tag, to);
    return static_cast<int16_t>(changed_others(tag)->copy(from, inci, 1, to, copy) ? copy : -1);
}

int16_t MoveOther(int16_t tag, uint16_t from, int16_t inci, uint16_t to) {
    if (from == to) return inci;
    if (!ExistOther(tag, from, inci)) return -1;
    const LoggedChange change(FindCurrentStore()->history);
    const int16_t moved = CopyOther(tag, from, inci, to);
    if (moved >= 0) DeleteOther(tag, from, inci);
    return moved;
}

uint16_t GetNewOthersCmper(int16_t tag, uint16_t low, uint16_t high, bool first_gap) {
    const auto* manager = seen_others(tag);
    if (!manager) return low;
    if (!first_gap) {
        const auto highest = manager->rows().last_to(0xFFFF);
        if (!highest) return low;
        if (highest.cmper < high) return static_cast<uint16_t>(std::max<uint32_t>(low, highest.cmper + 1));
    }
    const size_t run = manager->rows().run_from(low);
    if (run == 0) return low;
    return low + run <= high ? static_cast<uint16_t>(low + run) : 0;
}

uint16_t CountOtherCmpers(int16_t tag, uint16_t cmper, bool consecutive) {
    const auto* manager = seen_others(tag);
    if (!manager) return 0;
    return static_cast<uint16_t>(consecutive ? manager->rows().run_from(cmper)
                                             : manager->rows().count_from(cmper));
}

bool BuildOtherCmperList(int16_t tag, uint16_t first, uint16_t last, TMXLIST<uint16_t>& cmpers) {
    if (const auto* manager = seen_others(tag))
        for (auto row = manager->rows().first_from(first); row && row.cmper <= last;
             row = manager->rows().first_from(row.cmper + 1))
            cmpers.AddItem(static_cast<uint16_t>(row.cmper));
    return cmpers.count() > 0;
}

bool eOtherKey::SweepOthers(int16_t of_tag, uint16_t of_cmper, bool forward) {
    if (tag == 0 && cmper == 0) *this = {of_tag, of_cmper, kBeforeFirstInci};
    const auto* manager = seen_others(of_tag);
    uint32_t number = cmper;
    const bool found =
        manager && Sweep(manager->rows(), {of_cmper, of_cmper ? 0xFFFFu : 0}, number, inci, forward);
    cmper = static_cast<uint16_t>(number);
    return found;
}
