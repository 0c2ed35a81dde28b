#include "platform/controls/form_spec.h"

#include <charconv>

#include "platform/files/resources.h"

namespace platform {

namespace {

// Takes what stands before the next `end` off the front.
std::string_view take(std::string_view& rest, char end) {
    const size_t length = std::min(rest.find(end), rest.size());
    const std::string_view taken = rest.substr(0, length);
    rest.remove_prefix(std::min(length + 1, rest.size()));
    return taken;
}

int number_of(std::string_view text, int otherwise) {
    int number = otherwise;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

std::string plain(std::string_view packed) {
    std::string text;
    for (size_t i = 0; i < packed.size(); ++i) {
        if (packed[i] != '\\' || i + 1 == packed.size()) {
            text += packed[i];
            continue;
        }
        text += packed[++i] == 'n' ? '\n' : packed[i];
    }
    return text;
}

}  // namespace

std::string_view ItemSpec::says(std::string_view key) const {
    for (const auto& [name, value] : more)
        if (name == key) return value;
    return {};
}

int ItemSpec::says(std::string_view key, int otherwise) const { return number_of(says(key), otherwise); }

std::optional<FormSpec> read_form_spec(int16_t dialog) {
    std::string_view packed = resource("dialogs", dialog);
    if (!packed.data()) return {};
    FormSpec form;
    form.title = plain(take(packed, '\n'));
    form.help = plain(take(packed, '\n'));
    for (std::string_view menus = take(packed, '\n'); !menus.empty();)
        form.menus.push_back(int16_t(number_of(take(menus, ' '), 0)));
    std::vector<std::vector<ItemSpec>*> holders = {&form.rows};  // by depth
    while (!packed.empty()) {
        std::string_view line = take(packed, '\n');
        const size_t depth = number_of(take(line, '\t'), 0);
        holders.resize(std::min(depth + 1, holders.size()));
        ItemSpec& item = holders.back()->emplace_back();
        item.kind = take(line, '\t');
        item.number = int16_t(number_of(take(line, '\t'), 0));
        item.text = plain(take(line, '\t'));
        while (!line.empty()) {
            std::string_view more = take(line, '\t');
            const std::string_view key = take(more, '=');
            item.more.emplace_back(key, plain(more));
        }
        holders.push_back(&item.inside);
    }
    return form;
}

std::string without_key(std::string_view text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '&' && i + 1 < text.size()) ++i;
        plain += text[i];
    }
    return plain;
}

std::string show_ampersands(std::string_view text) {
    std::string shown;
    for (const char c : text) shown.append(c == '&' ? 2 : 1, c);
    return shown;
}

}  // namespace platform
