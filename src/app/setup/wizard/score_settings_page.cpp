#include "app/setup/wizard/score_settings_page.h"

#include "app/dialogs/items/popups.h"
#include "app/settings/beat_menu.h"
#include "app/setup/wizard/metre_tiles.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/message_box.h"

bool SetupWizardScoreSettings::OnInitDialog() {
    settings.metre.type = settings.metre.type.value_or(kMetreCommon);
    ShowMetreTiles(dialog(), at(kMetres), *settings.metre.type, [this](StdTimeSigType chosen) {
        settings.metre.type = chosen;
        offer_pickups();
    });
    key_.key = settings.key.key.value_or(0);
    key_.Init(dialog(), at(kKeyPicture), at(kKeyAccidentals), at(kKeyMode));

    CheckDlgButton(kHasPickup, settings.pickup.on);
    pickups_.Init(dialog(), at(kPickup));
    pickups_.SetOdus(settings.pickup.duration);
    offer_pickups();

    CheckDlgButton(kHasTempo, settings.tempo.on);
    FillDurationMenu(dialog(), at(kTempoBeat));
    SetTamsorPopupByIndex(dialog(), at(kTempoBeat), DurationMenu_ODUsToPosition(settings.tempo.beat));
    SetDlgItemSignedShort(kTempoValue, settings.tempo.beats_per_minute);
    SetDlgItemText(kTempoText, settings.tempo.text);
    SetDlgItemSignedShort(kMeasures, settings.measures);
    return true;
}

// Every metre of the page is longer than a quarter.
void SetupWizardScoreSettings::offer_pickups() {
    const ODU measure = settings.metre.GetMaxODUs();
    if (pickups_.GetOdus() >= measure) pickups_.SetOdus(kQuarterNote);
    pickups_.EnableOrDisable(IsCheckboxChecked(kHasPickup), measure);
}

intptr_t SetupWizardScoreSettings::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (notify != kItemHit) return 0;
    if (item == kKeyMode) key_.DoKeySystemPopup();
    if (item == kHasPickup) offer_pickups();
    if (item == kTempoBeat || item == kTempoValue || item == kTempoText) SetDlgButton(kHasTempo);
    return 0;
}

intptr_t SetupWizardScoreSettings::OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) {
    return message == WM_VSCROLL && key_.DoKeyFrameScroll(wParam, lParam);
}

bool SetupWizardScoreSettings::OnKillActive() {
    settings.key.key = key_.key;
    settings.pickup = {IsCheckboxChecked(kHasPickup), pickups_.GetOdus()};
    settings.tempo = {IsCheckboxChecked(kHasTempo), GetDlgItemText(kTempoText),
                      DurationMenu_PositionToODUs(GetTamsorPopupIndex(dialog(), at(kTempoBeat))),
                      GetDlgItemSignedShort(kTempoValue)};
    settings.measures = GetDlgItemSignedShort(kMeasures);
    return true;
}

bool SetupWizardScoreSettings::Validate() {
    const auto refuse = [this](Item item, int32_t text, const auto&... arguments) {
        TmxMessageBox(dialog().window(), kNoteSign, text, arguments...);
        SelectDlgText(dialog(), at(item), 0, INT16_MAX);
        return false;
    };
    std::string missing;
    if (settings.tempo.on) ToDocumentText(settings.tempo.text, OrvenaFonts[kFontExpressions].id, &missing);
    if (!missing.empty()) return refuse(kTempoText, text_id(29260, 2), missing);
    if (!settings.tempo.IsInRange())
        return refuse(kTempoValue, text_id(308, 8), WizardTempo::kSlowest, WizardTempo::kFastest);
    if (settings.measures < 1 || settings.measures > ScoreSettings::kMostWizardMeasures)
        return refuse(kMeasures, text_id(308, 42), 1, ScoreSettings::kMostWizardMeasures);
    return true;
}
