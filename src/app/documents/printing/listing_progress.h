#pragma once

#include <chrono>
#include <string>

#include "app/dialogs/dialog_class.h"
#include "app/shell/documents/auto_backup.h"
#include "engine/records/callbacks.h"

// The window that tells which page of a listing is written, and what of it. While it lives no other window
// takes input, no music is drawn anew and no backup made.
class ListingProgress : private KCTamsorDialog {
public:
    explicit ListingProgress(const std::string& file);
    ~ListingProgress() override;

    // Before each page: lets the window answer. False when the person has cancelled.
    bool start_page(int16_t page, int64_t bytes_written);

private:
    void OnOK() override { cancelled_ = true; }
    void OnCancel() override { cancelled_ = true; }
    // The engine's call while it draws.
    static void PSProgressReport(int16_t stage, int16_t page, int16_t system, int16_t staff, int16_t measure);

    using Clock = std::chrono::steady_clock;
    inline static ListingProgress* the_ = nullptr;
    const OrvenaCallBackTable before_;
    const StPauseAutoBackup no_backup_;
    Clock::time_point next_look_;
    bool cancelled_ = false;
};
