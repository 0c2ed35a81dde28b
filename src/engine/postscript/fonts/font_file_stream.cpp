#include "engine/postscript/fonts/font_file_stream.h"

void CFontFileStream::SetMode(Mode mode) {
    mode_ = mode;
    if (mode != kCharString) return;
    char_string_ = kCharStringKey;
    program_.clear();
    WriteString("9603");  // four bytes that readers skip
}

void CFontFileStream::WriteByte(uint8_t byte) {
    constexpr int kLine = 64;
    constexpr char kDigits[] = "0123456789ABCDEF";
    switch (mode_) {
        case kPlain:
            file_ += char(byte);
            break;
        case kEncrypted: {
            const uint8_t cipher = font_.encrypt(byte);
            file_ += kDigits[cipher >> 4];
            file_ += kDigits[cipher & 15];
            if ((digits_ = (digits_ + 2) % kLine) == 0) file_ += '\n';
            break;
        }
        case kCharString:
            program_ += char(char_string_.encrypt(byte));
            break;
    }
}

void CFontFileStream::WriteString(std::string_view text) {
    for (const char c : text) WriteByte(uint8_t(c));
}

void CFontFileStream::WriteCSEncodedNumber(int32_t v) {
    const auto two_bytes = [this](int first, int rest) {
        WriteByte(uint8_t(first + (rest >> 8)));
        WriteByte(uint8_t(rest));
    };
    if (v >= -107 && v <= 107) {
        WriteByte(uint8_t(v + 139));
    } else if (v >= 108 && v <= 1131) {
        two_bytes(247, v - 108);
    } else if (v >= -1131 && v <= -108) {
        two_bytes(251, -v - 108);
    } else {
        WriteByte(255);
        for (int shift = 24; shift >= 0; shift -= 8) WriteByte(uint8_t(uint32_t(v) >> shift));
    }
}

void CFontFileStream::CloseAndWriteCharString(std::string_view name) {
    SetMode(kEncrypted);
    WriteString("/");
    WriteString(name);
    WriteString(" " + std::to_string(program_.size()) + " RD ");
    WriteString(program_);
    WriteString(" ND\n");
}
