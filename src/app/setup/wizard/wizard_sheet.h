#pragma once

#include <initializer_list>

#include "app/dialogs/sheet.h"
#include "engine/records/units.h"
#include "engine/utility/message_box.h"

// The frame of a wizard: a band with its steps at the left, the title of the page in front above that page,
// and the buttons. Add the pages, then DoModal answers whether it was finished.
class KCWizardSheet : public KCTmxPropertySheet {
public:
    // `heading`: the text at the top of the band.
    explicit KCWizardSheet(int32_t heading);
    void ShowStep();
    // These are the pages behind the one in front from now on.
    void LeadOnTo(std::initializer_list<KCTmxPropertyPage*> pages);

    // The length of a measure in the metre that was chosen; 0 while none was.
    virtual ODU MeasureLength() const { return 0; }

private:
    bool OnInitDialog() override;
    std::string title_of_page(int index) const;
    void paint_band(platform::Canvas& canvas, const EHRECT& rect) const;

    int32_t heading_;
};

// A page stores what it shows whenever it is left, also by Back and Cancel. Only Next and Finish ask whether
// that makes sense.
class KCWizardPage : public KCTmxPropertyPage {
public:
    using KCTmxPropertyPage::KCTmxPropertyPage;

    // Tells what is wrong with a field, and selects its text. Always false.
    template <class... Arguments>
    bool Refuse(int16_t field, int32_t text, const Arguments&... arguments) {
        TmxMessageBox(dialog().window(), kNoteSign, text, arguments...);
        SelectDlgText(dialog(), at(field), 0, INT16_MAX);
        return false;
    }

protected:
    KCWizardSheet* wizard() const { return dynamic_cast<KCWizardSheet*>(sheet()); }

    // False, after telling the person, keeps the page in front.
    virtual bool Validate() { return true; }
    // The item that gets the keys.
    virtual int16_t FirstItem() const = 0;

    bool OnSetActive() override;
    int OnWizardNext() override { return OnKillActive() && Validate() ? kNeighbourPage : kStayOnPage; }
    bool OnWizardFinish() override { return OnKillActive() && Validate(); }
};
