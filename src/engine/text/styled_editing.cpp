#include <algorithm>

#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/text/caret_text.h"
#include "engine/text/same_letters.h"
#include "engine/text/style_mask.h"
#include "engine/text/styled_text.h"

int32_t STYLED_TEXT_STREAM::ReplaceText(int32_t from, int32_t to, const TEXTSTYLE_LISTELEM* style,
                                        std::string_view text, bool parse_carets) {
    TEXTSTYLE_LISTELEM there{.style = m_DefaultStyle};
    FindStyle(from, there.style);
    if (parse_carets) AddFontsNamedIn(text);
    STYLED_TEXT_STREAM inserted;
    inserted.m_Environ = m_Environ;
    inserted.m_DefaultStyle = m_DefaultStyle;
    inserted.m_bCalcPerfTime = m_bCalcPerfTime;
    inserted.CaretTextToStream(text, style ? style : &there, parse_carets);
    inserted.ApplySmartQuotes(this, from);
    return ReplaceTextStream(from, to, inserted);
}

int32_t STYLED_TEXT_STREAM::ReplaceTextStream(int32_t from, int32_t to, const STYLED_TEXT_STREAM& text) {
    // An insert goes as a whole.
    const bool between = from >= to;
    from = QuantizeToEmbed(from, between ? 0 : -1);
    to = between ? from : QuantizeToEmbed(to, 1);
    const int32_t inserted = text.length();
    if (inserted == 0 && from == to) return 0;

    TEXTSTYLE_LISTELEM emptied{.style = m_DefaultStyle};
    FindStyle(from, emptied.style);
    if (from < length()) runs_.DuplicateRun(from);
    runs_.DeleteRunRange(from, to);
    runs_.AdjustTextIndexes(to, inserted + from - to);
    characters_.replace(size_t(from), size_t(to - from), text.characters());
    for (STYLERUN run : text.runs_) {
        if (inserted == 0) break;
        run.start += from;
        run.style = runs_.styles.AddStyle(*text.styles().FindStylePtr(run.style));
        runs_.AddRun(run);
    }
    // Nothing begins behind the last character, but an empty text has a style too.
    while (runs_.count() && runs_[runs_.count() - 1].start >= length()) runs_.DeleteRun(runs_.count() - 1);
    if (characters_.empty()) add_run(emptied, {});
    runs_.CondenseTextRegionRuns(from, from + inserted + 1);
    return inserted;
}

void STYLED_TEXT_STREAM::ApplyStyleToRange(int32_t from, int32_t to, const TEXTSTYLE& style,
                                           const TEXT_STYLE_MASK& mask, APPLY_STYLE_MODE mode) {
    from = QuantizeToEmbed(from, -1);
    to = QuantizeToEmbed(to, 1);
    if (from >= to) return;
    if (to < length()) runs_.DuplicateRun(to);
    runs_.DuplicateRun(from);
    for (int32_t index = runs_.FindStyleRun(from); index < runs_.count() && runs_[index].start < to;
         ++index) {
        TEXTSTYLE_LISTELEM changed = *styles().FindStylePtr(runs_[index].style);
        if (runs_.GetStyleRefCount(changed.id) == 1) runs_.styles.DeleteStyle(changed.id);
        const int16_t font = changed.style.font.id;
        mask.ApplyStyle(changed.style, style, mode);
        changed.style.font.id = font_with_same_letters(changed.style.font.id, font, true);
        runs_[index].style = runs_.styles.AddStyle(changed);
    }
    runs_.CondenseTextRegionRuns(from, to + 1);
}

bool STYLED_TEXT_STREAM::GatherStyles(int32_t from, int32_t to, TEXTSTYLE& style,
                                      TEXT_STYLE_MASK& mask) const {
    mask.set();
    bool found = false;
    for (int32_t index = runs_.FindStyleRun(from); index >= 0 && index < runs_.count(); ++index) {
        if (found && runs_[index].start >= to) break;
        TEXTSTYLE next = styles().FindStylePtr(runs_[index].style)->style;
        if (found) {
            // A family is one font, in whichever character sets.
            if (next.font.id != style.font.id &&
                GetOrvenaFontName(next.font.id) == GetOrvenaFontName(style.font.id))
                next.font.id = style.font.id;
            mask.DiffStyles(style, next, false);
        } else {
            style = next;
        }
        found = true;
    }
    return found;
}

template <class Change>
bool STYLED_TEXT_STREAM::change_styles(Change change) {
    bool changed = false;
    for (TEXTSTYLE_LISTELEM& element : runs_.styles) changed |= change(element.style);
    // Styles that were made equal become one again.
    if (!changed) return false;
    const STYLE_RUN_LIST before = runs_;
    runs_ = {};
    for (STYLERUN run : before) {
        run.style = runs_.styles.AddStyle(*before.styles.FindStylePtr(run.style));
        runs_.AddRun(run);
    }
    return true;
}

static bool matches(const ORVENAFONT& font, const ORVENAFONT& match, const ORVENAFONT& mask) {
    return (mask.id == 0 || font.id == match.id) && (mask.size == 0 || font.size == match.size) &&
           ((font.effects ^ match.effects) & mask.effects) == 0;
}

bool STYLED_TEXT_STREAM::SwapFont(const ORVENAFONT& match, const ORVENAFONT& match_mask,
                                  const ORVENAFONT& replace, const ORVENAFONT& replace_mask) {
    return change_styles([&](TEXTSTYLE& style) {
        ORVENAFONT& font = style.font;
        if (!matches(font, match, match_mask)) return false;
        if (replace_mask.id) font.id = font_with_same_letters(replace.id, font.id, true);
        if (replace_mask.size) font.size = replace.size;
        font.effects =
            uint16_t((font.effects & ~replace_mask.effects) | (replace.effects & replace_mask.effects));
        return true;
    });
}

bool STYLED_TEXT_STREAM::ScaleFont(const ORVENAFONT& match, const ORVENAFONT& match_mask, int16_t numerator,
                                   int16_t denominator) {
    return change_styles([&](TEXTSTYLE& style) {
        if (!matches(style.font, match, match_mask)) return false;
        if (denominator)
            style.font.size = saturated<int16_t>(scaled(style.font.size, numerator, denominator));
        return true;
    });
}

bool STYLED_TEXT_STREAM::FillFontSizes() {
    constexpr int16_t kMusicSize = 24, kTextSize = 12;
    return change_styles([](TEXTSTYLE& style) {
        if (style.font.size != 0) return false;
        style.font.size = style.font.id == kMusicFontID ? kMusicSize : kTextSize;
        return true;
    });
}

void STYLED_TEXT_STREAM::fit_styles(const TEXTSTYLE& style) {
    int16_t reference = 0;  // the size that becomes that of the insert
    change_styles([&](TEXTSTYLE& mine) {
        if (!CharacterSetOf(mine.font.id).names_glyphs())
            mine.font.id = font_with_same_letters(style.font.id, mine.font.id, false);
        mine.font.effects = style.font.effects;
        if (!reference) reference = mine.font.size;
        if (reference) mine.font.size = int16_t(scaled(mine.font.size, style.font.size, reference));
        return true;
    });
}
