#include "app/tools/music_menu.h"

#include "app/shell/current_view.h"
#include "app/shell/music_view.h"
#include "app/shell/tool_messages.h"

platform::Command OpenMenuOverMusic(EHPOINT place, int16_t id,
                                    const std::function<void(UTamsorContextMenu&)>& adjust) {
    UTamsorContextMenu menu;
    const MusicView* view = GetCurrentMusicView();
    if (!view || !menu.ITamsorContextMenu(*view, ToViewPoint(place), id)) return menu.kNothingChosen;
    if (adjust) adjust(menu);
    return menu.DoTamsorContextMenu();
}
