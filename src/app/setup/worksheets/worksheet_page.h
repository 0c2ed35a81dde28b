#pragma once

#include "app/dialogs/items/popup_classes.h"
#include "app/settings/option_page.h"
#include "app/setup/worksheets/worksheet_data.h"

// The page of document options that makes the document a worksheet and asks its question. No sheet of this
// edition has it. Call LoadSettings before the sheet opens.
class KCWorksheetsOptionsPage : public KCTmxOptionPropertyPage {
public:
    KCWorksheetsOptionsPage() : KCTmxOptionPropertyPage(29802) {}
    void LoadSettings() override;

private:
    enum Item : int16_t {
        kIsWorksheet = 2,
        kFirstDependent,
        kQuestion = 6,
        kComment = 8,
        kType = 10,
        kCorrectLabel,
        kCorrect,
        kEditAnswers,
        kPlays = 15,
        kTempo = 17,
    };

    bool OnInitDialog() override;
    bool OnSetActive() override;
    bool OnKillActive() override;
    bool OnQueryCancel() override { return cancelled_ = true; }
    void OnOK() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;

    void UpdateDependencies();
    void SetType(WorksheetType type);
    void FillCorrectAnswers();
    void OnCorrectAnswer();
    bool EditAnswers();
    void SaveSettings();

    WorksheetsData data_;
    bool is_worksheet_ = false;
    bool cancelled_ = false;
    UPopupMenu correct_;
};
