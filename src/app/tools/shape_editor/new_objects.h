#pragma once

#include "app/tools/shape_editor/shape_tools.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/score/staves/staff_groups.h"

// What new objects look like.
inline ORVENAFONT SD_DefFont;
inline OFIX SD_DefLineWidth = 256;
inline bool SD_DoDashLine = false;  // with the document's SD_DefDashOn and SD_DefDashOff
inline int16_t SD_DefGray = -1;     // percent of white; negative: not filled
inline bool SD_SolidFill = true;
inline LINECAP SD_DefLineCaps;
inline BracketType SD_CurBracket = kPianoBrace;

// How large rectangles, ellipses and graphics are drawn at their whole size, and how long curves are.
inline constexpr OVPU kNewObjectSize = 288;

// Inserts an instruction with its values. Answers its index, or -1 when the path is full.
int32_t InsertPathValues(EGraphicsPath& path, int32_t index, PathCode code,
                         std::initializer_list<PATHDATA> values);

// Inserts an empty object for a tool, at its whole size. Answers the index of its end, where what it draws
// goes; -1 when the path is full.
int32_t NewPathObject(EGraphicsPath& path, ShapeTool tool, int32_t index, EPOINT place);
// How a filled object ends.
PathCode EndOfFilledObject();
