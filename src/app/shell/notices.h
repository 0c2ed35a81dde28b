#pragma once

#include <cstdint>

#include "engine/containers/notice.h"

// What happens to documents and their windows.
namespace notices {

// The current document was made, opened or reverted; no window shows it yet.
inline Notice<> document_opened;
// The person closes the document of this number, which is still whole.
inline Notice<int16_t> document_closes;
// The person works in another window, whose tool is open. Also sent when the last one goes.
inline Notice<> window_selected;
// The current view is about to zoom by a command; what is in sight still is.
inline Notice<> zoom_begins;
// The current view changed between page and scroll view.
inline Notice<> view_kind_changed;

}  // namespace notices
