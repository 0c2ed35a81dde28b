#pragma once

#include <string_view>

#include "platform/texts.h"

// As much of a text as a plug-in's buffer takes, with its end.
inline void put_text(char* buffer, int size, std::string_view text) {
    if (!buffer || size <= 0) return;
    text = platform::cut_text(text, size_t(size - 1));
    buffer[text.copy(buffer, text.size())] = '\0';
}
