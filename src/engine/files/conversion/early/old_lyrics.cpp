#include <string>

#include "engine/files/conversion/early/music_steps.h"
#include "engine/records/text_kinds.h"
#include "engine/store/caret_commands.h"
#include "engine/store/tables/raw_texts.h"

namespace {

constexpr bool is_printable(char character) { return uint8_t(character) > ' '; }

// Commands ended a syllable, as a blank does now.
std::string doConvertLyrics_3_0(std::string_view text) {
    std::string converted;
    while (!text.empty()) {
        if (text[0] != '^') {
            converted += text[0];
            text.remove_prefix(1);
            continue;
        }
        const std::string_view after = proc_caret(text);
        if (after.size() >= text.size()) return converted += text;
        if (!converted.empty() && is_printable(converted.back()) && !after.empty() && is_printable(after[0]))
            converted += ' ';
        converted += text.substr(0, text.size() - after.size());
        text = after;
    }
    return converted;
}

}  // namespace

void ConvertLyrics_Tmx30a1(Conversion&) {
    for (const int16_t kind : {kVerseText, kChorusText, kSectionText})
        for (uint16_t number = 0; (number = next_text(kind, number));)
            put_text(kind, number, doConvertLyrics_3_0(get_text(kind, number)));
}
