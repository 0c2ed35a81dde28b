#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "app/documents/printing/print_settings.h"

namespace platform {
class Form;
}

// The desktop's print dialog, with the program's options on a tab.
class KCPrintJobDialog {
public:
    KCPrintJobDialog();
    ~KCPrintJobDialog();

    // The jobs that come of the chosen settings, when there are several.
    using JobsOf = std::function<std::vector<KCPrintSettings>(const KCPrintSettings&)>;

    // Cancel changes neither settings nor options. The dialog stays when a job's file can't be written, or
    // would replace one that the person wants to keep.
    bool DoPrintJobDialog(platform::PrintQuestion question, KCPrintSettings& settings,
                          TPrintSettings& options, const JobsOf& jobs_of = {});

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
