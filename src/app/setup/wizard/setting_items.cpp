#include "app/setup/wizard/setting_items.h"

#include "app/dialogs/items/popups.h"
#include "app/settings/beat_menu.h"
#include "engine/graphics/fonts/missing_characters.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/message_box.h"
#include "texts/10109-typing.h"
#include "texts/308-sheets.h"

void PickupItems::Show(KCWizardPage& page, int16_t check, const WizardPickupMeasure& pickup, ODU measure,
                       DurationRange range) {
    page_ = &page, check_ = check;
    page.CheckDlgButton(check, pickup.on);
    palette_.Init(page.dialog(), page.at(int16_t(check + 1)), {.range = range});
    palette_.SetOdus(pickup.duration);
    OfferForMeasure(measure);
}

// Every metre that can be chosen is longer than a quarter.
void PickupItems::OfferForMeasure(ODU measure) {
    if (palette_.GetOdus() >= measure) palette_.SetOdus(kQuarterNote);
    palette_.EnableOrDisable(measure > 0 && page_->IsCheckboxChecked(check_), measure);
}

WizardPickupMeasure PickupItems::Get() const {
    return {page_->IsCheckboxChecked(check_), palette_.GetOdus()};
}

void TempoItems::Show(KCWizardPage& page, int16_t check, const WizardTempo& tempo) {
    page_ = &page, check_ = check;
    page.CheckDlgButton(check, tempo.on);
    FillDurationMenu(page.dialog(), page.at(beat()));
    SetTamsorPopupByIndex(page.dialog(), page.at(beat()), DurationMenu_ODUsToPosition(tempo.beat));
    page.SetDlgItemSignedShort(number(), tempo.beats_per_minute);
    page.SetDlgItemText(words(), tempo.text);
}

void TempoItems::Touched(int item) {
    if (item >= beat() && item <= words()) page_->SetDlgButton(check_);
}

WizardTempo TempoItems::Get() const {
    return {page_->IsCheckboxChecked(check_), page_->GetDlgItemText(words()),
            DurationMenu_PositionToODUs(GetTamsorPopupIndex(page_->dialog(), page_->at(beat()))),
            page_->GetDlgItemSignedShort(number())};
}

bool TempoItems::Validate() const {
    const WizardTempo tempo = Get();
    std::string missing;
    if (tempo.on) ToDocumentText(tempo.text, OrvenaFonts[kFontExpressions].id, &missing);
    if (!missing.empty()) return page_->Refuse(words(), kCharacterInNoFont, missing);
    return tempo.IsInRange() ||
           page_->Refuse(number(), kTempoOutOfRange, WizardTempo::kSlowest, WizardTempo::kFastest);
}
