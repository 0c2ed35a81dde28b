#pragma once

#include "platform/geometry.h"

namespace platform {
class Window;
}

// Puts a window into the middle of another one's screen, or of the main window's, a little above its centre.
void CenterWindow(platform::Window& window, const platform::Window* relative = nullptr);

// Gives a new document window a place where its title doesn't cover that of another one. `wished` is where it
// would stand alone; empty: the whole area of the documents. Answers its frame.
platform::Rect StaggerWindow(platform::Window& window, const platform::Rect& wished = {});

// Whether a palette, by its kind, is in sight when they are first shown.
void SetInitialFloatingWindowState(int kind, bool shown);
// Palettes go when no document is open, and come back as they were.
void TSLM_ShowFloatingWindows();
void TSLM_HideFloatingWindows();

// Closes the documents from front to back; false when one of them stays.
bool DisposeAllDocumentWindows();
