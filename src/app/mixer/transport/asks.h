#pragma once

#include <cstdint>

// What the playback controls and their dialogs need of the rooms above.

// ---- app/midi

// Records what a person plays, until she ends it: from the controls' current measure on, or from the cell
// that a tool has pointed to.
void EngageFlowtake(bool from_controls);
