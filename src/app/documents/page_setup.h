#pragma once

#include "app/settings/page_sizes.h"

struct PAGEFORMAT;

// The page format of a new score. Nothing here lays out, or stores the document's options.

// The paper and its margins, alike on all pages.
void SetupPageLayout(PAGEFORMAT& format, const PageSize& size, bool one_instrument);

// Moves the staves below one down; below the last, the next system.
void AddRoomBelowStaff(int16_t staff, OVPU room);
// Until the first one fits on its page.
void ShrinkSystemsToFitOne();
