#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"

// Keeps the number of a spinner between its bounds. Its dialog passes its messages to ProcessMessage.
class USpinControl {
public:
    static constexpr intptr_t kSpun = 3;

    virtual ~USpinControl() = default;
    void Init(EDLG dialog, int16_t item, int32_t least, int32_t most, int32_t value, void* data = nullptr);

    int32_t GetValue() const { return value_; }
    // Answer whether the value changed.
    bool SetValue(int32_t value);
    virtual bool DoSpin(int16_t steps) { return SetValue(CalcNextValue(value_, steps)); }
    virtual int32_t CalcNextValue(int32_t value, int16_t steps);
    // kSpun when the message is a press on this spinner, else 0.
    virtual intptr_t ProcessMessage(unsigned message, intptr_t wParam, intptr_t lParam);

protected:
    EDLG dialog_;
    int16_t item_ = 0;
    int32_t value_ = 0, least_ = 0, most_ = 0;
    void* data_ = nullptr;
};

// Steps through the numbers of a document's texts: any number for lyrics, else those that there are.
class URawTextSpinControl : public USpinControl {
public:
    int32_t CalcNextValue(int32_t value, int16_t steps) override;
    int16_t kind = 0;  // a TextKind
};
