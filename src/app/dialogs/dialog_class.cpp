#include "app/dialogs/dialog_class.h"

#include "app/dialogs/default_procedure.h"
#include "app/dialogs/dialog.h"
#include "app/dialogs/record.h"

KCMacDialog::~KCMacDialog() {
    TMXDLGSTUFF* record = FindTmxDlgStuff(opened_);
    if (!record || record->object != this) return;
    record->object = nullptr;
    record->procedure = GenericCallBack;  // nobody is left to be told
    end_displays(opened_, 1, GetNumDlgItems(opened_), Farewell::silent);
    TamsorEndDialogInt(opened_, 0);
}

int KCMacDialog::DoModal(WindowRef parent) { return TamsorModalDialogInt(id_, KCMacDlgProc, parent, this); }
EDLG KCMacDialog::DoModeless(WindowRef parent) {
    return TamsorModelessDialog(parent, id_, KCMacDlgProc, this);
}

void KCMacDialog::EndModeless() { EndTamsorModelessDialog(std::exchange(dialog_, kNullEDLG)); }
void KCMacDialog::OnOK() { TamsorEndDialog(std::exchange(dialog_, kNullEDLG), true); }
void KCMacDialog::OnCancel() { TamsorEndDialog(std::exchange(dialog_, kNullEDLG), false); }

intptr_t KCMacDialog::OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) {
    return message == MAC_SPECIFIC && wParam == MC_PRE_DESTROY ? OnMacPreDestroy(lParam) : 0;
}

intptr_t KCMacDialog::Receive(unsigned message, intptr_t wParam, intptr_t lParam) {
    constexpr int kOk = 1, kCancel = 2;
    if (message == WM_INITDIALOG) return OnInitDialog();
    if (message != WM_COMMAND) return OnMSG(message, wParam, lParam);
    if (wParam == kOk) return OnOK(), 1;
    if (wParam == kCancel) return OnCancel(), 1;
    return OnWM_COMMAND(int(wParam), command_notify(lParam), wParam, lParam);
}

intptr_t KCMacDlgProc(EDLG dialog, unsigned message, intptr_t wParam, intptr_t lParam, void* object) {
    KCMacDialog& self = *static_cast<KCMacDialog*>(object);
    if (message == WM_INITDIALOG) {
        if (TMXDLGSTUFF* record = FindTmxDlgStuff(dialog)) record->object = &self;
        self.dialog_ = self.opened_ = dialog;
    }
    return self.Receive(message, wParam, lParam);
}
