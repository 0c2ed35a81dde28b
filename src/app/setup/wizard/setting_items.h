#pragma once

#include "app/settings/duration_palette.h"
#include "app/setup/score/score_settings.h"
#include "app/setup/wizard/wizard_sheet.h"

// Items that several pages of wizards have for the settings of a score. Call `Show` while the page sets
// itself up.

// A check box, and a palette of note values as the item behind it.
class PickupItems {
public:
    // Offers what is shorter than a measure; nothing while the metre isn't known (0).
    void Show(KCWizardPage& page, int16_t check, const WizardPickupMeasure& pickup, ODU measure,
              DurationRange range = {});
    void OfferForMeasure(ODU measure);
    WizardPickupMeasure Get() const;

private:
    KCWizardPage* page_ = nullptr;
    int16_t check_ = 0;
    UDurationPalette palette_;
};

// A check box; behind it the popup of the beat, the number of beats a minute and the words.
class TempoItems {
public:
    void Show(KCWizardPage& page, int16_t check, const WizardTempo& tempo);
    // Who fills in one of them wants a tempo.
    void Touched(int item);
    WizardTempo Get() const;
    // False after telling the person what is wrong with it.
    bool Validate() const;

private:
    int16_t beat() const { return int16_t(check_ + 1); }
    int16_t number() const { return int16_t(check_ + 2); }
    int16_t words() const { return int16_t(check_ + 3); }

    KCWizardPage* page_ = nullptr;
    int16_t check_ = 0;
};
