#pragma once

#include "app/setup/assessment/assessment_pages.h"
#include "app/setup/assessment/instruments.h"

// Asks for the piece with which a pupil's playing of one instrument is assessed: a new one, an exercise of
// the library, or a document that exists. A document is current while it is open. No command of this edition
// opens it, and nothing is made of the answers.
class TPAWizardDialog : public KCWizardSheet {
public:
    explicit TPAWizardDialog(const AssessedInstruments& instruments,
                             const platform::FilePath& exercises = GetExercisesPath());

    ODU MeasureLength() const override { return time_and_key.metre.GetMaxODUs(); }

    std::string GetInstrumentString() const;
    // Names the key in which the instrument sounds what is written in this one.
    std::string GetConcertKeyString(uint16_t written) const;

    const AssessedInstruments& instruments;
    std::optional<KCExercise> exercise;

    TPAWizardFileInfoPage file_info;
    TPAWizardTimeAndKeyPage time_and_key;
    TPAWizardPickupPage pickup;
    TPAWizardSelectExercise select_exercise;
    TPAWizardKeyArtic key_and_articulation;
    TPAWizardFormatPage format;
};
