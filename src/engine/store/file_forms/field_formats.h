#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

// How the bytes of one record are cut into fields: byte order and the text form of documents go by it.
enum class FieldKind : uint8_t {
    kText = 0,  // the whole record is one text
    kByte = 1,
    kWord = 2,
    kReversedWord = 3,  // two bytes in the other order than the rest; never swapped
    kLong = 4,
    kHexLong = 5,
    kTwoCharacters = 6,
    kTenCharacters = 7,
};

// In bytes.
constexpr size_t size_of(FieldKind kind) {
    switch (kind) {
        case FieldKind::kText:
            return 0;  // the list has it
        case FieldKind::kByte:
            return 1;
        case FieldKind::kLong:
        case FieldKind::kHexLong:
            return 4;
        case FieldKind::kTenCharacters:
            return 10;
        default:
            return 2;
    }
}

struct OXF_FMT_LIST {
    static constexpr int kMaxFields = 12;

    int16_t count = 0;  // of the fields, or of the bytes of a text (0: up to its zero)
    FieldKind fields[kMaxFields] = {};

    bool is_text() const { return fields[0] == FieldKind::kText; }
};

// One inci of a record in a file, and who wrote it.
struct StoredInci {
    uint16_t cmper = 0;
    int16_t inci = 0;
    uint32_t file_version = 0, program_version = 0;
    bool in_old_text = false;  // in the older text form of documents
};

// Answers how one inci is cut, for kinds of records where they aren't all alike.
using FormChoice = const OXF_FMT_LIST&(const StoredInci& stored);

// What the table of records says of a kind's form: the digits of its fields' kinds ("4422" are two longs and
// two words), "text", or one of the choices below.
struct FieldForm {
    constexpr FieldForm(const char* digits) : digits(digits) {}
    constexpr FieldForm(FormChoice* choice) : choice(choice) {}

    // The fields of incis of this size; none when they are chosen.
    constexpr OXF_FMT_LIST list(size_t size) const {
        if (digits == "text") return {int16_t(size), {}};
        OXF_FMT_LIST list;
        size_t bytes = 0;
        for (const char digit : digits) bytes += size_of(list.fields[list.count++] = FieldKind(digit - '0'));
        if (!digits.empty() && bytes != size) throw "the fields are longer or shorter than an inci";
        return list;
    }

    std::string_view digits;
    FormChoice* choice = nullptr;
};

namespace forms {
FormChoice page, page_ossia, staff, staff_style, staff_style_assignment, staff_slots, measure_number_region;
FormChoice expression, font, fret_group, fretted_instrument, fret_style, bookmark, output_channel_name;
FormChoice instrument, instrument_preset, younger_instrument_preset, audio_clip, practice_export;
FormChoice words_then_bytes, bytes_or_words;
}  // namespace forms

namespace OXFFILE {

// The fields of an other record, by its current tag and by the versions of the file and of the program that
// wrote it. The layout of some records depends on the number or the inci.
const OXF_FMT_LIST& which_OTF(int16_t tag, uint16_t cmper, int16_t inci, uint32_t file_version,
                              uint32_t program_version);

// The fields of a detail record. `current_form` is false for the older text form of documents.
const OXF_FMT_LIST& which_DTF(int16_t tag, int16_t inci, bool current_form);

// What only the text form of documents has: the fields of the file's header, numbered from 1, and those of an
// entry (behind its number), of a note, and of an entry of the older text form.
const OXF_FMT_LIST& WhichHeaderFormat(int field);
const OXF_FMT_LIST& entry_format();
const OXF_FMT_LIST& note_format();
const OXF_FMT_LIST& old_entry_format();

}  // namespace OXFFILE

// Puts each number of a record into the other byte order.
void reverse_fields(const OXF_FMT_LIST& format, void* record);
