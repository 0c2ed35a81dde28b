#include "engine/files/conversion/early/old_enclosures.h"

#include <set>
#include <string>

#include "engine/engraving/expressions/old_expressions.h"
#include "engine/files/conversion/early/music_steps.h"
#include "engine/files/conversion/early/shape_steps.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/records/units.h"
#include "engine/score/marks/enclosure.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr uint16_t kOldForm = 0x0F00;  // in the flags of expressions and repeats

// Takes the form out of the flags.
uint16_t take_form(uint16_t& flags) {
    const uint16_t form = get_field<8, 3>(flags);
    set_bits(flags, kOldForm, false);
    return form;
}

struct EnclosedText {
    uint16_t form = kNoEnclosure;
    int32_t width = 0;
    ORVENAFONT font;
};

EnclosedText enclosed_expression(int16_t number) {
    TextExpressionPreR9 expression;
    EnclosedText enclosed;
    if (!expression.LoadTextExpression(number)) return enclosed;
    enclosed.font = {int16_t(expression.font & 0xFF), int16_t(expression.font >> 8), expression.effects};
    if (!(expression.flags & kOldForm)) return enclosed;
    enclosed.form = take_form(expression.flags);
    enclosed.width = text_width(expression.text, enclosed.font);
    expression.SaveTextExpression(number);
    return enclosed;
}

EnclosedText enclosed_repeat(int16_t number) {
    TextRepeatDef repeat;
    EnclosedText enclosed;
    if (!repeat.LoadTextRepeatDef(number)) return enclosed;
    enclosed.font = repeat.GetOrvenaFont();
    if (!(repeat.defFlags & kOldForm)) return enclosed;
    enclosed.form = take_form(repeat.defFlags);
    enclosed.width = text_width(TextRepeatDef::LoadText(number), enclosed.font);
    repeat.SetUseEnclosure(true);
    repeat.SaveTextRepeatDef(number);
    return enclosed;
}

// Text repeats that some measure shows.
std::set<int16_t> shown_repeats() {
    std::set<int16_t> shown;
    for (eOtherKey key; key.SweepOthers(kTextRepeatTag);) {
        TextRepeatAssignPreR10a10 repeat;
        LoadOther(key, &repeat);
        shown.insert(repeat.defNum);
    }
    return shown;
}

void save(uint16_t owner, int16_t tag, const OLDENCLSPEC& old, const EnclosedText& text) {
    const ENCLSPEC enclosure = converted_enclosure(old, text.form, text.width, text.font);
    SaveOther(tag, owner, 0, &enclosure);
}

void convert_repeat_enclosure(int16_t number, const OLDENCLSPEC& old, bool is_shown) {
    const EnclosedText text = enclosed_repeat(number);
    if (text.form == kNoEnclosure || is_shown)
        return save(uint16_t(number), kTextRepeatEnclosureTag, old, text);
    ENCLSPEC enclosure;
    enclosure.lineWidth = converted_enclosure(old, 0, 0, {}).lineWidth;
    enclosure.flags = uint16_t(text.form | kEnclosureNotNarrow);
    SaveOther(kTextRepeatEnclosureTag, uint16_t(number), 0, &enclosure);
}

}  // namespace

int32_t text_width(const std::string& text, const ORVENAFONT& font) {
    const CFontMetrics& metrics = MetricsOf(font);
    float width = 0;
    for (const char character : text) width += metrics.GetCharWidth(uint8_t(character), font.size);
    return rounded(width * float(kOvpuPerPoint.value));
}

ENCLSPEC converted_enclosure(const OLDENCLSPEC& old, uint16_t form, int32_t text_width,
                             const ORVENAFONT& font) {
    const CFontMetrics& metrics = MetricsOf(font);
    const float size = float(font.size * kOvpuPerPoint.value);
    int32_t height = text_width + 2 * old.margin;
    if (old.numerator && old.denominator) height = scaled(height, old.numerator, old.denominator);
    const int32_t letters = rounded(metrics.ascent(size) + metrics.descent(size));

    ENCLSPEC enclosure;
    enclosure.horzOffset = old.horzOffset;
    enclosure.vertOffset = old.vertOffset;
    enclosure.horzMargin = old.margin;
    enclosure.vertMargin = saturated<int16_t>((int64_t{height} - letters) / 2);
    enclosure.lineWidth = saturated<int16_t>(scaled(old.lineWidth, 256, 100));
    enclosure.flags = form;
    return enclosure;
}

void ConvertENCLSPECrecord(int16_t owner, int16_t tag, const OLDENCLSPEC& old) {
    if (tag == kTextExpressionEnclosureTag)
        save(uint16_t(owner), tag, old, enclosed_expression(owner));
    else
        convert_repeat_enclosure(owner, old, shown_repeats().contains(owner));
}

void ConvertTextExprDef_Tmx30a1(Conversion&) {
    for (eOtherKey key; key.SweepOthers(kTextExpressionTag); key.inci = kAfterLastInci) {
        const auto number = int16_t(key.cmper);
        TextExprDefPreR9 expression;
        OLDENCLSPEC enclosure;
        LoadOther(kTextExpressionTag, key.cmper, 0, &expression);
        expression.playValues[0] = reversed_bytes(expression.playValues[0]);
        SaveOther(kTextExpressionTag, key.cmper, 0, &expression);
        if (!(expression.flags & kOldForm) ||
            !LoadOther(kTextExpressionEnclosureTag, key.cmper, 0, &enclosure))
            continue;
        ConvertENCLSPECrecord(number, kTextExpressionEnclosureTag, enclosure);
        LoadOther(kTextExpressionTag, key.cmper, 0, &expression);
        expression.flags |= kTextHasEnclosure;
        SaveOther(kTextExpressionTag, key.cmper, 0, &expression);
    }
}

void ConvertRepeatEnclosures_Tmx30a1(Conversion&) {
    const std::set<int16_t> shown = shown_repeats();
    for (eOtherKey key; key.SweepOthers(kTextRepeatEnclosureTag); key.inci = kAfterLastInci) {
        OLDENCLSPEC old;
        LoadOther(kTextRepeatEnclosureTag, key.cmper, 0, &old);
        convert_repeat_enclosure(int16_t(key.cmper), old, shown.contains(int16_t(key.cmper)));
    }
}
