#include "app/dialogs/handle.h"

#include "platform/controls/form.h"
#include "platform/windows/windows.h"

EDLG::EDLG(const platform::Form& form) : ticket(form.ticket()) {}

EDLG::EDLG(WindowRef window) {
    const auto* form = window ? dynamic_cast<platform::Form*>(&window->content()) : nullptr;
    if (form) ticket = form->ticket();
}

platform::Form* EDLG::form() const { return ticket ? platform::Form::find(ticket) : nullptr; }

WindowRef EDLG::window() const {
    const platform::Form* wanted = form();
    if (wanted)
        for (platform::Window* window : platform::windows())
            if (&window->content() == wanted) return window;
    return nullptr;
}
