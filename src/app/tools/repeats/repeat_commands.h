#pragma once

#include <cstdint>

class Edit;

// Makes, aligns and deletes the repeats of whole measures. Most of it is reached by the codes of menu 18018.

// Asks which bar: a forward one at the first measure, or a backward one at the last.
void NewRepeat(int16_t first, int16_t last);
void CreateRepeatWithDialogForCurrentRegion();

// Inside the caller's Edit: the bracket stands where the document's options put it. Its places on single
// staves stay.
void ResetBackwardBracket(int16_t measure);
void ResetEndingBracket(int16_t measure);

// A bar that closed it with "always" repeats once from now on: nothing else would lead on.
void DeleteEnding(int16_t measure);

// After repeats came or went in these measures: ends the edit and has the result shown.
void FinishRepeatEdit(Edit& edit, int16_t first, int16_t last);
