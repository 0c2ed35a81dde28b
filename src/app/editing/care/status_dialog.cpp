#include "app/editing/care/status_dialog.h"

#include "app/shell/life/temporary_space.h"
#include "engine/files/asks.h"
#include "engine/utility/texts/texts.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/windows/main_window.h"
#include "platform/windows/windows.h"

namespace {

enum StatusItem : int16_t {
    kStatusTitle = 3,
    kStatusCount = 4,
    kStatusLimitLabel = 5,
    kStatusLimit = 6,
    kStatusPassLabel = 7,
    kStatusPass = 8,
    kStatusSubject = 9,
};
constexpr std::chrono::milliseconds kBetweenStatusLooks{100};

}  // namespace

StatusDialog::StatusDialog(int16_t id, std::string subject)
    : KCTamsorDialog(id), subject_(std::move(subject)) {}

StatusDialog::~StatusDialog() { hide(); }

void StatusDialog::ShowOldDataType(int32_t title) { show_title(HardGetString(title)); }

OD_STAT StatusDialog::CheckStatusAbort() {
    if (!stopped_ && Clock::now() >= next_look_) {
        if (IsTempVolumeShort()) return OD_STAT_NO_SPACE;
        if (id() != kNeverShown && platform::MainWindow::the()) show();
        next_look_ = Clock::now() + std::min(patience, kBetweenStatusLooks);
    }
    return stopped_ ? OD_STAT_STOPPED : OD_STAT_CONTINUE;
}

void StatusDialog::show() {
    if (!dialog()) {
        if (!DoModeless()) return;
        DisablePaint();
        dialog().window()->set_modal(true);
    }
    const auto show_number = [this](int16_t item, int32_t number, bool is_known) {
        SetDlgItemText(item, is_known ? std::to_string(number) : std::string());
    };
    SetDlgItemText(kStatusSubject, subject_);
    SetDlgItemText(kStatusTitle, title_);
    show_number(kStatusCount, count_, count_ >= 0);
    show_number(kStatusLimit, limit_, limit_ >= 0);
    show_number(kStatusPass, pass_, pass_ > 0);
    ShowHideDlgControl(kStatusLimitLabel, limit_ >= 0);
    ShowHideDlgControl(kStatusPassLabel, pass_ > 0);
    platform::run_waiting([this](const platform::Event& event) {
        const bool stops = event.kind == platform::EventKind::key_down &&
                           (event.key == platform::kEscapeKey || (event.command() && event.character == '.'));
        stopped_ |= stops;
        return stops;
    });
}

void StatusDialog::hide() {
    if (dialog()) {
        EndModeless();
        EnablePaint();
    }
    next_look_ = Clock::now() + patience;
}

CountedPass::CountedPass(PassStatus& status, int32_t title, int16_t number, int32_t limit) : status_(status) {
    status.ShowOldDataType(title);
    status.ShowOldDataLimit(limit);
    status.ShowOldDataCount(0);
    status.ShowOldDataPass(number);
}

OD_STAT CountedPass::step() {
    constexpr int kBetweenChecks = 20;
    if (count_++ % kBetweenChecks) return OD_STAT_CONTINUE;
    status_.ShowOldDataCount(count_);
    return status_.CheckStatusAbort();
}
