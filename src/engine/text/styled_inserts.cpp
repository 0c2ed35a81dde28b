#include <algorithm>

#include "engine/graphics/fonts/typed_text.h"
#include "engine/records/text_symbols.h"
#include "engine/store/caret_commands.h"
#include "engine/store/current_document.h"
#include "engine/store/parts/part_definition.h"
#include "engine/text/caret_text.h"
#include "engine/text/inserts.h"
#include "engine/text/styled_text.h"

void STYLED_TEXT_STREAM::add_insert(const TEXTSTYLE_LISTELEM& style) {
    if (const NewInsertSymInfo* symbol = FindInsertSymbol(style.insert.tag)) {
        const char code = char(symbol->character);
        return add_run(style, {&code, 1});
    }
    // A part's name is a text block with styles of its own, and can hold inserts again.
    KCPartDefinition part;
    if (style.insert.tag == kCaretPartName &&
        part.LoadPartDefinition(uint16_t(CurrOrvenaDocClass::CurrentOrvenaPart))) {
        constexpr int32_t kDeepest = 2;
        if (depth_ > kDeepest) return;
        STYLED_TEXT_STREAM name;
        name.m_Environ = m_Environ;
        name.m_DefaultStyle = m_DefaultStyle;
        name.m_bCalcPerfTime = m_bCalcPerfTime;
        name.depth_ = depth_ + 1;
        if (name.LoadTextBlock(part.name)) {
            if (!name.length()) return;
            name.fit_styles(style.style);
            return add_block(style, name);
        }
    }

    const std::vector<TypedRun> runs =
        FitText(GetEmbedChars(style.insert, m_Environ, m_bCalcPerfTime), style.style.font.id);
    if (runs.size() == 1 && runs[0].font == style.style.font.id) return add_run(style, runs[0].bytes);
    // Another font lends letters.
    STYLED_TEXT_STREAM lent;
    for (const TypedRun& run : runs) {
        TEXTSTYLE_LISTELEM piece{.style = style.style};
        piece.style.font.id = run.font;
        lent.add_run(piece, run.bytes);
    }
    if (lent.length()) add_block(style, lent);
}

void STYLED_TEXT_STREAM::add_block(const TEXTSTYLE_LISTELEM& style, const STYLED_TEXT_STREAM& block) {
    const int32_t start = length();
    const bool outermost = depth_ == 0;
    if (outermost) {
        TEXTSTYLE_LISTELEM whole = style;
        whole.type = kInsertedBlock;
        runs_.AddRun({.start = start, .style = runs_.styles.AddStyle(whole), .type = kInsertedBlock});
    }
    for (STYLERUN run : block.runs_) {
        run.start += start;
        run.inner = outermost;
        run.style = runs_.styles.AddStyle(*block.styles().FindStylePtr(run.style));
        runs_.AddRun(run);
    }
    characters_ += block.characters();
}

int32_t STYLED_TEXT_STREAM::EmbedObject(const EMBEDINFO& insert, int32_t from, int32_t to,
                                        const TEXTSTYLE& style) {
    TEXTSTYLE_LISTELEM element{.style = style, .insert = insert};
    const std::string command = GetCaret(insert.tag, element, false);
    element.insert = {};
    return from + ReplaceText(from, to, &element, command, true);
}

int32_t STYLED_TEXT_STREAM::QuantizeToEmbed(int32_t index, int32_t direction, bool* after) const {
    index = std::clamp(index, 0, length());
    const int32_t run = runs_.FindStyleRun(index);
    if (run < 0 || runs_[run].type == kPlainText) return index;
    const int32_t start = runs_[run].start, end = runs_.GetRunEnd(run, length());
    if (end - start <= 1 || index >= end) return index;
    const bool to_end = direction == 0 ? end - index <= index - start : direction > 0 && index > start;
    if (after) *after = to_end;
    return to_end ? end : start;
}

int32_t STYLED_TEXT_STREAM::GetEmbedPageOffsets(int32_t from, int32_t to) const {
    int32_t offset = -1;
    for (int32_t run = runs_.FindStyleRun(from); run >= 0 && run < runs_.count() && runs_[run].start < to;
         ++run) {
        const EMBEDINFO& insert = styles().FindStylePtr(runs_[run].style)->insert;
        if (insert.tag != kCaretPageNumber) continue;
        if (offset >= 0 && offset != insert.pageOffset) return 0;
        offset = insert.pageOffset;
    }
    return offset;
}

bool STYLED_TEXT_STREAM::HasEmbeds() const {
    return std::ranges::any_of(styles(),
                               [](const TEXTSTYLE_LISTELEM& style) { return style.type != kPlainText; });
}
