#include <gmock/gmock.h>

#include <cstring>

#include "engine/graphics/paths/shape_path.h"
#include "engine/layout/update.h"
#include "engine/playback/time/score_times.h"
#include "engine/records/staff_lists.h"
#include "engine/score/entries/note_alterations.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/repeats.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/options.h"
#include "plugins/bundles.h"
#include "plugins/tags.h"
#include "support/edit_checks.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace {

std::string score_file(const std::string& name) {
    return support::read_score("tests/scores/" + name + ".txt");
}

// The four characters, the second as a number where it is one.
std::string name_of(uint32_t tag) {
    std::string name;
    for (const int shift : {24, 16, 8, 0}) {
        const char c = char(tag >> shift);
        name += c < 10 ? char('0' + c) : c;
    }
    return name;
}

// Its words.
std::array<uint16_t, 4> key_of(const EDataID& id) {
    std::array<uint16_t, 4> words;
    static_assert(sizeof words == sizeof id);
    std::memcpy(&words, &id, sizeof id);
    return words;
}

// Before the first record.
EDataID start_of(uint32_t tag) {
    const char form = char(tag >> 24);
    const bool has_two_numbers =
        std::string_view("dDeE").find(form) != std::string_view::npos || char(tag >> 16) == 'D';
    EDataID id = {};
    if (tag == PX_STAFF_SLOT || tag == PX_CHANNEL_PLAYBACK)
        id.other.number = 0xFFFF;
    else if (has_two_numbers)
        id.detail.place = -1;
    else if (tag != PX_ENTRY)
        id.other.place = -1;
    return id;
}

std::vector<EDataID> all_keys(uint32_t tag, uint32_t version) {
    std::vector<EDataID> keys;
    for (EDataID id = start_of(tag); keys.size() < 5000 && PX_NextEData(tag, &id, nullptr, 0, version);)
        keys.push_back(id);
    return keys;
}

std::string load(uint32_t tag, EDataID id, uint32_t version) {
    int32_t size = 0;
    if (!PX_LoadEData(tag, &id, nullptr, &size, version)) return "none";
    std::string bytes(size_t(size), '\0');
    static uint16_t frames[4];
    if (tag == PX_CELL && version >= PX_VERSION_9) reinterpret_cast<PXCell*>(bytes.data())->frames = frames;
    EXPECT_TRUE(PX_LoadEData(tag, &id, bytes.data(), &size, version));
    return bytes;
}

bool save(uint32_t tag, EDataID id, const std::string& bytes, uint32_t version) {
    return PX_SaveEData(tag, &id, bytes.data(), int32_t(bytes.size()), version);
}

// A score with pages and options, as an opened document has them, and a plug-in that works on it.
class ScoreForPlugIn {
public:
    explicit ScoreForPlugIn(const std::string& text) : score_(text) {
        recalc(kScoreStaves);
        PackGlobalsUnlogged();
    }

private:
    const support::Score score_;
    const RunningTest plug_in_;
};

class Records : public testing::TestWithParam<const char*> {
    const ScoreForPlugIn score_{score_file(GetParam())};
};

TEST_P(Records, StepsVisitTheSameKeysBothWays) {
    for (const uint32_t tag : all_tags()) {
        SCOPED_TRACE(name_of(tag));
        const std::vector<EDataID> keys = all_keys(tag, PX_VERSION);
        ASSERT_LT(keys.size(), 5000);
        if (keys.empty()) continue;
        EDataID id = keys.back();
        for (size_t i = keys.size() - 1; i-- > 0;) {
            ASSERT_TRUE(PX_PreviousEData(tag, &id, nullptr, 0, PX_VERSION));
            ASSERT_EQ(key_of(id), key_of(keys[i]));
        }
        EXPECT_FALSE(PX_PreviousEData(tag, &id, nullptr, 0, PX_VERSION));
        EXPECT_EQ(key_of(id), key_of(keys.front()));
    }
}

void save_all_frames() {
    for (int16_t measure = 1; MSPEC::Exist(measure); ++measure)
        for (int16_t slot = 1; slot <= IULIST(kScoreStaves).count(); ++slot)
            for (int16_t layer = 0; layer < kLayers; ++layer) {
                EXTGFR10a* frame = PX_LoadTGF(kScoreStaves, slot, measure, layer, 0, PX_VERSION);
                ASSERT_TRUE(frame);
                EXPECT_EQ(PX_SaveTGF(frame, PX_VERSION), !frame->is_mirror);
                PX_FreeTGF(frame, PX_VERSION);
            }
}

TEST_P(Records, SavingFramesAsTheyWereReadChangesNothing) {
    const std::string text = support::Score::text();
    save_all_frames();
    EXPECT_EQ(support::Score::text(), text);
    // The first time entries also learn that their notes are in order.
    const std::string before = support::records_of_all_parts();
    save_all_frames();
    EXPECT_EQ(support::records_of_all_parts(), before);
}

TEST_P(Records, SavingWhatWasReadChangesNothing) {
    const std::string before = support::records_of_all_parts();
    for (const uint32_t version :
         {PX_VERSION, PX_VERSION_10, PX_VERSION_9, PX_VERSION_8, PX_VERSION_6, PX_OLDEST_VERSION})
        for (const uint32_t tag : all_tags()) {
            SCOPED_TRACE(name_of(tag));
            // A step changes only the list; each channel has a record, stored or not.
            if (tag == PX_STAFF_SLOT || tag == PX_CHANNEL_PLAYBACK) continue;
            for (const EDataID& id : all_keys(tag, version)) {
                const std::string bytes = load(tag, id, version);
                ASSERT_NE(bytes, "none");
                ASSERT_TRUE(save(tag, id, bytes, version));
            }
        }
    EXPECT_EQ(support::records_of_all_parts(), before);
}

INSTANTIATE_TEST_SUITE_P(Scores, Records,
                         testing::Values("signs", "song", "voices", "guitar", "staves", "ossias"));

// What an old plug-in writes is what it reads again.
TEST_P(Records, HoldWhatOldPlugInsSave) {
    const struct {
        uint32_t tag;
        size_t place = 2;  // of a number without limits
    } cases[] = {{PX_MEASURE, 0},
                 {PX_SYSTEM},
                 {PX_SYSTEM_OF_6},
                 {PX_STAFF, 0},
                 {PX_TEXT_BLOCK},
                 {PX_BACKWARD_REPEAT, 8},
                 {PX_ENDING, 8},
                 {PX_TEXT_REPEAT},
                 {PX_MEASURE_EXPRESSION},
                 {PX_TUPLET},
                 {PX_STAFF_GROUP},
                 {PX_STAFF_PLAYBACK, 0},
                 {PX_ARTICULATION},
                 {PX_TEXT_EXPRESSION, 4},
                 {PX_GROUP('E', 2, 'C', 'h'), 6},
                 {PX_CHORD_SUFFIX},
                 {PX_SMART_SHAPE, 14},
                 {PX_NUMBER_REGION},
                 {PX_PAGE}};
    for (const uint32_t version :
         {PX_VERSION_11, PX_VERSION_9, PX_VERSION_8, PX_VERSION_6, PX_OLDEST_VERSION})
        for (const auto& [tag, place] : cases) {
            SCOPED_TRACE(name_of(tag));
            for (const EDataID& id : all_keys(tag, version)) {
                std::string bytes = load(tag, id, version);
                bytes[place] = char(bytes[place] ^ 1);
                ASSERT_TRUE(save(tag, id, bytes, version));
                ASSERT_EQ(load(tag, id, version), bytes);
            }
        }
}

TEST(OldRecords, GiveARepeatItsFirstTarget) {
    const ScoreForPlugIn score("4/4 | :|\ntreble: 1c4 | 1d4");
    const EDataID id = all_keys(PX_BACKWARD_REPEAT, PX_VERSION_9).front();
    PXBackwardRepeatBefore10 old;
    std::string bytes = load(PX_BACKWARD_REPEAT, id, PX_VERSION_9);
    std::memcpy(&old, bytes.data(), sizeof old);
    old.target = 2;
    std::memcpy(bytes.data(), &old, sizeof old);
    ASSERT_TRUE(save(PX_BACKWARD_REPEAT, id, bytes, PX_VERSION_9));
    const RepeatBack repeat(int16_t(id.other.number));
    EXPECT_EQ(repeat.target, 2);
    EXPECT_EQ(repeat.GetRepeatAction(), kRepeatToMeasure);
}

TEST(RecordKinds, HaveTheSizeOfTheirVersion) {
    const ScoreForPlugIn score(score_file("signs"));
    const struct {
        uint32_t tag, version;
        int32_t size;
    } cases[] = {
        {PX_STAFF, 0x07000000, 66},
        {PX_STAFF, 0x08000000, 102},
        {PX_SYSTEM, 0x05000005, 22},
        {PX_SYSTEM, 0x06000000, 24},
        {PX_SYSTEM, PX_VERSION, 28},
        {PX_SYSTEM_OF_6, PX_VERSION, 24},
        {PX_MEASURE, 0x09000000, 24},
        {PX_MEASURE, PX_VERSION, 26},
        {PX_CELL, 0x08000000, 12},
        {PX_CELL, PX_VERSION, 14},
        {PX_TEXT_BLOCK, 0x08000000, 48},
        {PX_TEXT_BLOCK, PX_VERSION, 26},
        {PX_ENDING, 0x09000000, 28},
        {PX_ENDING, PX_VERSION, 24},
        {PX_TEXT_REPEAT, 0x09000000, 12},
        {PX_TEXT_REPEAT, PX_VERSION, 14},
        {PX_STAFF_SLOT, PX_VERSION, 24},
        {PX_ENTRY, PX_VERSION, 96},
        {PX_GENERAL_SETTINGS, PX_VERSION, 66},
        {PX_MUSIC_CHARACTERS, PX_VERSION, 164},
    };
    for (const auto& [tag, version, size] : cases) {
        SCOPED_TRACE(name_of(tag));
        const std::vector<EDataID> keys = all_keys(tag, version);
        EDataID id = keys.empty() ? EDataID{} : keys.front();
        int32_t found = 0;
        EXPECT_TRUE(PX_LoadEData(tag, &id, nullptr, &found, version));
        EXPECT_EQ(found, size);
    }
}

TEST(RecordKinds, RefuseWhatNoDocumentCanHold) {
    const ScoreForPlugIn score("4/4 | |\ntreble: 4c4 4d4. 2e4 | 1f4");
    const std::string before = support::records_of_all_parts();
    const auto with_key = [](uint16_t first, uint16_t second = 0, int16_t place = 0) {
        EDataID id = {};
        id.detail = {first, second, place, 0};
        return id;
    };
    const auto entry_of_13_notes = [] {
        PXEntry entry = {};
        entry.count = 13;
        return std::string(reinterpret_cast<const char*>(&entry), sizeof entry);
    };
    const std::string many(2000, '\x7F');
    const struct {
        uint32_t tag;
        EDataID id;
        std::string bytes;
    } cases[] = {
        {PX_MEASURE, with_key(0), std::string(26, 0)},
        {PX_MEASURE, with_key(32767), std::string(26, 0)},
        {PX_MEASURE, with_key(1), std::string(25, 0)},
        {PX_STAFF, with_key(32767), std::string(102, 0)},
        {PX_STAFF_AT, with_key(1), std::string(102, 0)},
        {PX_ENTRY, with_key(1, 0), entry_of_13_notes()},
        {PX_TUPLET, with_key(0x7FFF, 0x7FFF), std::string(30, 0)},
        {PX_CLEF, with_key(18), std::string(18, 0)},
        {PX_LAYER_SETTINGS, with_key(4), std::string(4, 0)},
        {PX_DEFAULT_FONT, with_key(45), std::string(6, 0)},
        {PX_GROUP('E', 2, 'I', 'M'), with_key(0x7FFF, 0x7FFF), std::string(20, 1)},
        {PX_SHAPE, with_key(1), many},
        {PX_ENDING, with_key(1), many},
        {PX_GROUP('O', 0, 'I', 'X'), with_key(1), many},
        {PX_TAG('o', 't', '_', 'g'), with_key(1), many},
        {PX_TAG('o', 't', '?', '?'), with_key(1), many},
        {PX_TAG('g', 'b', 'x', 'x'), with_key(1), many},
    };
    for (const auto& [tag, id, bytes] : cases) EXPECT_FALSE(save(tag, id, bytes, PX_VERSION)) << name_of(tag);
    EXPECT_EQ(support::records_of_all_parts(), before);
}

TEST(RecordKinds, MakeAndDeleteRecords) {
    const ScoreForPlugIn score("4/4 | |\ntreble: 4c4 4d4 2e4 | 1f4");
    const std::string before = support::records_of_all_parts();
    EDataID entry = {};
    ASSERT_TRUE(PX_NextEData(PX_ENTRY, &entry, nullptr, 0, PX_VERSION));

    // The entry's flag comes with its first detail and goes with the last one.
    for (const uint32_t tag : {PX_ARTICULATION, PX_TUPLET, PX_PERFORMANCE, PX_TAG('e', 'd', 'D', 'O')}) {
        SCOPED_TRACE(name_of(tag));
        EDataID id = entry;
        id.entry.place = tag == PX_ARTICULATION ? 0 : -1;
        ASSERT_TRUE(PX_CreateEData(tag, &id, nullptr, 0, PX_VERSION));
        EXPECT_EQ(id.entry.place, 0);
        EXPECT_NE(support::records_of_all_parts(), before);
        ASSERT_TRUE(PX_DeleteEData(tag, &id, PX_VERSION));
        EXPECT_EQ(support::records_of_all_parts(), before);
    }
    for (const uint32_t tag :
         {PX_TEXT_BLOCK, PX_TEXT_EXPRESSION, PX_SHAPE_EXPRESSION, PX_SMART_SHAPE, PX_BLOCK_TEXT,
          PX_NUMBER_REGION, PX_TEXT_REPEAT_STYLE, PX_GROUP('O', 4, 'I', 'X'), PX_TAG('o', 's', 'F', 'M'),
          PX_TAG('o', 'n', 'E', 'E')}) {
        SCOPED_TRACE(name_of(tag));
        EDataID id = {};
        id.other.number = 0xFFFF;
        ASSERT_TRUE(PX_CreateEData(tag, &id, nullptr, 0, PX_VERSION));
        int32_t size = 0;
        EXPECT_TRUE(PX_LoadEData(tag, &id, nullptr, &size, PX_VERSION));
        for (int i = 0; i < 1 && PX_DeleteEData(tag, &id, PX_VERSION); ++i) {
        }
        EXPECT_EQ(support::records_of_all_parts(), before);
    }
    // Adding a measure far behind makes those before it.
    PXMeasure measure = {};
    EDataID id = {};
    id.other.number = 5;
    measure.width = 700, measure.beats = 3, measure.beat = 1024;
    ASSERT_TRUE(PX_SaveEData(PX_MEASURE, &id, &measure, sizeof measure, PX_VERSION));
    EXPECT_THAT(support::Score::text(), testing::StartsWith("4/4 C | | | 3/4 |\n"));
}

// A record can hold more than its layout for plug-ins.
TEST(RecordKinds, KeepWhatPlugInsDontSee) {
    const ScoreForPlugIn score("4/4 |\ntreble: 4c4. 4d4 2e4\nbass: 1c3\nbrace 1-2");
    EDataID staff = {};
    staff.other.number = 1;
    ASSERT_TRUE(PX_CreateEData(PX_STAFF_PLAYBACK, &staff, nullptr, 0, PX_VERSION));
    const struct {
        uint32_t tag, version;
        size_t changed;
        uint32_t whole;  // all of the record
        size_t unseen;
    } cases[] = {
        {PX_ARTICULATION, PX_VERSION, 2, PX_GROUP('E', 2, 'I', 'M'), 10},
        {PX_STAFF_SLOT, PX_VERSION, 8, PX_GROUP('O', 2, 'I', 'u'), 4},
        {PX_STAFF_GROUP, PX_OLDEST_VERSION, 6, PX_GROUP('D', 4, 'N', 'G'), 38},
        {PX_SYSTEM_OF_6, PX_VERSION, 2, PX_SYSTEM, 16},
        {PX_STAFF_PLAYBACK, PX_VERSION_10, 8, PX_STAFF_PLAYBACK, 2},
        {PX_CELL, PX_VERSION, 4, PX_GROUP('D', 2, 'G', 'F'), 6},
    };
    for (const auto& [tag, version, changed, whole, unseen] : cases) {
        SCOPED_TRACE(name_of(tag));
        const EDataID id = tag == PX_STAFF_SLOT ? EDataID{} : all_keys(tag, version).front();
        std::string expected = load(whole, id, PX_VERSION);
        ASSERT_GT(expected.size(), unseen);
        if (tag != PX_CELL) expected[unseen] = 1;  // it has a frame there
        ASSERT_TRUE(save(whole, id, expected, PX_VERSION));

        std::string seen = load(tag, id, version);
        if (tag == PX_CELL) reinterpret_cast<PXCell*>(seen.data())->frames = nullptr;
        seen[changed] ^= 1;
        ASSERT_TRUE(save(tag, id, seen, version));
        expected[tag == PX_STAFF_PLAYBACK ? 0 : changed] ^= 1;
        EXPECT_EQ(load(whole, id, PX_VERSION), expected);
    }
}

TEST(RecordKinds, EndTextsAndListsInTheBuffer) {
    const ScoreForPlugIn score("4/4 |\ntreble: 4c4\"dolce\" 4d4 2e4");
    constexpr uint32_t kList = PX_TAG('o', 'n', 'E', 'E');
    EDataID id = {};
    id.other.number = 1;
    const int16_t list[] = {1, 2, 3, 4, 5, 6};  // as much as one record holds
    ASSERT_TRUE(PX_SaveEData(kList, &id, list, sizeof list, PX_VERSION));
    int32_t size = 0;
    ASSERT_TRUE(PX_LoadEData(kList, &id, nullptr, &size, PX_VERSION));
    EXPECT_EQ(size, 7);
    int16_t read[8] = {9, 9, 9, 9, 9, 9, 9, 9};
    size = sizeof read;
    ASSERT_TRUE(PX_LoadEData(kList, &id, read, &size, PX_VERSION));
    EXPECT_THAT(read, testing::ElementsAre(1, 2, 3, 4, 5, 6, 0, 9));

    char words[40] = {};
    id = {};
    ASSERT_TRUE(PX_NextEData(PX_EXPRESSION_TEXT, &id, words, sizeof words, PX_VERSION));
    EXPECT_THAT(words, testing::HasSubstr("dolce"));

    // A buffer for the definition alone gets all of it.
    const EDataID expression = all_keys(PX_TEXT_EXPRESSION, PX_VERSION).front();
    std::string whole = load(PX_TEXT_EXPRESSION, expression, PX_VERSION);
    whole[sizeof(PXExpression) - 1] = 1;
    ASSERT_TRUE(save(PX_TEXT_EXPRESSION, expression, whole, PX_VERSION));
    std::string definition(sizeof(PXExpression), '\0');
    size = sizeof(PXExpression), id = expression;
    ASSERT_TRUE(PX_LoadEData(PX_TEXT_EXPRESSION, &id, definition.data(), &size, PX_VERSION));
    EXPECT_EQ(definition, whole.substr(0, sizeof(PXExpression)));
}

TEST(RecordKinds, TakeDeletedStavesOutOfTheScore) {
    const ScoreForPlugIn score("4/4 |\ntreble: 1c4\nbass: 1c3\nbrace 1-2");
    EDataID staff = {};
    staff.other.number = 2;
    EXPECT_TRUE(PX_DeleteEData(PX_STAFF, &staff, PX_VERSION));
    EXPECT_EQ(support::Score::text(), "4/4 C |\ntreble: 1c4");
    staff.other.number = 1;
    EXPECT_FALSE(PX_DeleteEData(PX_STAFF, &staff, PX_VERSION));
}

TEST(RecordKinds, ChangeWhenMusicSounds) {
    const ScoreForPlugIn score("4/4 | :|\ntreble: 1c4 | 1d4");
    const std::optional<RTU> before = ChaseRTU({3, 0});  // the end
    const EDataID bar = all_keys(PX_BACKWARD_REPEAT, PX_VERSION).front();
    PXBackwardRepeat repeat = {};
    repeat.flags = kRepeatDoesNothing << 4;
    EDataID id = bar;
    ASSERT_TRUE(PX_SaveEData(PX_BACKWARD_REPEAT, &id, &repeat, sizeof repeat, PX_VERSION));
    EXPECT_EQ(ChaseRTU({3, 0})->value * 2, before->value);
}

TEST(OldRecords, HoldNoteheadsWithTheirAccidentals) {
    const ScoreForPlugIn score("4/4 |\ntreble: 1f#4");
    const std::string before = support::records_of_all_parts();
    constexpr uint32_t kOld = PX_TAG('e', 'd', 'C', 'N');
    EDataID id = all_keys(PX_ENTRY, PX_VERSION).front();
    id.entry.place = -1;
    PXDetail record = {{1, 80, 3, 7, 0}};  // the note, its size, its place, that of its accidental
    ASSERT_TRUE(PX_CreateEData(kOld, &id, &record, sizeof record, PX_OLDEST_VERSION));
    const int32_t entry = id.entry.entry;
    EXPECT_EQ(NOTEALTER(entry, 1).horzOffset, 3);
    EXPECT_EQ(ACCIALTER(entry, 1).horzOffset, 7);

    record.words[3] = 0;
    ASSERT_TRUE(PX_SaveEData(kOld, &id, &record, sizeof record, PX_OLDEST_VERSION));
    EXPECT_EQ(ACCIALTER(entry, 1).horzOffset, 0);
    PXDetail read;
    int32_t size = sizeof read;
    ASSERT_TRUE(PX_LoadEData(kOld, &id, &read, &size, PX_OLDEST_VERSION));
    EXPECT_THAT(read.words, testing::ElementsAreArray(record.words));
    ASSERT_TRUE(PX_DeleteEData(kOld, &id, PX_OLDEST_VERSION));
    EXPECT_EQ(support::records_of_all_parts(), before);
}

TEST(RecordKinds, CopyShapes) {
    const ScoreForPlugIn score("4/4 |\ntreble: 1c4");
    EGraphicsPath path;
    path.Append_st_startobject(OVPU(10), OVPU(-20));
    path.Append_st_linewidth(OFIX(224));
    path.Append_st_rlineto(OVPU(100), OVPU(50));
    path.Append_st_stroke();
    path.Append_End();
    EDataID id = {};
    id.other.number = uint16_t(path.SaveShape(0));
    const std::string shape = load(PX_SHAPE, id, PX_VERSION);
    EXPECT_EQ(shape.size(), 66 + 8 * size_t(path.instructions.count()) + 10 * size_t(path.values.count()));

    id.other.number = 0xFFFF;
    ASSERT_TRUE(PX_CreateEData(PX_SHAPE, &id, shape.data(), int32_t(shape.size()), PX_VERSION));
    EXPECT_EQ(load(PX_SHAPE, id, PX_VERSION), shape);
}

}  // namespace
