#include "engine/graphics/fonts/text_order.h"

#include <unicode/ubidi.h>
#include <unicode/ushape.h>

#include <memory>

namespace {

// Vowel signs have forms for joined letters too, which are as wide as letters: the signs themselves are
// meant.
char16_t vowel_sign_of(char16_t c) {
    constexpr char16_t kFirstForm = 0xFE70, kLastForm = 0xFE7F, kFirstSign = 0x064B;  // two forms for each
    return c >= kFirstForm && c <= kLastForm ? char16_t(kFirstSign + (c - kFirstForm) / 2) : c;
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

    const std::unique_ptr<UBiDi, void (*)(UBiDi*)> line(ubidi_open(), ubidi_close);
    ubidi_setPara(line.get(), joined.data(), int32_t(joined.size()), UBIDI_DEFAULT_LTR, nullptr, &error);
    std::u16string ordered(joined.size(), u'\0');
    ubidi_writeReordered(line.get(), ordered.data(), int32_t(ordered.size()), UBIDI_DO_MIRRORING, &error);
    return U_SUCCESS(error) ? ordered : std::u16string(text);
}
