#pragma once

#include <string_view>

#include "engine/records/rectangles.h"
#include "platform/geometry.h"

namespace platform {
class Canvas;
}

// Texts in dialogs, palettes and previews: UTF-8, in the font of the program's windows. Lengths are in dots.
// Lines are drawn on the canvas itself, and platform::beep() beeps.

struct TSL_SIZE {
    double width = 0, height = 0;
};
// False, and a size of 0, for a text that isn't valid.
bool TSL_GetTextExtentPoint(std::string_view text, TSL_SIZE& size);

enum TSL_DT_XALIGN : int32_t { kTextLeft = 0, kTextMiddle = 1, kTextRight = 2 };
enum TSL_DT_YALIGN : int32_t { kTextOnBaseline = 0, kTextBelowTop = 1, kTextHalfway = 2 };
enum TSL_DT_TRUNCATE : int32_t { kTextWhole = 0, kTextCutAtEnd = 1, kTextCutInMiddle = 2 };

// At a place: its baseline or its top.
void TSL_DrawText(platform::Canvas& canvas, double x, double y, std::string_view text,
                  TSL_DT_YALIGN align = kTextOnBaseline, platform::Color color = platform::kBlack);
// In a rectangle, whose top is the baseline with kTextOnBaseline. What is cut to its width ends in, or holds,
// an ellipsis; what isn't reaches out on both sides of the middle.
void TSL_DrawText(platform::Canvas& canvas, std::string_view text, const platform::Rect& rect,
                  TSL_DT_XALIGN x_align, TSL_DT_YALIGN y_align, TSL_DT_TRUNCATE truncate = kTextWhole,
                  platform::Color color = platform::kBlack);

struct TmxTextMetrics {
    double height, ascent, descent, leading;  // height: ascent and descent
    static TmxTextMetrics GetTmxTextMetrics();
};
