#include "engine/text/styled_text.h"

#include <algorithm>

#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/characters.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/store/caret_commands.h"
#include "engine/text/caret_text.h"
#include "engine/text/inserts.h"
#include "engine/utility/texts/unicode.h"

namespace {

// The commands that lead from one style to another; without one before it, a text begins.
std::string style_commands(const TEXTSTYLE_LISTELEM& now, const TEXTSTYLE* before, bool as_words) {
    constexpr TEXTSTYLE kPlain;
    std::string text;
    const auto write = [&](CaretCode code, bool needed) {
        if (needed) text += GetCaret(code, now, as_words);
    };
    const TEXTSTYLE& style = now.style;
    write(kCaretFont, !before || style.font.id != before->font.id);
    write(kCaretSize, !before || style.font.size != before->font.size);
    write(kCaretEffects, !before || style.font.effects != before->font.effects);
    if (!before) before = &kPlain;
    write(kCaretColor, style.color != before->color);
    write(kCaretTracking, style.tracking != before->tracking);
    write(kCaretBaselineShift, style.baselineShift != before->baselineShift);
    write(kCaretSuperscript, style.superscript != before->superscript);
    return text;
}

}  // namespace

int32_t STYLED_TEXT_STREAM::CaretTextToStream(std::string_view text, const TEXTSTYLE_LISTELEM* style,
                                              bool parse_carets) {
    text = text.substr(0, text.find('\0'));
    TEXTSTYLE_LISTELEM now = style ? *style : TEXTSTYLE_LISTELEM{.style = m_DefaultStyle};
    characters_.clear();
    runs_ = {};
    if (parse_carets) {
        CaretTextReader piece(text, now.style);
        while (piece.next()) {
            now.style = piece.style;
            now.insert = piece.insert;
            now.type = piece.insert.tag ? kInsertedText : kPlainText;
            if (piece.insert.tag) {
                add_insert(now);
            } else if (!piece.characters.empty()) {
                add_run(now, piece.characters);
            }
        }
        now.type = kPlainText;
        now.insert = {};
    } else if (!text.empty()) {
        add_run(now, text);
    }
    // An empty text has a style too.
    if (characters_.empty()) add_run(now, {});
    ApplySmartQuotes();
    return length();
}

void STYLED_TEXT_STREAM::add_run(const TEXTSTYLE_LISTELEM& style, std::string_view text) {
    const int32_t start = length();
    append(text, CharacterSetOf(style.style.font.id));
    // Line feeds leave nothing, and only an empty text has a run without characters.
    if (length() > start || start == 0)
        runs_.AddRun({.start = start, .style = runs_.styles.AddStyle(style), .type = style.type});
}

std::string STYLED_TEXT_STREAM::GetText(int32_t from, int32_t count, bool ascii_carets) const {
    from = std::clamp(from, 0, length());
    const int32_t to = from + std::clamp(count, 0, length() - from);
    std::string text;
    const TEXTSTYLE* before = nullptr;
    for (int32_t run = runs_.FindStyleRun(from), end; from < to; run = runs_.NextRun(run), from = end) {
        end = std::min(runs_.GetRunEnd(run, length()), to);
        const TEXTSTYLE_LISTELEM* style = styles().FindStylePtr(runs_[run].style);
        text += style_commands(*style, before, ascii_carets);
        before = &style->style;
        text +=
            style->insert.tag ? GetCaret(style->insert.tag, *style, ascii_carets) : double_carets(from, end);
    }
    return text;
}

std::string STYLED_TEXT_STREAM::GetUnicode(int32_t from, int32_t to) const {
    from = std::clamp(from, 0, length());
    to = std::clamp(to, from, length());
    std::u16string text;
    for (int32_t run = runs_.FindStyleRun(from, false), end; from < to; ++run, from = end) {
        end = std::min(runs_.GetRunEnd(run, length(), false), to);
        const TEXTSTYLE_LISTELEM& style = *styles().FindStylePtr(runs_[run].style);
        const std::u16string_view sign = GetInsertSign(style.insert.tag);
        text += sign;
        const CharacterSet& set = CharacterSetOf(style.style.font.id);
        for (int32_t at = from; at < end && sign.empty(); ++at)
            text += set.to_unicode(characters_[size_t(at)]);
    }
    return to_utf8(text);
}

bool STYLED_TEXT_STREAM::FindStyle(int32_t at, TEXTSTYLE& style) const {
    const TEXTSTYLE_LISTELEM* found = runs_.GetStyle(at);
    if (found) style = found->style;
    return found;
}
