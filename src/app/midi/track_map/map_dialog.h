#pragma once

#include "app/dialogs/handle.h"

class MidiFile;

// Shows which tracks of the file go to which staves, and lets a person change that. False, and nothing
// changes, when that is cancelled.
bool MTrkInfo_dialog(WindowRef parent, MidiFile& reader);
