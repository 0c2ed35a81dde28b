#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <string>
#include <vector>

namespace platform {

class TextArgument;
class Window;

// The sign beside an alert's text.
enum class AlertKind { kPlain, kNote, kCaution, kStop };

struct AlertButton {
    std::string title;
    int result;  // what show_alert answers when a person presses this button; unique within the alert
};

// A question or a message that a person must answer before the program goes on. All texts are plain UTF-8.
struct Alert {
    std::string text;         // what happened or what is asked, in a sentence
    std::string explanation;  // what follows from it or what can be done; may be empty
    AlertKind kind = AlertKind::kPlain;
    std::vector<AlertButton> buttons = {{"OK", 1}};  // the first one stands where a person looks first
    int default_result = 0;  // the button of this result is pressed by Return; 0: the first button
    int cancel_result = 0;   // the button of this result is pressed by Escape; 0: a lone button, else none
    const Window* over = nullptr;  // where it stands; null: over the active window
    // With a lone button it stays beside the windows and nothing waits for it. A question is always waited
    // for.
    bool modeless = false;
};

// The alert that resources/alerts describes under this number, filled with what it takes; its buttons answer
// 1, 2, ... Without text when there is none.
Alert alert(int32_t number, std::initializer_list<TextArgument> arguments = {});

// Shows the alert and answers the result of the button pressed. Every alert and message box of the program
// passes here. Where nobody can answer (no display, as in tests and benchmarks) the alert's text goes to
// the error output, and its cancel button answers, or else its default button.
int show_alert(const Alert& alert);

// False without a display, as in tests and benchmarks: then nothing may wait for a person.
bool somebody_can_answer();

// The sound of a key that does nothing.
void beep();

// Answers in the place of a person; answers one of the alert's results.
using AlertAnswerer = std::function<int(const Alert&)>;

// Puts an answerer in place and answers the one that stood there. An empty one brings the person back.
AlertAnswerer replace_alerts(AlertAnswerer answerer);

// While it lives, alerts are recorded and answered without anybody seeing them: for tests, and for work
// that must not wait, such as writing recovery copies after a crash.
class AlertRecorder {
public:
    // Answers the given results in turn, then each alert's default button.
    explicit AlertRecorder(std::vector<int> answers = {});
    ~AlertRecorder();
    AlertRecorder(const AlertRecorder&) = delete;
    AlertRecorder& operator=(const AlertRecorder&) = delete;

    std::vector<Alert> alerts;  // what was shown, the oldest first

private:
    std::vector<int> answers_;
    AlertAnswerer before_;
};

// Writes what the alert looks like as a PNG file; false when it can't be written.
bool save_alert_picture(const Alert& alert, const std::string& path);

}  // namespace platform
