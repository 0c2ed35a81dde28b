#include "app/shell/life/open_requests.h"

#include <cstdlib>
#include <deque>
#include <optional>

#include "app/shell/commands/commands.h"
#include "app/shell/document_asks.h"
#include "app/shell/documents/auto_backup.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/documents/recovery.h"
#include "app/shell/life/notices.h"
#include "app/shell/life/program_options.h"
#include "app/shell/life/start_up.h"
#include "engine/files/file_kind.h"
#include "platform/event_loop.h"
#include "platform/windows/main_window.h"

using platform::FilePath;

namespace {

constexpr int kRetryMilliseconds = 200;

std::deque<std::vector<FilePath>> requests;
std::optional<platform::Timer> retry;  // from the start-up on

bool is_lesson(ORVENAFILE file) { return VerifyOrvenaFile(file, kLessonFile) == 0; }

// The first file that fails ends the request; the person was told why. Of a template comes a new copy each
// time, so that saving never replaces it. Lessons are passed over: this edition does nothing with them.
void open_files(const std::vector<FilePath>& files) {
    const StPauseAutoBackup paused;
    for (const FilePath& path : files) {
        const ORVENAFILE file(path);
        if (is_lesson(file)) continue;
        const bool is_template = Document::IsTemplate(file);
        if (Document* open = is_template ? nullptr : Document::FindOpenedDocument(file))
            open->front_window().Activate();
        else if (!Document::OpenDocument(file, kOpenFile,
                                         {.as_template = is_template, .add_to_recent_files = !is_template}))
            return;
    }
}

bool asks_to_print(const std::vector<FilePath>& request) {
    return !request.empty() && request.front() == kPrintRequest;
}

bool print_files(const std::vector<FilePath>& request) {
    const StPauseAutoBackup paused;
    return PrintFiles({request.begin() + 1, request.end()});
}

void serve_requests() {
    if (!retry) return;
    if (platform::in_the_middle_of_something()) return retry->once(kRetryMilliseconds);
    while (!requests.empty() && !platform::quitting()) {
        const std::vector<FilePath> files = std::move(requests.front());
        requests.pop_front();
        if (asks_to_print(files))
            print_files(files);
        else
            open_files(files);
    }
}

void do_startup_action() {
    switch (TamsorStartupAction) {
        case kStartWithSetupWizard:
            if (DoMenuCommand(command("NewW"))) break;
            [[fallthrough]];
        case kStartWithDefaultDocument:
            Document::OpenDocument({}, kNewFromDefaultFile);
            break;
        case kStartWithTemplate:
        case kStartWithOpenDialog:
            DoOpen(TamsorStartupAction == kStartWithTemplate);
            break;
        case kStartWithNothing:
            break;
    }
}

// It goes on when a second start has brought other work meanwhile.
void print_and_end(const std::vector<FilePath>& request) {
    const bool printed = print_files(request);
    serve_requests();
    if (requests.empty() && Document::all().empty()) platform::quit(printed ? EXIT_SUCCESS : EXIT_FAILURE);
}

void let_files_in() {
    retry.emplace(serve_requests);
    platform::MainWindow::the()->on_drop_files = [](const std::vector<std::string>& paths) {
        RequestOpening({paths.begin(), paths.end()});
    };
    platform::post(serve_requests);
}

void shut_files_out() {
    retry.reset();
    requests.clear();
}

const StartUpStep kOpenRequests(Stage::kRunning, let_files_in, shut_files_out);

}  // namespace

void RequestOpening(const std::vector<FilePath>& files) {
    requests.push_back(files);
    platform::post(serve_requests);
}

void BeginWork(const std::vector<FilePath>& files) {
    platform::post([files] {
        if (asks_to_print(files)) return print_and_end(files);
        OfferRecoveryCopies();
        if (!platform::quitting()) notices::work_begins();
        if (platform::quitting()) return;
        open_files(files);
        if (files.empty() && !DocumentInFront()) do_startup_action();
    });
}
