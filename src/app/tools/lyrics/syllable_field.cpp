#include "app/tools/lyrics/syllable_field.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "app/shell/music_view.h"
#include "app/shell/tool_messages.h"
#include "app/shell/track_mouse.h"
#include "app/tools/page_overlay.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/fonts/text_order.h"
#include "engine/utility/texts/unicode.h"

SyllableField::SyllableField(MusicView& view)
    : input(view), view_(view), items_(view.overlay()), caret_(view.overlay()) {}

SyllableField::~SyllableField() { show_caret(false); }

// ---- the text

void SyllableField::Load(std::u16string text, const ORVENAFONT& font) {
    text_ = std::move(text);
    font_ = font;
    SelectAll();
}

void SyllableField::ReplaceSelection(std::u16string_view text) {
    const size_t from = start();
    text_.replace(from, end() - from, text);
    anchor_ = cursor_ = from + text.size();
}

bool SyllableField::DoKey(const platform::Event& key) {
    const bool collapses = anchor_ != cursor_ && !key.shift(), far = key.option() || key.command();
    const size_t before = cursor_ - (cursor_ > 0), behind = cursor_ + (cursor_ < text_.size());
    // Shift+Backspace comes as the Clear key.
    switch (key.character == platform::kBackspaceKey ? uint16_t(platform::kBackspaceKey) : key.key) {
        case platform::kBackspaceKey:
            if (anchor_ == cursor_) cursor_ = before;
            return ReplaceSelection({}), true;
        case platform::kDeleteKey:
            if (anchor_ == cursor_) cursor_ = behind;
            return ReplaceSelection({}), true;
        case platform::kLeftKey:
            cursor_ = far ? 0 : collapses ? start() : before;
            break;
        case platform::kRightKey:
            cursor_ = far ? text_.size() : collapses ? end() : behind;
            break;
        case platform::kHomeKey:
            cursor_ = 0;
            break;
        case platform::kEndKey:
            cursor_ = text_.size();
            break;
        default:
            return false;
    }
    if (!key.shift()) anchor_ = cursor_;
    return true;
}

// ---- what is seen

float SyllableField::width_of(std::u16string_view text) const {
    const ESCALING scaling(view_.GetViewPercent() * place_.scale);
    const SAVEFONT saved;
    setfont(font_);
    return GetGraphicsContext().EGC_StringWide(text, 0, 0, true, kTextUnicode);
}

std::vector<double> SyllableField::carets_in(std::u16string_view text) const {
    std::vector<double> edges;
    for (size_t at = 0; at <= text.size(); ++at) edges.push_back(double(width_of(text.substr(0, at))));
    return CaretsOnPaper(text, edges);
}

EFRECT SyllableField::on_page(float left, float top, float right, float bottom) const {
    return {left * place_.scale, top * place_.scale, right * place_.scale, bottom * place_.scale};
}

void SyllableField::Show(Place place) {
    place_ = std::move(place);
    Show();
}

// What is in composition stands in the place of the selection.
void SyllableField::Show() {
    if (!place_.start_of) return;
    const GState& state = GState::CurGState;
    const ESCALING scaling(view_.GetViewPercent() * place_.scale);
    const SAVEFONT saved;
    setfont(font_);
    const ACTIVEFONT::Metrics metrics = GetGraphicsContext().font.metrics();
    const float y = place_.baseline, top = y + metrics.ascent, bottom = y - metrics.descent;

    const std::u16string composed = to_utf16(input.composition());
    const bool selects = composed.empty() && start() != end();
    const std::u16string shown =
        composed.empty() ? text_ : text_.substr(0, start()) + composed + text_.substr(end());
    const float width = width_of(shown);
    left_ = place_.start_of(width);
    const std::vector<double> carets = carets_in(shown);
    const float from = left_ + float(carets[start()]);
    const float to = left_ + float(carets[composed.empty() ? end() : start() + composed.size()]);

    constexpr float kLeastDots = 12, kMarginDots = 2;
    const float least = state.HFLOATtoEFLOAT_X(kLeastDots), margin = state.HFLOATtoEFLOAT_X(kMarginDots);
    float left = std::min(left_, place_.start_of(std::max(width, least)));
    float right = std::max(left_ + width, left + least);
    if (place_.covers != EFRECT())
        left = std::min(left, place_.covers.left), right = std::max(right, place_.covers.right);
    box_ = on_page(left - margin, top, right + margin, bottom);

    std::vector items{OverlayItem::fill(box_, ECOLOR_WHITE), OverlayItem::frame(box_, kGuideColor)};
    if (selects)
        items.push_back(OverlayItem::fill(on_page(std::min(from, to), top, std::max(from, to), bottom),
                                          HighlightColor()));
    items.push_back(
        OverlayItem::drawing(box_, state.EFLOATtoHFLOAT_Y(top - bottom), ECOLOR_BLACK,
                             [shown, font = font_, x = left_, y, scale = place_.scale] {
                                 const ESCALING of_staff(GState::CurGState.document_scaling * scale);
                                 setfont(font);
                                 GetGraphicsContext().EGC_StringWide(shown, x, y, false, kTextUnicode);
                             }));
    if (!composed.empty()) {
        const EFRECT under = on_page(from, (y + bottom) / 2, to, bottom);
        items.push_back(OverlayItem::line({under.left, under.top}, {under.right, under.top}, ECOLOR_BLACK));
    }
    items_.set(std::move(items));

    // In the middle of a dot, where it is sharp.
    const float x = state.HFLOATtoEFLOAT_X(std::floor(state.EFLOATtoHFLOAT_X(to)) + 0.5f);
    const EFRECT line = on_page(x, top, x, bottom);
    caret_line_ = OverlayItem::line({line.left, line.top}, {line.left, line.bottom}, ECOLOR_BLACK);
    const double dots = double(state.EFLOATtoDUNIT_X(x));
    input.set_caret(
        {dots, double(state.EFLOATtoDUNIT_Y(top)), dots + 1, double(state.EFLOATtoDUNIT_Y(bottom))});
    show_caret(!selects);
}

void SyllableField::show_caret(bool show) {
    if (std::exchange(has_caret_, show) && !show) DestroyCaret();
    if (!show) return;
    CreateCaret(*this);
    ShowCaret();
}

// ---- the mouse

EHRECT SyllableField::rect() const {
    const GState& state = GState::CurGState;
    const ESCALING scaling(view_.GetViewPercent());
    return {state.EFLOATtoDUNIT_Y(box_.top), state.EFLOATtoDUNIT_X(box_.left),
            state.EFLOATtoDUNIT_Y(box_.bottom), state.EFLOATtoDUNIT_X(box_.right)};
}

bool SyllableField::Holds(EHPOINT point) const {
    const EHRECT r = rect();
    return r.left <= point.h && point.h <= r.right && r.top <= point.v && point.v <= r.bottom;
}

size_t SyllableField::index_at(double dots) const {
    const float x = ToOverlay(ToEHPOINT({dots, 0})).x / place_.scale - left_;
    const std::vector<double> carets = carets_in(text_);
    const auto distance = [x](double caret) { return std::abs(caret - double(x)); };
    return size_t(std::ranges::min_element(carets, {}, distance) - carets.begin());
}

void SyllableField::TrackSelection(const platform::Event& press) {
    if (press.clicks > 1) return SelectAll(), Show();
    cursor_ = index_at(press.point.x);
    if (!press.shift()) anchor_ = cursor_;
    Show();
    TrackMouse(ToEHPOINT(press.point), kNeverConstrain, [this](const DragState& drag) {
        cursor_ = index_at(ToViewPoint(drag.current).x);
        return Show(), true;
    });
}
