#include "engine/store/file_forms/file_records.h"

#include <malloc.h>

#include "engine/store/document_store.h"
#include "engine/store/file_forms/file_entries.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/details.h"
#include "support/bench.h"

// What opening and saving a document costs in the store.

namespace {

constexpr int16_t kFrom = 5, kTo = 6;
constexpr int kCells = 1'000'000;

struct Row {
    uint32_t key;
    DETAILBLOCK record;
};
std::vector<Row> rows;

void fill() {
    const StCurrentDocument document(kFrom);
    const StUndoOff off(UndoSettings::kSuspended);
    for (int cell = 0; cell < kCells; ++cell) {
        const DETAILBLOCK record{{uint16_t(cell)}};
        CreateDetail(kCellTag, uint16_t(1 + cell / 1000), uint16_t(1 + cell % 1000), &record);
        rows.push_back({uint32_t(1 + cell / 1000) << 16 | uint32_t(1 + cell % 1000), record});
    }
}

struct InFile {
    uint16_t cmper1, cmper2;
    DETAILBLOCK record;
};

void through_file_records() {
    const StUndoOff off(UndoSettings::kSuspended);
    std::vector<InFile> file;
    {
        const StCurrentDocument document(kFrom);
        for (DetailRecR12 block; block.NextDetail();) {
            InFile& record = file.emplace_back(InFile{block.key.cmper1, block.key.cmper2, {}});
            std::memcpy(&record.record, block.data.data(), kDetailSize);
        }
    }
    const StCurrentDocument document(kTo);
    DeleteAllDocumentRecords();
    DetailRecR12 block;
    for (const InFile& record : file) {
        const auto* data = reinterpret_cast<const uint8_t*>(&record.record);
        block.key = {kCellTag, record.cmper1, record.cmper2, 0};
        block.data.assign(data, data + kDetailSize);
        block.CreateFromFile();
    }
}

void through_vector() {
    std::vector<InFile> file;
    for (const Row& row : rows) file.push_back({uint16_t(row.key >> 16), uint16_t(row.key), row.record});
    std::vector<Row> read;
    for (const InFile& record : file)
        read.push_back({uint32_t{record.cmper1} << 16 | record.cmper2, record.record});
    bench::keep(read.data());
}

// Chords of three notes: each is two pieces in a file.
std::vector<HENTRY> entries;

void fill_with_entries() {
    const StCurrentDocument document(kFrom);
    const StUndoOff off(UndoSettings::kSuspended);
    HENTRY chord;
    chord.numNotes = 3;
    for (int entry = 0; entry < kCells; ++entry) {
        chord.CreateEntry(0);
        entries.push_back(chord);
    }
}

void through_file_entries() {
    const StUndoOff off(UndoSettings::kSuspended);
    std::vector<NEWENTRY> file;
    {
        const StCurrentDocument document(kFrom);
        for (NEWENTRY piece; piece.NextEntryMember();) file.push_back(piece);
    }
    const StCurrentDocument document(kTo);
    DeleteAllDocumentRecords();
    for (const NEWENTRY& piece : file) piece.CreateFromFile();
}

void entries_through_vector() {
    const std::vector<HENTRY> file = entries, read = file;
    bench::keep(read.data());
}

}  // namespace

BENCHES {
    // Rows of a million records are mostly the first touch of their memory. Left to itself, malloc moves the
    // size from which it asks the system anew, so that one side would find its pages warm or cold by chance.
    // With the size fixed, both sides of all rows of this program start cold, as they do when a document is
    // opened.
    mallopt(M_MMAP_THRESHOLD, 128 * 1024);
    fill();
    fill_with_entries();
    bench::compare("a million details through their file form, to vector", through_file_records,
                   through_vector, 6);
    bench::compare("a million entries through their file form, to vector", through_file_entries,
                   entries_through_vector, 12);
    bench::measure(
        "a document's options unpacked and packed",
        [] {
            const StCurrentDocument document(kFrom);
            UnpackGlobals();
            PackGlobals();
        },
        1);
}
