#include "engine/utility/message_box.h"

#include <utility>

#include "engine/utility/texts/texts.h"
#include "platform/windows/alerts.h"

using platform::Alert;
using platform::AlertKind;

namespace {

constexpr int kButtonTitles = 306;  // the text list

struct Button {
    int title;  // index in the text list; 0: OK, -1: Cancel
    int16_t answer;
};
constexpr Button kNone = {0, kNoAnswer}, kOk = {0, kOkAnswer}, kCancel = {-1, kCancelAnswer},
                 kYes = {1, kYesAnswer}, kNo = {2, kNoButtonAnswer}, kStop = {3, kStopAnswer},
                 kRetry = {4, kRetryAnswer}, kIgnore = {5, kIgnoreAnswer}, kContinue = {6, kContinueAnswer},
                 kContinueAnyway = {7, kContinueAnywayAnswer};

constexpr struct {
    Button first, cancel, third;
    int32_t alert, modeless_alert;  // what TmxMessageBox2 shows when it is given none
} kSets[] = {
    {kOk, kNone, kNone, 32491, 32391},         {kOk, kCancel, kNone, 32492, 32392},
    {kRetry, kStop, kIgnore, 32496, 32496},    {kYes, kCancel, kNo, 32495, 32495},
    {kYes, kNone, kNo, 32493, 32393},          {kRetry, kCancel, kNone, 32494, 32494},
    {kContinue, kCancel, kNone, 32492, 32392}, {kContinueAnyway, kCancel, kNone, 32492, 32392},
};

const auto& set_of(uint16_t flags) { return kSets[flags & kTellBox ? kOkBox : flags & 7]; }

AlertKind sign_of(uint16_t flags) {
    switch (flags & 0xF0) {
        case kStopSign:
        case kExclamationSign:
            return AlertKind::kStop;
        case kCautionSign:
            return AlertKind::kCaution;
        case kNoteSign:
            return AlertKind::kNote;
        default:
            return AlertKind::kPlain;
    }
}

std::string title_of(const Button& button) {
    if (button.title > 0) return HardGetString(text_id(kButtonTitles, button.title));
    return button.title == 0 ? "OK" : "Cancel";
}

// Shows the alert's texts with the sign and the buttons of the flags.
int16_t show(Alert alert, const platform::Window* over, uint16_t flags) {
    alert.over = over;
    if (alert.text.empty()) {
        platform::beep();
        return kNoAnswer;
    }
    const auto& [first, cancel, third, number, modeless_number] = set_of(flags);
    alert.kind = sign_of(flags);
    alert.buttons.clear();
    for (const Button& button : {first, third, cancel})
        if (button.answer != kNoAnswer) alert.buttons.push_back({title_of(button), button.answer});
    alert.default_result = flags & kThirdButtonIsDefault ? third.answer : first.answer;
    alert.cancel_result = cancel.answer;
    const int answer = platform::show_alert(alert);
    return flags & kTellBox ? int16_t{kNoAnswer} : static_cast<int16_t>(answer);
}

}  // namespace

int16_t ShowMessageBox(platform::Window* over, uint16_t flags, const std::string& text) {
    Alert alert;
    const size_t line = text.find('\n');
    alert.text = text.substr(0, line);
    if (line != text.npos) alert.explanation = text.substr(line + 1);
    return show(std::move(alert), over, flags);
}

int16_t TmxMessageBox2(platform::Window* over, uint16_t flags, int32_t alert) {
    const bool modeless = flags & kModelessBox;
    if (!alert) alert = modeless ? set_of(flags).modeless_alert : set_of(flags).alert;
    Alert shown = platform::alert(alert);
    shown.modeless = modeless;
    return show(std::move(shown), over, flags);
}
