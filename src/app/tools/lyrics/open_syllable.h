#pragma once

#include <optional>
#include <string>

#include "app/shell/tool_messages.h"
#include "app/tools/lyrics/current_lyric.h"
#include "platform/windows/menus.h"

struct DOCUNDOINFO;

// The one syllable that is typed where it stands. Until it is stored no record changes; then its text, its
// assignment, the lines of its staff and the spacing of its measure are one step.

// The current lyric's, under an entry of the current page. Nothing happens without that, or when another
// field won't give up the keys.
void OpenOnPageEdit(int16_t staff, int16_t measure, int32_t entry);
// Stores it. Answers whether that made a step.
bool CloseOnPageEdit();
// What a step of typed or pasted words remembers.
struct TypedPlace {
    int16_t staff, measure;
    int32_t entry;
    LyricName lyric;
};
std::optional<TypedPlace> PlaceOfTypedWords(const DOCUNDOINFO& step);

// Around undo and redo. Stores it and closes; answers whether that made a step.
bool InterruptTyping();
// Opens it again, or in its place the syllable of the step that was undone or redone. It stays closed when
// another edit is shown elsewhere.
void GoOnTyping(const DOCUNDOINFO& step);
// Stores it, and it stays open; what is typed on joins the same step.
void SaveOnPageEdit();
// After the page was drawn, scrolled or turned: the field follows its note, or closes.
void PlaceOnPageEdit();

// What the field holds, as UTF-8; nothing while it is closed.
std::optional<std::string> GetOnPageText();

// These answer false for what isn't the field's.
bool LyOnPage_KeyDownTask(const platform::Event& key);
bool LyOnPage_SetCursor(EHPOINT mouse);
bool LyOnPage_EditCommand(platform::Command code);
void LyOnPage_AdjustEditMenu(platform::Menu& menu);
void LyOnPage_MouseClickTask(const TM_MOUSECLICK_DATA& click);
