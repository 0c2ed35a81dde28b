#include <gmock/gmock.h>

#include <random>

#include "engine/files/document_reader.h"
#include "engine/files/document_saving.h"
#include "engine/files/file_header.h"
#include "engine/files/segment_writer.h"
#include "engine/graphics/default_fonts.h"
#include "engine/store/details.h"
#include "engine/store/document_store.h"
#include "engine/store/field_formats.h"
#include "engine/store/file_records.h"
#include "engine/store/options.h"
#include "engine/store/others.h"
#include "engine/utility/byte_order.h"
#include "engine/utility/file_object.h"
#include "platform/alerts.h"
#include "support/support.h"

namespace {

using platform::FileStep;
namespace fs = std::filesystem;

// All that the current document holds and files keep, as text that tells where two documents differ.
std::string contents() {
    std::string all;
    const auto add = [&all](auto... numbers) { ((all += std::to_string(numbers) + ' '), ...); };
    const auto add_bytes = [&all](const std::vector<uint8_t>& bytes) {
        for (const uint8_t byte : bytes)
            all += "0123456789ABCDEF"[byte >> 4], all += "0123456789ABCDEF"[byte & 15];
        all += ' ';
    };
    for (OtherRecR12 block; block.NextOther();) {
        if (IsWorkingTag(block.key.tag) || block.key.tag == kFileHeaderTag) continue;
        add(block.key.tag, block.key.cmper, block.part);
        add_bytes(block.data);
        add_bytes(block.mask);
        all += '\n';
    }
    for (DetailRecR12 block; block.NextDetail();) {
        if (IsWorkingTag(block.key.tag)) continue;
        add(block.key.tag, block.key.cmper1, block.key.cmper2, block.part);
        add_bytes(block.data);
        add_bytes(block.mask);
        all += '\n';
    }
    return all;
}

class Documents : public testing::Test {
protected:
    Documents() {
        fs::create_directories(folder);
        CurrOrvenaDocClass::CurrentOrvenaDocument = 1;
        DeleteAllDocumentRecords();
        ResetGlobals();
    }
    ~Documents() override {
        platform::refuse_file_step = {};
        DeleteAllDocumentRecords();
        CurrOrvenaDocClass::CurrentOrvenaDocument = 0;
        fs::remove_all(folder);
    }

    template <class Record>
    Record random_record() {
        Record record;
        for (size_t at = 0; at < sizeof record; ++at)
            reinterpret_cast<uint8_t*>(&record)[at] = uint8_t(random());
        return record;
    }

    // Records of every kind, for the score and some parts.
    void fill_document(int16_t parts) {
        const StUndoOff no_undo(UndoSettings::kSuspended);
        for (int16_t part = 0; part <= parts; ++part) {
            const OTHERBLOCK definition = random_record<OTHERBLOCK>();
            if (part) SaveOther(kPartDefinitionTag, uint16_t(part), 0, &definition);
            const StCurrentPart current(part);
            for (int16_t tag = 114; tag < 1200; ++tag)
                for (int n = int(random() % 4); n > 0; --n) {
                    const OTHERBLOCK other = random_record<OTHERBLOCK>();
                    const DETAILBLOCK detail = random_record<DETAILBLOCK>();
                    if (tag == kMeasureTag || tag == kPartDefinitionTag || tag == kFileHeaderTag ||
                        tag == kFontTag || (parts == 0 && !NewToOldOtherTag(tag) && !NewToOldDetailTag(tag)))
                        continue;
                    if (tag < kFirstDetailTag)
                        CreateOther(tag, uint16_t(random() % 5), &other);
                    else
                        CreateDetail(tag, uint16_t(random()), uint16_t(random() % 5), &detail);
                }
            for (int16_t m = 1; m <= 20; ++m)
                if (part)
                    MakeCurrentStore()->measures.save(m, random_record<MeasSpecData>());
                else
                    MakeCurrentStore()->measures.insert(m, random_record<MeasSpecData>());
        }
        SetupTamsorFonts();
        PackGlobalsUnlogged();
    }

    ORVENA_ERROR open() {
        EFILE_TYPE kind;
        ORVENAFILE file(target);
        return ReadMusicFile(nullptr, file, kind, false);
    }
    ORVENA_ERROR save() {
        ORVENAFILE file(target);
        return SaveMusicFile(file);
    }
    std::string bytes() {
        std::string all;
        platform::read_file(target, all);
        return all;
    }
    size_t count_files() { return size_t(std::distance(fs::directory_iterator(folder), {})); }

    std::mt19937 random{11};
    platform::AlertRecorder alerts;
    const platform::FilePath folder = platform::temporary_folder() / "documents";
    const platform::FilePath target = folder / "score.tqs";
};

// One of the forms in which documents were written, by the kinds of its segments.
struct Form {
    EFILE_SEG others, details, entries, texts;
};
constexpr Form kForms[] = {
    {kOldOthersSegment, kOldDetailsSegment, kEntriesSegment, kTextsSegment},
    {kDeflatedOldOthersSegment, kDeflatedOldDetailsSegment, kDeflatedEntriesSegment, kDeflatedTextsSegment},
    {kOthersSegment, kDetailsSegment, kEntriesSegment, kTextsSegment},
    {kDeflatedOthersSegment, kDeflatedDetailsSegment, kDeflatedEntriesSegment, kDeflatedTextsSegment},
};
bool has_blocks(const Form& form) { return form.others >= kOthersSegment; }

// Writes segments as a machine of either byte order would.
class OtherWriter : public SegmentWriter {
public:
    OtherWriter(ORVENAFILE& file, EFILE_SEG kind) : SegmentWriter(file, kind), swapped_(file.swapped) {}

    void number(auto value) { write_number(swapped_ ? reversed_bytes(value) : value); }
    void block(const RecordBlockR12& block) {
        number(block.part);
        for (const auto* bytes : {&block.data, &block.mask}) {
            number(uint32_t(bytes->size()));
            write(bytes->data(), bytes->size());
        }
    }

private:
    bool swapped_;
};

void write_others(ORVENAFILE& file, const Form& form) {
    OtherWriter segment(file, form.others);
    if (has_blocks(form))
        for (OtherRecR12 next; next.NextOther();) {
            OtherRecR12 block = next;
            if (file.swapped) block.ConvertOtherWordOrder(kCurrentFileVersion, kCurrentProgramVersion);
            segment.number(block.key.tag);
            segment.number(block.key.cmper);
            segment.block(block);
        }
    OtherRec record;
    for (int16_t inci = -1; !has_blocks(form) && (inci = NextOther(record, inci)) >= 0;) {
        OTHERBLOCK data = record.record;
        if (file.swapped)
            reverse_fields(OXFFILE::which_OTF(record.tag, record.cmper, inci, kCurrentFileVersion,
                                              kCurrentProgramVersion),
                           &data);
        segment.number(record.cmper);
        segment.number(NewToOldOtherTag(record.tag));
        segment.write(&data, sizeof data);
    }
    EXPECT_EQ(segment.finish(), 0);
}

void write_details(ORVENAFILE& file, const Form& form) {
    OtherWriter segment(file, form.details);
    if (has_blocks(form))
        for (DetailRecR12 next; next.NextDetail();) {
            DetailRecR12 block = next;
            if (file.swapped) block.ConvertDetailWordOrder();
            segment.number(block.key.tag);
            segment.number(block.key.cmper1);
            segment.number(block.key.cmper2);
            segment.block(block);
        }
    DetailRec record;
    for (int16_t inci = -1; !has_blocks(form) && (inci = NextDetail(record, inci)) >= 0;) {
        DETAILBLOCK data = record.record;
        if (file.swapped) reverse_fields(OXFFILE::which_DTF(record.tag, inci, true), &data);
        segment.number(record.cmper1);
        segment.number(record.cmper2);
        segment.number(NewToOldDetailTag(record.tag));
        segment.write(&data, sizeof data);
    }
    EXPECT_EQ(segment.finish(), 0);
}

void write_document(ORVENAFILE file, const Form& form, bool swapped) {
    file.swapped = swapped;
    ASSERT_EQ(file.OpenOrvenaFile(EFILE_WRITE), 0);
    OrvenaFileHeader header;
    header.GetOrvenaFileHeader();
    header.UpdateOrvenaFileHeader(false, kDocumentFile);
    ASSERT_EQ(header.WriteOrvenaFileHeader(file), 0);
    write_others(file, form);
    write_details(file, form);
    SegmentWriter(file, form.entries).finish();
    SegmentWriter(file, form.texts).finish();
    ASSERT_EQ(file.CloseOrvenaFile(), 0);
}

TEST_F(Documents, ReopenEqual) {
    fill_document(2);
    const std::string before = contents();
    ASSERT_GT(before.size(), 50000u);
    ASSERT_EQ(save(), 0);
    EXPECT_EQ(GetCurrentOrvenaDocumentDirtyFlag(), kDocumentClean);
    CurrOrvenaDocClass::CurrentOrvenaDocument = 2;
    ASSERT_EQ(open(), 0);
    EXPECT_TRUE(contents() == before);
    EXPECT_EQ(GetCurrentOrvenaDocumentDirtyFlag(), kDocumentClean);
}

TEST_F(Documents, OfAllFormsAndByteOrdersAreReadAlike) {
    fill_document(0);  // the oldest forms know no parts
    const std::string before = contents();
    for (const Form& form : kForms)
        for (const bool swapped : {false, true}) {
            CurrOrvenaDocClass::CurrentOrvenaDocument = 1;
            write_document(ORVENAFILE(target), form, swapped);
            CurrOrvenaDocClass::CurrentOrvenaDocument = 2;
            ASSERT_EQ(open(), 0) << form.others << swapped;
            EXPECT_TRUE(contents() == before) << form.others << swapped;
        }
}

TEST_F(Documents, StayWholeWhateverTheDiskRefuses) {
    fill_document(0);
    ASSERT_EQ(save(), 0);
    for (const FileStep refused :
         {FileStep::kOpen, FileStep::kWrite, FileStep::kClose, FileStep::kSync, FileStep::kRename}) {
        const std::string before = bytes();
        const OTHERBLOCK change = random_record<OTHERBLOCK>();
        SaveOther(200, 1, 0, &change);
        for (int failing = 1;;
             ++failing) {  // each step of its kind in turn, until there is none left to fail
            int steps = 0;
            platform::refuse_file_step = [&](FileStep step, const platform::FilePath&) {
                const bool fails = step == refused && ++steps == failing;
                return fails ? std::make_error_code(std::errc::no_space_on_device) : std::error_code();
            };
            ORVENAFILE file(target);
            const ORVENA_ERROR error = SaveMusicFile(file);
            platform::refuse_file_step = {};
            if (steps < failing) {
                EXPECT_EQ(error, 0);
                EXPECT_GT(failing, 1) << int(refused);
                break;
            }
            const std::string where = std::to_string(int(refused)) + ", time " + std::to_string(failing);
            ASSERT_NE(error, 0) << where;
            EXPECT_NE(file.system_error, 0) << where;
            EXPECT_TRUE(bytes() == before) << where;
            EXPECT_EQ(count_files(), 1u) << where;
            EXPECT_EQ(GetCurrentOrvenaDocumentDirtyFlag(), kDocumentChanged);
        }
        EXPECT_FALSE(bytes() == before);
        EXPECT_EQ(count_files(), 1u);
    }
}

}  // namespace
