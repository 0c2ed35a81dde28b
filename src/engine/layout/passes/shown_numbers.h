#pragma once

#include "engine/records/points.h"

class CellPass;
class MeasNumbRegionList;
struct MeasNumbRegion;

// Draws and files the numbers that these regions show in a cell.
void DrawMeasureNumbers(const CellPass& cell, const MeasNumbRegionList& regions);

// Where a number has its baseline and the edge that it is aligned by.
EPOINT CalcMeasNumbPos(const MeasNumbRegion& region, const CellPass& cell);
