// What the program does with its main window as a whole: closing it, leaving it, keeping its places.
#include "platform/windows/main_window.h"

#include <filesystem>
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

constexpr uint32_t kPlacesType = file_type("TWin");

std::optional<std::string> get_places() {
    if (!MainWindow::the()) return std::nullopt;
    const std::vector<std::byte> places = MainWindow::the()->save_places();
    return std::string(reinterpret_cast<const char*>(places.data()), places.size());
}

// Stands beside the settings until the restored windows have come up. A start that finds it knows that the
// last one died of their places.
platform::FilePath mark_of_restoring() { return platform::settings_folder() / "restoring-windows"; }

bool remove_mark() {
    std::error_code refused;
    return std::filesystem::remove(mark_of_restoring(), refused);
}

// Palettes that are made later find their places too.
void set_places(std::string_view block) {
    if (block.empty() || !MainWindow::the()) return;
    if (remove_mark()) {
        SavePreferenceEntries({{kPlacesType, 0, {}}});
        return;
    }
    platform::File().open(mark_of_restoring(), platform::OpenMode::kRewrite);
    const std::span<const std::byte> places = std::as_bytes(std::span(block));
    MainWindow::the()->restore_places({places.begin(), places.end()});
}

void DoSuspendResume(bool resume) {
    resume ? CurrentTool().DoActivateApp() : CurrentTool().DoDeactivateApp();
    if (resume) platform::post(CheckMacSymbolFontFile);
}

void listen() {
    platform::post(remove_mark);
    MainWindow::the()->on_close = [] { DoMenuCommand(command("quit")); };
    MainWindow::the()->on_program_active = DoSuspendResume;
}

void stop_listening() {
    remove_mark();
    MainWindow::the()->on_close = {};
    MainWindow::the()->on_program_active = {};
}

const PreferenceBlocks kPlaces{{.get = get_places, .set = set_places, .type = kPlacesType}};
const StartUpStep kListening(Stage::kRunning, listen, stop_listening);

}  // namespace
