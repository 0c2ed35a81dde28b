#include "engine/files/document_writer.h"

#include <string>
#include <vector>

#include "engine/files/file_header.h"
#include "engine/files/segment_writer.h"
#include "engine/files/worksheet_text.h"
#include "engine/layout/update.h"
#include "engine/records/tags.h"
#include "engine/store/file_forms/file_entries.h"
#include "engine/store/file_forms/file_graphics.h"
#include "engine/store/file_forms/file_records.h"
#include "engine/store/file_forms/file_texts.h"
#include "engine/store/tags.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/files/file_object.h"

namespace {

// A picture without a resource fork has one of this single byte in the file.
const std::vector<uint8_t> kNoResources = {0};

bool is_listed(const int16_t* tags, int16_t tag) {
    for (; tags && *tags; ++tags)
        if (*tags == tag) return true;
    return false;
}

bool is_written(int16_t tag, const int16_t* excluded) {
    return !IsWorkingTag(tag) && tag != kFileHeaderTag && !is_listed(excluded, tag);
}

void write_data(SegmentWriter& segment, const RecordBlockR12& block) {
    const auto length = static_cast<int32_t>(block.data.size());
    segment.write_number(block.part);
    segment.write_number(length);
    segment.write(block.data.data(), block.data.size());
    segment.write_number(static_cast<int32_t>(block.mask.size()));
    segment.write(block.mask.data(), block.mask.size());
}

ORVENA_ERROR write_others(ORVENAFILE& file, const int16_t* excluded) {
    SegmentWriter segment(file, kDeflatedOthersSegment);
    for (OtherRecR12 block; !segment.failed() && block.NextOther();) {
        if (!is_written(block.key.tag, excluded)) continue;
        segment.write_number(block.key.tag);
        segment.write_number(block.key.cmper);
        write_data(segment, block);
    }
    return segment.finish();
}

ORVENA_ERROR write_details(ORVENAFILE& file, const int16_t* excluded) {
    SegmentWriter segment(file, kDeflatedDetailsSegment);
    for (DetailRecR12 block; !segment.failed() && block.NextDetail();) {
        if (!is_written(block.key.tag, excluded)) continue;
        segment.write_number(block.key.tag);
        segment.write_number(block.key.cmper1);
        segment.write_number(block.key.cmper2);
        write_data(segment, block);
    }
    return segment.finish();
}

ORVENA_ERROR write_entries(ORVENAFILE& file) {
    SegmentWriter segment(file, kDeflatedEntriesSegment);
    for (NEWENTRY piece; !segment.failed() && piece.NextEntryMember();) segment.write(&piece, sizeof piece);
    return segment.finish();
}

ORVENA_ERROR write_texts(ORVENAFILE& file) {
    SegmentWriter segment(file, kDeflatedTextsSegment);
    for (FileText text; !segment.failed() && text.NextText();)
        segment.write(text.bytes.data(), text.bytes.size());
    return segment.finish();
}

ORVENA_ERROR write_graphics(ORVENAFILE& file, int* lost) {
    SegmentWriter segment(file, kGraphicsSegment);
    const auto write = [&segment](const std::vector<uint8_t>& bytes) {
        segment.write_number(static_cast<int32_t>(bytes.size()));
        segment.write(bytes.data(), bytes.size());
    };
    for (FileGraphic graphic; !segment.failed() && graphic.NextGraphic();) {
        segment.write_number(graphic.kind);
        write(graphic.data);
        write(graphic.resources.empty() ? kNoResources : graphic.resources);
        if (lost) *lost += graphic.is_lost;
    }
    return segment.finish();
}

}  // namespace

ORVENA_ERROR WriteBinaryFile(ORVENAFILE& file, const int16_t* excluded_others,
                             const int16_t* excluded_details, bool skip_entries, int* lost_pictures) {
    FlushStaleParts();
    file.swapped = false;
    OrvenaFileHeader header;
    header.GetOrvenaFileHeader();
    header.UpdateOrvenaFileHeader(false, file.kind);
    ORVENA_ERROR error = header.WriteOrvenaFileHeader(file);
    if (const std::string worksheets = GetWorksheetsDataAsXML(); !error && !worksheets.empty()) {
        SegmentWriter segment(file, kWorksheetsSegment);
        segment.write(worksheets.data(), worksheets.size());
        error = segment.finish();
    }
    if (!error) error = write_others(file, excluded_others);
    if (!error) error = write_details(file, excluded_details);
    if (!error && !skip_entries) error = write_entries(file);
    if (!error) error = write_texts(file);
    if (!error) error = write_graphics(file, lost_pictures);
    if (!error) {
        const StUndoOff no_undo;
        header.SaveOrvenaFileHeader();
    }
    return error;
}
