// The Help menu. Pages that aren't installed and links without an address are left out.
#include "app/shell/commands/commands.h"
#include "app/shell/commands/web_links.h"
#include "app/shell/documents/document.h"
#include "app/shell/life/about_box.h"
#include "engine/utility/texts/texts.h"
#include "platform/web.h"

namespace {

CommandRule help_page(Command code, int32_t name) {
    return {
        .code = code, .run = [name] { OpenHelpItem(HardGetString(name)); }, .offered = platform::has_help};
}

// `ready` may call it off.
CommandRule web_link(Command code, int32_t address, bool (*ready)() = nullptr) {
    const auto follow = [=] {
        if (!ready || ready()) LaunchURL(HardGetString(address), true);
    };
    return {.code = code, .run = follow, .offered = [address] { return !HardGetString(address).empty(); }};
}

// What is shared is the file.
bool save_if_wanted() {
    Document* document = GetCurrentDocument();
    const SaveAnswer answer = document ? document->AskSaveChanges(kClosing) : SaveAnswer::kDontSave;
    return answer == SaveAnswer::kSave ? document->DoSave() : answer == SaveAnswer::kDontSave;
}

const Commands kHelpMenuCommands{
    help_page(command("Hlp1"), text_id(10191, 1)),
    help_page(command("Hlp2"), text_id(10191, 2)),
    help_page(command("Hlp3"), text_id(10191, 3)),
    web_link(command("TUno"), text_id(31999, 10)),
    web_link(command("TUfi"), text_id(31999, 23)),
    web_link(command("TUsm"), text_id(31999, 24)),
    web_link(command("Show"), text_id(304, 47), save_if_wanted),
    {.code = command("abou"), .run = DoAbout},
};

}  // namespace
