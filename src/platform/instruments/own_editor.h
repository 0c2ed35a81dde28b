#pragma once

#include <memory>

#include "platform/instruments/instrument.h"
#include "platform/windows/view.h"

namespace platform {

// The editor that an instrument brings along, to fill a window. It goes before the instrument. Null when it
// has none that can be shown here: that needs a program that runs on X.
std::unique_ptr<View> own_editor(Instrument& instrument);

}  // namespace platform
