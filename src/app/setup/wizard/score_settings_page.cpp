#include "app/setup/wizard/score_settings_page.h"

#include "app/setup/wizard/metre_tiles.h"
#include "engine/utility/texts/texts.h"
#include "texts/308-sheets.h"

bool SetupWizardScoreSettings::OnInitDialog() {
    ShowMetreTiles(dialog(), at(kMetres), settings.metre.type, [this](StdTimeSigType chosen) {
        settings.metre.type = chosen;
        pickup_.OfferForMeasure(settings.metre.GetMaxODUs());
    });
    key_.key = settings.key.key.value_or(0);
    key_.Init(dialog(), at(kKeyPicture), at(kKeyAccidentals), at(kKeyMode));
    pickup_.Show(*this, kHasPickup, settings.pickup, settings.metre.GetMaxODUs());
    tempo_.Show(*this, kHasTempo, settings.tempo);
    SetDlgItemSignedShort(kMeasures, settings.measures);
    return true;
}

intptr_t SetupWizardScoreSettings::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (notify != kItemHit) return 0;
    if (item == kKeyMode) key_.DoKeySystemPopup();
    if (item == kHasPickup) pickup_.OfferForMeasure(settings.metre.GetMaxODUs());
    tempo_.Touched(item);
    return 0;
}

intptr_t SetupWizardScoreSettings::OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) {
    return message == WM_VSCROLL && key_.DoKeyFrameScroll(wParam, lParam);
}

bool SetupWizardScoreSettings::OnKillActive() {
    settings.key.key = key_.key;
    settings.pickup = pickup_.Get();
    settings.tempo = tempo_.Get();
    settings.measures = GetDlgItemSignedShort(kMeasures);
    return true;
}

bool SetupWizardScoreSettings::Validate() {
    if (!tempo_.Validate()) return false;
    return (settings.measures >= 1 && settings.measures <= most_measures) ||
           Refuse(kMeasures, kMostMeasuresOfScore, 1, most_measures);
}
