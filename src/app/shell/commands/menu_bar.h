#pragma once

#include <cstdint>

#include "platform/windows/menus.h"

// The menus that code names. resources/menus says what stands in them.
enum MenuNumber : int16_t {
    kProgramMenu = 128,
    kRecentFilesMenu = 200,
    kHelpMenu = 502,
    kToolMenu = 550,
    kWorksheetsMenu = 551,
    kFileMenu = 601,
    kEditMenu = 602,
    kUtilitiesMenu = 603,
    kViewMenu = 604,
    kOptionsMenu = 605,
    kMIDIMenu = 606,
    kWindowMenu = 607,
};

// Gives the items of a menu and its submenus their states: by the table of commands, then by the current
// tool. Happens by itself for the bar; a context menu of registered commands needs it before it opens.
void AdjustMenus(platform::Menu& menu);

// All menus of the bar, and their titles: for who starts or stops playback, or changes what is offered.
void AdjustMenuBar();

// Left of Window, until the program ends. No command of this edition stands in it.
void AddWorksheetsMenu();
bool HasWorksheetsMenu();
