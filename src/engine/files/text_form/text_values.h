#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

struct FileHeaderFields;
struct OXF_FMT_LIST;

// What the text form of documents consists of: words that begin with a caret, and behind them values, each a
// number or a quoted text.

// The number that the text begins with: "-12", "$FFFF". Without digits it is 0.
uint32_t mt_getnum(std::string_view text);

class OXFTokens {
public:
    explicit OXFTokens(std::string_view text) : text_(text) {}

    // The next word, caret included; empty at the end. What stands before it is passed over.
    std::string_view next_word();
    // Reads a record's values, one for each field. False when the record ends before all are there.
    bool ReadFormatList(const OXF_FMT_LIST& format, void* record);

    // Everything that hasn't been read.
    std::string_view rest() const { return text_; }
    void skip(size_t count) { text_.remove_prefix(count); }
    void skip_space();

private:
    std::optional<std::string> next_value();

    std::string_view text_;
};

// Adds a record's values to a line.
void WriteOXFFormat(std::string& line, const OXF_FMT_LIST& format, const void* record);

// ---- The header's fields, by the numbers that they have in this form

inline constexpr int kFirstTextField = 27, kHeaderFields = 30;  // the texts have numbers, but aren't in it
char* oxf_header_field(FileHeaderFields& header, int number);
