#pragma once

// Stored settings of the tools for staves and pages. What happens where staff styles conflict is asked with
// GetStyleConflictAction (engine/score/asks.h).

inline bool ShowStyleConflictWarning = true;
inline bool ShowRedefinePagesMessage = true;
inline bool PageEditDlgShowing = false, SysEditDlgShowing = false;  // when the program last ended

// Whether changes of pages go into the page format too; never while a linked part is shown.
bool GetUpdatePageFormatForScore();
void SetUpdatePageFormatForScore(bool on);
