#include <cstdlib>
#include <fstream>
#include <iterator>
#include <memory>

#include "app/dialogs/dialog.h"
#include "platform/event_loop.h"
#include "platform/files/files.h"
#include "platform/files/resources.h"
#include "platform/windows/main_window.h"
#include "support/bench.h"

namespace {

// The dialogs of the tests, and the main window that dialogs need.
struct Desk {
    Desk() {
        const std::string block = (platform::temporary_folder() / "resources.block").string();
        if (std::system(("tools/pack-resources " + block + " tests/dialogs/resources").c_str()) != 0)
            std::abort();
        std::ifstream file(block, std::ios::binary);
        added = std::make_unique<platform::AddedResources>(
            std::string(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>()));
    }
    platform::MainWindow main;
    std::unique_ptr<platform::AddedResources> added;
};

}  // namespace

BENCHES {
    bench::measure(
        "dialogs: one of 60 items opens, shows itself and closes",
        [] {
            static Desk& desk = *new Desk;  // the toolkit ends before static objects do
            bench::keep(desk);
            const EDLG dialog = TamsorModelessDialog(nullptr, 20002);
            platform::run_waiting();
            EndTamsorModelessDialog(dialog);
            platform::run_waiting();
        },
        50);
}
