#include "engine/store/file_forms/field_formats.h"

#include <algorithm>
#include <cstddef>

#include "engine/store/record_kinds.h"

namespace {

// A format is written as the digits of its fields' kinds: fields<"4422"> are two longs and two words.
template <size_t kSize>
struct Digits {
    constexpr Digits(const char (&text)[kSize]) { std::copy_n(text, kSize, digits); }
    char digits[kSize];
};

template <Digits kDigits>
const OXF_FMT_LIST& fields() {
    static constexpr OXF_FMT_LIST format = [] {
        OXF_FMT_LIST list;
        for (const char* digit = kDigits.digits; *digit; ++digit)
            list.fields[list.count++] = static_cast<FieldKind>(*digit - '0');
        return list;
    }();
    return format;
}

template <int kBytes>
const OXF_FMT_LIST& text() {
    static constexpr OXF_FMT_LIST format{kBytes, {}};
    return format;
}

const OXF_FMT_LIST& words() { return fields<"222222">(); }
const OXF_FMT_LIST& bytes() { return fields<"111111111111">(); }
// Numbers in front, then a text that runs on.
const OXF_FMT_LIST& text_from(int first, int inci) { return inci >= first ? text<12>() : words(); }

// Staves and staff styles since their numbers became longer.
const OXF_FMT_LIST& staff_fields(int inci) {
    switch (inci) {
        case 3:
            return fields<"4422">();
        case 4:
        case 5:
            return fields<"444">();
    }
    return words();
}

}  // namespace

namespace forms {

const OXF_FMT_LIST& page(const StoredInci& stored) { return stored.inci == 0 ? fields<"4422">() : words(); }
const OXF_FMT_LIST& page_ossia(const StoredInci& stored) {
    return stored.file_version < 0x0C00020A ? fields<"2442">() : words();
}

const OXF_FMT_LIST& staff(const StoredInci& stored) {
    return stored.file_version < 0x08000002 ? words() : staff_fields(stored.inci);
}
const OXF_FMT_LIST& staff_style(const StoredInci& stored) {
    if (stored.file_version < 0x08000002) return text_from(4, stored.inci);
    return stored.inci < 7 ? staff_fields(stored.inci) : text<12>();
}
const OXF_FMT_LIST& staff_style_assignment(const StoredInci& stored) {
    return stored.inci % 2 ? fields<"2424">() : words();
}
const OXF_FMT_LIST& staff_slots(const StoredInci& stored) {
    if (stored.file_version < 0x03300002) return words();
    return stored.file_version <= 0x05000002 || stored.inci % 2 == 0 ? fields<"22224">() : fields<"2424">();
}

const OXF_FMT_LIST& measure_number_region(const StoredInci& stored) {
    if (stored.file_version <= 0x03600103) return words();
    switch (stored.inci) {
        case 1:
            return fields<"222226">();
        case 2:
        case 3:
        case 4:
            return text<12>();
        case 5:
            return fields<"72">();
    }
    return words();
}

const OXF_FMT_LIST& expression(const StoredInci& stored) {
    return text_from(stored.file_version < 0x09000000 ? 1 : 3, stored.inci);
}
const OXF_FMT_LIST& font(const StoredInci& stored) {
    return stored.file_version <= 0x03200207 ? text<12>() : text_from(1, stored.inci);
}
const OXF_FMT_LIST& fret_group(const StoredInci& stored) {
    return stored.inci % 5 == 0 ? words() : text<12>();
}
const OXF_FMT_LIST& fretted_instrument(const StoredInci& stored) {
    return stored.program_version > 0x0A010302 && stored.inci > 4 ? bytes() : text_from(1, stored.inci);
}
const OXF_FMT_LIST& fret_style(const StoredInci& stored) { return text_from(7, stored.inci); }
const OXF_FMT_LIST& bookmark(const StoredInci& stored) { return stored.inci < 4 ? text<12>() : words(); }
const OXF_FMT_LIST& output_channel_name(const StoredInci& stored) {
    return stored.file_version > 0x03000305 ? text<12>() : fields<"333333">();
}

const OXF_FMT_LIST& instrument(const StoredInci& stored) {
    return stored.inci == 0 ? fields<"444">() : stored.inci == 1 ? fields<"4466">() : text<12>();
}
const OXF_FMT_LIST& instrument_preset(const StoredInci& stored) {
    return stored.inci == 0 && stored.cmper <= 8 ? fields<"411111111">() : bytes();
}
const OXF_FMT_LIST& younger_instrument_preset(const StoredInci& stored) {
    return stored.file_version <= 0x0BFFFFFF ? words() : instrument_preset(stored);
}
const OXF_FMT_LIST& audio_clip(const StoredInci& stored) {
    switch (stored.inci) {
        case 0:
        case 3:
            return fields<"4222">();
        case 1:
        case 2:
            return fields<"442">();
    }
    return fields<"22222">();
}
const OXF_FMT_LIST& practice_export(const StoredInci& stored) {
    return stored.cmper == 3 ? text<12>() : words();
}

const OXF_FMT_LIST& words_then_bytes(const StoredInci& stored) {
    return stored.inci == 0 ? fields<"2211111111">() : bytes();
}
const OXF_FMT_LIST& bytes_or_words(const StoredInci& stored) {
    return stored.in_old_text ? fields<"22222">() : fields<"1111111111">();
}

}  // namespace forms

static const OXF_FMT_LIST& form_of(int16_t tag, const StoredInci& stored) {
    const RecordKind& kind = KindOf(tag);
    return kind.form_choice ? kind.form_choice(stored) : kind.fields;
}

// A damaged file can have any tag in either place, and incis are shorter in one of them.

const OXF_FMT_LIST& OXFFILE::which_OTF(int16_t tag, uint16_t cmper, int16_t inci, uint32_t file_version,
                                       uint32_t program_version) {
    if (tag >= kFirstDetailTag) return words();
    return form_of(tag, {cmper, inci, file_version, program_version});
}

const OXF_FMT_LIST& OXFFILE::which_DTF(int16_t tag, int16_t inci, bool current_form) {
    if (tag < kFirstDetailTag) return tag < 0 ? fields<"4222">() : fields<"22222">();
    return form_of(tag, {.inci = inci, .in_old_text = !current_form});
}

const OXF_FMT_LIST& OXFFILE::WhichHeaderFormat(int field) {
    constexpr int kFirstRecord = 3, kRecordFields = 8, kTitle = 27;  // three version records stand between
    if (field >= kFirstRecord && field < kTitle) {
        switch ((field - kFirstRecord) % kRecordFields) {
            case 0:
                return fields<"111">();
            case 1:
                return text<3>();
            case 3:
            case 4:
                return text<4>();
            case 7:
                return bytes();
        }
        return fields<"4">();
    }
    switch (field) {
        case 1:
        case kTitle:
        case 29:
            return text<64>();
        case 2:
            return fields<"1111">();
        case 28:
            return text<32>();
        case 30:
            return text<0>();
    }
    return fields<"4">();
}

const OXF_FMT_LIST& OXFFILE::entry_format() { return fields<"4422522">(); }
const OXF_FMT_LIST& OXFFILE::note_format() { return fields<"25">(); }
const OXF_FMT_LIST& OXFFILE::old_entry_format() { return fields<"444422555">(); }

void reverse_fields(const OXF_FMT_LIST& format, void* record) {
    auto* byte = static_cast<uint8_t*>(record);
    for (int i = 0; i < format.count && format.fields[i] != FieldKind::kText; ++i) {
        const FieldKind kind = format.fields[i];
        if (kind == FieldKind::kWord || kind == FieldKind::kLong) std::reverse(byte, byte + size_of(kind));
        byte += size_of(kind);
    }
}
