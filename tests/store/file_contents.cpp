#include <gmock/gmock.h>

#include <random>

#include "engine/store/document_store.h"
#include "engine/store/file_forms/file_entries.h"
#include "engine/store/file_forms/file_graphics.h"
#include "engine/store/file_forms/file_texts.h"
#include "engine/store/file_forms/old_entries.h"
#include "engine/store/tables/graphics.h"
#include "engine/store/tables/raw_texts.h"
#include "support/support.h"

namespace {

// Entries, texts and graphics of a document, as its file has them.
struct Contents {
    std::vector<NEWENTRY> entries;
    std::string texts;
    std::vector<FileGraphic> graphics;

    static Contents of_document() {
        Contents contents;
        for (NEWENTRY piece; piece.NextEntryMember();) contents.entries.push_back(piece);
        for (FileText text; text.NextText();) contents.texts += text.bytes;
        for (FileGraphic graphic; graphic.NextGraphic();) contents.graphics.push_back(graphic);
        return contents;
    }
    void store() const {
        for (const NEWENTRY& piece : entries) EXPECT_TRUE(piece.CreateFromFile());
        EXPECT_TRUE(put_text_extended(texts, kTextsAsStored));
        for (const FileGraphic& graphic : graphics) EXPECT_TRUE(graphic.CreateFromFile());
    }
};

std::vector<HENTRY> stored_entries() {
    std::vector<HENTRY> entries;
    for (int32_t number = 0; (number = GetNextEntryNumber(number));) entries.emplace_back(number);
    return entries;
}
std::vector<std::pair<int, std::string>> stored_texts() {
    std::vector<std::pair<int, std::string>> texts;
    for (int16_t kind = kVerseText; kind <= kFileInfoText; ++kind)
        for (uint16_t number = 0; (number = next_text(kind, number));)
            texts.emplace_back(kind * 100 + number, get_text(kind, number));
    return texts;
}

class FileContents : public testing::Test {
protected:
    FileContents() { use_empty_document(1); }
    static void use_empty_document(int16_t document) {
        CurrOrvenaDocClass::CurrentOrvenaDocument = document;
        DeleteAllDocumentRecords();
    }

    StCurrentDocument document_{1};
    StUndoOff undo_off_{UndoSettings::kSuspended};
};

TEST_F(FileContents, ComeBackEqualFromFilesOfBothByteOrders) {
    for (int16_t notes = 0; notes <= kMostNotes; ++notes) {
        HENTRY entry;
        entry.prev = -notes, entry.next = 0x12345678, entry.duration = 768, entry.posOffset = -3;
        entry.flags = 0x80012345, entry.flags2 = 0x1234, entry.numNotes = notes;
        for (int16_t i = 0; i < notes; ++i) entry.notes[i] = {int16_t(i * 300), 0x80000000u + i};
        entry.CreateEntry(0);
    }
    const std::string texts[] = {
        "",          "\r\n  two \r\rlines\n",     "ends in a caret^", "^^end^^", "^end of all",
        "^size(12)", "^\x86\x01\x0E\x0B\x01 \xFF"};
    for (const std::string& text : texts) {
        CreateRawTextBlock(text, kBlockText);
        put_text(kChorusText, uint16_t(1 + text.size()), text);
    }
    FileGraphic graphic;
    graphic.kind = kTiffFile;
    graphic.data.assign(100'000, 7);
    graphic.resources = {1, 2, 3};
    EXPECT_TRUE(graphic.CreateFromFile() && FileGraphic().CreateFromFile());

    const auto entries = stored_entries();
    const auto stored = stored_texts();
    const Contents written = Contents::of_document();
    EXPECT_EQ(written.entries.size(), 3 + 2 * 5 + 3 * 5);
    for (const bool swapped : {false, true}) {
        Contents file = written;
        for (int turn = 0; swapped && turn < 2; ++turn)
            for (NEWENTRY& piece : file.entries) piece.ConvertEntryWordOrder();
        use_empty_document(2);
        file.store();
        EXPECT_EQ(stored_entries(), entries);
        EXPECT_EQ(stored_texts(), stored);
        const std::vector<FileGraphic> graphics = Contents::of_document().graphics;
        ASSERT_EQ(graphics.size(), 2u);
        EXPECT_EQ(graphics[0].kind, kTiffFile);
        EXPECT_TRUE(graphics[0].data == graphic.data && graphics[0].resources == graphic.resources);
        EXPECT_TRUE(graphics[1].data.empty() && !graphics[1].is_lost);
    }
}

TEST_F(FileContents, OfAnotherByteOrderAreReadAsTheyWereMeant) {
    NEWENTRY piece{
        0x01000000, 0, {0, 0, 0, 2, 0, 0, 0, 3, 4, 0, 0, 5, 0x80, 0, 0, 6, 0, 7, 0, 1, 1, 2, 0x80, 1, 0, 0}};
    piece.ConvertEntryWordOrder();
    ASSERT_TRUE(piece.CreateFromFile());
    HENTRY expected;
    expected.entnum = 1, expected.prev = 2, expected.next = 3, expected.duration = 1024,
    expected.posOffset = 5;
    expected.flags = 0x80000006, expected.flags2 = 7, expected.numNotes = 1;
    expected.notes[0] = {0x0102, 0x80010000};
    EXPECT_EQ(HENTRY(1), expected);
}

TEST_F(FileContents, ThatMakeNoSenseAreRefused) {
    const auto is_taken = [](int32_t entry, int16_t member, int16_t notes) {
        NEWENTRY piece{entry, member, {}};
        std::memcpy(piece.content + 18, &notes, sizeof notes);
        return piece.CreateFromFile();
    };
    EXPECT_TRUE(is_taken(1, 0, 12));
    EXPECT_TRUE(is_taken(1, 2, 0));
    for (const auto& [entry, member, notes] : std::initializer_list<std::array<int, 3>>{{2, 0, -1},
                                                                                        {2, 0, 13},
                                                                                        {1, 3, 0},
                                                                                        {1, -1, 0},
                                                                                        {2, 1, 0},
                                                                                        {0, 0, 0},
                                                                                        {-1, 0, 0},
                                                                                        {INT32_MAX, 0, 0}})
        EXPECT_FALSE(is_taken(entry, int16_t(member), int16_t(notes)))
            << entry << ' ' << member << ' ' << notes;
    EXPECT_EQ(stored_entries().size(), 1u);

    std::mt19937 random(7);
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    const std::string words[] = {"^",     "^block(", "^verse(", "3",  ")",  "^end",
                                 "^text", "^ext(",   "^\x86",   "\r", "\n", "a"};
    do {
        NEWENTRY piece;
        for (auto& byte : piece.content) byte = uint8_t(random());
        piece.entnum = int32_t(random() % 3 ? random() % 9 : random());
        piece.member = int16_t(random() % 4);
        if (random() % 2) piece.ConvertEntryWordOrder();
        piece.CreateFromFile();
        std::string texts;
        for (int i = 0; i < 30; ++i) texts += words[random() % std::size(words)];
        put_text_extended(texts, random() % 2 ? kTextsAsStored : kTextsInLines);
    } while (std::chrono::steady_clock::now() < end);
    Contents::of_document();
}

TEST_F(FileContents, ComeFromFilesThatPeopleReadWithTheirLinesBroken) {
    EXPECT_TRUE(put_text_extended(
        "^text\r\n\r\n^block(2)\r\n  Hello,^ext(old) ^size(3)^^^\x86\x01\x0E\x0B\x01\r\n\nyou^end\r\n"
        "^block(0)x^end ^lyrics ^verse ( 7 ) la la^verse(8)lu",
        kTextsInLines));
    EXPECT_THAT(stored_texts(),
                testing::ElementsAre(std::pair(200107, "la la"), std::pair(200108, "lu"),
                                     std::pair(200402, "Hello, ^size(3)^^^\x86\x01\x0E\x0B\x01\r\ryou")));
}

TEST_F(FileContents, OfTheFirstReleasesBecomeEntries) {
    const uint32_t note = kNoteInUse;
    OldEntries pool;
    pool.take(0, {.prev = 5, .next = 4});
    pool.take(1, {.next = 2,
                  .more_notes = 3,
                  .duration = 1024,
                  .flags = kValidEntry | 0x00010000,
                  .notes = {note | 64, note | 32}});
    pool.take(2, {.prev = 1, .duration = 512, .flags = kValidEntry, .notes = {0, note}});
    pool.take(3, {.is_continuation = 1, .notes = {note | 48, 0}});
    pool.take(4, {.next = 5, .flags = kValidEntry});
    pool.take(5, {.next = 6, .flags = kValidEntry});
    pool.take(6, {.flags = 0});
    pool.ConvertEntryPool_Tmx30a1();
    const auto entries = stored_entries();
    ASSERT_EQ(entries.size(), 2u);
    EXPECT_EQ(entries[0].numNotes, 3);
    EXPECT_EQ(entries[0].flags, kValidEntry);
    EXPECT_EQ(entries[0].notes[0].tcd, 32);
    EXPECT_EQ(entries[0].notes[2].tcd, 64);
    EXPECT_EQ(entries[1].prev, 1);
    EXPECT_EQ(entries[1].numNotes, 0);
}

}  // namespace
