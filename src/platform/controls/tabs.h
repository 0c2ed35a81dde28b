#pragma once

#include <vector>

#include "platform/controls/control.h"

namespace platform {

// A row of tabs. Its value is the one in front, from 1.
class TabsControl : public Control {
public:
    void set_titles(const std::vector<std::string>& titles);

    int value() const override;
    void set_value(int number) override;
    int least() const override { return 1; }
    int most() const override;

    explicit TabsControl(std::unique_ptr<Inside> inside);
};

}  // namespace platform
