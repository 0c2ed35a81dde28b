#pragma once

#include <cstdint>
#include <functional>

#include "engine/records/alignment.h"
#include "engine/records/points.h"

class CellPass;
class EPage;
struct ERECT;
struct MeasTextAssign;
struct PageTextAssign;

// Text blocks on pages and in measures. Both passes draw and file them; notes for whoever edits show on the
// screen alone.

// At the scale of the page.
void DrawPageTexts(EPage& page);
void DrawMeasureTexts(const CellPass& cell);

// What the offsets of a page's text count from.
EPOINT GetPageTextBlockRefPt(const PageTextAssign& text, const ERECT& margins, const ERECT& paper,
                             bool right_page);

// Where a text hangs, at the scale of its page or its staff.
EPOINT GetPageTextPlace(const PageTextAssign& text, const EPage& page);
HRZALIGN GetPageTextAlignment(const PageTextAssign& text, bool right_page);
EPOINT GetMeasureTextPlace(const CellPass& cell, const MeasTextAssign& text);

// Those that a page shows, with the numbers that they stand under.
void ForEachPageText(int16_t page,
                     const std::function<void(const PageTextAssign&, uint16_t record, int16_t index)>& use);
