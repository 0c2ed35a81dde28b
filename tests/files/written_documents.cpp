#include "files/written_documents.h"

#include <gtest/gtest.h>

#include "engine/files/conversion.h"
#include "engine/files/segment_writer.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/store/document_store.h"
#include "engine/store/file_forms/field_formats.h"
#include "engine/store/file_forms/file_entries.h"
#include "engine/store/file_forms/file_graphics.h"
#include "engine/store/file_forms/file_records.h"
#include "engine/store/file_forms/file_texts.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/stored_texts.h"
#include "engine/utility/files/byte_order.h"
#include "engine/utility/files/file_object.h"

namespace {

template <class Record>
Record random_record(std::mt19937& random) {
    Record record;
    for (size_t at = 0; at < sizeof record; ++at) reinterpret_cast<uint8_t*>(&record)[at] = uint8_t(random());
    return record;
}

void fill_records(std::mt19937& random, bool old) {
    for (int16_t tag = 114; tag < 1200; ++tag)
        for (int n = int(random() % 4); n > 0; --n) {
            const OTHERBLOCK other = random_record<OTHERBLOCK>(random);
            const DETAILBLOCK detail = random_record<DETAILBLOCK>(random);
            const bool is_special =
                tag == kMeasureTag || tag == kPartDefinitionTag || tag == kFileHeaderTag || tag == kFontTag;
            if (is_special || (old && !NewToOldOtherTag(tag) && !NewToOldDetailTag(tag))) continue;
            if (tag < kFirstDetailTag)
                CreateOther(tag, uint16_t(random() % 5), &other);
            else
                CreateDetail(tag, uint16_t(random()), uint16_t(random() % 5), &detail);
        }
}

void fill_measures(std::mt19937& random, bool of_score) {
    MeasureList& measures = MakeCurrentStore()->measures;
    for (int16_t measure = 1; measure <= 20; ++measure)
        if (of_score)
            measures.insert(measure, random_record<MeasSpecData>(random));
        else
            measures.save(measure, random_record<MeasSpecData>(random));
}

void fill_entries(std::mt19937& random) {
    for (int i = 0; i < 200; ++i) {
        HENTRY entry;
        entry.duration = int16_t(random());
        entry.flags = uint32_t(random());
        entry.numNotes = int16_t(random() % (kMostNotes + 1));
        for (int note = 0; note < entry.numNotes; ++note)
            entry.notes[note] = {int16_t(random()), uint32_t(random())};
        entry.CreateEntry(0);
    }
}

void fill_texts_and_graphics(std::mt19937& random) {
    for (int16_t kind = kVerseText; kind <= kFileInfoText; ++kind)
        for (const char* text : {"", "  A line\r\nand another ", "^font(Times)^size(12)caf\x8E ^^"})
            CreateRawTextBlock(text, kind);
    for (const size_t size : {size_t{0}, size_t{1}, size_t{5000}}) {
        FileGraphic graphic;
        graphic.kind = kTiffFile;
        for (size_t i = 0; i < size; ++i) graphic.data.push_back(uint8_t(random()));
        EXPECT_TRUE(graphic.CreateFromFile());
    }
}

constexpr DocumentForm kForms[] = {
    {kOldOthersSegment, kOldDetailsSegment, kEntriesSegment, kTextsSegment},
    {kDeflatedOldOthersSegment, kDeflatedOldDetailsSegment, kDeflatedEntriesSegment, kDeflatedTextsSegment},
    {kOthersSegment, kDetailsSegment, kEntriesSegment, kTextsSegment},
    {kDeflatedOthersSegment, kDeflatedDetailsSegment, kDeflatedEntriesSegment, kDeflatedTextsSegment},
};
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

void write_others(ORVENAFILE& file, const DocumentForm& form, const FileVersions& versions) {
    OtherWriter segment(file, form.others);
    if (form.has_blocks())
        for (OtherRecR12 next; next.NextOther();) {
            OtherRecR12 block = next;
            if (file.swapped) block.ConvertOtherWordOrder(versions.file, versions.program);
            segment.number(block.key.tag);
            segment.number(block.key.cmper);
            segment.block(block);
        }
    OtherRec record;
    for (int16_t inci = -1; !form.has_blocks() && (inci = NextOther(record, inci)) >= 0;) {
        OTHERBLOCK data = record.record;
        if (file.swapped)
            reverse_fields(
                OXFFILE::which_OTF(record.tag, record.cmper, inci, versions.file, versions.program), &data);
        segment.number(record.cmper);
        segment.number(NewToOldOtherTag(record.tag));
        segment.write(&data, sizeof data);
    }
    EXPECT_EQ(segment.finish(), 0);
}

void write_details(ORVENAFILE& file, const DocumentForm& form) {
    OtherWriter segment(file, form.details);
    if (form.has_blocks())
        for (DetailRecR12 next; next.NextDetail();) {
            DetailRecR12 block = next;
            if (file.swapped) block.ConvertDetailWordOrder();
            segment.number(block.key.tag);
            segment.number(block.key.cmper1);
            segment.number(block.key.cmper2);
            segment.block(block);
        }
    DetailRec record;
    for (int16_t inci = -1; !form.has_blocks() && (inci = NextDetail(record, inci)) >= 0;) {
        DETAILBLOCK data = record.record;
        if (file.swapped) reverse_fields(OXFFILE::which_DTF(record.tag, inci, true), &data);
        segment.number(record.cmper1);
        segment.number(record.cmper2);
        segment.number(NewToOldDetailTag(record.tag));
        segment.write(&data, sizeof data);
    }
    EXPECT_EQ(segment.finish(), 0);
}

void write_entries(ORVENAFILE& file, const DocumentForm& form) {
    SegmentWriter segment(file, form.entries);
    for (NEWENTRY next; next.NextEntryMember();) {
        NEWENTRY piece = next;
        if (file.swapped) piece.ConvertEntryWordOrder();
        segment.write(&piece, sizeof piece);
    }
    EXPECT_EQ(segment.finish(), 0);
}

void write_texts_and_graphics(ORVENAFILE& file, const DocumentForm& form) {
    SegmentWriter texts(file, form.texts);
    for (FileText text; text.NextText();) texts.write(text.bytes.data(), text.bytes.size());
    EXPECT_EQ(texts.finish(), 0);
    OtherWriter graphics(file, kGraphicsSegment);
    for (FileGraphic graphic; graphic.NextGraphic();) {
        graphics.number(graphic.kind);
        if (graphic.resources.empty()) graphic.resources = {0};
        for (const auto* bytes : {&graphic.data, &graphic.resources}) {
            graphics.number(uint32_t(bytes->size()));
            graphics.write(bytes->data(), bytes->size());
        }
    }
    EXPECT_EQ(graphics.finish(), 0);
}

}  // namespace

void fill_document(std::mt19937& random, int16_t parts, bool old) {
    const StUndoOff no_undo(UndoSettings::kSuspended);
    for (int16_t part = 0; part <= parts; ++part) {
        const OTHERBLOCK definition = random_record<OTHERBLOCK>(random);
        if (part) SaveOther(kPartDefinitionTag, uint16_t(part), 0, &definition);
        const StCurrentPart current(part);
        fill_records(random, old);
        fill_measures(random, part == 0);
    }
    fill_entries(random);
    fill_texts_and_graphics(random);
    SetupTamsorFonts();
    AddFontsOfTexts();
    PackGlobalsUnlogged();
}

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
    for (NEWENTRY piece; piece.NextEntryMember();) {
        add(piece.entnum, piece.member);
        add_bytes({std::begin(piece.content), std::end(piece.content)});
        all += '\n';
    }
    for (FileText text; text.NextText();) all += text.bytes + '\n';
    for (FileGraphic graphic; graphic.NextGraphic();) {
        add(graphic.number, graphic.kind);
        add_bytes(graphic.data);
        add_bytes(graphic.resources);
        all += '\n';
    }
    return all;
}

std::span<const DocumentForm> document_forms() { return kForms; }

void write_document(ORVENAFILE file, const DocumentForm& form, bool swapped, const OrvenaFileHeader* old) {
    file.swapped = swapped;
    ASSERT_EQ(file.OpenOrvenaFile(EFILE_WRITE), 0);
    OrvenaFileHeader header;
    header.GetOrvenaFileHeader();
    header.UpdateOrvenaFileHeader(false, kDocumentFile);
    if (old) header = *old;
    ASSERT_EQ(header.WriteOrvenaFileHeader(file), 0);
    write_others(file, form, FileVersions(&header));
    write_details(file, form);
    write_entries(file, form);
    write_texts_and_graphics(file, form);
    ASSERT_EQ(file.CloseOrvenaFile(), 0);
}

std::string oldest_document(bool swapped) {
    constexpr size_t kBlock = 512;
    std::string file = "Tamsor";
    file.resize(kBlock);
    const auto add = [&](auto... numbers) {
        const auto add_one = [&](auto number) {
            if (swapped) number = reversed_bytes(number);
            file.append(reinterpret_cast<const char*>(&number), sizeof number);
        };
        (add_one(numbers), ...);
    };
    using Word = uint16_t;
    using Long = uint32_t;
    const auto section = [&](auto add_records) {
        std::string before = std::move(file);
        file.clear();
        add(Long{1}, Long{7});
        add_records();
        file.resize(8 + kBlock);
        file = before + file;
    };
    const Word other = Word(NewToOldOtherTag(kFrameTag)), detail = Word(NewToOldDetailTag(kCellTag));
    section([&] {
        add(Word{3}, other, Long{0x12345678}, Long{9}, Word{1}, Word{2});
        add(Word{0xFFFF}, Word{0xFFFF}, Long{0}, Long{0}, Long{0});
        add(Word{4}, other, Long{1}, Long{1}, Long{1});
    });
    section([&] {
        add(Word{1}, Word{2}, detail, Word{5}, Word{6}, Word{7}, Word{8}, Word{9});
        add(Word{0xFFFF}, Word{0xFFFF}, Word{0xFFFF}, Word{0}, Long{0}, Long{0});
        add(Word{1}, Word{3}, detail, Word{0}, Long{0}, Long{0});
    });
    section([&] {
        constexpr Long kNote = kNoteInUse;
        add(Long{0}, Long{0}, Long{0}, Long{0}, Word{0}, Word{0}, Long{0}, Long{0}, Long{0});
        add(Long{0}, Long{0}, Long{0}, Long{2}, Word{1024}, Word{0}, Long{kValidEntry}, kNote | 16,
            kNote | 32);
        add(Long{1}, Long{0}, Long{1}, Long{0}, Word{0}, Word{0}, Long{0}, kNote | 48, Long{0});
    });
    for (const std::string_view text : {"^verse(1)la^end", "^block(2) Hello ^end"}) {
        add(Long(text.size()));
        file += text;
    }
    return file;
}
