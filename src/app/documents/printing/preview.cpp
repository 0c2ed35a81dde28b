// View > PostScript Preview: the music as it will print, until a click.
#include "app/documents/printing/print_settings.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/document_asks.h"
#include "app/shell/message_bar.h"
#include "app/shell/view/print_look.h"
#include "engine/utility/texts/texts.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "texts/10010-waiting-for-a-click.h"

static void DoShowPostScriptPreview() {
    using platform::EventKind;
    const StSuspendTool suspended;
    {
        const shell::StPrintLook look(gPrintSettings.inColor);
        HardMessage(kPreviewUntilClick);
        bool pressed = false, seen = false;
        const auto keep_all = [&](const platform::Event& event) {
            pressed |= event.kind == EventKind::mouse_down;
            seen |= (pressed && event.kind == EventKind::mouse_up) ||
                    (event.kind == EventKind::key_down && event.key == platform::kEscapeKey);
            return true;
        };
        platform::run_until([&seen] { return seen; }, keep_all);
    }
    HardResetMessage();
}

static const Commands kPreviewCommand{
    {.code = command("PSPr"), .run = DoShowPostScriptPreview, .enabled = DocumentInFront}};
