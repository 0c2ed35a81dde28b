#include "app/mixer/transport/field.h"

#include <algorithm>
#include <cstdlib>

#include "app/dialogs/dialog.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/range_alert.h"
#include "engine/utility/texts/format.h"
#include "engine/utility/texts/local_forms.h"
#include "engine/utility/texts/musical_position.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/windows/windows.h"

namespace transport {

namespace {

void give_keys_to_score() {
    platform::Window* score = platform::front_document();
    if (score && score == platform::active_window()) score->take_keys();
}

}  // namespace

Field::Field(EDLG dialog, int16_t item, Kind kind, int32_t least, int32_t most, int32_t label)
    : RealTextEdit(GetDlgItem(dialog, item), least, least, most),
      dialog_(dialog),
      kind_(kind),
      least_(least),
      most_(most),
      label_(label),
      shown_(text()) {}

int16_t Field::whole() const {
    return int16_t(std::clamp<long>(std::strtol(text().c_str(), nullptr, 10), least_, most_));
}

MEASPOINT Field::GetMeasPoint() const {
    MEASPOINT point;
    StringToMeasureAndOdu(text().c_str(), point.measure, point.odu);
    return {whole(), std::max(point.odu, ODU())};
}

void Field::show(double number) {
    char digits[32];
    std::string text = eftoa(number, digits, sizeof digits, 2);
    show_text(DecimalToLocal(text));
}

void Field::SetMeasPoint(MEASPOINT point) { show_text(MeasureAndOduToString(point.measure)); }

void Field::show_text(const std::string& words) {
    shown_ = words;
    if (text() != words) SetCText(words);
}

bool Field::commit() {
    if (!IsValid()) return false;
    const std::string before = shown_;
    if (kind_ == kWholeNumber && text() != before) show(whole());  // "90.5" counts as 90
    shown_ = text();
    if (shown_ != before && on_change) on_change();
    return true;
}

void Field::BecomeCurrentTarget(bool on) {
    RealTextEdit::BecomeCurrentTarget(on);
    if (!on)
        commit();
    else if (on_enter)
        on_enter();
}

bool Field::DoKeyEvent(const platform::Event& key) {
    if (key.key == platform::kReturnKey || key.key == platform::kEnterKey) return leave_fields(), true;
    if (key.key == platform::kSpaceKey)
        return SendDlgMessage(dialog_, WM_KEYDOWN, key.key, reinterpret_cast<intptr_t>(&key));
    return RealTextEdit::DoKeyEvent(key);
}

bool Field::FilterCharacter(char32_t character) const {
    if (character == '|') return kind_ == kPosition;
    // Whole numbers take the point too: without it, "90.5" would become 905.
    return (kind_ != kPosition || (character != '.' && character != ',')) &&
           RealTextEdit::FilterCharacter(character);
}

bool Field::RangeCheck() const {
    if (text() == shown_) return true;
    if (kind_ != kPosition) return RealTextEdit::RangeCheck();
    return std::strtol(text().c_str(), nullptr, 10) == whole();
}

void Field::InvalidAlert() { AlertGenericRange(nullptr, least_, most_, label_); }

bool leave_fields() {
    if (TargetHandler::TargetInFloatingWindow() && !TargetHandler::UnTarget()) return false;
    give_keys_to_score();
    return true;
}

}  // namespace transport
