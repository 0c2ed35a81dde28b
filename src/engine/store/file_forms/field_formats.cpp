#include "engine/store/file_forms/field_formats.h"

#include <algorithm>
#include <cstddef>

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

const OXF_FMT_LIST& measure_number_fields(int inci) {
    switch (inci) {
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

}  // namespace

const OXF_FMT_LIST& OXFFILE::which_OTF(int16_t tag, uint16_t cmper, int16_t inci, uint32_t file_version,
                                       uint32_t program_version) {
    switch (tag) {
        case 91:
        case 187:
            return inci == 0 ? fields<"4422">() : words();
        case 118:
        case 146:
        case 240:
            return fields<"4422">();
        case 122:
            return fields<"42222">();
        case 123:
            return inci < 4 ? text<12>() : words();
        case 131:
        case 139:
        case 197:
        case 205:
        case 225:
        case 246:
        case 249:
        case 254:
        case 257:
        case 271:
        case 285:
        case 294:
            return text<12>();
        case 137:
        case 283:
        case 286:
        case 295:
            return inci == 0 ? fields<"2211111111">() : bytes();
        case 138:
        case 284:
        case 293:
            return fields<"22224">();
        case 144:
            return file_version <= 0x03200207 ? text<12>() : text_from(1, inci);
        case 145:
        case 153:
        case 266:
            return fields<"22242">();
        case 148:
            return inci % 5 == 0 ? words() : text<12>();
        case 149:
            return program_version > 0x0A010302 && inci > 4 ? bytes() : text_from(1, inci);
        case 151:
            return text_from(7, inci);
        case 159:
        case 184:
            if (file_version < 0x03300002) return words();
            return file_version <= 0x05000002 || inci % 2 == 0 ? fields<"22224">() : fields<"2424">();
        case 161:
        case 213:
        case 215:
        case 264:
        case 265:
            return fields<"444">();
        case 164:
            return file_version <= 0x03600103 ? words() : measure_number_fields(inci);
        case 186:
            return file_version > 0x03000305 ? text<12>() : fields<"333333">();
        case 189:
            return file_version < 0x0C00020A ? fields<"2442">() : words();
        case 219:
            return cmper == 3 ? text<12>() : words();
        case 231:
            return file_version < 0x08000002 ? words() : staff_fields(inci);
        case 232:
            if (file_version < 0x08000002) return text_from(4, inci);
            return inci < 7 ? staff_fields(inci) : text<12>();
        case 233:
            return inci % 2 ? fields<"2424">() : words();
        case 235:
        case 241:
            return text_from(file_version < 0x09000000 ? 1 : 3, inci);
        case 275:
        case 276:
            if (tag == 276 && file_version <= 0x0BFFFFFF) return words();
            return inci == 0 && cmper <= 8 ? fields<"411111111">() : bytes();
        case 277:
        case 278:
            return inci == 0 ? fields<"444">() : inci == 1 ? fields<"4466">() : text<12>();
    }
    return words();
}

const OXF_FMT_LIST& OXFFILE::which_DTF(int16_t tag, int16_t inci, bool current_form) {
    if (tag < 0 || (tag >= 1010 && tag <= 1018) || (tag >= 1091 && tag <= 1099)) return fields<"4222">();
    switch (tag) {
        case 1020:
            return fields<"2422">();
        case 1034:
        case 1035:
            return fields<"211111111">();
        case 1039:
            return text<10>();
        case 1045:
        case 1054:
            return fields<"4222">();
        case 1046:
        case 1061:
            if (current_form) return fields<"1111111111">();
            break;
        case 1100:
            if (inci == 1 || inci == 2) return fields<"442">();
            if (inci == 0 || inci == 3) return fields<"4222">();
            break;
        case 1101:
            return fields<"424">();
    }
    return fields<"22222">();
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
