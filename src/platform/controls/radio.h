#pragma once

#include "platform/controls/control.h"

namespace platform {

// The arrow keys go through the radio buttons of one group, the Tab key stops at the one that is on.
class RadioControl : public Control {
public:
    virtual void set_group(int group) = 0;
    virtual int group() const = 0;

protected:
    using Control::Control;
};

}  // namespace platform
