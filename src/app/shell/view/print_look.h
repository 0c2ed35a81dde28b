#pragma once

namespace shell {

// All music views show what prints, and nothing that helps to work, while it lives. Afterwards they are as
// before.
class StPrintLook {
public:
    explicit StPrintLook(bool in_color);
    ~StPrintLook();
    StPrintLook(const StPrintLook&) = delete;
    StPrintLook& operator=(const StPrintLook&) = delete;

private:
    const bool colored_;
};

bool in_print_look();

}  // namespace shell
