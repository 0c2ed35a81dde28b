#pragma once

#include "app/settings/signatures/key_dialog.h"
#include "app/setup/wizard/setting_items.h"

// Pages that ask for the settings of a piece one after the other. Each keeps its values while others are in
// front.

// A page with a key among its items: a picture, behind it a scroll bar, and a popup for the mode.
class WizardKeyPage : public KCWizardPage {
protected:
    WizardKeyPage(int16_t id, int16_t picture) : KCWizardPage(id), picture_(picture) {}

    // While the page sets itself up.
    void ShowKey(uint16_t key);
    // The key that is shown from now on.
    virtual void KeyChosen(uint16_t key) = 0;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override;

private:
    const int16_t picture_;
    KEYFRAMEDATA shown_;
};

class WizardTimeAndKeySigPage : public WizardKeyPage {
public:
    explicit WizardTimeAndKeySigPage(int16_t id) : WizardKeyPage(id, kKeyPicture) {}

    WizardTimeSig metre;
    WizardKeySig key;

protected:
    enum Item : int16_t { kMetres = 3, kKeyPicture };

    bool OnInitDialog() override;
    void KeyChosen(uint16_t chosen) override { key.key = chosen; }
    int16_t FirstItem() const override { return kMetres; }
};

// Offers what is shorter than a measure of its wizard.
class WizardPickupMeasurePage : public KCWizardPage {
public:
    using KCWizardPage::KCWizardPage;

    WizardPickupMeasure pickup;

protected:
    enum Item : int16_t { kHasPickup = 3 };

    virtual DurationRange PickupRange() const { return {}; }
    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    bool OnKillActive() override;
    int16_t FirstItem() const override { return kHasPickup; }

private:
    ODU measure() const { return wizard() ? wizard()->MeasureLength() : ODU(0); }

    PickupItems pickup_;
};

class WizardPickupTempoFontPage : public WizardPickupMeasurePage {
public:
    using WizardPickupMeasurePage::WizardPickupMeasurePage;

    WizardTempo tempo;
    bool handwritten = false;  // the music font

protected:
    enum TempoItem : int16_t { kHasTempo = 5, kPrinted = 9, kHandwritten, kFontPicture };

    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t wParam, intptr_t lParam) override;
    bool OnKillActive() override;
    bool Validate() override { return tempo_.Validate(); }

private:
    TempoItems tempo_;
};
