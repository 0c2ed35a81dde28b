#pragma once

// What the platform needs from rooms above it; they define it.

// Takes back what the documents' open edits have changed so far, after a handler failed in the middle.
// False when there was none.
bool RollBackOpenEdits();
