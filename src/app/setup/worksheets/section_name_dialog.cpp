#include "app/setup/worksheets/section_name_dialog.h"

#include <strings.h>

#include <algorithm>

#include "app/dialogs/dialog.h"
#include "engine/utility/message_box.h"

namespace {

bool same_name(const std::string& a, const std::string& b) { return !strcasecmp(a.c_str(), b.c_str()); }

}  // namespace

SaveConfigFileSectionAs::SaveConfigFileSectionAs(SectionNaming naming, std::string proposal,
                                                 const Brightplay::HFile& file)
    : KCTamsorDialog(naming.dialog), name(std::move(proposal)), naming_(std::move(naming)), file_(file) {
    if (same_name(name, naming_.reserved_name)) name.clear();
}

bool SaveConfigFileSectionAs::OnInitDialog() {
    SetDlgItemText(naming_.name_field, name);
    return true;
}

bool SaveConfigFileSectionAs::Exists() const {
    return std::ranges::any_of(file_.ReadSections(), [this](const Brightplay::CharString& section) {
        return same_name(section.str(), name) || same_name(section.str(), naming_.head + name);
    });
}

void SaveConfigFileSectionAs::OnOK() {
    // A section's name ends at its first bracket and with its line.
    constexpr char kImpossible[] = "]\r\n";
    name = GetDlgItemText(naming_.name_field);
    if (name.empty() || same_name(name, naming_.reserved_name) ||
        name.find_first_of(kImpossible) != name.npos)
        TmxMessageBox(GetDialogWindow(dialog()), kExclamationSign, naming_.refusal, naming_.reserved_name);
    else if (!Exists() || TmxMessageBox(GetDialogWindow(dialog()), kYesNoBox, naming_.replace_question,
                                        name) == kYesAnswer)
        KCTamsorDialog::OnOK();
}
