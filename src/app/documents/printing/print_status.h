#pragma once

#include <string>

#include "app/dialogs/dialog_class.h"
#include "app/shell/documents/auto_backup.h"

class KCPrintManager;

// The window that names what is printed, with Pause, Resume and Cancel. While it lives no other window takes
// input, no music is drawn anew and no backup made. There is one at a time: a second one throws.
class TmxPrintStatusDialog : private KCTamsorDialog {
public:
    enum Kind : int16_t { kForScore = 131, kForParts = 2212 };
    TmxPrintStatusDialog(const std::string& document, KCPrintManager& manager, Kind kind);
    ~TmxPrintStatusDialog() override;

    void ShowPart(const std::string& name);

    // Between two images of pages: lets the window answer, and waits during a pause. Cancel becomes the
    // session's error. Nothing without a window.
    static void StaticPSDIdleProc();

private:
    void OnOK() override { set_paused(false); }
    void OnCancel() override { set_paused(true); }
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    void set_paused(bool paused);
    void cancel();
    void PSDIdleProc();

    inline static TmxPrintStatusDialog* theOneTruePrintStatusDialog = nullptr;
    KCPrintManager& manager_;
    StPauseAutoBackup no_backup_;
    bool paused_ = false;
};
