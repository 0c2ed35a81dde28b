#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The bytes of a Type 1 font, in clear or encrypted as the format wants it.
class CFontFileStream {
public:
    enum Mode { kPlain, kEncrypted, kCharString };

    explicit CFontFileStream(std::string& file) : file_(file) {}

    // Encrypted bytes are written as hexadecimal digits in short lines. A character's program begins anew and
    // is kept until it is closed.
    void SetMode(Mode mode);
    void WriteByte(uint8_t byte);
    void WriteString(std::string_view text);
    void WriteCSEncodedNumber(int32_t value);
    // Puts the program that was written among the encrypted bytes, under this name.
    void CloseAndWriteCharString(std::string_view name);

private:
    // The keys and the generator are those of the format.
    struct Cipher {
        uint16_t state;
        uint8_t encrypt(uint8_t plain) {
            const uint8_t cipher = plain ^ state >> 8;
            state = uint16_t((cipher + state) * 52845u + 22719u);
            return cipher;
        }
    };
    static constexpr Cipher kFontKey{55665}, kCharStringKey{4330};

    std::string& file_;
    std::string program_;
    Mode mode_ = kPlain;
    Cipher font_ = kFontKey, char_string_ = kCharStringKey;
    int digits_ = 0;  // in the line
};
