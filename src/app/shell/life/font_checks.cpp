#include "app/shell/life/font_checks.h"

#include <optional>
#include <utility>

#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/life/start_up.h"
#include "engine/files/symbol_fonts.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "platform/drawing/fonts.h"
#include "platform/event_loop.h"
#include "texts/10108-fonts-of-new-documents.h"
#include "texts/31999-program-messages.h"
#include "texts/4900-font-edits.h"

namespace {

using Date = std::optional<std::filesystem::file_time_type>;

Date list_seen;

// Nothing without the file.
Date date_of_list() {
    std::error_code missing;
    const auto date = std::filesystem::last_write_time(SymbolFontsFile(), missing);
    return missing ? Date() : date;
}

bool follow_list(Document& document) {
    const StWindowFocus focus(document.front_window());
    Edit edit(kUndoUpdateSymbolFonts);
    SyncUninterpOrvena();
    edit.end();
    NewUpdateMusicView(kUpdateSoon);
    return true;
}

void check_at_start() {
    list_seen = date_of_list();
    const std::string music_font = HardGetString(kPrintedFont);
    if (!platform::has_font_family(music_font))
        TmxMessageBox(nullptr, kNoteSign, kMusicFontNotLoaded, music_font);
}

const StartUpStep kFontChecks(Stage::kRunning, check_at_start);

}  // namespace

void CheckMacSymbolFontFile() {
    const Date now = date_of_list();
    if (now <= list_seen || platform::in_the_middle_of_something()) return;
    list_seen = now;
    TmxMessageBox(nullptr, kExclamationSign, kAnnotationChanged, SymbolFontsFile().filename().string());
    Document::AllDocumentsDo(follow_list);
}
