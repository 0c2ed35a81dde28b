#pragma once

#include "app/dialogs/dialog_class.h"

struct TUPLETDEF;

// Asks for the ratio of a tuplet. A duration of 0 stands for that of the note it starts on.
class KCSimpleTupletDialog : public KCTamsorDialog {
public:
    KCSimpleTupletDialog() : KCTamsorDialog(6515) {}

    // What is shown at first; OK changes it.
    void Init(TUPLETDEF* tuplet) { tuplet_ = tuplet; }
    bool SaveAsDefault() const { return save_as_default_; }

    bool OnInitDialog() override;
    void OnOK() override;

private:
    bool HoldsCount(int16_t item);
    void ShowDuration(int16_t item, int16_t duration);
    int16_t ChosenDuration(int16_t item, int16_t before) const;

    TUPLETDEF* tuplet_ = nullptr;
    bool save_as_default_ = false;
};
