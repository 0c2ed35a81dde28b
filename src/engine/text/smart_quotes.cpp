#include <unicode/uchar.h>

#include <utility>

#include "engine/graphics/character_set.h"
#include "engine/graphics/document_fonts.h"
#include "engine/text/styled_text.h"

namespace {

constexpr char16_t kOpenSingle = u'‘', kCloseSingle = u'’', kOpenDouble = u'“', kCloseDouble = u'”';

// The straight quote that one of any form stands for, or 0.
char16_t straight(char16_t quote) {
    if (quote == kOpenSingle || quote == kCloseSingle) return u'\'';
    if (quote == kOpenDouble || quote == kCloseDouble) return u'"';
    return quote == u'\'' || quote == u'"' ? quote : u'\0';
}

bool is_letter(char16_t character) { return u_isalnum(character); }

}  // namespace

void STYLED_TEXT_STREAM::ApplySmartQuotes() {
    if (!SmartQuotes) return;
    std::u16string open;  // the quotes that are waiting for their second one
    char16_t before = u' ';
    for (int32_t run = 0, at = 0, end; at < length(); ++run) {
        end = runs_.GetRunEnd(run, length(), false);
        const CharacterSet& set = CharacterSetOf(styles().FindStylePtr(runs_[run].style)->style.font.id);
        for (; at < end; ++at) {
            char16_t& code = characters_[size_t(at)];
            const char16_t character = set.to_unicode(code);
            const char16_t quote = set.names_glyphs() ? u'\0' : straight(character);
            const bool was_letter = is_letter(std::exchange(before, character));
            if (!quote) continue;

            char16_t printed;
            const bool next_is_letter =
                at + 1 < length() && is_letter(set.to_unicode(characters_[size_t(at) + 1]));
            const bool is_apostrophe =
                quote == u'\'' && was_letter && (next_is_letter || !open.ends_with(quote));
            if (is_apostrophe) {
                printed = kCloseSingle;
            } else if (open.ends_with(quote)) {
                open.pop_back();
                printed = quote == u'"' ? kCloseDouble : kCloseSingle;
            } else {
                open += quote;
                printed = quote == u'"' ? kOpenDouble : kOpenSingle;
            }
            const auto bytes = set.from_unicode({&printed, 1});
            if (bytes && bytes->size() == 1) code = char16_t(uint8_t((*bytes)[0]));
        }
    }
}
