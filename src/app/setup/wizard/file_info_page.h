#pragma once

#include <optional>

#include "app/settings/page_sizes.h"
#include "app/setup/score/title_texts.h"
#include "app/setup/wizard/wizard_sheet.h"

// The wizard's first page: the texts of the score, and its paper and that of its parts.
class SetupWizardFileInfo : public KCWizardPage {
public:
    explicit SetupWizardFileInfo(const Brightplay::INIFile& page_sizes);

    // Without blanks around them; a copyright that is only its sign is empty.
    ScoreTexts texts() const;
    // None for one that nobody has touched, or that is no page.
    std::optional<PageSize> score_page() const { return chosen(score_); }
    std::optional<PageSize> parts_page() const { return chosen(parts_); }

private:
    // A popup, and behind it the buttons for upright and across.
    struct WizardPageSize {
        int16_t popup;
        int32_t entry = 1;
        bool landscape = false, changed = false;
    };

    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    bool OnKillActive() override;
    bool Validate() override;
    int16_t FirstItem() const override;
    std::optional<PageSize> chosen(const WizardPageSize& choice) const;

    const Brightplay::INIFile& page_sizes_;
    ScoreTexts typed_;
    WizardPageSize score_, parts_;
};
