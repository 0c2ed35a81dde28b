#include "engine/utility/texts/entities.h"

#include <ranges>

namespace {

struct Entity {
    std::string_view character, name;
};
// The ampersand comes first, so that nothing is escaped twice, and last on the way back.
constexpr Entity kEntities[] = {
    {"&", "&amp;"}, {"<", "&lt;"}, {">", "&gt;"}, {"\"", "&quot;"}, {"'", "&apos;"}};

}  // namespace

void EscapeEntities(std::string& text) {
    for (const Entity& entity : kEntities) replace_all(text, entity.character, entity.name);
}

void UnescapeEntities(std::string& text) {
    for (const Entity& entity : kEntities | std::views::reverse) {
        replace_all(text, entity.name, entity.character);
    }
}

int32_t replace_all(std::string& text, std::string_view find, std::string_view replacement) {
    if (find.empty()) return 0;
    int32_t count = 0;
    std::string result;
    size_t done = 0;
    for (size_t at; (at = text.find(find, done)) != std::string::npos; done = at + find.size()) {
        result.append(text, done, at - done).append(replacement);
        ++count;
    }
    if (count > 0) text = result.append(text, done);
    return count;
}
