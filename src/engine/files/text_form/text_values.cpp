#include "engine/files/text_form/text_values.h"

#include <algorithm>
#include <cstring>

#include "engine/files/file_header.h"
#include "engine/store/file_forms/field_formats.h"
#include "engine/utility/files/byte_order.h"

namespace {

// Signs above 127 are letters.
bool is_space(char byte) { return static_cast<uint8_t>(byte) <= ' '; }

bool is_text(FieldKind kind) {
    return kind == FieldKind::kTwoCharacters || kind == FieldKind::kTenCharacters;
}

int digit_of(char c, int base) {
    const int digit = c >= '0' && c <= '9'   ? c - '0'
                      : c >= 'A' && c <= 'F' ? c - 'A' + 10
                      : c >= 'a' && c <= 'f' ? c - 'a' + 10
                                             : base;
    return digit < base ? digit : -1;
}

// Up to its zero.
void write_quoted(std::string& line, const char* text, size_t size) {
    line += '"';
    for (const char c : std::string_view(text, std::find(text, text + size, '\0'))) {
        if (c == '"' || c == '\\') line += '\\';
        line += c;
    }
    line += '"';
}

template <class Number>
Number number_at(const char* at) {
    Number number;
    std::memcpy(&number, at, sizeof number);
    return number;
}

void write_number(std::string& line, FieldKind kind, const char* at) {
    switch (kind) {
        case FieldKind::kByte:
            line += std::to_string(uint8_t(*at));
            break;
        case FieldKind::kReversedWord:
            line += std::to_string(reversed_bytes(number_at<int16_t>(at)));
            break;
        case FieldKind::kLong:
            line += std::to_string(number_at<int32_t>(at));
            break;
        case FieldKind::kHexLong:
            line += '$';
            for (int shift = 28; shift >= 0; shift -= 4)
                line += "0123456789ABCDEF"[number_at<uint32_t>(at) >> shift & 15];
            break;
        default:
            line += std::to_string(number_at<int16_t>(at));
            break;
    }
}

}  // namespace

uint32_t mt_getnum(std::string_view text) {
    uint32_t number = 0;
    bool negative = false;
    int base = 10;
    for (; text.starts_with('-') || text.starts_with('$'); text.remove_prefix(1)) {
        if (text[0] == '-')
            negative = true;
        else
            base = 16;
    }
    for (const char c : text) {
        const int digit = digit_of(c, base);
        if (digit < 0) break;
        number = number * uint32_t(base) + uint32_t(digit);
    }
    return negative ? -number : number;
}

std::string_view OXFTokens::next_word() {
    text_.remove_prefix(std::min(text_.find('^'), text_.size()));
    size_t end = std::min<size_t>(1, text_.size());
    while (end < text_.size() && text_[end] != '^' && !is_space(text_[end])) ++end;
    const std::string_view word = text_.substr(0, end);
    skip(end);
    return word;
}

void OXFTokens::skip_space() { skip(size_t(std::ranges::find_if_not(text_, is_space) - text_.begin())); }

// None when the next record comes first. One that nothing ends was cut off with the file.
std::optional<std::string> OXFTokens::next_value() {
    skip_space();
    std::string value;
    bool quoted = false;
    if (text_.starts_with('^')) return {};
    for (size_t at = 0; at < text_.size(); ++at) {
        const char c = text_[at];
        if (c == '"' && !quoted) {
            quoted = true;
        } else if (c == '"' || (!quoted && (is_space(c) || c == '^'))) {
            skip(quoted ? at + 1 : at);
            return value;
        } else if (c != '\\') {
            value += c;
        } else if (++at < text_.size()) {
            value += text_[at];
        }
    }
    skip(text_.size());
    return {};
}

bool OXFTokens::ReadFormatList(const OXF_FMT_LIST& format, void* record) {
    char* out = static_cast<char*>(record);
    if (format.is_text()) {
        const std::optional<std::string> value = next_value();
        if (value) value->copy(out, size_t(format.count));
        return value.has_value();
    }
    for (int i = 0; i < format.count; ++i) {
        const FieldKind kind = format.fields[i];
        const std::optional<std::string> value = next_value();
        if (!value) return false;
        if (is_text(kind)) {
            value->copy(out, size_of(kind));
        } else {
            uint32_t number = mt_getnum(*value);
            if (kind == FieldKind::kReversedWord) number = reversed_bytes(uint16_t(number));
            std::memcpy(out, &number, size_of(kind));
        }
        out += size_of(kind);
    }
    return true;
}

void WriteOXFFormat(std::string& line, const OXF_FMT_LIST& format, const void* record) {
    const char* at = static_cast<const char*>(record);
    if (format.is_text()) return write_quoted(line, at, size_t(format.count));
    for (int i = 0; i < format.count; ++i) {
        const FieldKind kind = format.fields[i];
        is_text(kind) ? write_quoted(line, at, size_of(kind)) : write_number(line, kind, at);
        line += ' ';
        at += size_of(kind);
    }
}

char* oxf_header_field(FileHeaderFields& header, int number) {
    if (number == 1) return header.program;
    if (number == 2) return reinterpret_cast<char*>(&header.flags);
    constexpr size_t kPlaces[] = {
        offsetof(EFILEVERSIONINFO, date),          offsetof(EFILEVERSIONINFO, reserved),
        offsetof(EFILEVERSIONINFO, compatibility), offsetof(EFILEVERSIONINFO, application),
        offsetof(EFILEVERSIONINFO, platform),      offsetof(EFILEVERSIONINFO, program_version),
        offsetof(EFILEVERSIONINFO, file_version),  offsetof(EFILEVERSIONINFO, region),
    };
    constexpr int kFirst = 3, kFields = std::size(kPlaces);
    if (number < kFirst || number >= kFirstTextField) return nullptr;
    EFILEVERSIONINFO& version = header.versions[(number - kFirst) / kFields];
    return reinterpret_cast<char*>(&version) + kPlaces[(number - kFirst) % kFields];
}
