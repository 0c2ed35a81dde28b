#pragma once

#include "app/settings/signatures/key_dialog.h"
#include "app/setup/score/score_settings.h"
#include "app/setup/wizard/setting_items.h"

// The wizard's last page: metre, key, pickup, tempo and the number of measures.
class SetupWizardScoreSettings : public KCWizardPage {
public:
    SetupWizardScoreSettings() : KCWizardPage(10824) { settings.metre.type = kMetreCommon; }

    ScoreSettings settings;  // without a metre none is marked
    int16_t most_measures = ScoreSettings::kMostWizardMeasures;

private:
    enum Item : int16_t {
        kMetres = 3,
        kKeyPicture,
        kKeyAccidentals,
        kKeyMode,
        kHasPickup,
        kHasTempo = 9,
        kMeasures = 13
    };

    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override;
    bool OnKillActive() override;
    bool Validate() override;
    int16_t FirstItem() const override { return kMetres; }

    KEYFRAMEDATA key_;
    PickupItems pickup_;
    TempoItems tempo_;
};
