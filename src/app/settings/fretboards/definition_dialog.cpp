#include "app/settings/fretboards/definition_dialog.h"

#include "engine/graphics/fonts/typed_text.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/10245-fretted-instruments.h"

namespace {

constexpr size_t kLongestDefinitionName = 47;

}  // namespace

void DefinitionDialog::open() {
    if (!exists(number)) number = standard_;
    names_.Init(dialog(), items_.names, items_.name);
    build_names();
    load(number);
}

void DefinitionDialog::OnOK() {
    read_fields();
    save();
    KCTamsorDialog::OnOK();
}

bool DefinitionDialog::OnDefinitionCommand(int item) {
    const struct {
        int16_t item;
        void (DefinitionDialog::*run)();
    } commands[] = {{items_.names, &DefinitionDialog::OnSelchangeName},
                    {items_.name, &DefinitionDialog::OnEditchangeName},
                    {items_.create, &DefinitionDialog::OnNew},
                    {items_.duplicate, &DefinitionDialog::OnDuplicate},
                    {items_.remove, &DefinitionDialog::OnDelete},
                    {items_.make_standard, &DefinitionDialog::OnSetAsDefault}};
    for (const auto& command : commands)
        if (command.item == item) return (this->*command.run)(), true;
    return false;
}

void DefinitionDialog::build_names() {
    names_.Clear();
    for (uint16_t of = 0; next(of);) names_.Add(FromDocumentText(name_of(of)), of);
    if (!names_.GetCount()) return add_unsaved(HardGetString(texts_.new_name));
    names_.Sort(1, UPopupValueMenu::kByText);
    names_.SetByValue(number);
}

void DefinitionDialog::edit(uint16_t of) {
    number = of;
    build_names();
    load(of);
}

void DefinitionDialog::add_unsaved(const std::string& name) { names_.SetIndex(names_.Add(name, 0)); }

void DefinitionDialog::save() {
    if (!number) number = free_number();
    Edit edit(texts_.undo_change);
    store(number);
    edit.end();
}

void DefinitionDialog::OnSelchangeName() {
    const auto chosen = uint16_t(names_.GetData());
    read_fields();
    if (chosen == number) return;
    save();
    edit(chosen);
}

void DefinitionDialog::OnEditchangeName() {
    set_name(ToDocumentText(GetDlgItemText(items_.name)));
    names_.SyncFromEditText();
}

void DefinitionDialog::OnNew() {
    read_fields();
    save();
    build_names();
    add_unsaved(HardGetString(texts_.new_name));
    load(number = 0);
}

void DefinitionDialog::OnDuplicate() {
    read_fields();
    save();
    build_names();
    const std::string behind = HardGetString(kBehindNameOfCopy);
    set_name(name().substr(0, kLongestDefinitionName - behind.size()) + behind);
    number = 0;
    add_unsaved(FromDocumentText(name()));
}

void DefinitionDialog::OnDelete() {
    if (number) {
        Edit edit(texts_.undo_change);
        remove(number);
        edit.end();
    }
    if (!exists(standard_)) set_standard(1);
    edit(standard_);
}

void DefinitionDialog::OnSetAsDefault() {
    read_fields();
    save();
    set_standard(number);
}

void DefinitionDialog::set_standard(uint16_t to) const {
    Edit edit(texts_.undo_standard);
    standard_ = to;
    PackGlobals();
    edit.end();
}
