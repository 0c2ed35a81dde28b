#include "app/dialogs/answers.h"

#include <cstdio>
#include <utility>

#include "app/dialogs/record.h"
#include "platform/controls/form.h"
#include "platform/event_loop.h"
#include "platform/windows/alerts.h"
#include "platform/windows/windows.h"

namespace {

DialogScripts* in_place = nullptr;

}  // namespace

DialogScripts::DialogScripts(std::vector<Script> scripts)
    : scripts_(std::move(scripts)), before_(std::exchange(in_place, this)) {}
DialogScripts::~DialogScripts() { in_place = before_; }

void press(EDLG dialog, int16_t item) {
    platform::Form* form = dialog.form();
    platform::Control* control = form ? form->item(item) : nullptr;
    if (control && control->enabled() && control->visible()) form->on_act(*control, platform::Act::pressed);
}

std::unique_ptr<platform::Timer> answer_modal_dialog(EDLG dialog, int16_t id) {
    if (!in_place && platform::somebody_can_answer()) return nullptr;
    DialogScripts::Script script;
    if (in_place) {
        const size_t turn = in_place->opened.size();
        in_place->opened.push_back(id);
        if (turn < in_place->scripts_.size()) script = in_place->scripts_[turn];
    }
    const auto over = std::make_shared<bool>(false);
    platform::post([script, dialog, over] {
        if (script) script(dialog);
        *over = true;
    });
    // What the script queued happens before a timer has its turn.
    auto watch = std::make_unique<platform::Timer>([over, dialog, turns = 3]() mutable {
        const platform::Window* window = dialog.window();
        if (!*over || !window || platform::active_window() != window || turns-- > 0) return;
        std::fprintf(stderr, "Dialog “%s”: nobody ends it, so it is cancelled.\n", window->title().c_str());
        TamsorEndDialogInt(dialog, 0);
    });
    watch->repeat(1);
    return watch;
}
