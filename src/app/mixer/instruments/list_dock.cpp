// The dock of the instrument list: its messages, and what it follows while it is shown.
#include <memory>

#include "app/dialogs/focus.h"
#include "app/mixer/instruments/list_window.h"
#include "app/mixer/transport/controls.h"
#include "app/mixer/transport/field.h"
#include "app/mixer/transport/session.h"
#include "app/mixer/transport/space_bar.h"
#include "app/shell/notices.h"
#include "app/shell/palettes/dialog_dock.h"
#include "engine/store/notices.h"
#include "platform/event.h"

namespace {

std::unique_ptr<UInstrumentListWindow> the_list;

// In a button or a popup the space bar presses that; everywhere else it plays.
bool take_key_in_list(EDLG dialog, const platform::Event& key) {
    constexpr int16_t kListTable = 19;
    if (key.key == platform::kEscapeKey) return transport::leave_fields(), true;
    if (!transport::is_plain_space(key) || GetFocusItem(dialog) != kListTable) return false;
    if (transport::is_new_press(key)) GetPlaybackControls()->DoPlayButton();
    return true;
}

intptr_t ILM_WndProc(EDLG dialog, unsigned message, intptr_t wParam, intptr_t lParam, void*) {
    constexpr intptr_t kNoDefaultButton = -1;
    switch (message) {
        case MAC_SPECIFIC:
            return wParam == MC_GET_DEFPUSHBUTTON ? kNoDefaultButton : 0;
        case WM_INITDIALOG:
            the_list = std::make_unique<UInstrumentListWindow>(dialog);
            return 0;
        case WM_DESTROY:
            the_list.reset();
            return 1;
        case WM_KEYDOWN:
            return take_key_in_list(dialog, *reinterpret_cast<const platform::Event*>(lParam));
        case WM_COMMAND:
            if (the_list && command_notify(lParam) == kItemHit) the_list->press_item(int16_t(wParam));
            return 1;
        default:
            return 0;
    }
}

DialogDock list_dock({.dialog = 2000,
                      .kind = 11,
                      .toggle = command("InsL"),
                      .shown_place = 354,
                      .home = platform::Edge::bottom,
                      .procedure = ILM_WndProc,
                      .on_show = [](bool shown) { shown ? the_list->InitData() : the_list->drop_typing(); }});

// Hidden, it costs nothing.
template <class Act>
void with_shown_list(Act act) {
    if (list_dock.IsVisible()) act(*the_list);
}

const Listener kListFollowsWindow(notices::window_selected, Turn::kPalettes, [] {
    with_shown_list([](UInstrumentListWindow& list) { list.InitData(); });
});
const Listener kListFollowsSettings(notices::play_setting_changed, Turn::kPalettes,
                                    [](const PlaySettingChange& change) {
                                        with_shown_list(
                                            [&](UInstrumentListWindow& list) { list.UpdateChange(change); });
                                    });
const Listener kListFollowsStaves(notices::edit_ends, Turn::kPalettes, [] {
    with_shown_list([](UInstrumentListWindow& list) { list.follow_staves(); });
});
const Listener kListFollowsPlayback(notices::play_session_changed, Turn::kPalettes, [] {
    with_shown_list([](UInstrumentListWindow& list) { list.EnableItems(); });
});

}  // namespace

UInstrumentListWindow* GetInstrumentListWindow() { return the_list.get(); }
