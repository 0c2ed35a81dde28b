#pragma once

#include <cstdint>
#include <optional>
#include <string>

// What the reading of packets asks of the rooms above.

// A font that the document doesn't have. Nobody is asked when the machine has it; it is then added by its
// name, as when the user wants that.
struct MissingFont {
    bool stop = false;
    std::optional<int16_t> substitute{};
};
MissingFont AskAboutFont(const std::string& name);
