#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "app/dialogs/items/patch_group.h"

// What the dialogs need from rooms above them; they define it.

// A document window's timer has fired: the current tool is told.
void SendTimerToTool(int16_t timer);

// The current document's bookmarks that name a measure.
struct MeasureBookmark {
    int16_t measure;
    std::string name;
};
std::vector<MeasureBookmark> MeasureBookmarks();

// Fills these two popups of a dialog, either of which may be 0; null while MIDI doesn't run.
std::unique_ptr<PatchDevicePopups> MakePatchDevicePopups(EDLG dialog, int16_t device_item, int16_t patch_item,
                                                         int16_t channel);
