#pragma once

#include <cstdint>
#include <memory>

#include "app/documents/printing/print_settings.h"

namespace platform {
class Form;
}

// The desktop's print dialog, with the program's options on a tab.
class KCPrintJobDialog {
public:
    KCPrintJobDialog();
    ~KCPrintJobDialog();

    // Cancel changes neither settings nor options.
    bool DoPrintJobDialog(platform::PrintQuestion question, KCPrintSettings& settings,
                          TPrintSettings& options);

private:
    void ItemCallback(int16_t item);
    void show_options() const;

    std::unique_ptr<platform::Form> tab_;
    TPrintSettings options_;
};

// Before a score in concert pitch is printed, until a person has had enough of it. False for Cancel.
bool ConcertKeyMessage();
bool GetShowConcertKeyMessage();
void SetShowConcertKeyMessage(bool show);

// Which of score and linked parts are printed, and how often; the score's go into gPrintSettings.
bool DoScorePartsCopiesDialog();
