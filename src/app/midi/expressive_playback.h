#pragma once

#include <cstdint>

// In which style a plug-in makes the document's playback lively.
enum ExpressiveStyle : int16_t { kNotExpressive = 1, kSwingingStyle = 5, kStandardStyle = 18 };

void SetExpressiveStyle(ExpressiveStyle style);
// A document without one gets it here, as a step that can be undone.
ExpressiveStyle EnsureExpressiveStyle();
// The plug-in, which must be there, writes its performance into the document, within the caller's Edit.
void ApplyExpressivePlayback();
