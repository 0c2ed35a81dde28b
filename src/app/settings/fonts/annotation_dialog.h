#pragma once

#include "app/dialogs/handle.h"

// Edits how far the characters of a music font reach, and keeps that in files of the program. Pages are drawn
// anew when something was stored. True after OK.
bool FontAnnotationDialog(WindowRef parent);
