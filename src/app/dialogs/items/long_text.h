#pragma once

#include <string>
#include <utility>

#include "app/dialogs/dialog_class.h"

// Shows a long text that can be read and copied.
class KCScrollingTextDialog : private KCTamsorDialog {
public:
    KCScrollingTextDialog(std::string title, std::string text);
    bool RunDialog() { return DoModal() != 0; }  // true: OK

private:
    bool OnInitDialog() override;
    std::string title_, text_;
};
