#include <unicode/uchar.h>

#include <algorithm>
#include <utility>

#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/document_fonts.h"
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

// Reads on through texts, and knows which quotations are open.
class QuoteReader {
public:
    // Calls found(index, code) with the code of print for each quote before `to` whose font has one.
    template <class Found>
    void read(const STYLED_TEXT_STREAM& text, int32_t to, Found found) {
        const STYLE_RUN_LIST& runs = text.runs();
        for (int32_t run = 0, at = 0; at < to; ++run) {
            const CharacterSet& set =
                CharacterSetOf(text.styles().FindStylePtr(runs[run].style)->style.font.id);
            for (const int32_t end = std::min(runs.GetRunEnd(run, to, false), to); at < end; ++at) {
                const char16_t character = set.to_unicode(text[at]);
                const bool after_letter = is_letter(std::exchange(before_, character));
                const char16_t quote = straight(character);
                if (!quote) continue;
                const char16_t printed = take(quote, after_letter, is_letter(set.to_unicode(text[at + 1])));
                const auto bytes = set.from_unicode({&printed, 1});
                if (bytes && bytes->size() == 1) found(at, char16_t(uint8_t((*bytes)[0])));
            }
        }
    }

private:
    char16_t take(char16_t quote, bool after_letter, bool before_letter) {
        const bool closes = open_.ends_with(quote);
        const bool is_apostrophe = quote == u'\'' && after_letter && (before_letter || !closes);
        if (is_apostrophe) return kCloseSingle;
        if (closes) {
            open_.pop_back();
            return quote == u'"' ? kCloseDouble : kCloseSingle;
        }
        open_ += quote;
        return quote == u'"' ? kOpenDouble : kOpenSingle;
    }

    std::u16string open_;  // the quotes that are waiting for their second one
    char16_t before_ = u' ';
};

}  // namespace

void STYLED_TEXT_STREAM::ApplySmartQuotes(const STYLED_TEXT_STREAM* within, int32_t index) {
    if (!SmartQuotes) return;
    QuoteReader quotes;
    if (within) quotes.read(*within, std::min(index, within->length()), [](int32_t, char16_t) {});
    quotes.read(*this, length(), [this](int32_t at, char16_t code) { characters_[size_t(at)] = code; });
}
