#include <bit>
#include <cstddef>
#include <cstring>

#include "engine/records/tags.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"

// Staves and staff styles of older documents, and of other byte orders.

namespace {

constexpr int kOldStyleBytes = 96;   // a record of an old staff, then the words and the name
constexpr char kConvertedMark = 55;  // where the name ends: set by earlier steps of the conversion
constexpr int16_t kOldLineErasingTag = 20;

}  // namespace

void STAFFSPEC_BASE::ReverseBytes() {
    const auto reverse = [](auto&... number) { ((number = reversed_bytes(number)), ...); };
    reverse_words(*this, 0, offsetof(STAFFSPEC_BASE, lineSpacing));
    reverse(lineSpacing, tabOffset, stemSettings, fretInstrument, stemHorzOffsetUp, stemHorzOffsetDown,
            stemStartOffsetUp, stemStartOffsetDown, stemEndOffsetUp, stemEndOffsetDown);
}

bool STAFFSPEC_BASE::Load_PreR8v2(int16_t staff) {
    *this = STAFFSPEC_BASE();
    return staff > 0 && LoadArrayFromOthers(kStaffTag, uint16_t(staff), 0, this, kOldBytes) == kOldBytes;
}

void STAFFSPEC_BASE::ConvertToTmxR8v2(int16_t staff) {
    if (staff != -1 && !Load_PreR8v2(staff)) return;
    const uint16_t old_tab = tabFretOffsets;  // the pitch of one string, and how high numbers stand
    const STAFFSPEC_BASE standard;
    lineSpacing = standard.lineSpacing;
    stemSettings = standard.stemSettings;
    fretInstrument = 0;
    stemHorzOffsetUp = stemHorzOffsetDown = stemStartOffsetUp = stemStartOffsetDown = stemEndOffsetUp =
        stemEndOffsetDown = 0;
    tabOffset = int8_t(old_tab >> 8) * 256;
    tabFretOffsets = 0;
    if (is_tablature()) {
        fretInstrument = int16_t(KCFretInst::CreateSingleStringInst(old_tab & 0xFF));
        set_bits(stemSettings,
                 kTabShowsClef | kStaffShowsRests | kStaffShowsDots | kStaffShowsStems | kStaffShowsTuplets,
                 false);
        OTHERBLOCK erases;
        LoadOther(kOldLineErasingTag, kOptionsCmper, 0, &erases);
        set_bits(stemSettings, kTabErasesLines, erases.words[0] != 0);
    }

    repeatDots = standard.repeatDots;
    if (const uint32_t lines = has_custom_lines() ? GetCustomStaffLines() : 0) {
        const int first = std::countr_zero(lines), last = std::bit_width(lines) - 1;
        const int middle = first + (last - first) / 2 - kReferenceLineBit + (last == first + 1);
        set_repeat_dots(1 - 2 * middle, -1 - 2 * middle);
    }
    if (staff != -1) SaveArrayToOthers(kStaffTag, uint16_t(staff), 0, this, sizeof *this);
}

bool STAFFSTYLE::ConvertToTmxR8v2(int16_t style) {
    if (style != -1) {
        *this = STAFFSTYLE();
        const size_t bytes = LoadArrayFromOthers(kStaffStyleTag, uint16_t(style), 0, this, sizeof *this);
        if (bytes < kOldStyleBytes) return false;
        if (bytes == sizeof *this) return true;
    }
    if (styleName[kNameSize - 1] == kConvertedMark) return true;
    char* bytes = reinterpret_cast<char*>(this);
    std::memmove(bytes + sizeof(STAFFSPEC_BASE), bytes + kOldBytes, kOldStyleBytes - kOldBytes);
    STAFFSPEC_BASE::ConvertToTmxR8v2(-1);
    return true;
}

void STAFFSTYLE::ReverseBytes() {
    STAFFSPEC_BASE::ReverseBytes();
    reverse_words(*this, sizeof(STAFFSPEC_BASE), sizeof *this - kNameSize);
}
