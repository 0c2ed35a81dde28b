#include <gmock/gmock.h>

#include "engine/store/document_store.h"

namespace {

class MeasuresAndEntries : public testing::Test {
protected:
    MeasuresAndEntries() { DeleteAllDocumentRecords(); }
    StCurrentDocument document_{1};
    eDocRec& store_ = *MakeCurrentStore();

    // "width/key" of each measure, as the current part sees it.
    std::string measures() {
        std::string text;
        MeasSpecData record;
        for (int16_t m = 1; store_.measures.load(m, record); ++m)
            text += std::to_string(record.width) + "/" + std::to_string(record.key) + " ";
        return text;
    }
};

MeasSpecData measure(int16_t width, uint16_t key) {
    MeasSpecData record;
    record.width = width;
    record.key = key;
    return record;
}

TEST_F(MeasuresAndEntries, PartsKeepTheirOwnWidthsThroughInsertingDeletingAndUndo) {
    for (int16_t m = 1; m <= 3; ++m) store_.measures.insert(m, measure(m * 100, m));
    {
        StCurrentPart part(2);
        EXPECT_EQ(measures(), "600/1 600/2 600/3 ");
        store_.measures.save(2, measure(50, 7));
    }
    const std::string before = measures();
    EXPECT_EQ(before, "100/1 200/7 300/3 ");
    {
        Edit edit(1);
        store_.measures.insert(1, measure(10, 0));
        store_.measures.erase(2);
        store_.measures.copy(2, 3);
        edit.end();
    }
    EXPECT_EQ(measures(), "10/0 200/7 200/7 ");
    EXPECT_EQ((StCurrentPart(2), measures()), "600/0 50/7 50/7 ");
    store_.history.UndoEdit();
    EXPECT_EQ(measures(), before);
    EXPECT_EQ((StCurrentPart(2), measures()), "600/1 50/7 600/3 ");
    store_.history.RedoEdit();
    EXPECT_EQ((StCurrentPart(2), measures()), "600/0 50/7 50/7 ");
}

TEST_F(MeasuresAndEntries, EntriesOfAnySizeComeBackWithUndo) {
    HENTRY chord;
    chord.duration = 1024;
    std::vector<HENTRY> entries;
    for (int16_t notes = 0; notes <= kMostNotes; ++notes) {
        chord.numNotes = notes;
        if (notes) chord.notes[notes - 1] = {int16_t(notes * 16), kNoteInUse};
        EXPECT_EQ(chord.CreateEntry(0), notes + 1);
        entries.push_back(chord);
    }
    const auto stored = [] {
        std::vector<HENTRY> all;
        for (int32_t entry = 0; (entry = GetNextEntryNumber(entry));) all.emplace_back(entry);
        return all;
    };
    EXPECT_EQ(stored(), entries);
    {
        Edit edit(1);
        for (const int32_t entry : {5, 13, 12}) HENTRY::DeleteEntry(entry);
        HENTRY changed(2);
        changed.numNotes = 9;
        changed.SaveEntry();
        EXPECT_EQ(CreateEntry(), 12);
        edit.end();
    }
    EXPECT_EQ(stored().size(), 11);
    EXPECT_EQ(GetPrevEntryNumber(INT32_MAX), 12);
    EXPECT_EQ(GetPrevEntryNumber(6), 4);
    store_.history.UndoEdit();
    EXPECT_EQ(stored(), entries);
}

}  // namespace
