#pragma once

#include <cstdint>

#include "engine/records/points.h"
#include "engine/records/rectangles.h"
#include "engine/reports/hit_list.h"

class ENTREPORT;
class EPage;
class GraphicGroup;
class IMTRACKER;
class Report_Object;
enum HILITE_TYPE : int32_t;

// ---- engine/engraving

// Ties that are being gathered look for their ends among the entries.
void LogTieEntryReport(const ENTREPORT& report);

// ---- engine/layout

// Draws a staff in a measure without ink, into a page of its own. False when there is no such measure or
// staff, and within another drawing of this kind.
bool BuildEntryReports(int16_t staff, int16_t measure, EPage& out);
// Another number after each change of a record in the current document.
uint32_t GetChangeCount();

// ---- app/pictures

GraphicGroup* NewGraphicGroup(EPage& page);
void DeleteGraphicGroup(GraphicGroup* group);
bool HitTestGraphics(GraphicGroup& group, const ERECT& hit, HitList& hits);
// The placed picture that a report of one stands for; null when it is none, or gone.
Report_Object* FindGraphic(GraphicGroup& group, const Report_Object& probe);

// ---- app/shell and app/tools: the view that shows the current page

EHRECT GetMusicRect();            // in the window
DUNIT GetSelectionHandleWidth();  // of the squares that tools take things by
DUNIT GetSelectionHandleHeight();
// Marks a drawn thing: its object in the display list, or without one its bounds.
void ShowHighlight(const EBOUNDRECT& bounds, uint32_t object, HILITE_TYPE type);
// Selects the staff in the measure, or takes that selection away.
void HighlightCell(const IMTRACKER& cell, bool on);
