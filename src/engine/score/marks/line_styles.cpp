#include "engine/score/marks/line_styles.h"

#include <algorithm>

#include "engine/records/tags.h"
#include "engine/score/marks/definition_numbers.h"
#include "engine/score/marks/smart_shape_fields.h"
#include "engine/score/stored_words.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"

namespace {

void set_line(SSLINESTYLE& style, LineStyleKind kind, const std::array<int32_t, 6>& params) {
    style.kind = kind;
    std::ranges::transform(params, style.params, [](int32_t param) { return int16_t(param); });
}

}  // namespace

bool SSLINESTYLE::LoadSmartShapeLineStyle(uint16_t number) {
    std::array<uint16_t, kLineStyleWords> words{};
    const bool found = LoadArrayFromOthers(kLineStyleTag, number, 0, words.data(), sizeof words) != 0;
    FromStoredWords(words, *this, kLineStyleFields);
    return found;
}

void SSLINESTYLE::SaveSmartShapeLineStyle(uint16_t number) const {
    const auto words = ToStoredWords<kLineStyleWords>(*this, kLineStyleFields);
    if (number) SaveArrayToOthers(kLineStyleTag, number, 0, words.data(), sizeof words);
}

bool SSLINESTYLE::Exist(uint16_t number) { return ExistOther(kLineStyleTag, number); }
uint16_t SSLINESTYLE::GetNewCmper() { return GetNewOthersCmper(kLineStyleTag, 1, UINT16_MAX, true); }

bool SSLINESTYLE::Sweep(uint16_t& number) {
    eOtherKey key{kLineStyleTag, number, kAfterLastInci};
    const bool found = key.SweepOthers(kLineStyleTag);
    number = found ? key.cmper : uint16_t(0);
    return found;
}

void SSLINESTYLE::Delete(uint16_t number) {
    const SSLINESTYLE style(number);
    for (const uint16_t text : style.texts)
        if (text) DeleteRawText(kSmartShapeText, text);
    DeleteOthersMultiple(kLineStyleTag, number);
}

uint16_t SSLINESTYLE::Duplicate(uint16_t source, uint16_t target) {
    SSLINESTYLE copy;
    if (source == target || !copy.LoadSmartShapeLineStyle(source)) return target;
    if (!target) target = GetNewCmper();
    if (!target) return 0;
    Delete(target);
    for (uint16_t& text : copy.texts)
        if (text) text = CopyRawTextBlock(kSmartShapeText, text);
    copy.SaveSmartShapeLineStyle(target);
    return target;
}

void SSLINESTYLE::Swap(uint16_t a, uint16_t b) { SwapDefinitions(kLineStyleTag, a, b); }

// Unlike other values of 32 bits, the repeat has its high word first.
SSLINESTYLE_CHAR_PARAMS SSLINESTYLE::characters() const {
    return {uint16_t(params[0]),
            {params[1], params[2], uint16_t(params[3])},
            params[4] << 16 | uint16_t(params[5])};
}

void SSLINESTYLE::set_characters(const SSLINESTYLE_CHAR_PARAMS& line) {
    set_line(
        *this, kCharacterLineStyle,
        {line.character, line.font.id, line.font.size, line.font.effects, line.repeat >> 16, line.repeat});
}

void SSLINESTYLE::set_solid(OFIX width) { set_line(*this, kSolidLineStyle, {width.value}); }

void SSLINESTYLE::set_dashed(OFIX width, OFIX dash, OFIX gap) {
    set_line(*this, kDashedLineStyle, {width.value, dash.value, gap.value});
}

uint16_t SSLINESTYLE::GetCustomArrowID(bool start) const {
    if ((start ? caps.start : caps.end) != kCapCustomArrow) return 0;
    return uint16_t(start ? caps.start_value : caps.end_value);
}

bool SSLINESTYLE::DeepCompare(const SSLINESTYLE& other) const {
    SSLINESTYLE with_our_texts = other;
    std::ranges::copy(texts, with_our_texts.texts);
    return *this == with_our_texts && std::ranges::equal(texts, other.texts, [](uint16_t a, uint16_t b) {
        return CompareRawText(kSmartShapeText, a, b);
    });
}
