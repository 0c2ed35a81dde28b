#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "app/dialogs/dialog_class.h"

// The three offsets that add up to a baseline, for one staff and system after the other. It runs inside an
// edit. Its file has the fields 14 to 16, the labels 18, 20 and 21, and the buttons 22 to 25.
class BaselineDlgData : public KCTamsorDialog {
protected:
    BaselineDlgData(int16_t id, int16_t staff, int16_t measure)
        : KCTamsorDialog(id), staff_(staff), measure_(measure) {}

    // System 0 is all of them, staff 0 too.
    virtual std::optional<OVPU> LoadOffset(int16_t system, int16_t staff) const = 0;
    virtual void SaveOffset(int16_t system, int16_t staff, OVPU offset) const = 0;

    // Fills the items.
    virtual void LogonBaselines();
    // Stores what the fields hold, and after `go_on` shows what is meant then.
    void UpdateBaselines(const std::function<void()>& go_on);

    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    void OnOK() override;
    void OnCancel() override;

private:
    struct Level {
        int16_t item, system, staff;
    };
    std::vector<Level> levels() const;
    void LogoffBaselines();
    void TotalBaselines();

    int16_t staff_, measure_;
    int16_t system_ = 0;  // or one of the keys that stand for a view
    bool changed_ = false;
};
