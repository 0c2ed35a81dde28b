// What the program does with its main window as a whole: closing it, leaving it, keeping its places.
#include "platform/windows/main_window.h"

#include <span>

#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/life/font_checks.h"
#include "app/shell/life/preferences.h"
#include "app/shell/life/start_up.h"
#include "engine/utility/files/file_types.h"
#include "platform/event_loop.h"

using platform::MainWindow;

namespace {

std::optional<std::string> get_places() {
    if (!MainWindow::the()) return std::nullopt;
    const std::vector<std::byte> places = MainWindow::the()->save_places();
    return std::string(reinterpret_cast<const char*>(places.data()), places.size());
}

// Palettes that are made later find their places too.
void set_places(std::string_view block) {
    const std::span<const std::byte> places = std::as_bytes(std::span(block));
    if (MainWindow::the()) MainWindow::the()->restore_places({places.begin(), places.end()});
}

void DoSuspendResume(bool resume) {
    resume ? CurrentTool().DoActivateApp() : CurrentTool().DoDeactivateApp();
    if (resume) platform::post(CheckMacSymbolFontFile);
}

void listen() {
    MainWindow::the()->on_close = [] { DoMenuCommand(command("quit")); };
    MainWindow::the()->on_program_active = DoSuspendResume;
}

void stop_listening() {
    MainWindow::the()->on_close = {};
    MainWindow::the()->on_program_active = {};
}

const PreferenceBlocks kPlaces{{.get = get_places, .set = set_places, .type = file_type("TWin")}};
const StartUpStep kListening(Stage::kRunning, listen, stop_listening);

}  // namespace
