#pragma once

#include <cstdint>
#include <functional>

#include "app/shell/tool_messages.h"
#include "engine/records/tools.h"

class HitList_Item;
struct DOCUNDOINFO;
struct TM_ITEM_CONTEXTMENU_COMMAND_DATA;
struct TM_ITEM_CONTEXTMENU_DISPLAY_DATA;
struct TM_ITEM_DRAG_BEGIN_DATA;
struct TM_ITEM_DRAG_DATA;
struct TM_ITEM_DRAG_END_DATA;
struct TM_ITEM_NUDGE_DATA;
namespace platform {
struct Menu;
}

// What can be said to a tool: CurrentTool().DoMouseClick(click). Every message answers whether the tool took
// it, and reaches the handler of its name only while a tool is open and the selected window has the focus.
// Tools derive from TamsorTool (app/tools/tool.h) and override the handlers that they need.
class ToolReceiver {
public:
    // What the rest of the program knows about a tool.
    struct Traits {
        TMXTOOLID id = TTID_None;
        int16_t menu = 0;             // on the bar while the tool is open; 0: none
        bool whole_measures = false;  // opening it widens the selected region to whole measures
        bool keeps_region = false;    // else opening it clears the region
        bool studio_staves = false;   // the region may hold staves that only the studio view shows
        bool shows_region = false;    // the views highlight it while the tool is chosen
    };

    virtual ~ToolReceiver() = default;
    ToolReceiver(const ToolReceiver&) = delete;
    ToolReceiver& operator=(const ToolReceiver&) = delete;

    const Traits& traits() const { return traits_; }
    TMXTOOLID id() const { return traits_.id; }

    // Of the buttons on a tool's own palettes: whether one works, and is shown; whether it looks pressed,
    // which by default the one chosen last on its palette does.
    virtual bool OffersButton(TMXTOOLID) const { return true; }
    virtual bool IsButtonOn(TMXTOOLID button) const;

    // ---- Opening and closing; the shell goes through current_tool.h

    virtual bool DoToolInit(TOOL_INIT_MODE mode) = 0;
    virtual bool DoToolExit(TOOL_INIT_MODE mode) = 0;
    // Suspends and resumes the tool, so that it looks at everything anew.
    bool Reset();
    virtual void DoMenuShowHide(bool show) = 0;

    // ---- The program and its windows

    bool DoActivateApp() { return Send(&Self::DoActivateAppHandler); }
    bool DoDeactivateApp() { return Send(&Self::DoDeactivateAppHandler); }
    // A held key lends the mouse to scrolling or zooming, and gives it back.
    bool DoAltToolInit() { return Send(&Self::DoAltToolInitHandler); }
    bool DoAltToolExit() { return Send(&Self::DoAltToolExitHandler); }
    bool DoSaveFilePrepare() { return Send(&Self::DoSaveFilePrepareHandler); }
    bool DoUnitsChanged() { return Send(&Self::DoUnitsChangedHandler); }
    bool DoTimerEvent(int32_t timer) { return Send(&Self::DoTimerEventHandler, timer); }
    bool DoInitMidi() { return Send(&Self::DoInitMidiHandler); }
    bool DoExitMidi() { return Send(&Self::DoExitMidiHandler); }
    bool DoClickPlayPrepare() { return Send(&Self::DoClickPlayPrepareHandler); }
    bool DoClickPlayDone() { return Send(&Self::DoClickPlayDoneHandler); }

    // ---- Menus and palettes

    bool DoAdjustMenus(platform::Menu& menu) { return Send(&Self::DoAdjustMenusHandler, menu); }
    bool DoMenu(const TM_MENU_DATA& command) { return Send(&Self::DoMenuHandler, command); }
    bool DoMenuDone(const TM_MENU_DATA& command) { return Send(&Self::DoMenuDoneHandler, command); }
    bool DoSelectAll() { return Send(&Self::DoSelectAllHandler); }
    bool DoPaletteClick(const TM_PALETTE_DATA& click) { return Send(&Self::DoPaletteClickHandler, click); }
    bool DoPaletteDoubleClick(const TM_PALETTE_DATA& click) {
        return Send(&Self::DoPaletteDoubleClickHandler, click);
    }

    // ---- Keys and mouse

    // Whether the tool claims the key before the menus see it.
    bool DoKeyDownSearch(const TM_KEYDOWN_DATA& key) { return Send(&Self::DoKeyDownSearchHandler, key); }
    bool DoKeyDown(const TM_KEYDOWN_DATA& key) { return Send(&Self::DoKeyDownHandler, key); }
    bool DoKeyUp(const TM_KEYDOWN_DATA& key) { return Send(&Self::DoKeyUpHandler, key); }
    // One of the tool's own commands, as if its key was typed.
    bool DoKeyDownCommand(uint32_t command) { return Send(&Self::DoKeyDownCommandHandler, command); }
    bool DoMouseClick(const TM_MOUSECLICK_DATA& click) { return Send(&Self::DoMouseClickHandler, click); }
    bool DoRightMouseUp(const TM_MOUSECLICK_DATA& click) { return Send(&Self::DoRightMouseUpHandler, click); }
    // The mouse moved over the music.
    bool DoSetCursor(EHPOINT mouse) { return Send(&Self::DoSetCursorHandler, mouse); }
    bool DoMouseEnteredWindow() { return Send(&Self::DoMouseEnteredWindowHandler); }
    bool DoMouseExitedWindow() { return Send(&Self::DoMouseExitedWindowHandler); }

    // ---- The view

    // Around the drawing of a page into its display list.
    bool DoBuildPrepare() { return Send(&Self::DoBuildPrepareHandler); }
    bool DoBuildDone() { return Send(&Self::DoBuildDoneHandler); }
    // Around an update of what is in sight.
    bool DoPreUpdate(UPDATE_MODE mode) { return Send(&Self::DoPreUpdateHandler, mode); }
    bool DoUpdateBegin() { return Send(&Self::DoUpdateBeginHandler); }
    bool DoUpdateDone() { return Send(&Self::DoUpdateDoneHandler); }
    bool DoPostUpdate() { return Send(&Self::DoPostUpdateHandler); }
    // The TMXVIEW that comes.
    bool DoChangeView(int32_t view) { return Send(&Self::DoChangeViewHandler, view); }
    bool DoScroll(bool flag) { return Send(&Self::DoScrollHandler, flag); }
    bool DoViewPerc(int16_t percent) { return Send(&Self::DoViewPercHandler, percent); }

    // ---- The document

    bool DoLayerChangePrepare(int16_t layer) { return Send(&Self::DoLayerChangePrepareHandler, layer); }
    bool DoLayerChangeDone(int16_t layer) { return Send(&Self::DoLayerChangeDoneHandler, layer); }
    bool DoRegionChangePrepare() { return Send(&Self::DoRegionChangePrepareHandler); }
    bool DoRegionChangeDone() { return Send(&Self::DoRegionChangeDoneHandler); }
    bool DoUndoPrepare(const DOCUNDOINFO& step) { return Send(&Self::DoUndoPrepareHandler, step); }
    bool DoUndoDone(const DOCUNDOINFO& step) { return Send(&Self::DoUndoDoneHandler, step); }
    bool DoRedoPrepare(const DOCUNDOINFO& step) { return Send(&Self::DoRedoPrepareHandler, step); }
    bool DoRedoDone(const DOCUNDOINFO& step) { return Send(&Self::DoRedoDoneHandler, step); }
    // To the tool that made the step, open or not.
    bool DoUndone(const DOCUNDOINFO& step) { return SendAlways(&Self::DoUndoneHandler, step); }
    bool DoRedone(const DOCUNDOINFO& step) { return SendAlways(&Self::DoRedoneHandler, step); }
    bool DoWordExtDisplayInit() { return Send(&Self::DoWordExtDisplayInitHandler); }
    bool DoWordExtEditInit() { return Send(&Self::DoWordExtEditInitHandler); }

    // ---- From the selection tool, to the tool of an item

    bool DoSelectItem(const HitList_Item& item) { return Send(&Self::DoSelectItemHandler, item); }
    bool DoSelectToolSwitch(const HitList_Item& item) { return Send(&Self::DoSelectToolSwitchHandler, item); }
    bool DoDragItemPrepare(TM_ITEM_DRAG_BEGIN_DATA& drag) {
        return Send(&Self::DoDragItemPrepareHandler, drag);
    }
    bool DoDragItem(const TM_ITEM_DRAG_DATA& drag) { return Send(&Self::DoDragItemHandler, drag); }
    bool DoDragItemDone(TM_ITEM_DRAG_END_DATA& drag) { return Send(&Self::DoDragItemDoneHandler, drag); }
    bool DoNudgeItem(const TM_ITEM_NUDGE_DATA& nudge) { return Send(&Self::DoNudgeItemHandler, nudge); }
    bool DoDelete(const HitList_Item& item) { return Send(&Self::DoDeleteHandler, item); }
    bool DoClear(const HitList_Item& item) { return Send(&Self::DoClearHandler, item); }
    bool DoItemContextMenuDisplay(TM_ITEM_CONTEXTMENU_DISPLAY_DATA& menu) {
        return Send(&Self::DoItemContextMenuDisplayHandler, menu);
    }
    bool DoItemContextMenuCommand(const TM_ITEM_CONTEXTMENU_COMMAND_DATA& command) {
        return Send(&Self::DoItemContextMenuCommandHandler, command);
    }

protected:
    explicit ToolReceiver(const Traits& traits) : traits_(traits) {}

    // Runs the handler if the message may reach the tool now; else answers false.
    virtual bool Dispatch(const std::function<bool()>& handler, bool needs_open_tool) = 0;

    virtual bool DoActivateAppHandler() { return false; }
    virtual bool DoDeactivateAppHandler() { return false; }
    virtual bool DoAltToolInitHandler() { return false; }
    virtual bool DoAltToolExitHandler() { return false; }
    virtual bool DoSaveFilePrepareHandler() { return false; }
    virtual bool DoUnitsChangedHandler() { return false; }
    virtual bool DoTimerEventHandler(int32_t /*timer*/) { return false; }
    virtual bool DoInitMidiHandler() { return false; }
    virtual bool DoExitMidiHandler() { return false; }
    virtual bool DoClickPlayPrepareHandler() { return false; }
    virtual bool DoClickPlayDoneHandler() { return false; }

    virtual bool DoAdjustMenusHandler(platform::Menu&) { return false; }
    virtual bool DoMenuHandler(const TM_MENU_DATA&) { return false; }
    virtual bool DoMenuDoneHandler(const TM_MENU_DATA&) { return false; }
    virtual bool DoSelectAllHandler() { return false; }
    virtual bool DoPaletteClickHandler(const TM_PALETTE_DATA&) { return false; }
    virtual bool DoPaletteDoubleClickHandler(const TM_PALETTE_DATA&) { return false; }

    virtual bool DoKeyDownSearchHandler(const TM_KEYDOWN_DATA&) { return false; }
    virtual bool DoKeyDownHandler(const TM_KEYDOWN_DATA&) { return false; }
    virtual bool DoKeyUpHandler(const TM_KEYDOWN_DATA&) { return false; }
    virtual bool DoKeyDownCommandHandler(uint32_t /*command*/) { return false; }
    virtual bool DoMouseClickHandler(const TM_MOUSECLICK_DATA&) { return false; }
    virtual bool DoRightMouseUpHandler(const TM_MOUSECLICK_DATA&) { return false; }
    virtual bool DoSetCursorHandler(EHPOINT) { return false; }
    virtual bool DoMouseEnteredWindowHandler() { return false; }
    virtual bool DoMouseExitedWindowHandler() { return false; }

    virtual bool DoBuildPrepareHandler() { return false; }
    virtual bool DoBuildDoneHandler() { return false; }
    virtual bool DoPreUpdateHandler(UPDATE_MODE) { return false; }
    virtual bool DoUpdateBeginHandler() { return false; }
    virtual bool DoUpdateDoneHandler() { return false; }
    virtual bool DoPostUpdateHandler() { return false; }
    virtual bool DoChangeViewHandler(int32_t /*view*/) { return false; }
    virtual bool DoScrollHandler(bool /*flag*/) { return false; }
    virtual bool DoViewPercHandler(int16_t /*percent*/) { return false; }

    virtual bool DoLayerChangePrepareHandler(int16_t /*layer*/) { return false; }
    virtual bool DoLayerChangeDoneHandler(int16_t /*layer*/) { return false; }
    virtual bool DoRegionChangePrepareHandler() { return false; }
    virtual bool DoRegionChangeDoneHandler() { return false; }
    virtual bool DoUndoPrepareHandler(const DOCUNDOINFO&) { return false; }
    virtual bool DoUndoDoneHandler(const DOCUNDOINFO&) { return false; }
    virtual bool DoRedoPrepareHandler(const DOCUNDOINFO&) { return false; }
    virtual bool DoRedoDoneHandler(const DOCUNDOINFO&) { return false; }
    virtual bool DoUndoneHandler(const DOCUNDOINFO&) { return false; }
    virtual bool DoRedoneHandler(const DOCUNDOINFO&) { return false; }
    virtual bool DoWordExtDisplayInitHandler() { return false; }
    virtual bool DoWordExtEditInitHandler() { return false; }

    virtual bool DoSelectItemHandler(const HitList_Item&) { return false; }
    virtual bool DoSelectToolSwitchHandler(const HitList_Item&) { return false; }
    virtual bool DoDragItemPrepareHandler(TM_ITEM_DRAG_BEGIN_DATA&) { return false; }
    virtual bool DoDragItemHandler(const TM_ITEM_DRAG_DATA&) { return false; }
    virtual bool DoDragItemDoneHandler(TM_ITEM_DRAG_END_DATA&) { return false; }
    virtual bool DoNudgeItemHandler(const TM_ITEM_NUDGE_DATA&) { return false; }
    virtual bool DoDeleteHandler(const HitList_Item&) { return false; }
    virtual bool DoClearHandler(const HitList_Item&) { return false; }
    virtual bool DoItemContextMenuDisplayHandler(TM_ITEM_CONTEXTMENU_DISPLAY_DATA&) { return false; }
    virtual bool DoItemContextMenuCommandHandler(const TM_ITEM_CONTEXTMENU_COMMAND_DATA&) { return false; }

private:
    using Self = ToolReceiver;

    bool Send(auto handler, auto&... data) {
        return Dispatch([&] { return (this->*handler)(data...); }, true);
    }
    bool SendAlways(auto handler, auto&... data) {
        return Dispatch([&] { return (this->*handler)(data...); }, false);
    }

    const Traits traits_;
};
