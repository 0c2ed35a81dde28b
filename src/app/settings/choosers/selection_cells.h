#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

#include "app/settings/choosers/selection_dialog.h"
#include "platform/geometry.h"

class EGraphicsPath;
struct SSLINESTYLE;
namespace platform {
class Canvas;
}

// Definitions of the current document, drawn small on the white paper of a dialog's item.

// One of a kind that the selection dialog lists, with its number. False when there is none.
bool DrawObjectInRect(platform::Canvas& canvas, uint16_t number, int16_t kind, const platform::Rect& cell,
                      const SHAPE_USERDATA& data = {});

// What `draw` draws through the graphics context, in the middle of the rectangle: as large as fits, but at
// most so many times its size at 100 %. It is called twice.
void DrawToFit(platform::Canvas& canvas, const platform::Rect& rect, double most_zoom,
               const std::function<void()>& draw);

// These fill the rectangle one way or the other.
void DrawShapeInRect(platform::Canvas& canvas, int16_t shape, const platform::Rect& rect);
void DrawShapeInRect(platform::Canvas& canvas, EGraphicsPath& path, const platform::Rect& rect);
// Of the two texts in a line's centre, one that is named as `text` shows alone.
void DrawSmartLineInRect(platform::Canvas& canvas, const SSLINESTYLE& style, const platform::Rect& rect,
                         int text = -1);

// ---- in dots

struct CellSize {
    double width, height;
};
double CalcCellTextHeight();
// What a cell needs for any character of the font, and for any in the table of stem connections.
CellSize CalcFontDimensions(const ORVENAFONT& font);
CellSize CalcStemConnectionsDimensions();

int CountStemConnections();
