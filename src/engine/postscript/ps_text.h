#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>

// PostScript in the making. A line is what it is given, with a space between: numbers with up to four
// decimals, words as they stand.
//
//     text.line(x, y, "m").line("S");
class PSText {
public:
    template <typename... Words>
    PSText& line(const Words&... words) {
        (add(words), ...);
        text_.back() = '\n';
        return *this;
    }
    // The beginning of a line.
    template <typename... Words>
    PSText& begin(const Words&... words) {
        (add(words), ...);
        return *this;
    }
    // Bytes as they are.
    PSText& raw(std::string_view bytes) {
        text_ += bytes;
        return *this;
    }
    // A character within "(" and ")".
    PSText& character(uint8_t code);

    const std::string& str() const { return text_; }

private:
    void add(double number);
    template <typename Number>
    requires std::is_integral_v<Number>
    void add(Number number) { text_ += std::to_string(number) += ' '; }
    void add(std::string_view word) { (text_ += word) += ' '; }

    std::string text_;
};

// What a comment can hold: one line, without control characters.
std::string ps_comment(std::string_view text);
