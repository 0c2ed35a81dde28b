// The Help menu. Pages that aren't installed and links without an address are left out.
#include "app/shell/commands/commands.h"
#include "app/shell/commands/web_links.h"
#include "app/shell/documents/document.h"
#include "app/shell/life/about_box.h"
#include "engine/utility/texts/texts.h"
#include "platform/web.h"
#include "texts/10191-help-pages.h"
#include "texts/304-messages.h"
#include "texts/31999-program-messages.h"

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
    help_page(command("Hlp1"), kHelpStartPage),
    help_page(command("Hlp2"), kTutorialsPage),
    help_page(command("Hlp3"), kShortcutsPage),
    web_link(command("TUno"), kDealerHelpAddress),
    web_link(command("TUfi"), kTrainingAddress),
    web_link(command("TUsm"), kUpdatePageAddress),
    web_link(command("Show"), kHelpAddress, save_if_wanted),
    {.code = command("abou"), .run = DoAbout},
};

}  // namespace
