#pragma once

#include <cstdint>

// What dialogs and their display windows are told. Both words of a message are as wide as a pointer.
// The toolkit does for itself what these were for, so they are never sent: WM_MOVE, WM_SETREDRAW, WM_SIZING,
// and the codes for outlines, borders, zooming and growing.

enum DialogMessage : unsigned {
    WM_CREATE = 1,  // to display windows
    WM_DESTROY = 2,
    WM_MOVE = 3,        // to display windows: top high, left low
    WM_SIZE = 5,        // lParam: width low, height high
    WM_ACTIVATE = 6,    // wParam: 1 active, 0 not
    WM_SETFOCUS = 7,    // to display windows
    WM_KILLFOCUS = 8,   // to display windows
    WM_ENABLE = 10,     // to display windows: wParam 1 or 0
    WM_SETREDRAW = 11,  // to lists
    WM_PAINT = 15,      // to display windows: lParam is the address of the platform::Canvas
    WM_CLOSE = 16,
    WM_ERASEBKGND = 20,   // to display windows, before WM_PAINT, with the same canvas
    WM_SHOWWINDOW = 24,   // wParam: 1 is about to show, 0 to hide
    WM_SETCURSOR = 32,    // wParam: the control under the mouse or 0, lParam: the point; 1: the cursor is set
    WM_DRAWITEM = 43,     // lParam: the address of a DRAWITEMSTRUCT
    WM_GETDLGCODE = 135,  // answers kWantsAllKeys, kIsDefaultButton
    WM_KEYDOWN = 256,     // wParam: the key, lParam: the address of the platform::Event
    WM_CHAR = 258,        // wParam: the character; Return and Enter are both 13
    WM_INITDIALOG = 272,  // lParam: the dialog's data; 1 leaves the first focus to us
    WM_COMMAND = 273,     // wParam: the item; lParam: a notify code in the high word, see command_notify
    WM_SYSCOMMAND = 274,  // wParam: SC_CLOSE
    WM_TIMER = 275,       // wParam: the timer's id
    WM_HSCROLL = 276,     // wParam: kLineUp ...; lParam: the item high, the new place low
    WM_VSCROLL = 277,     // also for each notch of the wheel, with the item below the mouse
    WM_PARENTNOTIFY = 278,
    WM_MOUSEMOVE = 512,    // to display windows that hold the mouse; wParam: modifiers, lParam: the point
    WM_LBUTTONDOWN = 513,  // wParam: the address of the platform::Event, lParam: the point
    WM_LBUTTONUP = 514,
    WM_LBUTTONDBLCLK = 515,
    WM_SIZING = 532,
    WM_PLAY = 1024,  // to dialogs: wParam is the rate, 1.0 is 0x10000
    WM_STOP = 1025,
    WM_GOTO = 1026,
    WM_GETCHECK = 1024,  // to display windows
    WM_SETCHECK = 1025,
    WM_SPIN = 3981,         // wParam: the control; lParam: the item high, 0 up or 1 down low
    MAC_SPECIFIC = 0xFFFF,  // wParam: one of the codes below
};

enum MacSpecificCode : intptr_t {
    MC_MESSAGES_WANTED = 1,  // lParam: the address of the uint32_t flags below; 1: they were changed
    MC_ADJUSTMENUS = 3,
    MC_OUTLINE_DEFPUSHBUTTON = 4,
    MC_GET_DEFPUSHBUTTON = 5,  // answers the item; 0: none
    MC_ZOOM = 6,
    MC_GROW = 7,
    MC_DONT_LOSE_FOCUS = 10,  // lParam: from high, to low; 1: the focus stays
    MC_CAN_HAVE_FOCUS = 11,   // lParam: the item; 1: it takes the focus
    MC_PRE_DESTROY = 12,
    MC_CDEF_MESSAGE = 13,
    MC_DRAW_BORDER = 14,
};

// What a dialog wants to be asked or told, and what the layer does for it.
enum MessagesWanted : uint32_t {
    MC_MS_PARENTNOTIFY = 0x008,
    MC_MS_VALIDATION = 0x010,
    MC_MS_AUTOCHECKBOXES = 0x020,  // for dialogs of the program, unless they decline
    MC_MS_DEAD_CMD_KEYS = 0x040,
    MC_MS_CAN_HAVE_FOCUS = 0x080,
    MC_MS_ALL_CLICKS = 0x100,
    MC_MS_AUTORADIOS = 0x200,  // for dialogs of the program, unless they decline
};

// Notify codes of WM_COMMAND.
inline constexpr int kItemHit = 0;
inline constexpr int kDoubleClicked = 2;       // in a list or a table
inline constexpr int kButtonClickedAgain = 5;  // a double click on a radio button
inline constexpr int kPopupOpens = 7;
inline constexpr int kGotFocus = 0x200;
inline constexpr int kLostFocus = 0x201;

// Answers to WM_GETDLGCODE.
inline constexpr intptr_t kWantsAllKeys = 4;
inline constexpr intptr_t kIsDefaultButton = 0x10;

inline constexpr intptr_t SC_CLOSE = 0xF060;

// Codes of WM_HSCROLL and WM_VSCROLL.
enum ScrollCode : intptr_t { kLineUp, kLineDown, kPageUp, kPageDown, kThumbPosition };

// The arrows of WM_SPIN.
enum SpinArrow : int16_t { kSpinUp, kSpinDown };

// Two 16-bit numbers in one word: a point is x low and y high, a size its width low and its height high.
constexpr intptr_t pack_words(int low, int high) {
    return static_cast<int32_t>(static_cast<uint32_t>(static_cast<uint16_t>(high)) << 16 |
                                static_cast<uint16_t>(low));
}
constexpr int16_t low_word(intptr_t word) { return static_cast<int16_t>(word); }
constexpr int16_t high_word(intptr_t word) { return static_cast<int16_t>(word >> 16); }

// The second word of a WM_COMMAND that comes from a menu; the first is then the command.
inline constexpr intptr_t kMenuCommand = 1;
constexpr bool is_menu_command(intptr_t lParam) { return lParam == kMenuCommand; }

// The notify code of a WM_COMMAND.
constexpr int command_notify(intptr_t lParam) { return static_cast<uint16_t>(lParam >> 16); }
