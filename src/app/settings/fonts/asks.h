#pragma once

#include "app/dialogs/handle.h"

// What the dialogs for fonts need of one that isn't built yet.

// Edits what is known of the shapes of a music font; whether anything changed.
bool FontAnnotationDialog(WindowRef parent);
