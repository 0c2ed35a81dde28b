#pragma once

#include "engine/records/points.h"
#include "engine/score/measures/measure_numbers.h"

struct SELECTIONS;
struct TMXREGION;

// Where single measure numbers stand, and whether they show. Each call but the first is one undoable step,
// and has the music drawn anew.

// Moves the selected numbers by so many dots, within the caller's Edit.
void AlterMeasureNumberPos(EHPOINT by);

NumberShown GetMeasNumbShow(const SELECTIONS& handle);

// Of the selected numbers.
void ShowHideMeasNumb(NumberShown shown);
// Hides them, and those that other regions of numbers have in the same places.
void DoForceHideMeasNumberSelection();
// They stand and show as their region says again.
void DoForceResetMeasNumberSelections();

// Of all numbers that a region's staves and measures can have.
void ShowMeasureNumbers(const TMXREGION& region);
// And of all in the places of the selected ones; the region may be empty.
void RestoreMeasureNumbers(const TMXREGION& region);
