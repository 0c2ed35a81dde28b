#pragma once

#include "app/dialogs/items/popup_classes.h"
#include "app/setup/exercises/exercise_page.h"
#include "app/setup/exercises/key_and_articulation_page.h"
#include "app/setup/exercises/setting_pages.h"
#include "app/setup/wizard/file_info_page.h"
#include "engine/utility/files/file_object.h"

// The pages of the assessment wizard. Beside each key they show the one in which the instrument sounds.

class TPAWizardDialog;

class TPAWizardFileInfoPage : public WizardFileInfoPage {
public:
    enum class Start { kNewPiece, kExercise, kExistingDocument };

    explicit TPAWizardFileInfoPage(TPAWizardDialog& wizard);

    Start start = Start::kNewPiece;
    std::string instrument;
    ORVENAFILE document;  // that exists

private:
    enum Item : int16_t {
        kTitleLabel = 2,
        kTitle,
        kComposerLabel,
        kComposer,
        kCopyrightLabel,
        kCopyright,
        kInstrument = 12,
        kNewPieceButton = 14,
        kExerciseButton,
        kDocumentButton
    };

    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    bool OnKillActive() override;
    bool Validate() override;
    int OnWizardNext() override;
    int16_t FirstItem() const override { return kInstrument; }
    void prepare_start();

    TPAWizardDialog& wizard_;
    int32_t entry_ = 1;  // of the instrument; the first one is none
};

class TPAWizardTimeAndKeyPage : public WizardTimeAndKeySigPage {
public:
    explicit TPAWizardTimeAndKeyPage(const TPAWizardDialog& wizard)
        : WizardTimeAndKeySigPage(10503), wizard_(wizard) {}

private:
    enum Item : int16_t { kInstrument = 15, kConcertKey = 17 };

    bool OnInitDialog() override;
    void KeyChosen(uint16_t key) override;

    const TPAWizardDialog& wizard_;
};

class TPAWizardPickupPage : public WizardPickupTempoFontPage {
public:
    TPAWizardPickupPage() : WizardPickupTempoFontPage(10504) {}

private:
    DurationRange PickupRange() const override { return {2 * kWholeNote, kQuarterNote / 4}; }
};

class TPAWizardSelectExercise : public WizardSelectExercise {
public:
    TPAWizardSelectExercise(TPAWizardDialog& wizard, platform::FilePath exercises)
        : WizardSelectExercise(10505, std::move(exercises)), wizard_(wizard) {}

private:
    int OnWizardNext() override;

    TPAWizardDialog& wizard_;
};

class TPAWizardKeyArtic : public WizardExerciseKeyArtic {
public:
    explicit TPAWizardKeyArtic(TPAWizardDialog& wizard);

private:
    enum Item : int16_t { kConcertKey = 17, kInstrument };

    bool OnInitDialog() override;
    void KeyChosen(uint16_t key) override;

    const TPAWizardDialog& wizard_;
};

class TPAWizardFormatPage : public KCWizardPage {
public:
    explicit TPAWizardFormatPage(const TPAWizardDialog& wizard) : KCWizardPage(10507), wizard_(wizard) {}

    bool keep_layout = false;  // of a document that exists

private:
    static constexpr int16_t kKeepLayout = 29;

    bool OnInitDialog() override;
    bool OnKillActive() override;
    int16_t FirstItem() const override { return kKeepLayout; }

    const TPAWizardDialog& wizard_;
};
