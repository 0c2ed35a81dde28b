#include "app/shell/key_router.h"

#include "app/shell/commands.h"
#include "app/shell/menu_bar.h"
#include "app/shell/start_up.h"
#include "platform/event.h"
#include "platform/main_window.h"

namespace {

const StartUpStep kRouter(Stage::kMenus, [] { platform::MainWindow::the()->on_key = RouteKey; });

}  // namespace

bool RouteKey(const platform::Event& key) { return DoMenuKeyEvent(key); }

bool DoMenuKeyEvent(const platform::Event& key) {
    if (key.kind == platform::EventKind::key_up) return false;
    AdjustMenuBar();
    const Command code = platform::command_of_keys(key);
    if (code != 0) DoMenuCommand(code);
    return code != 0;
}
