#pragma once

// What the dialogs for pages and systems need from the tools; they define it.

// Whether changes of pages go into the page format too; never while a linked part is shown.
bool GetUpdatePageFormatForScore();
// Only the handles of the systems from AdjustSysStart to AdjustSysEnd stay active, and none selected.
void UpdateSelectedSystemHandles();
