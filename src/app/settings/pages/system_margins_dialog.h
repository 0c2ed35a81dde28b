#pragma once

#include <optional>

#include "app/dialogs/dialog_class.h"

// Asks for margins of the systems from AdjustSysStart to AdjustSysEnd, and for that range. It changes no
// record.
class KCPageLayoutEditSysMargins : public KCTamsorDialog {
public:
    explicit KCPageLayoutEditSysMargins(OVPU next_system_offset = {})
        : KCTamsorDialog(29460), next_system_offset_(next_system_offset) {}

    // After OK: those that are to be applied, as an SSPEC has them.
    std::optional<OVPU> top, left, right, bottom, distance;

    inline static bool m_bTopIsChecked = true;

private:
    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    void OnOK() override;

    void UpdateDialog();
    void show_range_end();
    void show_first_system();

    OVPU next_system_offset_;
};
