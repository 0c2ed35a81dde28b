// What a person sees while a document of an older version is opened.
#include <algorithm>
#include <chrono>
#include <memory>

#include "app/dialogs/dialog_class.h"
#include "app/shell/life/preferences.h"
#include "app/shell/life/start_up.h"
#include "engine/files/asks.h"
#include "engine/files/conversion.h"
#include "engine/utility/files/file_object.h"
#include "platform/event_loop.h"

namespace {

using std::chrono::steady_clock;

constexpr int16_t kProgressDialog = 148, kTextProgressDialog = 2204, kCheckDialog = 211;
constexpr std::chrono::milliseconds kReadingTime{2000};

// The dialog outlives the work, so that its text can be read.
class Progress : public KCTamsorDialog {
public:
    explicit Progress(int16_t id) : KCTamsorDialog(id) {}

    void show(const std::string& message, const std::string& info) {
        closing_.stop();
        if (!dialog()) {
            DoModeless();
            shown_ = steady_clock::now();
        }
        SetDlgItemText(1, message);
        show_info(info);
    }
    void show_info(const std::string& info) {
        if (!dialog()) return;
        SetDlgItemText(4, info);
        pass_time();
    }
    void hide_later() {
        if (dialog()) pass_time();
        const auto left = kReadingTime - (steady_clock::now() - shown_);
        closing_.once(
            std::max<int>(0, int(std::chrono::duration_cast<std::chrono::milliseconds>(left).count())));
    }

private:
    // The work lets no window of a document paint. What is pressed meanwhile counts for nothing.
    static void pass_time() {
        platform::run_waiting([](const platform::Event&) { return true; });
    }

    steady_clock::time_point shown_;
    platform::Timer closing_{[this] { EndModeless(); }};
};
std::unique_ptr<Progress> progress, text_progress;
const StartUpStep kProgressWindows(Stage::kPalettes, {}, [] {
    progress.reset();
    text_progress.reset();
});

class CheckDialog : public KCTamsorDialog {
public:
    explicit CheckDialog(const std::string& name) : KCTamsorDialog(kCheckDialog), name_(name) {}

    bool OnInitDialog() override {
        SetDlgItemText(5, name_);
        return true;
    }
    void OnOK() override {
        keep_answer(kCheckOldFiles);
        KCTamsorDialog::OnOK();
    }
    void OnCancel() override {
        keep_answer(kLeaveOldFiles);
        KCTamsorDialog::OnCancel();
    }

private:
    void keep_answer(R6_WARNING answer) {
        if (IsCheckboxChecked(4)) SetShowR6WarningMessage(answer);
    }
    std::string name_;
};

const Preferences kStoredOldDocuments{
    Preference(642, kAskAboutOldFiles, GetShowR6WarningMessage, SetShowR6WarningMessage)
        .within(kCheckOldFiles, kAskAboutOldFiles),
};

}  // namespace

void ShowFileProgress(const std::string& message, const std::string& info) {
    if (!progress) progress = std::make_unique<Progress>(kProgressDialog);
    progress->show(message, info);
}

void HideFileProgress() {
    if (progress) progress->hide_later();
}

void OpenOXFStatusDialog(const std::string& message) {
    if (!text_progress) text_progress = std::make_unique<Progress>(kTextProgressDialog);
    text_progress->show(message, {});
}

void ShowOXFStatus(const std::string& section) {
    if (text_progress) text_progress->show_info(section);
}

void CloseOXFStatusDialog() {
    if (text_progress) text_progress->hide_later();
}

R6_WARNING AskWhetherToCheck(const ORVENAFILE& file) {
    return CheckDialog(file.CopyFileName()).DoModal() ? kCheckOldFiles : kLeaveOldFiles;
}
