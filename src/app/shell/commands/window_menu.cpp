// The Window menu: arranging the documents' windows, and the list of them at its end.
#include <algorithm>

#include "app/shell/commands/commands.h"
#include "app/shell/commands/menu_bar.h"
#include "engine/utility/texts/local_forms.h"
#include "platform/windows/main_window.h"
#include "platform/windows/windows.h"

using platform::Menu;
using platform::Window;

namespace {

// By their titles; equal ones from front to back.
std::vector<Window*> listed_windows() {
    std::vector<Window*> listed = platform::windows();
    std::erase_if(listed, [](const Window* window) { return !window->is_document() || !window->visible(); });
    std::ranges::stable_sort(
        listed, [](const Window* a, const Window* b) { return HardTextOrder(a->title(), b->title()) < 0; });
    return listed;
}

size_t count_fixed_items(const Menu& menu) {
    const auto last = std::ranges::find(menu.items, command("Stck"), &platform::MenuItem::code);
    return size_t(last - menu.items.begin()) + 1;
}

void SetupWindowMenu(Menu& menu) {
    menu.items.resize(count_fixed_items(menu));
    menu.items.push_back({.line = true});
    for (const Window* window : listed_windows())
        menu.items.push_back({.text = window->title(), .checked = window == platform::front_document()});
}

bool ShowDocumentWindow(int16_t item) {
    const std::vector<Window*> listed = listed_windows();
    const size_t first = count_fixed_items(*platform::menu(kWindowMenu)) + 2;
    const size_t index = size_t(item) - first;
    if (index >= listed.size()) return false;
    listed[index]->bring_to_front();
    return true;
}

void TileDocumentWindows() { platform::MainWindow::the()->tile_documents(); }
void StaggerDocumentWindows() { platform::MainWindow::the()->stack_documents(); }

const ListedMenu kList({kWindowMenu, SetupWindowMenu, ShowDocumentWindow});
const Commands kWindowMenuCommands{
    {.code = command("Tile"), .run = TileDocumentWindows, .enabled = DocumentInFront},
    {.code = command("Stck"), .run = StaggerDocumentWindows, .enabled = DocumentInFront},
};

}  // namespace
