#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Between plain text and text that can stand in XML: & < > " '
void EscapeEntities(std::string& text);
void UnescapeEntities(std::string& text);

// Replaces every `find`, from the front on, and answers how many there were.
int32_t replace_all(std::string& text, std::string_view find, std::string_view replacement);
