#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "app/dialogs/handle.h"
#include "platform/event_loop.h"

// Answers modal dialogs in the place of a person while it lives: each one that opens takes the next script,
// which runs as soon as the dialog is shown. It reads and writes the items, or queues keys and clicks with
// platform::robot. A dialog that nothing happens to any more is cancelled, and so is one without a script;
// the error output names it.
//
//     DialogScripts scripts({[](EDLG dialog) { SetDlgItemText(dialog, 3, "2"), press(dialog, 1); }});
//     EXPECT_TRUE(ask_for_margins());
class DialogScripts {
public:
    using Script = std::function<void(EDLG)>;
    explicit DialogScripts(std::vector<Script> scripts);
    ~DialogScripts();
    DialogScripts(const DialogScripts&) = delete;
    DialogScripts& operator=(const DialogScripts&) = delete;

    std::vector<int16_t> opened;  // the ids of the modal dialogs, the oldest first

private:
    friend std::unique_ptr<platform::Timer> answer_modal_dialog(EDLG, int16_t);
    std::vector<Script> scripts_;
    DialogScripts* before_;
};

// Presses a button, a check box or a radio button as a person would; nothing when it is disabled or hidden.
void press(EDLG dialog, int16_t item);

// For the layer, when a modal dialog is shown: the watch that cancels it when nobody ends it. None where a
// person can.
std::unique_ptr<platform::Timer> answer_modal_dialog(EDLG dialog, int16_t id);
