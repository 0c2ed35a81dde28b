#include "engine/utility/texts/trim_string.h"

#include "platform/texts.h"

void TrimString(std::string& text, double width, const std::function<double(std::string_view)>& measure) {
    const double room = width - 1;
    if (measure(text) <= room) return;
    std::string shorter;
    do {
        text.resize(platform::cut_text(text, text.empty() ? 0 : text.size() - 1).size());
        shorter = text + "…";
    } while (!text.empty() && measure(shorter) > room);
    text = shorter;
}
