#include "app/documents/printing/print_status.h"

#include "app/dialogs/dialog.h"
#include "app/documents/printing/print_manager.h"
#include "engine/files/asks.h"
#include "engine/utility/exceptions.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/texts.h"
#include "platform/windows/windows.h"

namespace {

enum PrintStatusItem : int16_t { kResumeItem = 1, kPauseItem, kStopItem, kDocumentItem, kPartItem };

}  // namespace

TmxPrintStatusDialog::TmxPrintStatusDialog(const std::string& document, KCPrintManager& manager, Kind kind)
    : KCTamsorDialog(kind), manager_(manager) {
    if (theOneTruePrintStatusDialog) throw KCException("There can be only one TmxPrintStatusDialog");
    if (DoModeless()) {
        SetDlgItemText(kDocumentItem, platform::fill_text(GetDlgItemText(kDocumentItem), {document}));
        SetWindowText(dialog(), document);
        set_paused(false);
        dialog().window()->on_close = [this] { return cancel(), false; };
        dialog().window()->set_modal(true);
    }
    DisablePaint();
    theOneTruePrintStatusDialog = this;
}

TmxPrintStatusDialog::~TmxPrintStatusDialog() {
    theOneTruePrintStatusDialog = nullptr;
    if (dialog()) EndModeless();
    EnablePaint();
}

void TmxPrintStatusDialog::ShowPart(const std::string& name) { SetDlgItemText(kPartItem, name); }

intptr_t TmxPrintStatusDialog::OnWM_COMMAND(int item, int, intptr_t, intptr_t) {
    if (item == kStopItem) cancel();
    return item == kStopItem;
}

void TmxPrintStatusDialog::set_paused(bool paused) {
    paused_ = paused;
    EnableDlgItem(kResumeItem, paused);
    EnableDlgItem(kPauseItem, !paused);
    SetDlgFocus(paused ? kResumeItem : kPauseItem);
    platform::wake();
}

void TmxPrintStatusDialog::cancel() {
    manager_.SetPrintingManagerError(kPrintCancelled);
    paused_ = false;
    for (const int16_t button : {kResumeItem, kPauseItem, kStopItem}) DisableDlgControl(button);
    platform::wake();
}

void TmxPrintStatusDialog::StaticPSDIdleProc() {
    if (theOneTruePrintStatusDialog) theOneTruePrintStatusDialog->PSDIdleProc();
}

void TmxPrintStatusDialog::PSDIdleProc() {
    const auto cancels = [this](const platform::Event& event) {
        const bool stops = event.kind == platform::EventKind::key_down &&
                           (event.key == platform::kEscapeKey || (event.command() && event.character == '.'));
        if (stops) cancel();
        return stops;
    };
    platform::run_waiting(cancels);
    if (paused_) platform::run_until([this] { return !paused_; }, cancels);
    if (platform::quitting()) cancel();
}
