#include "app/shell/commands/key_router.h"

#include <algorithm>

#include "app/dialogs/targets.h"
#include "app/shell/commands/commands.h"
#include "app/shell/commands/menu_bar.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/life/start_up.h"
#include "app/shell/playback_asks.h"
#include "platform/event.h"
#include "platform/windows/main_window.h"
#include "platform/windows/windows.h"

using platform::Event;
using platform::EventKind;

namespace {

// The keys that menus show: those with Ctrl, and the function keys.
bool may_be_shortcut(const Event& key) {
    return key.kind != EventKind::key_up && (key.command() || key.key >= platform::kF5Key);
}

// The keypad's plus and minus zoom, and with Option its 1 to 4 choose layers, like the keys above the
// letters.
Event as_menus_show_it(Event key) {
    const int digit = key.key - platform::kKeypad0Key;
    if (key.option() && digit >= 1 && digit <= 4) key.key = uint16_t('0' + digit);
    if (key.key == platform::kKeypadPlusKey) key.key = '=';
    if (key.key == platform::kKeypadMinusKey) key.key = '-';
    return key;
}

// A few shortcuts work with Shift too: their handlers look at it, or it belongs to typing a plus. So do those
// with digits, since some keyboards have these with Shift.
Command command_of(Event key) {
    constexpr Command kAlsoWithShift[] = {command("VwHm"), command("UpLa"), command("VZin")};
    if (const Command code = platform::command_of_keys(key); code != 0 || !key.shift()) return code;
    key.modifiers &= ~platform::kShift;
    const Command unshifted = platform::command_of_keys(key);
    const bool digit = key.key >= '0' && key.key <= '9';
    return digit || std::ranges::count(kAlsoWithShift, unshifted) ? unshifted : 0;
}

// One shortcut leads to the other view and back.
Command as_toggle(Command code) {
    if (code != command("VwPg") && code != command("VwSc")) return code;
    return GetTmxView() == kScrollingView ? command("VwPg") : command("VwSc");
}

bool escapes_to_selection_tool(const Event& key) {
    return key.kind == EventKind::key_down && key.key == platform::kEscapeKey &&
           (key.modifiers & ~platform::kCapsLock) == 0 && IsToolOffered(TTID_Selection) &&
           DoMenuCommand(command("TOSe"));
}

bool give_to_front_window(const Event& key) {
    DocumentWindow* window = GetTopDocumentWindow();
    return window && window->HandleKeyPress(key);
}

const StartUpStep kRouter(Stage::kMenus, [] { platform::MainWindow::the()->on_key = RouteKey; });

}  // namespace

bool RouteKey(const Event& key) {
    const platform::Window* active = platform::active_window();
    if (!active || !active->is_document()) return DoMenuKeyEvent(key);
    if (TargetHandler::GetCurrentTarget() && !key.command()) {
        // Alt and a letter still open a menu.
        return key.kind == EventKind::key_up || TargetHandler::DoKeyEvent(key) || !key.option();
    }
    if (GetPlaybackIsActive()) return OfferKeyToPlayback(key) || DoMenuKeyEvent(key);
    const bool claimed = key.kind != EventKind::key_up && CurrentTool().DoKeyDownSearch(TM_KEYDOWN_DATA(key));
    if (!claimed && (escapes_to_selection_tool(key) || DoMenuKeyEvent(key))) return true;
    const bool taken = give_to_front_window(key) || claimed;
    // Whoever takes the release of a key, playback has to hear of it.
    return ((!taken || key.kind == EventKind::key_up) && OfferKeyToPlayback(key)) || taken;
}

bool DoMenuKeyEvent(const Event& key) {
    if (!may_be_shortcut(key)) return false;
    AdjustMenuBar();
    const Command code = command_of(as_menus_show_it(key));
    if (code != 0) DoMenuCommand(as_toggle(code));
    return code != 0;
}
