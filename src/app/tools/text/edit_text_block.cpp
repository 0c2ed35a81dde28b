#include "app/tools/text/edit_text_block.h"

#include <algorithm>

#include "app/editing/clips/system_clipboard.h"
#include "app/tools/text/edit_text_display.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/text/caret_text.h"

EDIT_TEXT_BLOCK::EDIT_TEXT_BLOCK(TextEditorHost& host)
    : host_(host), display_(std::make_unique<Display>(*this)) {}
EDIT_TEXT_BLOCK::~EDIT_TEXT_BLOCK() = default;

// ---- loading

bool EDIT_TEXT_BLOCK::LoadEditTextBlock(uint16_t id, EPOINT at, HRZALIGN horizontal, VRTALIGN vertical,
                                        EFONTIDX font, const ECOLOR& color) {
    if (!LoadAlignedTextBlock(id, at.x, at.y, horizontal, vertical, font, color)) return false;
    has_own_frame_ = true;
    SetSelectionRange(0, 0);
    return true;
}

void EDIT_TEXT_BLOCK::LoadEditRawTextBlock(std::string_view caret_text, const ORVENAFONT& font,
                                           const Frame& frame) {
    LoadAlignedTextBlock(caret_text, 0, 0, kAlignLeft, kAlignTop, font, ECOLOR_BLACK);
    has_own_frame_ = false;
    m_TextBlock.width = saturated<int16_t>(frame.width.value);
    m_TextBlock.height = saturated<int16_t>(frame.height.value);
    m_TextBlock.SetWordWrap(frame.word_wrap);
    SetLineSpacing(frame.spacing_is_percent, frame.line_spacing);
    SetSelectionRange(0, 0);
}

void EDIT_TEXT_BLOCK::CopyEditTextBlock(const Snapshot& from) {
    static_cast<ALIGNED_TEXT_BLOCK&>(*this) = from.text;
    selection_ = from.selection;
    Show();
}

// ---- showing

void EDIT_TEXT_BLOCK::SetActiveStatus(bool active) {
    active_ = active;
    Show();
}

void EDIT_TEXT_BLOCK::Show() { display_->Show(); }
void EDIT_TEXT_BLOCK::ShowHalo(const EHRECT& halo) { display_->ShowHalo(halo); }
void EDIT_TEXT_BLOCK::FinishComposition() { display_->FinishComposition(); }

// ---- the selection

void EDIT_TEXT_BLOCK::SetSelectionRange(int32_t anchor, int32_t cursor, bool at_line_end) {
    selection_ = {std::clamp(anchor, 0, length()), std::clamp(cursor, 0, length()), at_line_end,
                  m_DefaultStyle};
    FindStyle(std::max(selection_.start() - selection_.empty(), 0), selection_.style);
    Show();
}

EDIT_TEXT_BLOCK::TEXT_SEL_COORDS EDIT_TEXT_BLOCK::GetSelCoords() const {
    const auto line_of = [this](int32_t index, bool at_line_end) {
        return GetLineCoords(lines().FindLine(lines().FindSegment(index, at_line_end)));
    };
    const TEXT_LINE_COORDS start = line_of(selection_.start(), selection_.at_line_end);
    return {start, selection_.empty() ? start : line_of(selection_.end(), true)};
}

std::pair<int32_t, int32_t> EDIT_TEXT_BLOCK::GetDoubleClickSelectionRange(int32_t at) const {
    int32_t start = at;
    const Word word = FindWordContainingIndex(at, start);
    return {QuantizeToEmbed(start, -1), QuantizeToEmbed(word.next, 1)};
}

void EDIT_TEXT_BLOCK::GetTextStyle(TEXTSTYLE& style, TEXT_STYLE_MASK& same) const {
    style = selection_.style;
    same.set();
    if (!selection_.empty()) GatherStyles(selection_.start(), selection_.end(), style, same);
}

int32_t EDIT_TEXT_BLOCK::GetEmbedPageOffsets() const {
    return STYLED_TEXT_STREAM::GetEmbedPageOffsets(selection_.start(), selection_.end());
}

// ---- the clipboard

bool EDIT_TEXT_BLOCK::CouldPaste() const {
    return gSystemClipService.HasDataType(kPlainTextClip) || gSystemClipService.HasDataType(kCaretTextClip);
}

// With commands as words, fonts go by their names: another document has other numbers for them.
bool EDIT_TEXT_BLOCK::DoCopy() const {
    if (selection_.empty()) return false;
    const int32_t from = selection_.start(), to = selection_.end();
    std::string plain = GetUnicode(from, to);
    std::ranges::replace(plain, '\r', '\n');
    gSystemClipService.EmptyClipboard();
    gSystemClipService.SetClipboardText(GetText(from, to - from, true), kCaretTextClip);
    gSystemClipService.SetClipboardText(plain, kPlainTextClip);
    return true;
}

bool EDIT_TEXT_BLOCK::PasteText(std::string& missing) {
    ID_TSL_CLIP_TYPE type = kNoClipType;
    const std::optional<std::string> text = gSystemClipService.GetClipboardText(type);
    return text && (type == kCaretTextClip ? ReplaceSelection(*text, true) : TypeText(*text, missing));
}

// ---- changes

bool EDIT_TEXT_BLOCK::TypeText(std::string_view text, std::string& missing) {
    const int16_t font = selection_.style.font.id;
    const TypedText typed = StoreTypedText(text, font);
    missing = typed.missing;
    return !typed.runs.empty() && ReplaceSelection(MakeCaretText(typed.runs, font), true);
}

bool EDIT_TEXT_BLOCK::ReplaceSelection(std::string_view text, bool has_caret_commands) {
    if (text.empty()) return false;
    const TEXTSTYLE_LISTELEM style{.style = selection_.style};
    const int32_t from = selection_.start();
    const int32_t behind = from + ReplaceText(from, selection_.end(), &style, text, has_caret_commands);
    SetSelectionRange(behind, behind);
    return true;
}

bool EDIT_TEXT_BLOCK::DeleteRange(int32_t from, int32_t to) {
    from = QuantizeToEmbed(std::max(from, 0), -1);
    to = QuantizeToEmbed(std::min(to, length()), 1);
    if (from >= to) return false;
    ReplaceText(from, to, nullptr, {}, false);
    SetSelectionRange(from, from);
    return true;
}

void EDIT_TEXT_BLOCK::EmbedObject(const EMBEDINFO& insert) {
    const int32_t behind =
        STYLED_TEXT_STREAM::EmbedObject(insert, selection_.start(), selection_.end(), selection_.style);
    SetSelectionRange(behind, behind);
}

// An empty text takes the style too, so that its caret has the right height.
void EDIT_TEXT_BLOCK::SetTextStyle(const TEXTSTYLE& style, const TEXT_STYLE_MASK& mask,
                                   APPLY_STYLE_MODE mode) {
    if (!selection_.empty()) {
        ApplyStyleToRange(selection_.start(), selection_.end(), style, mask, mode);
        return SetSelectionRange(selection_.anchor, selection_.cursor, selection_.at_line_end);
    }
    mask.ApplyStyle(selection_.style, style, mode);
    if (length() > 0) return;
    const TEXTSTYLE_LISTELEM only{.style = selection_.style};
    CaretTextToStream({}, &only);
    Format();
    Show();
}
