// The View menu, and what else changes how the music is shown.
#include "app/shell/commands/commands.h"

#include "app/dialogs/items/user_units.h"
#include "app/shell/commands/layer_switch.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/documents/music_window_content.h"
#include "app/shell/life/program_options.h"
#include "app/shell/music_view.h"
#include "app/shell/palettes/palette_windows.h"
#include "app/shell/view/tool_aside.h"
#include "app/shell/view_options.h"
#include "app/shell/view_positions.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/score/frames/layers.h"
#include "engine/store/notices.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "platform/texts.h"
#include "texts/400-menu-items.h"
#include "texts/4400-view-edits.h"
#include "texts/4600-edits.h"

namespace {

MusicWindowContent& content() { return *GetCurrentMusicWindowContent(); }
MusicView& view() { return content().GetMusicView(); }
bool has_view() { return DocumentInFront() && GetCurrentMusicWindowContent(); }
bool in_page_view() { return has_view() && GetTmxView() == kPageView; }

void to_scroll_view() {
    if (GetChosenTool() == TTID_PageLayout) SetCurrentTool(TTID_Selection);  // it works on pages alone
    SetTmxView(kScrollingView);
}

void toggle_pages_in_rows() {
    PageInRows = !PageInRows;
    AllWindowsDo([](DocumentWindow& window) { window.GetMusicView().Reset(); });
}

void recompute() {
    notices::times_changed(true);
    notices::times_settled(false);
    DoRedrawMusic(true);
}

void toggle_colors() {
    SetUseOrvenaColoring(!GetUseOrvenaColoring());
    NewUpdateMusicView(kUpdateAllDocuments);
    RefreshPalettes();
}

// An option that the document keeps.
void change_option(int32_t undo_name, void (*change)()) {
    const shell::ToolAside aside(view());
    Edit edit(undo_name);
    change();
    PackGlobals();
    edit.end();
    NewUpdateMusicView(kUpdateSoon);
}

void toggle_active_layer_only() {
    change_option(kUndoShowActiveLayerOnly, [] { SetShowCurrentLayerOnly(!GetShowCurrentLayerOnly()); });
}

void toggle_concert_pitch() {
    change_option(kUndoDisplayInConcertPitch, [] { uDOTRANSPOSE = !uDOTRANSPOSE; });
}

CommandRule kind_of_view(Command code, TMXVIEW kind, void (*run)()) {
    return {code, run, has_view, [kind] { return has_view() && GetTmxView() == kind; }};
}

CommandRule zoom_to(Command code, int16_t percent) {
    return {code, [percent] { ScaleMusicView(percent); }, has_view,
            [percent] { return has_view() && GetViewPercent() == percent; }};
}

CommandRule custom_zoom(Command code, const int16_t& percent, int32_t title) {
    return {code, [&percent] { ScaleMusicView(percent); }, has_view,
            [&percent] { return has_view() && GetViewPercent() == percent; },
            [&percent, title] { return platform::fill_text(HardGetString(title), {percent}); }};
}

// What every page view paints beside the music.
CommandRule page_aid(Command code, bool& shown) {
    const auto toggle = [&shown] {
        shown = !shown;
        NewUpdateMusicView(uint16_t{kUpdateAllDocuments} | kReplay);
    };
    return {code, toggle, in_page_view, [&shown] { return shown; }};
}

CommandRule layer(Command code, int16_t number) {
    return {code, [number] { LayerSwitch(number); }, has_view,
            [number] { return has_view() && view().layer() == number; }};
}

CommandRule unit(Command code, EUNIT chosen) {
    const auto choose = [chosen] {
        UnitsOfMeasurement = chosen;
        for (DocumentWindow* window : DocumentWindow::all()) window->content().SyncRulers();
        CurrentTool().DoUnitsChanged();
    };
    return {.code = code, .run = choose, .checked = [chosen] { return UnitsOfMeasurement == chosen; }};
}

bool rulers_show() { return has_view() && content().GetRulersShowing(); }
bool message_bar_shows() { return has_view() && content().GetMessageBarShowing(); }

const Commands kViewCommands{
    kind_of_view(command("VwPg"), kPageView, [] { SetTmxView(kPageView); }),
    kind_of_view(command("VwSc"), kScrollingView, to_scroll_view),
    {command("MlPg"), toggle_pages_in_rows, in_page_view, [] { return PageInRows; }},
    {command("VwHm"), [] { view().Home(ShiftHeld()); }, has_view},
    {command("VwRd"), [] { DoRedrawMusic(true); }, has_view},
    {command("VwRe"), recompute, has_view},

    {command("VZin"), [] { ScaleMusicView(GetNextHigherViewPercent(GetViewPercent())); }, has_view},
    {command("VZou"), [] { ScaleMusicView(GetNextLowerViewPercent(GetViewPercent())); }, has_view},
    {command("V%La"), [] { ScaleMusicView(GetPreviousViewPercent()); }, has_view},
    {command("FtPg"), [] { DoFitPageInWindow(false); }, in_page_view},
    {command("FtWd"), [] { DoFitPageInWindow(true); }, in_page_view},
    zoom_to(command("V50 "), 50),
    zoom_to(command("V75 "), 75),
    zoom_to(command("V100"), 100),
    zoom_to(command("V200"), 200),
    zoom_to(command("V400"), 400),
    custom_zoom(command("VZm1"), CustomViewPercent[0], kCustomZoom1Item),
    custom_zoom(command("VZm2"), CustomViewPercent[1], kCustomZoom2Item),
    custom_zoom(command("VZm3"), CustomViewPercent[2], kCustomZoom3Item),

    layer(command("Lyr1"), 0),
    layer(command("Lyr2"), 1),
    layer(command("Lyr3"), 2),
    layer(command("Lyr4"), 3),
    {command("ActL"), toggle_active_layer_only, has_view, GetShowCurrentLayerOnly},
    {command("DiCP"), toggle_concert_pitch, has_view, [] { return has_view() && !uDOTRANSPOSE; }},
    {.code = command("VwDC"), .run = toggle_colors, .checked = GetUseOrvenaColoring},

    {.code = command("ShRu"),
     .run = [] { content().ShowRulers(!rulers_show()); },
     .enabled = has_view,
     .text = [] { return HardGetString(rulers_show() ? kHideRulersItem : kShowRulersItem); }},
    {command("MsgB"), [] { content().ShowMessageBar(!message_bar_shows()); }, has_view, message_bar_shows},

    page_aid(command("Marg"), ShowPageMargins),
    page_aid(command("SyLk"), ShowSystemLocks),

    unit(command("UnEv"), kUnitOVPUs),
    unit(command("UnIn"), kUnitInches),
    unit(command("UnCm"), kUnitCentimeters),
    unit(command("UnPt"), kUnitPoints),
    unit(command("UnPi"), kUnitPicas),
    unit(command("UnSp"), kUnitSpaces),
};

}  // namespace

void DoRedrawMusic(bool anew) {
    AllDocumentMusicViewsDo(
        [anew](DocumentWindow& window) { window.GetMusicView().Redraw(anew ? kDrawAnew : kReplay); });
}
