#pragma once

#include <string>

#include "app/dialogs/dialog_class.h"
#include "engine/utility/files/ini_file.h"

// What differs between the files whose sections a person names.
struct SectionNaming {
    int16_t dialog, name_field;
    int32_t replace_question;   // takes the name
    std::string reserved_name;  // can't be chosen
    int32_t refusal;            // of an empty or impossible name; takes the reserved one
    std::string head = {};      // stands before the names of such sections in the file
};

// Asks under which name a section of an INI file is saved.
class SaveConfigFileSectionAs : public KCTamsorDialog {
public:
    SaveConfigFileSectionAs(SectionNaming naming, std::string proposal, const Brightplay::HFile& file);

    std::string name;  // the proposal, then what was chosen

private:
    bool OnInitDialog() override;
    void OnOK() override;
    bool Exists() const;

    const SectionNaming naming_;
    const Brightplay::INIFile file_;
};
