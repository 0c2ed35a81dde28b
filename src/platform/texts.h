#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <variant>

namespace platform {

// The number of a text: the list in the high 16 bits, the place in it in the low ones. Code that needs one
// text calls it by its name in resources/texts, and includes the header of its list ("texts/304-messages.h");
// this is for indexes that are computed. The build names each text that is missing.
constexpr int32_t text_id(int list, int index) { return static_cast<int32_t>(list) << 16 | index; }

// The text of a list of resources/texts, UTF-8; empty when there is none. It is not ended by a NUL.
std::string_view text(int list, int index);

// As much of a UTF-8 text as fits into so many bytes, cut between two characters.
std::string_view cut_text(std::string_view text, size_t bytes);

// One argument of a text: its own type says how it is written, so none can be mistaken for another.
class TextArgument {
public:
    TextArgument(std::string_view text) : value_(text) {}
    TextArgument(const std::string& text) : value_(std::string_view(text)) {}
    TextArgument(const char* text) : value_(std::string_view(text ? text : "")) {}
    TextArgument(char character) : value_(character) {}
    TextArgument(double decimal) : value_(decimal) {}
    template <std::integral Number>
    TextArgument(Number number) : value_(static_cast<long long>(number)) {}

    void append_to(std::string& out, std::string flags, char letter) const;

private:
    std::variant<std::string_view, char, double, long long> value_;
};

// Puts arguments into a text: %s, %d, %c, %g with flags, width and precision as in printf, %2$s takes the
// second argument, %% is a percent sign. What has no argument is left out.
std::string fill_text(std::string_view format, std::initializer_list<TextArgument> arguments);

}  // namespace platform
