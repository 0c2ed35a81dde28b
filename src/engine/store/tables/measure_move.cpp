#include "engine/store/tables/measure_move.h"

#include <algorithm>
#include <vector>

#include "engine/store/document_store.h"
#include "engine/store/notices.h"
#include "engine/store/record_kinds.h"

namespace {

// ---- Records that lie under measures

template <int kSize>
void delete_in_way(RecordSet<kSize>& records, MeasureMove move) {
    std::vector<uint32_t> taken;
    records.unlogged().for_each([&](uint32_t number, const auto&) {
        if (move.takes(uint16_t(number))) taken.push_back(number);
    });
    for (const uint32_t number : taken) records.replace_from(number, 0, {});
}

template <int kSize>
void renumber(RecordSet<kSize>& records, MeasureMove move) {
    records.unlogged().renumber(
        [move](uint32_t number) { return (number & 0xFFFF0000) | uint16_t(move(int16_t(number))); });
}

// ---- Records that name measures

int16_t measure_at(const uint8_t* place) {
    int16_t measure;
    std::memcpy(&measure, place, sizeof measure);
    return measure;
}
void put_measure(uint8_t* place, int16_t measure) { std::memcpy(place, &measure, sizeof measure); }

// Calls visit(number, inci, record, place) for each name; the place is one of the record's bytes.
template <class Visit>
void for_each_name(RecordSet<kOtherSize>& records, MeasureWords words, Visit visit) {
    constexpr int kWords = kOtherSize / sizeof(uint16_t);
    records.unlogged().for_each([&](uint32_t number, auto& incis) {
        for (const int word : {words.first, words.last})
            if (const int inci = word / kWords; inci < incis.size())
                visit(number, inci, incis.at(inci), word % kWords * sizeof(uint16_t));
    });
}

void rename_in_way(RecordSet<kOtherSize>& records, MeasureWords words, MeasureMove move) {
    for_each_name(records, words, [&](uint32_t number, int inci, const uint8_t* record, size_t place) {
        if (!move.takes(measure_at(record + place))) return;
        uint8_t changed[kOtherSize];
        std::memcpy(changed, record, kOtherSize);
        put_measure(changed + place, move.by > 0 ? move.highest() : move.lowest());
        records.save(number, inci, changed);
    });
}

void rename(RecordSet<kOtherSize>& records, MeasureWords words, MeasureMove move) {
    for_each_name(records, words, [&](uint32_t, int, uint8_t* record, size_t place) {
        put_measure(record + place, move(measure_at(record + place)));
    });
}

// Calls `under` with each set of the first kind, and `naming` with each one of the second and its words.
template <class Under, class Naming>
void for_each_set(const eDocRec& store, Under under, Naming naming) {
    for (const RecordKind& kind : RecordKinds()) {
        auto* others = store.others.find(kind.tag);
        auto* details = store.details.find(kind.tag);
        if (others && IsUnderMeasure(kind.lies))
            for (auto* set : others->sets()) under(*set);
        if (details && kind.lies == Lies::kUnderStaffAndMeasure)
            for (auto* set : details->sets()) under(*set);
        // What parts have for themselves there is never a measure.
        if (others && kind.measures.last) naming(*others->sets().front(), kind.measures);
    }
}

}  // namespace

void MoveMeasures(MeasureMove move) {
    eDocRec* store = MakeCurrentStore();
    const int count = store ? store->measures.count() : 0;
    move.by = int16_t(std::clamp(int(move.by), std::min(move.first - 1 - count, 0), kMostMeasures - count));
    if (!move.by || move.first < 1 || move.first > count + 1) return;
    const LoggedChange change(store->history);
    store->measures.blank_in_way(move);
    for_each_set(
        *store, [move](auto& records) { delete_in_way(records, move); },
        [move](auto& records, MeasureWords words) { rename_in_way(records, words, move); });
    store->history.log(move);
    store->renumber(move);
    SetCurrentOrvenaDocumentDirtyFlag(kDocumentChanged);
}

void eDocRec::renumber(MeasureMove move) {
    measures.renumber(move);
    for_each_set(
        *this, [move](auto& records) { ::renumber(records, move); },
        [move](auto& records, MeasureWords words) { rename(records, words, move); });
    NoteLayoutChange(LayoutChange::kOther, kMeasureTag, move.first, move.by, 0);
    notices::measures_moved(move);
}
