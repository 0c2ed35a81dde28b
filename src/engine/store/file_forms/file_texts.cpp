#include "engine/store/file_forms/file_texts.h"

#include <algorithm>
#include <charconv>

#include "engine/store/caret_commands.h"
#include "engine/store/tables/raw_texts.h"

namespace {

// In the order of files.
constexpr struct {
    int16_t kind;
    std::string_view opening;
} openings[] = {
    {kBlockText, "^block("},       {kVerseText, "^verse("},           {kChorusText, "^chorus("},
    {kSectionText, "^section("},   {kSmartShapeText, "^smartshape("}, {kExpressionText, "^expression("},
    {kFileInfoText, "^fileInfo("},
};
constexpr std::string_view kEnd = "^end";

bool is_space(char byte) { return byte == ' ' || (byte >= '\t' && byte <= '\r'); }
void skip_space(std::string_view& bytes) {
    bytes.remove_prefix(std::ranges::find_if_not(bytes, is_space) - bytes.begin());
}

// A number in parentheses, behind which the bytes then begin. 0 when there is none.
uint16_t take_number(std::string_view& bytes) {
    uint16_t number = 0;
    const std::string_view digits = bytes.substr(0, bytes.find(')'));
    if (std::from_chars(digits.begin(), digits.end(), number).ec != std::errc()) number = 0;
    bytes.remove_prefix(std::min(digits.size() + 1, bytes.size()));
    return number;
}

bool begins_text(std::string_view bytes) {
    return std::ranges::any_of(openings, [&](const auto& kind) { return bytes.starts_with(kind.opening); });
}

// Where the text ends that the bytes begin with. A text can itself end with a caret, or hold the word that
// ends it; but only a real end stands before the next text.
size_t text_end(std::string_view bytes) {
    for (size_t at = 0; (at = bytes.find(kEnd, at)) != bytes.npos; ++at) {
        std::string_view next = bytes.substr(at + kEnd.size());
        skip_space(next);
        if (next.empty() || begins_text(next)) return at;
    }
    return bytes.size();
}

bool put_stored_texts(std::string_view bytes) {
    bytes = bytes.substr(0, bytes.find('\0'));
    bool any = false;
    for (size_t at; (at = bytes.find('^')) != bytes.npos;) {
        bytes.remove_prefix(at);
        const auto* kind =
            std::ranges::find_if(openings, [&](const auto& kind) { return bytes.starts_with(kind.opening); });
        if (kind == std::end(openings)) {
            bytes.remove_prefix(1);
            continue;
        }
        bytes.remove_prefix(kind->opening.size());
        const uint16_t number = take_number(bytes);
        const size_t end = text_end(bytes);
        any |= put_text(kind->kind, number, bytes.substr(0, end));
        bytes.remove_prefix(std::min(end + kEnd.size(), bytes.size()));
    }
    return any;
}

// The word of a command, without its argument.
size_t word_length(std::string_view bytes) {
    return std::min(bytes.find_first_of(" \t\n\v\f\r(),^", 1), bytes.size());
}

class TextsInLines {
public:
    explicit TextsInLines(std::string_view bytes) : rest_(bytes) {}

    bool put_all() {
        while (!rest_.empty()) {
            if (rest_[0] == '^')
                take_command();
            else if (rest_[0] == '\r' || rest_[0] == '\n')
                take_line_end();
            else
                take(1);
        }
        close();
        return any_;
    }

private:
    void take(size_t length) {
        length = std::min(length, rest_.size());
        if (number_) text_ += rest_.substr(0, length);
        rest_.remove_prefix(length);
    }
    void take_line_end() {
        if (number_) text_ += '\r';
        rest_.remove_prefix(rest_.starts_with("\r\n") ? 2 : 1);
    }
    void take_command() {
        if (rest_.starts_with("^^")) return take(2);
        const int16_t code = DecodeCaret(rest_);
        if (code >= kVerseText && code <= kFileInfoText) {
            close();
            open(code);
        } else if (code == kCaretEnd || code == kCaretText || code == kCaretLyrics) {
            close();
            rest_.remove_prefix(word_length(rest_));
        } else if (code == kCaretExtension) {
            rest_.remove_prefix(word_length(rest_));
            skip_argument();
        } else if (rest_.size() > 1 && static_cast<uint8_t>(rest_[1]) > 0x80) {
            take(rest_.size() - proc_caret(rest_).size());  // its numbers can look like line ends
        } else {
            take(1);
        }
    }
    void skip_argument() {
        if (!rest_.starts_with('(')) return;
        const auto end = std::ranges::find_if(rest_, [](char byte) { return byte == ')' || is_space(byte); });
        rest_.remove_prefix(end - rest_.begin());
        if (rest_.starts_with(')')) rest_.remove_prefix(1);
    }
    void open(int16_t kind) {
        rest_.remove_prefix(word_length(rest_));
        skip_space(rest_);
        if (!rest_.starts_with('(')) return;
        rest_.remove_prefix(1);
        skip_space(rest_);
        kind_ = kind;
        number_ = take_number(rest_);
        skip_space(rest_);
    }
    void close() {
        if (number_) any_ |= put_text(kind_, number_, text_);
        number_ = 0;
        text_.clear();
    }

    std::string_view rest_;
    int16_t kind_ = 0;
    uint16_t number_ = 0;  // of the text that is open; 0: none is
    std::string text_;
    bool any_ = false;
};

}  // namespace

bool FileText::NextText() {
    const auto* place = std::ranges::find(openings, kind, [](const auto& opening) { return opening.kind; });
    if (place == std::end(openings)) place = openings, number = 0;
    while (!(number = next_text(place->kind, number)))
        if (++place == std::end(openings)) return false;
    kind = place->kind;
    bytes = place->opening;
    bytes += std::to_string(number);
    bytes += ')';
    bytes += get_text(kind, number);
    bytes += kEnd;
    return true;
}

bool put_text_extended(std::string_view bytes, TextsForm form) {
    return form == kTextsAsStored ? put_stored_texts(bytes) : TextsInLines(bytes).put_all();
}
