#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"
#include "engine/records/rectangles.h"

namespace platform {
class Canvas;
}

// Pictures by number: resources/icons/picture-NUMBER.svg or .png. One that is missing shows nothing.

// On a button or a picture item.
void SetDlgItemPictID(EDLG dialog, int16_t item, int16_t picture);

// As large as fits into the rectangle, in its middle.
void PlotPICT(platform::Canvas& canvas, int16_t picture, const EHRECT& rect);
