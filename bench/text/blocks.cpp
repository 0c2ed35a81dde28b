#include <QTextLayout>
#include <string>

#include "engine/graphics/contexts/paint.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/formatted_text.h"
#include "platform/drawing/fonts.h"
#include "platform/drawing/images.h"
#include "support/bench.h"

// Breaking a page of 600 words into lines.

namespace {

constexpr int kWidth = 1900;  // OVPU

const std::string& page() {
    static const std::string text = [] {
        const char* const words[] = {"the", "second", "movement", "is",     "played",     "without",
                                     "a",   "pause,", "very",     "softly", "throughout."};
        std::string all;
        for (size_t i = 0; i < 600; ++i) all += std::string(words[i * 7 % std::size(words)]) + ' ';
        return all;
    }();
    return text;
}

void lay_out_bare() {
    static const QString text = QString::fromStdString(page());
    static const QFont font(platform::kSerifFamily, 12);
    QTextLayout layout(text, font);
    layout.beginLayout();
    for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine())
        line.setLineWidth(kWidth / kOvpuPerPoint.value);
    layout.endLayout();
    bench::keep(layout.lineCount());
}

BENCHES {
    static const StCurrentDocument document(1);
    SetupTamsorFonts();
    static platform::Image image(1, 1);
    static platform::Canvas canvas(image);
    static const PaintScope paint(canvas, 100);

    static FORMATTED_TEXT_BLOCK text;
    text.m_DefaultStyle = {.font = OrvenaFonts[kFontTextBlocks]};
    text.m_TextBlock.width = kWidth;
    text.ReloadTextBlock(page());

    bench::compare(
        "a page of text is laid out, against QTextLayout", [] { text.Format(); }, lay_out_bare, 2);
    bench::compare(
        "a character is typed or deleted in it, against laying it out",
        [typed = false]() mutable {
            constexpr int32_t kAt = 2000;
            text.ReplaceText(kAt, kAt + typed, nullptr, typed ? "" : "x", false);
            typed = !typed;
        },
        [] { text.Format(); }, 0.1);
}

}  // namespace
