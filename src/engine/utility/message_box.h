#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/texts.h"

namespace platform {
class Window;
}

// Flags of a message box: one set of buttons, one sign, and kThirdButtonIsDefault where wanted.
enum MessageBoxFlags : uint16_t {
    kOkBox = 0,        // answers kOkAnswer
    kOkCancelBox = 1,  // the last button of each set but the first is pressed by Escape
    kRetryIgnoreStopBox = 2,
    kYesNoCancelBox = 3,
    kYesNoBox = 4,  // nothing is pressed by Escape
    kRetryCancelBox = 5,
    kContinueCancelBox = 6,
    kContinueAnywayCancelBox = 7,
    kTellBox = 8,  // a lone OK; answers 0

    kStopSign = 0x10,
    kCautionSign = 0x20,
    kExclamationSign = 0x30,  // the same sign as kStopSign
    kNoteSign = 0x40,

    kThirdButtonIsDefault = 0x200,
    kModelessBox =
        0x1000,  // TmxMessageBox2: what only tells stays beside the windows, and the program goes on
};

enum MessageBoxAnswer : int16_t {
    kNoAnswer = 0,
    kOkAnswer = 1,
    kCancelAnswer = 2,
    kStopAnswer = 3,
    kRetryAnswer = 4,
    kIgnoreAnswer = 5,
    kYesAnswer = 6,
    kNoButtonAnswer = 7,
    kContinueAnswer = 100,
    kContinueAnywayAnswer = 101,
};

// Tells or asks something and answers the button pressed. The first line of the text is the message, the rest
// explains it. Without arguments a text is shown as it stands. An empty one only beeps and answers 0.
int16_t ShowMessageBox(platform::Window* over, uint16_t flags, const std::string& text);

// The text of this number, filled with the arguments.
template <class... Arguments>
int16_t TmxMessageBox(platform::Window* over, uint16_t flags, int32_t text, const Arguments&... arguments) {
    const std::string format = std::string(platform::text(text >> 16, text & 0xFFFF));
    return ShowMessageBox(over, flags,
                          sizeof...(arguments) ? platform::fill_text(format, {arguments...}) : format);
}

// A text of the program's own, for what no person should ever see.
template <class... Arguments>
int16_t TmxMessageBox(platform::Window* over, uint16_t flags, std::string_view format,
                      const Arguments&... arguments) {
    return ShowMessageBox(
        over, flags,
        sizeof...(arguments) ? platform::fill_text(format, {arguments...}) : std::string(format));
}

// The alert of this number from resources/alerts with the sign and the buttons of the flags. 0: the alert
// that belongs to the flags' set of buttons.
int16_t TmxMessageBox2(platform::Window* over, uint16_t flags, int32_t alert);
