#pragma once

#include <cstdint>

struct TMXMUSICPOINT;
struct TMXREGION;

// Commands that change music in bulk. Each asks what it needs to know, is one undoable step and has its
// result shown. They answer false, and nothing has changed, when they were cancelled, failed or had nothing
// to work on. Those that only menus start are reached by their codes, with DoMenuCommand.

bool MMEditClear(const TMXREGION& region);
bool MMEditDeleteMeas(const TMXREGION& region);
bool MMEditInsMeas(const TMXMUSICPOINT& before);
bool MMEditAddMeas();
