#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/files/files.h"

namespace platform {

// An element with those in it; the text between them isn't kept. All is UTF-8, without entities.
struct XmlElement {
    std::string name;
    std::vector<std::pair<std::string, std::string>> attributes = {};
    std::vector<XmlElement> children = {};

    std::optional<std::string_view> attribute(std::string_view key) const;
};

// The outermost element. Nothing for a file that can't be read, is no XML, or is larger or deeper than any
// sound one. No other file is opened, whatever it names.
std::optional<XmlElement> read_xml(const FilePath& file);

}  // namespace platform
