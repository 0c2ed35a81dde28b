#include "app/shell/window_focus.h"

// Documents have no windows yet: whoever makes a view gives it the focus.
struct StWindowFocus::Before {};
StWindowFocus::StWindowFocus(DocumentWindow&) {}
StWindowFocus::~StWindowFocus() = default;
