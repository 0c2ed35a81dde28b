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

using platform::text_id;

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
    Edit edit(text_id(4900, 6));
    SyncUninterpOrvena();
    edit.end();
    NewUpdateMusicView(kUpdateSoon);
    return true;
}

void check_at_start() {
    list_seen = date_of_list();
    const std::string music_font = HardGetString(text_id(10108, 1));
    if (!platform::has_font_family(music_font))
        TmxMessageBox(nullptr, kNoteSign, text_id(31999, 5), music_font);
}

const StartUpStep kFontChecks(Stage::kRunning, check_at_start);

}  // namespace

void CheckMacSymbolFontFile() {
    const Date now = date_of_list();
    if (now <= list_seen || platform::in_the_middle_of_something()) return;
    list_seen = now;
    TmxMessageBox(nullptr, kExclamationSign, text_id(31999, 6), SymbolFontsFile().filename().string());
    Document::AllDocumentsDo(follow_list);
}
