#pragma once

#include <cstddef>

#include "app/dialogs/dialog_class.h"

// Tells how far a recording has come with what was played. Nothing turns it on.
inline bool gShowFlowtakeDialog = false;

class FlowStatusDialog : public KCTamsorDialog {
public:
    FlowStatusDialog() : KCTamsorDialog(7036) {}

    void show(size_t beats, size_t keys);

private:
    bool OnInitDialog() override;

    size_t beats_ = 0, keys_ = 0;
};
