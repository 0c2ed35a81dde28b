#include "engine/graphics/fonts/text_order.h"

#include <unicode/ubidi.h>
#include <unicode/ushape.h>

#include <cstdint>
#include <memory>

namespace {

// Vowel signs have forms for joined letters too, which are as wide as letters: the signs themselves are
// meant.
char16_t vowel_sign_of(char16_t c) {
    constexpr char16_t kFirstForm = 0xFE70, kLastForm = 0xFE7F, kFirstSign = 0x064B;  // two forms for each
    return c >= kFirstForm && c <= kLastForm ? char16_t(kFirstSign + (c - kFirstForm) / 2) : c;
}

// A line whose first letter tells where it begins.
using Line = std::unique_ptr<UBiDi, void (*)(UBiDi*)>;
Line make_line(std::u16string_view text, UErrorCode& error) {
    Line line(ubidi_open(), ubidi_close);
    ubidi_setPara(line.get(), text.data(), int32_t(text.size()), UBIDI_DEFAULT_LTR, nullptr, &error);
    return line;
}

}  // namespace

std::u16string OrderOnPaper(std::u16string_view text) {
    UErrorCode error = U_ZERO_ERROR;
    const int32_t length = int32_t(text.size());
    std::u16string joined(text.size(), u'\0');
    joined.resize(size_t(u_shapeArabic(
        text.data(), length, joined.data(), length,
        U_SHAPE_LETTERS_SHAPE | U_SHAPE_TEXT_DIRECTION_LOGICAL | U_SHAPE_LENGTH_GROW_SHRINK, &error)));
    for (char16_t& c : joined) c = vowel_sign_of(c);

    const Line line = make_line(joined, error);
    std::u16string ordered(joined.size(), u'\0');
    ordered.resize(size_t(ubidi_writeReordered(line.get(), ordered.data(), int32_t(ordered.size()),
                                               UBIDI_DO_MIRRORING | UBIDI_REMOVE_BIDI_CONTROLS, &error)));
    return U_SUCCESS(error) ? ordered : std::u16string(text);
}

std::vector<LetterOnPaper> LettersOnPaper(std::u16string_view text, const std::vector<double>& edges) {
    std::vector<LetterOnPaper> letters;
    if (text.empty()) return letters;
    for (size_t at = 0; at < text.size(); ++at) letters.push_back({edges[at], 0});
    UErrorCode error = U_ZERO_ERROR;
    const Line line = make_line(text, error);
    std::vector<int32_t> typed_at(text.size());  // by the place on paper
    ubidi_getVisualMap(line.get(), typed_at.data(), &error);
    const UBiDiLevel* levels = ubidi_getLevels(line.get(), &error);
    if (U_FAILURE(error)) return letters;

    double left = edges.front();
    for (const int32_t at : typed_at) {
        letters[size_t(at)] = {left, levels[at]};
        left += edges[size_t(at) + 1] - edges[size_t(at)];
    }
    return letters;
}

std::vector<double> CaretsOnPaper(std::u16string_view text, const std::vector<double>& edges) {
    std::vector<double> carets = edges;
    const std::vector<LetterOnPaper> letters = LettersOnPaper(text, edges);
    for (size_t at = 0; at < letters.size(); ++at) {
        const double width = edges[at + 1] - edges[at];
        const bool leftwards = letters[at].level % 2;
        carets[at] = letters[at].left + (leftwards ? width : 0);
        carets[at + 1] = letters[at].left + (leftwards ? 0 : width);  // of the last one it stays
    }
    return carets;
}
