// A document and its file: saving, reverting, and the questions before changes are lost.
#include <utility>

#include "app/shell/document_asks.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/documents/recent_files.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/music_view.h"
#include "app/shell/notices.h"
#include "engine/store/open_documents.h"
#include "platform/event_loop.h"
#include "platform/files/followed_file.h"
#include "platform/texts.h"
#include "platform/windows/alerts.h"

namespace {

constexpr int32_t kSaveChangesAlert = 29130, kSaveBeforeQuittingAlert = 29131, kRevertAlert = 29132;
constexpr int32_t kChangedElsewhereAlert = 29200;
constexpr int kFileCheckMilliseconds = 1000;
// How long a file's folder has to answer, in ms.
constexpr int kPatienceWhileTyping = 10;
constexpr int kPatienceForSaving = 10'000;  // a network disk may have to wake up

}  // namespace

// ---- saving

bool Document::SaveToFile(fileSaveMode mode) {
    // Without an answer from its folder it is saved like one that has no file yet.
    ORVENAFILE target = SynchronizeFile() ? file() : ORVENAFILE();
    if (!target.OrvenaFileExists()) mode = kSaveAs;
    if (mode == kSaveIfModified && !IsModified()) return false;
    if (mode != kSaveAs && !may_replace_file()) return false;
    if (!target.IsSpecified(true)) target.SetFileName(original_name_.empty() ? descriptor_ : original_name_);
    return write_to(std::move(target), mode == kSaveAs);
}

bool Document::write_to(ORVENAFILE target, bool asks) {
    const StWindowFocus focus(front_window());
    if (!SaveTamsorFile(target, asks)) return false;
    take_name_of_file();
    AddRecentFile(target);
    return true;
}

bool Document::may_replace_file() const {
    constexpr int kSaveAnywayButton = 1;
    return !followed_ || !followed_->differs_at(file().GetFullPath()) ||
           platform::show_alert(platform::alert(kChangedElsewhereAlert, {descriptor_})) == kSaveAnywayButton;
}

void Document::take_name_of_file() {
    const ORVENAFILE named = file();
    descriptor_ = named.CopyFileName();
    original_name_.clear();
    RenameWindows();
    followed_ = std::make_unique<platform::FollowedFile>(named.GetFullPath());
    if (!file_check_)
        file_check_ = std::make_unique<platform::Timer>([this] { follow_file(kPatienceWhileTyping); });
    file_check_->repeat(kFileCheckMilliseconds);
}

bool Document::SynchronizeFile() { return follow_file(kPatienceForSaving); }

bool Document::follow_file(int milliseconds) {
    ORVENAFILE named = file();
    if (!followed_ || !named.IsSpecified(true)) return true;
    const std::optional<FSSpec> moved = followed_->moved_from(named.GetFullPath(), milliseconds);
    if (!moved || moved->empty()) return moved.has_value();
    named.SetFSSpec(*moved);
    set_file(named);
    descriptor_ = named.CopyFileName();
    RenameWindows();
    return true;
}

void Document::LeaveFile() {
    set_file({});
    SetModified(true);
}

// ---- reverting

bool Document::AskConfirmRevert() {
    constexpr int kRevertButton = 1;
    return platform::show_alert(platform::alert(kRevertAlert, {descriptor_})) == kRevertButton;
}

void Document::DoRevert() {
    const StNoWindowSelected reading;
    const int16_t fresh = OpenTamsorFile(file(), false);
    if (!fresh) return;
    CloseOrvenaDocument(std::exchange(number_, fresh));
    SetModified(false);
    notices::document_opened();
    for (const auto& window : windows_) {
        const StWindowFocus focus(*window);
        window->GetMusicView().Reset();
    }
    take_name_of_file();
}

// ---- closing

SaveAnswer Document::AskSaveChanges(CLOSE_MODE mode) {
    if (!IsModified()) return SaveAnswer::kDontSave;
    front_window().Activate();
    const int32_t question = mode == kQuitting ? kSaveBeforeQuittingAlert : kSaveChangesAlert;
    return SaveAnswer(platform::show_alert(platform::alert(question, {descriptor_})));
}

bool Document::SettleChanges(CLOSE_MODE mode) {
    const SaveAnswer answer = AskSaveChanges(mode);
    if (answer == SaveAnswer::kSave) return SaveToFile(kSave), !IsModified();
    if (answer == SaveAnswer::kDontSave) return GiveUpChanges(), true;
    return false;
}

bool Document::AttemptClose(CLOSE_MODE mode) {
    const StToolClosed finished;
    if (!SettleChanges(mode)) return false;
    notices::document_closes(number_);
    Close();
    return true;
}
