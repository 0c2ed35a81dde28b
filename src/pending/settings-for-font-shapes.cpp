#include "app/settings/fonts/asks.h"

// The editor for the shapes of music fonts is missing. The button that opens it is disabled in dialog 443.
bool FontAnnotationDialog(WindowRef) { return false; }
