#pragma once

#include "app/dialogs/sheet.h"

// The frame of a wizard: a band with its steps at the left, the title of the page in front above that page,
// and the buttons. Add the pages, then DoModal answers whether it was finished.
class KCWizardSheet : public KCTmxPropertySheet {
public:
    // `heading`: the text at the top of the band.
    explicit KCWizardSheet(int32_t heading);
    void AddPage(KCTmxPropertyPage* page);
    void ShowStep();

private:
    bool OnInitDialog() override;
    void paint_band(platform::Canvas& canvas, const EHRECT& rect) const;

    int32_t heading_;
    std::vector<std::string> steps_;
};

// A page stores what it shows whenever it is left, also by Back and Cancel. Only Next and Finish ask whether
// that makes sense.
class KCWizardPage : public KCTmxPropertyPage {
public:
    using KCTmxPropertyPage::KCTmxPropertyPage;

protected:
    // False, after telling the person, keeps the page in front.
    virtual bool Validate() { return true; }
    // The item that gets the keys.
    virtual int16_t FirstItem() const = 0;

    bool OnSetActive() override;
    int OnWizardNext() override { return OnKillActive() && Validate() ? kNeighbourPage : kStayOnPage; }
    bool OnWizardFinish() override { return OnKillActive() && Validate(); }
};
