#include "engine/files/record_intake.h"

#include "engine/files/segment_reader.h"
#include "engine/files/worksheet_text.h"
#include "engine/records/tags.h"
#include "engine/store/file_forms/field_formats.h"
#include "engine/store/file_forms/file_entries.h"
#include "engine/store/file_forms/file_graphics.h"
#include "engine/store/file_forms/file_records.h"
#include "engine/store/file_forms/file_texts.h"
#include "engine/store/tags.h"

namespace {

// A detail's code with this bit is a lyric baseline instead: two bits say of which lyrics, the low ones are a
// number that belongs into the record.
constexpr uint16_t kLyricBaseline = 0x8000;

int16_t lyric_baseline_tag(uint16_t code) {
    constexpr int16_t kTags[] = {kVerseBaselineTag, kChorusBaselineTag, kSectionBaselineTag, 0};
    return kTags[code >> 12 & 3];
}

// What one part keeps under a number: the length of the data and the data, then the same for their mask.
bool read_data(SegmentReader& segment, RecordBlockR12& block, size_t record_size) {
    const size_t most = kMaxIncis * record_size;
    const auto read = [&](std::vector<uint8_t>& bytes) {
        uint32_t length = 0;
        if (!segment.read_number(length)) return false;
        if (length > most) {
            segment.fail(kFileDamaged);
            return false;
        }
        return segment.read(bytes, length);
    };
    return segment.read_number(block.part) && read(block.data) && read(block.mask);
}

}  // namespace

ORVENA_ERROR RecordIntake::take_segment(SegmentReader& segment, EFILE_SEG kind) {
    switch (kind) {
        case kOldOthersSegment:
        case kImplodedOldOthersSegment:
        case kDeflatedOldOthersSegment:
            take_old_records<OtherRec>(segment);
            break;
        case kOldDetailsSegment:
        case kImplodedOldDetailsSegment:
        case kDeflatedOldDetailsSegment:
            take_old_records<DetailRec>(segment);
            break;
        case kOthersSegment:
        case kDeflatedOthersSegment:
            take_others(segment);
            break;
        case kDetailsSegment:
        case kDeflatedDetailsSegment:
            take_details(segment);
            break;
        case kEntriesSegment:
        case kImplodedEntriesSegment:
        case kDeflatedEntriesSegment:
            take_entries(segment);
            break;
        case kTextsSegment:
        case kImplodedTextsSegment:
        case kDeflatedTextsSegment:
            if (const std::string texts = segment.read_rest(); !segment.finish())
                put_text_extended(texts, kTextsAsStored);
            break;
        case kGraphicsSegment:
            take_graphics(segment);
            break;
        case kWorksheetsSegment:
            // Of one that is too long enough stays to tell that it was.
            if (const std::string text = segment.read_rest(); !segment.finish() && !text.empty())
                SetWorksheetsDataAsXML(text.substr(0, kLongestWorksheet + 1));
            break;
        default:
            return 0;
    }
    return segment.finish();
}

// Working records and the header, which is read by itself, aren't taken from files.
bool RecordIntake::is_taken(int16_t tag) {
    if (tag <= 0) lost_records_ = true;
    return tag > 0 && !IsWorkingTag(tag) && tag != kFileHeaderTag;
}

template <class Record>
void RecordIntake::take_old_records(SegmentReader& segment) {
    for (Record record; segment.more() && segment.read(&record, sizeof record);)
        if (!take(record)) segment.fail(kRecordNotStored);
}

bool RecordIntake::take(OtherRec record) {
    if (record.tag == 0) {
        lost_records_ = true;
        return true;
    }
    if (swapped_)
        record.ConvertOtherWordOrder(versions_.file, versions_.program);
    else
        record.tag = OldToNewOtherTag(record.tag);
    // A code that no tag belongs to is of a kind that came to an end.
    return record.tag == 0 || !is_taken(record.tag) || record.CreateFromFile() >= 0;
}

bool RecordIntake::take(DetailRec record) {
    if (record.tag == 0) {
        lost_records_ = true;
        return true;
    }
    const uint16_t code = swapped_ ? reversed_bytes(uint16_t(record.tag)) : uint16_t(record.tag);
    if (code & kLyricBaseline) {
        if (swapped_) {
            record.cmper1 = reversed_bytes(record.cmper1);
            record.cmper2 = reversed_bytes(record.cmper2);
            reverse_fields(OXFFILE::which_DTF(int16_t(code), 0, true), &record.record);
        }
        record.tag = lyric_baseline_tag(code);
        record.record.words[2] = code & 0x0FFF;
    } else if (swapped_) {
        record.ConvertDetailWordOrder();
    } else {
        record.tag = OldToNewDetailTag(record.tag);
    }
    return record.tag == 0 || !is_taken(record.tag) || record.CreateFromFile() >= 0;
}

void RecordIntake::take_others(SegmentReader& segment) {
    constexpr size_t kLongestRecord = sizeof(OTHERBLOCK);
    for (OtherRecR12 block; segment.more();) {
        if (!segment.read_number(block.key.tag) || !segment.read_number(block.key.cmper) ||
            !read_data(segment, block, kLongestRecord))
            return;
        if (!is_taken(block.key.tag)) continue;
        if (swapped_) block.ConvertOtherWordOrder(versions_.file, versions_.program);
        if (!block.CreateFromFile()) segment.fail(kFileDamaged);
    }
}

void RecordIntake::take_details(SegmentReader& segment) {
    for (DetailRecR12 block; segment.more();) {
        if (!segment.read_number(block.key.tag) || !segment.read_number(block.key.cmper1) ||
            !segment.read_number(block.key.cmper2) || !read_data(segment, block, sizeof(DETAILBLOCK)))
            return;
        if (!is_taken(block.key.tag)) continue;
        if (swapped_) block.ConvertDetailWordOrder();
        if (!block.CreateFromFile()) segment.fail(kFileDamaged);
    }
}

void RecordIntake::take_entries(SegmentReader& segment) {
    for (NEWENTRY piece; segment.more() && segment.read(&piece, sizeof piece);) {
        if (swapped_) piece.ConvertEntryWordOrder();
        if (!piece.CreateFromFile()) segment.fail(kFileDamaged);
    }
}

void RecordIntake::take_graphics(SegmentReader& segment) {
    const auto read = [&segment](std::vector<uint8_t>& bytes) {
        uint32_t length = 0;
        return segment.read_number(length) && segment.read(bytes, length);
    };
    FileGraphic graphic;
    while (segment.more() && segment.read_number(graphic.kind) && read(graphic.data) &&
           read(graphic.resources)) {
        if (graphic.resources.size() == 1) graphic.resources.clear();  // stands for none
        if (!graphic.CreateFromFile()) segment.fail(kRecordNotStored);
    }
}
