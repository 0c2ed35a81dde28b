#include "app/dialogs/items/text_edit.h"

#include <cstdlib>

#include "app/dialogs/items/items.h"
#include "engine/records/rounding.h"
#include "engine/utility/texts/format.h"
#include "engine/utility/texts/local_forms.h"
#include "platform/controls/form.h"
#include "platform/event.h"
#include "platform/texts.h"
#include "platform/windows/alerts.h"

namespace {

using platform::Event;

bool ends_typing(const Event& key) {
    return key.key == platform::kReturnKey || key.key == platform::kEnterKey ||
           key.key == platform::kTabKey || key.key == platform::kEscapeKey;
}

bool only_edits(char32_t character) { return character < ' ' || character == platform::kDeleteKey; }

// Nothing unless all of the text is a number.
std::optional<double> number_in(std::string text) {
    char* end;
    const double number = std::strtod(LocalToDecimal(text).c_str(), &end);
    return text.empty() || *end ? std::nullopt : std::optional(number);
}

}  // namespace

TextEdit::TextEdit(ControlRef field) : TextEdit(GetCntlParentEWND(field), nullptr, field) {}

TextEdit::TextEdit(WindowRef window, platform::View& view, const platform::Rect& place)
    : TextEdit(window, platform::Form::field_in(view, place), nullptr) {}

TextEdit::TextEdit(WindowRef window, std::unique_ptr<platform::Form> own, ControlRef control)
    : own_(std::move(own)),
      dialog_(own_ ? EDLG(*own_) : GetCntlParent(control)),
      item_(own_ ? own_->item_count() : GetCntlID(control)),
      target_(this, window,
              {.activate = [this](bool on) { Activate(on); },
               .become_current = [this](bool on) { BecomeCurrentTarget(on); },
               .key = [this](const Event& key) { return DoKeyEvent(key); },
               .validate = [this] { return !field() || IsValid(); },
               .take_back = [this] { TakeBack(); }}) {
    if (!field()) return;
    field()->on_key = [this](const Event& key) { return take_key(key); };
    field()->on_focus = [this] { TargetHandler::SetCurrentTarget(&target_); };
}

TextEdit::~TextEdit() {
    if (field()) field()->on_key = {}, field()->on_focus = {};
}

platform::EditControl* TextEdit::field() const { return item_as<platform::EditControl>(dialog_, item_); }

// Keys that the toolkit brings to the field itself. Commands are its own or the menus'.
bool TextEdit::take_key(const Event& key) {
    if (key.command() || key.key == platform::kEscapeKey) return false;
    if (TargetHandler::SetCurrentTarget(&target_)) TargetHandler::DoKeyEvent(key);
    return true;
}

std::string TextEdit::text() const { return GetDlgItemText(dialog_, item_); }

int32_t TextEdit::GetCText(char* into, int32_t size) const {
    if (into) GetDlgItemText(dialog_, item_, into, saturated<int16_t>(size));
    return int32_t(text().size());
}

void TextEdit::SetCText(std::string_view text) { SetDlgItemText(dialog_, item_, text); }
void TextEdit::InsertText(std::string_view more) { SetCText(text().append(more)); }

void TextEdit::SetAlignment(platform::EditControl::Alignment alignment) {
    if (field()) field()->set_alignment(alignment);
}

void TextEdit::SetRect(const platform::Rect& place) {
    if (own_) own_->move_to(place);
}

void TextEdit::SetSelection(int32_t start, int32_t end) {
    if (field() && field()->take_focus()) field()->select({start, end});
}

void TextEdit::Activate(bool on) {
    if (!field()) return;
    if (on)
        field()->take_focus();
    else if (field()->has_focus())
        field()->form().drop_focus();
}

void TextEdit::BecomeCurrentTarget(bool on) {
    if (on) SelectAll();
}

bool TextEdit::DoKeyEvent(const Event& key) {
    if (!field() || ends_typing(key) || !FilterCharacter(key.character)) return false;
    field()->type(key);
    return true;
}

bool StdKeyFilter(char32_t character, uint16_t classes, std::u32string_view others) {
    constexpr std::pair<KeyClasses, std::u32string_view> kMembers[] = {
        {kDigitKeys, U"0123456789"},
        {kArrowKeys, U"\34\35\36\37"},
        {kBackspaceKeys, U"\b"},
        {kEnterKeys, U"\3"},
        {kEscapeKeys, U"\33"},
        {kReturnKeys, U"\r"},
        {kTabKeys, U"\t"},
        {kMinusKeys, U"-"},
        {kLetterKeys, U"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz"},
        {kPointKeys, U"."},
        {kPunctuationKeys, U"-.!,:;?"}};
    for (const auto& [key_class, members] : kMembers)
        if (classes & key_class && members.find(character) != members.npos) return true;
    return others.find(character) != others.npos;
}

template <class Number>
NumberTextEdit<Number>::NumberTextEdit(ControlRef field, Number initial, int32_t least, int32_t most)
    : TextEdit(field), least_(least), most_(most) {
    show(initial);
}

template <class Number>
Number NumberTextEdit<Number>::GetValue() const {
    const double number = number_in(text()).value_or(0);
    if constexpr (std::is_integral_v<Number>) return rounded(number);
    return Number(number);
}

template <class Number>
void NumberTextEdit<Number>::SetValue(Number value) {
    if (number_in(text()) != value && value >= least_ && value <= most_) show(value);
}

template <class Number>
void NumberTextEdit<Number>::show(Number value) {
    char digits[340];  // the largest double has 309 before its point
    std::string number = eftoa(value, digits, sizeof digits, 2);
    SetCText(DecimalToLocal(number));
}

template <class Number>
bool NumberTextEdit<Number>::RangeCheck() const {
    const std::optional<double> number = number_in(text());
    return number && *number >= least_ && *number <= most_;
}

template <class Number>
bool NumberTextEdit<Number>::IsValid() {
    if (!field()) return false;
    if (RangeCheck()) return true;
    InvalidAlert();
    SelectAll();
    return false;
}

template <class Number>
void NumberTextEdit<Number>::InvalidAlert() {
    platform::show_alert(platform::alert(1003, {least_, most_}));
}

template <class Number>
bool NumberTextEdit<Number>::FilterCharacter(char32_t character) const {
    if (character == '-') return field() && field()->selection().start == 0;
    const bool point = character == '.' || character == ',';
    return only_edits(character) || (character >= '0' && character <= '9') ||
           (point && !std::is_integral_v<Number>);
}

template class NumberTextEdit<int32_t>;
template class NumberTextEdit<double>;
