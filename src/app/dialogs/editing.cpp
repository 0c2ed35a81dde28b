#include "app/dialogs/editing.h"

#include "platform/controls/edit.h"
#include "platform/controls/form.h"

namespace {

template <class Call>
void with_field(EDLG dialog, Call call) {
    const platform::Form* form = dialog.form();
    if (auto* field = form ? dynamic_cast<platform::EditControl*>(form->focused()) : nullptr) call(*field);
}

}  // namespace

void DialogSelectAll(EDLG dialog) {
    with_field(dialog, [](platform::EditControl& field) { field.select_all(); });
}
void DialogCut(EDLG dialog) {
    with_field(dialog, [](platform::EditControl& field) { field.cut(); });
}
void DialogCopy(EDLG dialog) {
    with_field(dialog, [](platform::EditControl& field) { field.copy(); });
}
void DialogPaste(EDLG dialog) {
    with_field(dialog, [](platform::EditControl& field) { field.paste(); });
}
