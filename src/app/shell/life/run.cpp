#include "app/shell/life/run.h"

#include <cstdlib>
#include <exception>

#include "app/shell/current_tool.h"
#include "app/shell/documents/recovery.h"
#include "app/shell/life/about_box.h"
#include "app/shell/life/open_requests.h"
#include "app/shell/life/preferences.h"
#include "app/shell/life/program_options.h"
#include "app/shell/life/start_up.h"
#include "engine/utility/exceptions.h"
#include "platform/application.h"
#include "platform/asks.h"
#include "platform/event_loop.h"
#include "platform/one_instance.h"
#include "platform/sudden_ends.h"
#include "platform/texts.h"
#include "platform/windows/alerts.h"
#include "platform/windows/main_window.h"
#include "platform/windows/notice.h"

namespace {

using Files = std::vector<platform::FilePath>;

constexpr int32_t kFatalAlert = 999;

void answer_later_start(const Files& files) {
    if (platform::MainWindow::the()) platform::MainWindow::the()->bring_to_front();
    RequestOpening(files);
}

void start_up() {
    const auto splash = OpenSplashScreen();
    InitApp();
}

// With what is being typed. Behind an error that would be too bold: it may have come of the tool.
bool keep_all_changes() {
    const platform::AlertRecorder unseen;
    platform::guarded([] {
        RollBackOpenEdits();
        CurrentTool().DoSaveFilePrepare();
    });
    return WriteRecoveryCopies();
}

// Nobody is there to be asked. False when changes were lost.
bool end_unasked() {
    const bool all_kept = keep_all_changes();
    const platform::AlertRecorder unseen;
    if (SavePrefsAtQuit) SaveProgramOptions();
    return all_kept;
}

void ReportUnhandledException(const std::string& text) {
    WriteRecoveryCopies();
    platform::show_alert(platform::alert(kFatalAlert, {text}));
}

int run(const Files& files, const platform::SuddenEnds& ends) {
    const platform::OneInstance instance(files, answer_later_start);
    if (instance.handed_over()) return EXIT_SUCCESS;
    start_up();
    BeginWork(files);
    const int status = platform::Application::run();
    return !ends.signalled() || end_unasked() ? status : EXIT_FAILURE;
}

}  // namespace

int RunProgram(const Files& files) {
    bool changes_at_risk = true;
    const platform::SuddenEnds ends([&changes_at_risk] {
        if (changes_at_risk) keep_all_changes();
    });
    int status = EXIT_FAILURE;
    try {
        status = run(files, ends);
    } catch (const KCNumericException& error) {
        ReportUnhandledException(
            platform::fill_text(platform::text(367, 100), {error.what(), error.error()}));
    } catch (const std::exception& error) {
        ReportUnhandledException(error.what());
    }
    changes_at_risk = false;
    ExitApp();
    return status;
}
