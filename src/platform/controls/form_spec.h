#pragma once

// For the platform room alone: a dialog as its file describes it.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace platform {

// An item, or something that holds items: row, rows, grid, group.
struct ItemSpec {
    std::string kind;
    int16_t number = 0;
    std::string text;  // "&" stands before its key
    std::vector<std::pair<std::string, std::string>> more;
    std::vector<ItemSpec> inside;

    std::string_view says(std::string_view key) const;  // empty when it says nothing about it
    int says(std::string_view key, int otherwise) const;
};

struct FormSpec {
    std::string title;
    std::string help;
    std::vector<int16_t> menus;
    std::vector<ItemSpec> rows;  // the last one may be "buttons"
};

std::optional<FormSpec> read_form_spec(int16_t dialog);

// A text without its key mark, and one that shows every "&".
std::string without_key(std::string_view text);
std::string show_ampersands(std::string_view text);

}  // namespace platform
