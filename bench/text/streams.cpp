#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/records/text_kinds.h"
#include "engine/store/document_store.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/styled_text.h"
#include "engine/text/syllables.h"
#include "support/bench.h"

namespace {

// A page of 500 words, every fifth one in italics, with a page number in each line.
const std::string& page() {
    static const std::string text = [] {
        std::string words = "^size(12)";
        for (int word = 0; word < 500; ++word) {
            words += word % 5 ? "andante " : "^nfx(2)dolce^nfx(0) ";
            if (word % 10 == 9) words += "^page(0)\r";
        }
        return words;
    }();
    return text;
}

BENCHES {
    static const StCurrentDocument document(1);
    SetupTamsorFonts();

    bench::measure("a page of styled text is loaded", [] {
        STYLED_TEXT_STREAM text;
        bench::keep(text.LoadText(page()));
    });

    static STYLED_TEXT_STREAM text;
    text.LoadText(page());
    bench::measure("a character is typed and deleted in a page of styled text", [] {
        text.ReplaceText(2000, 2000, nullptr, "x", false);
        text.ReplaceText(2000, 2001, nullptr, "", false);
    });
    bench::measure("a page of styled text is written back", [] { bench::keep(text.GetText()); });

    static const uint16_t verse = CreateRawTextBlock(page(), kVerseText);
    bench::measure("500 syllables are found one after another", [] {
        for (int32_t syllable = 1; syllable <= 500; ++syllable)
            bench::keep(LockSyllable(kVerseText, verse, syllable));
    });
    bench::measure("the metrics of a document font are found 1,000 times", [] {
        for (int i = 0; i < 1000; ++i) bench::keep(&MetricsOf({int16_t(i & 1), 12, 0}));
    });
}

}  // namespace
