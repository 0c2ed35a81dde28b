#pragma once

#include <cstdint>

// How selection and caret walk through the music of the current layer.

// One of the commands in kNavigation.
void ModifySelection(uint32_t command);

// To selectionEndPos in the selection's measure. It never adds a measure: behind the last one it waits at the
// barline.
void PutCaretBehindSelection();

// The nearest earlier measure that the staff shows by itself; 0 when there is none.
int16_t FindPreviousVisibleMeasure(int16_t staff, int16_t measure);
