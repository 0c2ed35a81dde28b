#include "app/tools/text/edit_text_display.h"

#include <cmath>

#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/text/text_marks.h"
#include "engine/utility/texts/unicode.h"
#include "platform/drawing/fonts.h"

EDIT_TEXT_BLOCK::Display::Display(EDIT_TEXT_BLOCK& editor)
    : editor_(editor),
      selection_(editor.host_.overlay()),
      text_(editor.host_.overlay()),
      halo_(editor.host_.overlay()),
      composition_(editor.host_.overlay()),
      caret_(editor.host_.overlay()) {}

EDIT_TEXT_BLOCK::Display::~Display() { drop_caret(); }

std::vector<OverlayItem> EDIT_TEXT_BLOCK::Display::scaled(std::vector<OverlayItem> items) const {
    const float scale = editor_.host_.scale();
    for (OverlayItem& item : items)
        for (FPOINT* point : {&item.from, &item.to}) *point = {point->x * scale, point->y * scale};
    return items;
}

void EDIT_TEXT_BLOCK::Display::Show() {
    show_text();
    listen();
    const bool active = editor_.active_;
    set(selection_, active ? selection_items() : std::vector<OverlayItem>());
    set(halo_, active ? halo_items(GetHaloRect(editor_, true)) : std::vector<OverlayItem>());
    composition_.clear();
    active ? show_caret() : drop_caret();
}

// Letters reach out of their lines, those of the music font by far.
void EDIT_TEXT_BLOCK::Display::show_text() {
    OVPU reach = 8 + to_ovpu(OFIX(editor_.m_TextBlock.frame_inset())) +
                 to_ovpu(OFIX(editor_.m_TextBlock.frame_line_width()));
    for (const TEXTSTYLE_LISTELEM& used : editor_.styles())
        reach = std::max(reach, OVPU(used.style.font.size * 4));
    const ERECT r = editor_.GetBoundRect();
    const float dots = std::max(GState::CurGState.EFLOATtoHFLOAT_X(float(reach)), 2.f);
    set(text_, {OverlayItem::drawing(EFRECT(r.left, r.top, r.right, r.bottom), dots, ECOLOR_BLACK,
                                     [&text = editor_, scale = editor_.host_.scale()] {
                                         const ESCALING scaling(GState::CurGState.document_scaling * scale);
                                         text.Draw();
                                     })});
}

std::vector<OverlayItem> EDIT_TEXT_BLOCK::Display::halo_items(const EHRECT& halo) const {
    return editor_.has_own_frame_ ? HaloItems(editor_, halo) : std::vector<OverlayItem>();
}

std::vector<OverlayItem> EDIT_TEXT_BLOCK::Display::selection_items() const {
    std::vector<OverlayItem> items = InsertFrames(editor_);
    RECTLIST places;
    editor_.CalcSelectionRegion(editor_.selection_.start(), editor_.selection_.end(), places);
    for (const ERECT& r : places)
        items.push_back(OverlayItem::fill(EFRECT(r.left, r.top, r.right, r.bottom), HighlightColor(), true));
    return items;
}

// What is in composition covers the text behind the caret until it is finished.
void EDIT_TEXT_BLOCK::Display::show_caret() {
    const GState& state = GState::CurGState;
    const TextSelection& selection = editor_.selection_;
    const Caret caret = editor_.TextToPt(selection.start(), selection.empty() && selection.at_line_end);
    const float top = float(caret.top), bottom = float(caret.bottom), baseline = float(caret.at.y);
    float x = float(caret.at.x);
    if (const std::string& text = input_->composition(); !text.empty()) {
        const float size = state.EFLOATtoHFLOAT_Y(float(selection.style.font.size * 4));
        const float right = x + state.HFLOATtoEFLOAT_X(
                                    float(platform::Font(platform::kSansFamily, size).width(to_utf16(text))));
        const float under = (baseline + bottom) / 2;
        set(composition_, {OverlayItem::fill(EFRECT(x, top, right, bottom), ECOLOR_WHITE),
                           OverlayItem::text_at({x, baseline}, text, ECOLOR_BLACK, size),
                           OverlayItem::line({x, under}, {right, under}, ECOLOR_BLACK)});
        x = right;
    }
    const double left = double(state.EFLOATtoDUNIT_X(x));
    input_->set_caret(
        {left, double(state.OVPUtoDUNIT_Y(caret.top)), left + 1, double(state.OVPUtoDUNIT_Y(caret.bottom))});
    if (!selection.empty()) return drop_caret();

    // In the middle of a dot, where it is sharp.
    x = state.HFLOATtoEFLOAT_X(std::floor(state.EFLOATtoHFLOAT_X(x)) + 0.5f);
    caret_line_ = scaled({OverlayItem::line({x, top}, {x, bottom}, ECOLOR_BLACK)});
    CreateCaret(*this);
    with_caret = this;
    ShowCaret();
}

void EDIT_TEXT_BLOCK::Display::drop_caret() {
    if (with_caret == this) with_caret = nullptr, DestroyCaret();
}

void EDIT_TEXT_BLOCK::Display::listen() {
    if (!editor_.active_) return input_.reset();
    if (input_) return;
    TextEditorHost& host = editor_.host_;
    input_.emplace(host.view());
    input_->on_commit = [&host](const std::string& text) { host.TextCommitted(text); };
    input_->on_compose = [this, &host] { host.AtText([this] { Show(); }); };
}

void EDIT_TEXT_BLOCK::Display::FinishComposition() {
    if (input_) input_->finish();
}
