#pragma once

#include <cstdint>

#include "engine/records/points.h"

class CellPass;
class EPage;
struct ERECT;
struct PageTextAssign;

// Text blocks on pages and in measures. Both passes draw and file them; notes for whoever edits show on the
// screen alone.

// At the scale of the page.
void DrawPageTexts(EPage& page);
void DrawMeasureTexts(const CellPass& cell);

// What the offsets of a page's text count from.
EPOINT GetPageTextBlockRefPt(const PageTextAssign& text, const ERECT& margins, const ERECT& paper,
                             bool right_page);
