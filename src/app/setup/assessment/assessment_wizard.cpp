#include "app/setup/assessment/assessment_wizard.h"

#include "engine/score/pitch/key.h"
#include "engine/utility/texts/texts.h"
#include "texts/307-assessment.h"

// All pages are there until the first one is shown, so that the window has room for each.
TPAWizardDialog::TPAWizardDialog(const AssessedInstruments& instruments, const platform::FilePath& exercises)
    : KCWizardSheet(kAssessmentTitle),
      instruments(instruments),
      file_info(*this),
      time_and_key(*this),
      select_exercise(*this, exercises),
      key_and_articulation(*this),
      format(*this) {
    for (KCTmxPropertyPage* page : std::initializer_list<KCTmxPropertyPage*>{
             &file_info, &time_and_key, &pickup, &select_exercise, &key_and_articulation, &format})
        AddPage(page);
}

std::string TPAWizardDialog::GetInstrumentString() const {
    return platform::fill_text(HardGetString(kWrittenForInstrument), {file_info.instrument});
}

std::string TPAWizardDialog::GetConcertKeyString(uint16_t written) const {
    char name[64];
    EKeySig(instruments.GetConcertKey(file_info.instrument, written)).GetKeyName(name, sizeof name, 0);
    return platform::fill_text(HardGetString(kSoundsInKey), {std::string(name)});
}
