#pragma once

#include <cstdint>

// How selection and caret walk through the music of the current layer.

// One of the commands in kNavigation.
void ModifySelection(uint32_t command);

// The current layer is another one now: caret and selection follow.
void ChangeCaretLayer(int16_t layer_before);

// To selectionEndPos in the selection's measure. It never adds a measure: behind the last one it waits at the
// barline. While it is hidden it takes the height of the selected note, so that letters stay near that.
void PutCaretBehindSelection();
