#include "app/shell/palettes/dialog_dock.h"

#include <utility>

#include "platform/event_loop.h"

DialogDock::DialogDock(Plan plan)
    : plan_(std::move(plan)),
      command_{{.code = plan_.toggle,
                .run = [this] { Show(!IsVisible()); },
                .enabled = DocumentInFront,
                .checked = [this] { return IsVisible(); },
                .during_playback = true}},
      stored_{Preference(
          plan_.shown_place, kNotRecorded, [this] { return dialog_ ? int16_t(IsVisible()) : stored_shown_; },
          [this](int16_t shown) { stored_shown_ = shown; })},
      step_(
          Stage::kPalettes, [this] { open(); }, [this] { close(); }) {}

bool DialogDock::IsVisible() const { return dialog_ && dialog_.window()->visible(); }

void DialogDock::Show(bool show) {
    if (!dialog_ || show == IsVisible()) return;
    if (show) dialog_.window()->show();
    if (plan_.on_show) plan_.on_show(show);
    if (!show) dialog_.window()->hide();
}

void DialogDock::open() {
    dialog_ = TamsorModelessDialog(nullptr, plan_.dialog, plan_.procedure, nullptr, plan_.kind);
    if (!dialog_) return;
    dialog_.window()->set_home(plan_.home);
    dialog_.window()->on_close = [this] { return Show(false), true; };
    Show(stored_shown_ == kNotRecorded ? plan_.shown_at_first && greets : stored_shown_ != 0);
}

void DialogDock::close() {
    EndTamsorModelessDialog(std::exchange(dialog_, kNullEDLG));
    // Its window goes from the event loop, and has to while the main window stands.
    platform::run_waiting();
}
