#pragma once

#include <optional>
#include <vector>

#include "app/settings/page_sizes.h"
#include "app/setup/score/title_texts.h"
#include "app/setup/wizard/wizard_sheet.h"

// A page with fields for what a score says of itself.
class WizardFileInfoPage : public KCWizardPage {
public:
    // Without blanks around them; a copyright that is only its sign is empty.
    ScoreTexts texts() const;

protected:
    struct TextField {
        int16_t item;
        std::string ScoreTexts::*text;
    };
    WizardFileInfoPage(int16_t id, std::vector<TextField> fields);

    bool OnInitDialog() override;
    bool OnKillActive() override;
    bool Validate() override;
    int16_t FirstItem() const override { return fields_[0].item; }

private:
    const std::vector<TextField> fields_;
    ScoreTexts typed_;
};

// The setup wizard's first page, which also asks for the paper of the score and of its parts.
class SetupWizardFileInfo : public WizardFileInfoPage {
public:
    explicit SetupWizardFileInfo(const Brightplay::INIFile& page_sizes);

    // None for one that nobody has touched, or that is no page.
    std::optional<PageSize> score_page() const { return chosen(score_); }
    std::optional<PageSize> parts_page() const { return chosen(parts_); }

private:
    // A popup, and behind it the buttons for upright and across.
    struct WizardPageSize {
        int16_t popup;
        int32_t entry;
        bool landscape = false, changed = false;
    };

    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    bool OnKillActive() override;
    std::optional<PageSize> chosen(const WizardPageSize& choice) const;

    const Brightplay::INIFile& page_sizes_;
    WizardPageSize score_, parts_;
};
