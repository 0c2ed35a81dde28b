#include "app/dialogs/menus.h"

#include "app/dialogs/editing.h"
#include "app/dialogs/record.h"
#include "platform/controls/form.h"
#include "platform/windows/menus.h"
#include "platform/windows/windows.h"

namespace {

std::vector<platform::Menu*> menus_of(EDLG dialog) {
    std::vector<platform::Menu*> menus;
    if (const platform::Form* form = dialog.form())
        for (const int16_t id : form->menus()) menus.push_back(platform::menu(id));
    return menus;
}

void choose(EDLG dialog, platform::Command command) {
    if (SendDlgMessage(dialog, WM_COMMAND, command, kMenuCommand)) return;
    if (command == platform::command("cut ")) DialogCut(dialog);
    if (command == platform::command("copy")) DialogCopy(dialog);
    if (command == platform::command("past")) DialogPaste(dialog);
    if (command == platform::command("sall")) DialogSelectAll(dialog);
}

}  // namespace

void show_menus(TMXDLGSTUFF& dialog) {
    const EDLG handle = dialog.handle;
    const std::vector<platform::Menu*> menus = menus_of(handle);
    if (menus.empty()) return;
    dialog.window->set_menus(menus, {[handle](platform::Command command) { choose(handle, command); },
                                     [handle](platform::Menu& menu) {
                                         SendDlgMessage(handle, MAC_SPECIFIC, MC_ADJUSTMENUS,
                                                        reinterpret_cast<intptr_t>(&menu));
                                     }});
}

bool do_menu_keys(TMXDLGSTUFF& dialog, const platform::Event& key) {
    const platform::Command command = platform::command_of_keys(key, menus_of(dialog.handle));
    if (command) choose(dialog.handle, command);
    return command != 0;
}
