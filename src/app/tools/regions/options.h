#pragma once

#include "app/settings/pages/asks.h"  // GetUpdatePageFormatForScore

// Stored settings of the tools for staves and pages. What happens where staff styles conflict is asked with
// GetStyleConflictAction (engine/score/asks.h).

inline bool ShowStyleConflictWarning = true;
inline bool ShowRedefinePagesMessage = true;
inline bool PageEditDlgShowing = false, SysEditDlgShowing = false;  // when the program last ended

void SetUpdatePageFormatForScore(bool on);
