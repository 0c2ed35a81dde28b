#include "engine/store/file_forms/file_records.h"

#include <gmock/gmock.h>

#include <map>
#include <random>

#include "engine/store/document_store.h"
#include "engine/store/file_forms/field_formats.h"
#include "engine/store/parts/link_masks.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"
#include "support/support.h"

namespace {

constexpr uint32_t kVersion = 0x0D000003;

void use_empty_document(int16_t document) {
    CurrOrvenaDocClass::CurrentOrvenaDocument = document;
    DeleteAllDocumentRecords();
}

class FileRecords : public testing::Test {
protected:
    // Records of every kind under a few numbers each, some with values of parts.
    void fill_document() {
        use_empty_document(1);
        for (int16_t tag = 1; tag < 1999; ++tag)
            for (int n = int(random_() % 4); n > 0; --n) {
                const uint16_t numbers[] = {uint16_t(random_()), uint16_t(random_() % 5)};
                for (int inci = int(random_() % 7); inci >= 0; --inci) {
                    const OTHERBLOCK other = random_record<OTHERBLOCK>();
                    const DETAILBLOCK detail = random_record<DETAILBLOCK>();
                    const StCurrentPart part(int16_t(random_() % 4));
                    if (tag < kFirstDetailTag) {
                        const int16_t made = CreateOther(tag, numbers[1], &other);
                        SaveOtherMask({tag, numbers[1], made}, &other);
                    } else {
                        const int16_t made = CreateDetail(tag, numbers[0], numbers[1], &detail);
                        SaveDetailMask({tag, numbers[0], numbers[1], made}, &detail);
                    }
                }
            }
        for (int16_t part = 0; part < 4; ++part) {
            const OTHERBLOCK definition = random_record<OTHERBLOCK>();
            SaveOther(kPartDefinitionTag, uint16_t(part), 0, &definition);
        }
        for (int16_t m = 1; m <= 20; ++m) {
            MakeCurrentStore()->measures.insert(m, random_record<MeasSpecData>());
            const StCurrentPart part(int16_t(random_() % 4));
            MakeCurrentStore()->measures.save(m, random_record<MeasSpecData>());
        }
    }

    template <class Record>
    Record random_record() {
        Record record;
        for (size_t at = 0; at < sizeof record; ++at)
            reinterpret_cast<uint8_t*>(&record)[at] = uint8_t(random_());
        return record;
    }

    std::mt19937 random_{7};
    StCurrentDocument document_{1};
    StUndoOff undo_off_{UndoSettings::kSuspended};
};

// All that the document holds, each block with its name.
struct Blocks {
    std::vector<OtherRecR12> others;
    std::vector<DetailRecR12> details;

    static Blocks of_document() {
        Blocks blocks;
        for (OtherRecR12 block; block.NextOther();) blocks.others.push_back(block);
        for (DetailRecR12 block; block.NextDetail();) blocks.details.push_back(block);
        return blocks;
    }
    void reverse() {
        for (OtherRecR12& block : others) block.ConvertOtherWordOrder(kVersion, kVersion);
        for (DetailRecR12& block : details) block.ConvertDetailWordOrder();
    }
    void store() const {
        for (const OtherRecR12& block : others) EXPECT_TRUE(block.CreateFromFile());
        for (const DetailRecR12& block : details) EXPECT_TRUE(block.CreateFromFile());
        DropUnknownParts();
    }
    bool operator==(const Blocks& other) const {
        const auto same = [](const auto& a, const auto& b) {
            return a.key == b.key && a.part == b.part && a.data == b.data && a.mask == b.mask;
        };
        return std::ranges::equal(others, other.others, same) &&
               std::ranges::equal(details, other.details, same);
    }
};

TEST_F(FileRecords, ComeBackEqualFromFilesOfBothByteOrders) {
    fill_document();
    const Blocks written = Blocks::of_document();
    EXPECT_GT(written.others.size(), 1000u);
    EXPECT_GT(written.details.size(), 1000u);
    EXPECT_TRUE(std::ranges::any_of(written.details, [](const auto& block) { return !block.mask.empty(); }));
    for (const bool swapped : {false, true}) {
        Blocks file = written;
        if (swapped) file.reverse();
        EXPECT_EQ(file == written, !swapped);
        use_empty_document(2);
        if (swapped) file.reverse();
        file.store();
        EXPECT_TRUE(Blocks::of_document() == written);
    }
}

TEST_F(FileRecords, OfTheOlderFormComeBackEqualFromBothByteOrders) {
    fill_document();
    const auto read_all = [] {
        std::pair<std::vector<OtherRec>, std::vector<DetailRec>> records;
        OtherRec other;
        for (int16_t inci = -1; (inci = NextOther(other, inci)) >= 0;)
            if (NewToOldOtherTag(other.tag)) records.first.push_back(other);
        DetailRec detail;
        for (int16_t inci = -1; (inci = NextDetail(detail, inci)) >= 0;)
            if (NewToOldDetailTag(detail.tag)) records.second.push_back(detail);
        return records;
    };
    const auto [others, details] = read_all();
    EXPECT_GT(others.size(), 1000u);
    EXPECT_GT(details.size(), 300u);
    for (const bool swapped : {false, true}) {
        use_empty_document(2);
        for (OtherRec record : others) {
            if (swapped) {
                // As a machine of the other byte order wrote it.
                const int16_t inci =
                    record.tag == kMeasureTag ? 0 : CountOtherIncis(record.tag, record.cmper);
                reverse_fields(OXFFILE::which_OTF(record.tag, record.cmper, inci, kVersion, kVersion),
                               &record.record);
                record.cmper = reversed_bytes(record.cmper);
                record.tag = reversed_bytes(NewToOldOtherTag(record.tag));
                record.ConvertOtherWordOrder(kVersion, kVersion);
            }
            EXPECT_GE(record.CreateFromFile(), 0);
        }
        for (DetailRec record : details) {
            if (swapped) {
                reverse_fields(
                    OXFFILE::which_DTF(record.tag, CountDetailIncis(record.tag, record.cmper1, record.cmper2),
                                       true),
                    &record.record);
                record.cmper1 = reversed_bytes(record.cmper1);
                record.cmper2 = reversed_bytes(record.cmper2);
                record.tag = reversed_bytes(NewToOldDetailTag(record.tag));
                record.ConvertDetailWordOrder();
            }
            EXPECT_GE(record.CreateFromFile(), 0);
        }
        const auto read = read_all();
        const auto bytes = [](const auto& records) {
            return std::string_view(reinterpret_cast<const char*>(records.data()),
                                    records.size() * sizeof records[0]);
        };
        EXPECT_TRUE(bytes(read.first) == bytes(others));
        EXPECT_TRUE(bytes(read.second) == bytes(details));
    }
}

TEST_F(FileRecords, OfPartsWithoutADefinitionAreDropped) {
    use_empty_document(1);
    for (const int16_t tag : {kStaffSlotTag, kMeasureTag, kMeasureExpressionTag})
        for (const int16_t part : {0, 3, 32000}) {
            OtherRecR12 block;
            block.key = {tag, 1, 0};
            block.part = part;
            block.data.assign(
                tag == kMeasureTag ? part ? sizeof(MeasSpecPartData) : sizeof(MeasSpecData) : kOtherSize, 1);
            if (part && tag == kMeasureExpressionTag) block.mask = block.data;
            EXPECT_TRUE(block.CreateFromFile());
        }
    const OTHERBLOCK definition;
    SaveOther(kPartDefinitionTag, 3, 0, &definition);
    DropUnknownParts();
    std::map<int16_t, std::vector<int16_t>> parts;
    for (OtherRecR12 block; block.NextOther();) parts[block.key.tag].push_back(block.part);
    for (const int16_t tag : {kStaffSlotTag, kMeasureTag, kMeasureExpressionTag})
        EXPECT_THAT(parts[tag], testing::ElementsAre(0, 3)) << tag;
}

TEST_F(FileRecords, ThatMakeNoSenseAreRefused) {
    use_empty_document(1);
    const auto random_bytes = [this](size_t length) {
        std::vector<uint8_t> bytes(length);
        for (uint8_t& byte : bytes) byte = uint8_t(random_());
        return bytes;
    };
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    do {
        RecordBlockR12 any{int16_t(random_()), random_bytes(random_() % 70), {}};
        if (random_() % 2) any.mask = random_bytes(random_() % 3 ? any.data.size() : random_() % 70);
        const auto is_whole = [&any](size_t size) {
            return any.part >= 0 && any.data.size() % size == 0 &&
                   (any.mask.empty() || any.mask.size() == any.data.size());
        };
        const auto tag = int16_t(random_() % 4 ? random_() % 2100 : random_());
        const auto number = uint16_t(random_() % 3 ? random_() % 100 : random_());

        OtherRecR12 other{any, {tag, number, 0}};
        other.ConvertOtherWordOrder(random_(), kVersion);
        EXPECT_TRUE(other.CreateFromFile() == is_whole(kOtherSize) || tag == kMeasureTag);
        DetailRecR12 detail{any, {tag, number, number, 0}};
        detail.ConvertDetailWordOrder();
        EXPECT_EQ(detail.CreateFromFile(), is_whole(kDetailSize));

        auto old_other = random_record<OtherRec>();
        auto old_detail = random_record<DetailRec>();
        old_other.ConvertOtherWordOrder(random_(), kVersion);
        old_other.CreateFromFile();
        old_detail.ConvertDetailWordOrder();
        old_detail.CreateFromFile();
    } while (std::chrono::steady_clock::now() < end);
    DropUnknownParts();
    Blocks::of_document();
}

}  // namespace
