// Plug-ins read lyrics, and name fonts.
#include <cstring>

#include "app/plugins/call_context.h"
#include "app/plugins/host_table.h"
#include "app/plugins/text_buffer.h"
#include "engine/graphics/fonts/active_font.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/records/rounding.h"
#include "engine/score/marks/lyrics.h"
#include "engine/store/tags.h"
#include "engine/text/caret_text.h"
#include "engine/text/syllables.h"
#include "texts/29653-chosen-fonts.h"

namespace {

int16_t text_kind(uint32_t lyric) { return lyric_text_kind(OldToNewDetailTag(int16_t(lyric))); }

TEXTSTYLE engine_style(const PXTextStyle* given, uint32_t lyric) {
    if (!given || given->size <= 0) return {.font = GetDefaultSyllFont(text_kind(lyric))};
    return {.font = {given->font, given->size, given->effects},
            .color = {given->red, given->green, given->blue},
            .tracking = given->tracking,
            .baselineShift = OVPU(given->baseline_shift),
            .superscript = OVPU(given->superscript)};
}

PXTextStyle public_style(const TEXTSTYLE& style) {
    return {style.font.id,   style.font.size,           style.font.effects,
            style.color.red, style.color.green,         style.color.blue,
            style.tracking,  style.baselineShift.value, style.superscript.value};
}

}  // namespace

int32_t PX_SyllableInfo(uint32_t lyric, uint16_t number, int16_t syllable, char* text, int16_t size,
                        int16_t* length, PXTextStyle* style, int16_t* hyphen, int32_t* width) {
    return ServePlugIn(PlugInNeeds::kDocument, [&] {
        const auto found = syllable > 0 ? LockSyllable(text_kind(lyric), number, syllable) : std::nullopt;
        if (!found) return 0;
        const SAVEFONT font;
        std::string_view rest = found->syllable;
        TEXTSTYLE behind = found->style;
        const float end = PrintSyllable(rest, 0, 0, behind, false, true);
        const std::string_view own = found->syllable.substr(0, found->syllable.size() - rest.size());
        if (text) put_text(text, size, own);
        if (length) *length = saturated<int16_t>(int64_t(own.size()));
        if (style) *style = public_style(behind);
        if (hyphen) *hyphen = is_hyphen(behind, rest);
        if (width) *width = rounded(end);
        return 1;
    });
}

const char* PX_GetSyllable(const char* text, int16_t count, uint32_t lyric, PXTextStyle* style) {
    return ServePlugIn(PlugInNeeds::kDocument, [&]() -> const char* {
        if (!text) return nullptr;
        TEXTSTYLE at = engine_style(style, lyric);
        std::string_view rest = text;
        for (int16_t i = 0; i < count && !rest.empty(); ++i) rest = NextSyllable(rest, at);
        if (style) *style = public_style(at);
        return rest.empty() ? nullptr : rest.data();
    });
}

const char* PX_ParseCaretCommand(const char* text, int16_t* literal, uint32_t lyric, PXTextStyle* style) {
    return ServePlugIn(PlugInNeeds::kDocument, [&]() -> const char* {
        if (!text || *text != '^') return nullptr;
        const bool is_literal = text[1] == '^';
        if (literal) *literal = is_literal;
        TEXTSTYLE behind = engine_style(style, lyric);
        const char* rest = is_literal ? text + 2 : text + std::strlen(text);
        if (!is_literal)
            if (const std::string_view left = proc_caret(behind, text); !left.empty()) rest = left.data();
        if (style) *style = public_style(behind);
        return rest;
    });
}

int32_t PX_FontNumToName(int16_t font, char* name) {
    return ServePlugIn(PlugInNeeds::kDocument, [&] {
        if (!name || !ExistOrvenaFont(font)) return 0;
        put_text(name, PX_FONT_NAME_SIZE, GetOrvenaFontName(font));
        return 1;
    });
}

int32_t PX_FontNameToNum(const char* name) {
    return ServePlugIn(PlugInNeeds::kDocument, [&]() -> int32_t {
        constexpr int16_t kAnyFont = 0;
        if (!name || !*name) return -1;
        const int16_t there = MatchOrvenaFontName(name, kAnyFont);
        if (there >= 0 || !plugins::provide(PlugInNeeds::kChanges)) return there;
        return AddOrvenaFontName(name, kAnyFont);
    });
}

const HostCalls kTextCalls([](TamsorFuncs& table) {
    table.PX_SyllableInfo = PX_SyllableInfo;
    table.PX_GetSyllable = PX_GetSyllable;
    table.PX_ParseCaretCommand = PX_ParseCaretCommand;
    table.PX_FontNumToName = PX_FontNumToName;
    table.PX_FontNameToNum = PX_FontNameToNum;
});
