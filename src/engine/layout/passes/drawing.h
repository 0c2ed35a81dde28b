#pragma once

#include <cstdint>

#include "engine/records/units.h"

class EPage;
class KeptSystems;
struct ERECT;
struct SSYSINFO;

// The passes that draw a page or the scroll view, and fill its cache with systems, cells and reports. They
// record into the display list that records, if one does; within a MeasureScope they leave no ink.
//
// An area is what needs drawing, on the page as it is drawn (OVPU with all zoom); null is everything.
// False when there is nothing to draw, and within another of these passes.

// How a page pass uses the layout. Any other mode files systems and cells only.
enum RECALC_MODE : int32_t { kShowLayout = 0 };

// The page that SetPageNum named, with the document scaling as its zoom; its lower left corner is the origin.
// Without `draw` only systems and cells, of the layout as it is stored. A page is recorded whole.
bool DrawPage(EPage& page, uint16_t list, const ERECT* area, bool draw, RECALC_MODE mode = kShowLayout);
// Into the page's own list, which records: only the systems that aren't kept.
bool DrawPage(EPage& page, uint16_t list, KeptSystems& kept);
// Empties the cache, and files the systems and cells of a page.
bool InitPageIMT(EPage& page, int16_t number, uint16_t list);

// One endless system from a measure on, as far as the right edge of the area. The origin is the left end of
// its top; names and brackets stand left of it.
bool DrawScrollView(EPage& page, int16_t measure, const ERECT* area, uint16_t list, int16_t percent,
                    KeptSystems* kept = nullptr);

// Draws a measure of a drawn page again, on one staff or on all (0), in its place and with the same cells.
// Its objects of before are taken out of a list that records. False when the page doesn't show it.
bool RedrawMeasure(EPage& page, int16_t staff, int16_t measure);
