#pragma once

#include "platform/windows/spoken.h"
#include "platform/windows/view.h"

namespace shell {

// One window's message bar: the program's message, and its meter while that runs.
class MessageStrip : public platform::View, public platform::Spoken {
public:
    MessageStrip();
    ~MessageStrip() override;
    static double wished_height();

    void set_active(bool active);
    // All bars are painted again; `at_once` in the middle of long work.
    static void MessageChanged(bool at_once = false);

    platform::SpokenRole spoken_role() const override { return platform::SpokenRole::status; }
    void paint(platform::Canvas& canvas, const platform::Rect& dirty) override;

private:
    bool active_ = false;
};

}  // namespace shell
