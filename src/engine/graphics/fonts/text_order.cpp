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
    ubidi_writeReordered(line.get(), ordered.data(), int32_t(ordered.size()), UBIDI_DO_MIRRORING, &error);
    return U_SUCCESS(error) ? ordered : std::u16string(text);
}

std::vector<double> CaretsOnPaper(std::u16string_view text, const std::vector<double>& edges) {
    UErrorCode error = U_ZERO_ERROR;
    const Line line = make_line(text, error);
    std::vector<int32_t> typed_at(text.size());  // by the place on paper
    ubidi_getVisualMap(line.get(), typed_at.data(), &error);
    const UBiDiLevel* levels = ubidi_getLevels(line.get(), &error);
    if (text.empty() || U_FAILURE(error)) return edges;

    std::vector<double> carets(edges.size());
    double left = edges.front();
    for (const int32_t at : typed_at) {
        const double right = left + edges[size_t(at) + 1] - edges[size_t(at)];
        const bool leftwards = levels[at] % 2;
        carets[size_t(at)] = leftwards ? right : left;
        if (size_t(at) + 1 == text.size()) carets.back() = leftwards ? left : right;
        left = right;
    }
    return carets;
}
