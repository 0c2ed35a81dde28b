#pragma once

#include <vector>

#include "app/setup/score/catalogue.h"
#include "app/setup/wizard/wizard_sheet.h"

// The wizard's page on which instruments go from the catalogue into the score.
class SetupWizardInstruments : public KCWizardPage {
public:
    // `staves`: that the score has already.
    SetupWizardInstruments(const InstrumentCatalogue& catalogue, int staves);

    // From the top down.
    const std::vector<TGroupPart>& chosen() const { return chosen_; }

private:
    enum Item : int16_t {
        kGroups = 3,
        kInstruments,
        kAdd,
        kScore,
        kRemove,
        kMoveUp,
        kMoveDown,
        kScoreOrder,
        kStaves
    };

    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    int OnWizardNext() override;
    int16_t FirstItem() const override { return kGroups; }

    void OnSetupAddpart();
    void OnSetupRemovepart();
    void move_selected(int step);
    void SortScoreList();
    // Answers where it went.
    std::vector<TGroupPart>::iterator InsertPartIntoScore(const TGroupPart& part);

    void show_group();
    void show_score(const std::vector<int>& selected);
    void enable_buttons();

    const InstrumentCatalogue& catalogue_;
    const int staves_before_;
    const std::vector<std::string> groups_;
    std::vector<TGroupPart> offered_, chosen_;
    bool in_score_order_ = true;
};
