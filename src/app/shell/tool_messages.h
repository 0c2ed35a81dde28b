#pragma once

#include <cstdint>

#include "engine/records/points.h"
#include "engine/records/tools.h"
#include "platform/event.h"

// What a tool is told about menus, keys and clicks. Plain values: the sender keeps them for one call.

// Why a tool is opened or closed.
enum TOOL_INIT_MODE : int32_t {
    kChangeTool = 0,   // another tool is chosen; its menu comes and goes with it
    kSuspendTool = 1,  // it is out of the way for a moment; only the outermost pair reaches it
    kBorrowTool = 2,   // another tool, which stays the open one, works on its items
};

// How much of the music in sight is about to be drawn again.
enum UPDATE_MODE : int32_t {
    kUpdateAll = 1,
    kUpdatePart = 2,
};

struct TM_MENU_DATA {
    // `with_keys`: with the modifiers that are held now.
    explicit TM_MENU_DATA(int32_t code, bool with_keys = false);

    int32_t code;  // a platform::Command
    bool option = false, shift = false, caps_lock = false, command = false, control = false;
};

struct TM_KEYDOWN_DATA {
    TM_KEYDOWN_DATA() = default;
    explicit TM_KEYDOWN_DATA(const platform::Event& key);

    // What the key types; for the keypad's Clear and decimal point their platform::Key.
    int32_t virtual_key = 0;
    // What it types without a modifier, letters as capitals.
    int16_t base_key = 0;
    bool option = false, shift = false, caps_lock = false, command = false, control = false;
    platform::Event event;
};

struct TM_MOUSECLICK_DATA {
    TM_MOUSECLICK_DATA() = default;
    explicit TM_MOUSECLICK_DATA(const platform::Event& press);

    EHPOINT point;              // in the music view
    bool double_click = false;  // a third quick click starts a new pair
    int16_t held_key = 0;       // the base key of what is held beside the modifiers; 0: nothing
    uint16_t held_key_code = 0;
    bool option = false, shift = false, caps_lock = false;
    platform::Event event;
};

// A tool or one of its buttons was chosen: on a palette, from a menu, or by the program.
struct TM_PALETTE_DATA {
    int16_t palette = 0;
    TMXTOOLID button = TTID_None;
    uint16_t modifiers = 0;
    bool opened_tool = false;  // another tool was open until then
};

// Between the places of a view and its whole dots.
EHPOINT ToEHPOINT(platform::Point place);
platform::Point ToViewPoint(EHPOINT place);
