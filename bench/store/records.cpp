#include <algorithm>
#include <array>
#include <cstdio>
#include <map>
#include <random>
#include <vector>

#include "engine/store/document_store.h"
#include "engine/store/parts/link_masks.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tables/details.h"
#include "support/bench.h"

// A million cells of a score, 1,000 staves by 1,000 measures, beside a sorted vector and a map of the same.

namespace {

constexpr int kStaves = 1000;
constexpr int kMeasures = 1000;

struct Row {
    uint32_t key;
    DETAILBLOCK record;
};

DETAILBLOCK cell(uint32_t key) { return {{uint16_t(key >> 16), uint16_t(key)}}; }

std::vector<uint32_t> keys() {
    std::vector<uint32_t> keys;
    for (uint32_t staff = 1; staff <= kStaves; ++staff)
        for (uint32_t measure = 1; measure <= kMeasures; ++measure) keys.push_back(staff << 16 | measure);
    return keys;
}
const std::vector<uint32_t>& in_order() {
    static const std::vector<uint32_t> all = keys();
    return all;
}
const std::vector<uint32_t>& shuffled() {
    static const std::vector<uint32_t> all = [] {
        std::vector<uint32_t> all = keys();
        std::shuffle(all.begin(), all.end(), std::mt19937(1));
        return all;
    }();
    return all;
}

constexpr int16_t kFull = 1;     // the document that holds all cells, as a file read in order leaves it
constexpr int16_t kScratch = 2;  // the document that is filled anew
constexpr int16_t kSmall = 3;    // a document of ten cells

void fill(int16_t document, const std::vector<uint32_t>& keys) {
    const StCurrentDocument current(document);
    const StUndoOff off;
    DeleteAllDocumentRecords();
    for (const uint32_t key : keys) {
        const DETAILBLOCK record = cell(key);
        CreateDetail(kCellTag, key >> 16, uint16_t(key), &record);
    }
}

const std::vector<Row>& plain_vector() {
    static const std::vector<Row> all = [] {
        std::vector<Row> all;
        for (const uint32_t key : in_order()) all.push_back({key, cell(key)});
        return all;
    }();
    return all;
}
const std::map<uint32_t, DETAILBLOCK>& plain_map() {
    static const std::map<uint32_t, DETAILBLOCK> all = [] {
        std::map<uint32_t, DETAILBLOCK> all;
        for (const Row& row : plain_vector()) all.emplace_hint(all.end(), row.key, row.record);
        return all;
    }();
    return all;
}

void load_all(const std::vector<uint32_t>& keys) {
    DETAILBLOCK record;
    uint32_t sum = 0;
    for (const uint32_t key : keys) {
        LoadDetail(kCellTag, key >> 16, uint16_t(key), 0, &record);
        sum += record.words[1];
    }
    bench::keep(sum);
}
void load_all_from_vector(const std::vector<uint32_t>& keys) {
    uint32_t sum = 0;
    for (const uint32_t key : keys) {
        const DETAILBLOCK record = std::ranges::lower_bound(plain_vector(), key, {}, &Row::key)->record;
        sum += record.words[1];
    }
    bench::keep(sum);
}
void load_all_from_map(const std::vector<uint32_t>& keys) {
    uint32_t sum = 0;
    for (const uint32_t key : keys) {
        const DETAILBLOCK record = plain_map().find(key)->second;
        sum += record.words[1];
    }
    bench::keep(sum);
}

void change_all(const std::vector<uint32_t>& keys) {
    static uint16_t turn = 0;
    ++turn;
    for (const uint32_t key : keys) {
        DETAILBLOCK record = cell(key);
        record.words[4] = turn;
        SaveDetail(kCellTag, key >> 16, uint16_t(key), 0, &record);
    }
}

void edit_one(int16_t document) {
    const StCurrentDocument current(document);
    change_all({1 << 16 | 7});
    UndoOrvenaEdit();
    RedoOrvenaEdit();
}

// Documents of records that three parts share with the score, each part with values of its own in every
// tenth.
constexpr int16_t kFullOfParts = 7, kFewOfParts = 8;

void fill_with_parts(int16_t document, size_t records) {
    const StCurrentDocument current(document);
    const StUndoOff off;
    for (uint16_t part = 0; part <= 3; ++part) KCPartDefinition().SavePartDefinition(part);
    for (size_t i = 0; i < records; ++i) {
        const uint32_t key = in_order()[i];
        const DETAILBLOCK record = cell(key), mask{{0, 0xFFFF}};
        CreateDetail(kNoteExpressionTag, key >> 16, uint16_t(key), &record);
        if (i % 10 == 6)
            SetDetailLinkState({kNoteExpressionTag, uint16_t(key >> 16), uint16_t(key)}, &mask, nullptr);
    }
}
void edit_one_in_parts(int16_t document) {
    const StCurrentDocument current(document);
    static uint16_t turn = 0;
    ++turn;
    for (const int16_t part : {0, 2}) {
        const StCurrentPart scope(part);
        const DETAILBLOCK record{{turn, turn}};
        SaveDetail(kNoteExpressionTag, 1, 7, 0, &record);
        UndoOrvenaEdit();
        RedoOrvenaEdit();
    }
}

}  // namespace

BENCHES {
    CurrOrvenaDocClass::CurrentOrvenaDocument = kFull;
    SetMaxUndoLevels(2);
    fill(kFull, in_order());
    fill(kSmall, {in_order().begin(), in_order().begin() + 10});
    bench::compare(
        "a million details created in order, to vector", [] { fill(kScratch, in_order()); },
        [] {
            std::vector<Row> all;
            for (const uint32_t key : in_order()) all.push_back({key, cell(key)});
            bench::keep(all.data());
        },
        12);
    bench::compare(
        "a million details created in any order, to map", [] { fill(kScratch, shuffled()); },
        [] {
            std::map<uint32_t, DETAILBLOCK> all;
            for (const uint32_t key : shuffled()) all.emplace(key, cell(key));
            bench::keep(all.size());
        },
        2);
    bench::compare(
        "a million details loaded in any order, to vector", [] { load_all(shuffled()); },
        [] { load_all_from_vector(shuffled()); }, 3);
    bench::compare(
        "a million details loaded in any order, to map", [] { load_all(shuffled()); },
        [] { load_all_from_map(shuffled()); }, 1);
    bench::compare(
        "a million details loaded in order, to vector", [] { load_all(in_order()); },
        [] { load_all_from_vector(in_order()); }, 2);
    bench::compare(
        "a million details swept by key, to vector",
        [] {
            uint32_t sum = 0;
            for (eDetailKey key; key.SweepDetails(kCellTag);) sum += key.cmper2;
            bench::keep(sum);
        },
        [] {
            uint32_t sum = 0;
            const std::vector<Row>& all = plain_vector();
            for (auto row = all.begin(); row != all.end();
                 row = std::ranges::upper_bound(all, row->key, {}, &Row::key))
                sum += uint16_t(row->key);
            bench::keep(sum);
        },
        3);
    bench::measure("a million details changed in one edit", [] {
        Edit edit(1);
        change_all(in_order());
        edit.end();
    });
    bench::measure("... and undone and redone", [] {
        UndoOrvenaEdit();
        RedoOrvenaEdit();
    });
    // Edits, undo and redo of one record don't grow with the document.
    bench::compare(
        "one detail edited among a million, to among ten", [] { edit_one(kFull); }, [] { edit_one(kSmall); },
        10);
    fill_with_parts(kFullOfParts, in_order().size());
    fill_with_parts(kFewOfParts, 10);
    bench::compare(
        "one linked detail edited in score and part among a million, to among ten",
        [] { edit_one_in_parts(kFullOfParts); }, [] { edit_one_in_parts(kFewOfParts); }, 10);

    const StoreFigures figures = FindCurrentStore()->figures();
    std::printf("a detail record of %d bytes takes %.1f\n", kDetailSize,
                double(figures.bytes) / figures.records);
}
