#pragma once

#include <cstdint>

#include "app/tools/baselines/baseline_window.h"

// What a person has chosen for the expression tool; all of it outlives the program.

bool GetShowExpressionBaselines();
void SetShowExpressionBaselines(bool show);

// Which expression a metatool key stands for.
enum EXPR_METATOOL_MODE : int32_t { kUsualExprMetatools = 2 };
EXPR_METATOOL_MODE GetExprMetatoolMode();
void SetExprMetatoolMode(EXPR_METATOOL_MODE mode);

// New expressions hang on notes, else on measures; IsExprNoteAttached answers (settings/choosers/asks.h).
void SetExprNoteAttached(bool on_notes);

// The strips that drag the baselines above and below a staff.
inline BASELINE_WINDOW ExprAboveBaseLineWindow, ExprBelowBaseLineWindow;
