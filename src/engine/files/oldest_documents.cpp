#include "engine/files/oldest_documents.h"

#include <string>

#include "engine/files/record_intake.h"
#include "engine/store/file_forms/file_records.h"
#include "engine/store/file_forms/file_texts.h"
#include "engine/store/file_forms/old_entries.h"
#include "engine/utility/files/byte_order.h"
#include "engine/utility/files/file_object.h"

namespace {

constexpr int32_t kBlockSize = 512;
constexpr int32_t kSkipFlags = 129;  // place in the header

int32_t bytes_left(ORVENAFILE& file) {
    int32_t length = 0;
    file.GetOrvenaFileLen(length);
    return length - file.GetOrvenaFilePos();
}

// The head of a section. Its second number is small; in the wrong byte order it looks large.
ORVENA_ERROR read_section_head(ORVENAFILE& file, int32_t& blocks) {
    uint32_t second = 0;
    ORVENA_ERROR error = file.ReadNumber(blocks);
    if (!error) error = file.ReadNumber(second);
    if (!error && blocks != 0 && second > 0xFFFF && !file.swapped) {
        file.swapped = true;
        blocks = reversed_bytes(blocks);
    }
    if (!error && blocks < 0) error = kFileDamaged;
    if (!error && blocks > bytes_left(file) / kBlockSize) error = kFileEnded;
    return error;
}

// Calls take(record, its number) for each record of a section, until that answers an error.
template <class Record, class Take>
ORVENA_ERROR read_section(ORVENAFILE& file, Take take) {
    int32_t blocks = 0;
    ORVENA_ERROR error = read_section_head(file, blocks);
    if (error) return error;
    const int32_t count = blocks * (kBlockSize / static_cast<int32_t>(sizeof(Record)));
    for (int32_t number = 0; !error && number < count; ++number) {
        Record record;
        error = file.ReadOrvenaFileBuf(&record, sizeof record);
        if (!error) error = take(record, number);
    }
    return error;
}

// The last block of a section is filled up with records without a tag, or behind one that is all ones.
bool is_end(const OtherRec& record) { return record.cmper == 0xFFFF && record.tag == -1; }
bool is_end(const DetailRec& record) {
    return record.cmper1 == 0xFFFF && record.cmper2 == 0xFFFF && record.tag == -1;
}

template <class Record>
ORVENA_ERROR read_records(ORVENAFILE& file) {
    bool ended = false;
    return read_section<Record>(file, [&](const Record& record, int32_t) -> ORVENA_ERROR {
        ended = ended || is_end(record);
        if (ended || record.tag == 0) return 0;
        return RecordIntake({}, file.swapped).take(record) ? 0 : kRecordNotStored;
    });
}

ORVENA_ERROR read_entries(ORVENAFILE& file) {
    OldEntries entries;
    const ORVENA_ERROR error = read_section<OLDENTRY>(file, [&](OLDENTRY& piece, int32_t number) {
        if (file.swapped) piece.ReverseBytes();
        entries.take(number, piece);
        return 0;
    });
    if (!error) entries.ConvertEntryPool_Tmx30a1();
    return error;
}

ORVENA_ERROR read_text(ORVENAFILE& file) {
    int32_t length = 0;
    if (const ORVENA_ERROR error = file.ReadNumber(length)) return error;
    if (length < 0) return kFileDamaged;
    if (length > bytes_left(file)) return kFileEnded;
    std::string text(static_cast<size_t>(length), '\0');
    const ORVENA_ERROR error = file.ReadOrvenaFileBuf(text.data(), length);
    if (!error) put_text_extended(text, kTextsAsStored);
    return error;
}

}  // namespace

ORVENA_ERROR ReadOldestDocument(ORVENAFILE& file, uint8_t& skip_flags) {
    uint8_t header[kBlockSize];
    file.swapped = false;
    ORVENA_ERROR error = file.SetOrvenaFilePos(0);
    if (!error) error = file.ReadOrvenaFileBuf(header, sizeof header);
    if (error) return error;
    skip_flags = header[kSkipFlags];
    if (!error) error = read_records<OtherRec>(file);
    if (!error) error = read_records<DetailRec>(file);
    if (!error) error = read_entries(file);
    for (int i = 0; i < 2 && !error; ++i) error = read_text(file);
    return error;
}
