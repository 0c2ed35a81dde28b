#include "app/documents/commands.h"

#include "app/documents/changed_music.h"
#include "app/documents/file_dialogs.h"
#include "app/documents/opening.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/life/preferences.h"
#include "app/shell/life/program_options.h"
#include "app/shell/life/start_up.h"
#include "app/shell/playback_asks.h"
#include "app/tools/lyrics/open_syllable.h"
#include "engine/store/open_documents.h"
#include "engine/store/undo/undo_commands.h"
#include "engine/store/undo/undo_info.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "platform/event_loop.h"
#include "platform/windows/alerts.h"
#include "platform/windows/main_window.h"
#include "texts/31999-program-messages.h"

namespace {

Document& top_document() { return GetTopDocumentWindow()->document(); }

bool can_revert() {
    return DocumentInFront() && top_document().IsModified() && top_document().file().IsSpecified(true);
}

void revert() {
    if (top_document().AskConfirmRevert()) top_document().DoRevert();
}

void close_front_window() {
    if (!PutOffUntilPlaybackEnds(close_front_window) && DocumentInFront())
        GetTopDocumentWindow()->AttemptClose();
}

void save_front_document() {
    if (!PutOffUntilPlaybackEnds(save_front_document) && DocumentInFront()) top_document().DoSave();
}

// The buttons of the question about several changed documents. One alone is always reviewed.
enum AllChanges { kReview = 1, kCancel = 2, kDiscard = 3 };

AllChanges ask_about_all_changes() {
    constexpr int32_t kReviewAlert = 29133;
    const int changed = CountDirtyDocuments();
    return changed > 1 ? AllChanges(platform::show_alert(platform::alert(kReviewAlert, {changed}))) : kReview;
}

// False when the program is to go on. Documents without changes are closed last: a cancel keeps them open.
bool close_for_quitting() {
    const StToolClosed finished;
    const AllChanges answer = ask_about_all_changes();
    if (answer == kDiscard) Document::CloseAll();
    if (answer != kReview) return answer == kDiscard;
    const auto close = [](Document& document) { return document.AttemptClose(kQuitting); };
    return Document::AllDocumentsDo(
               [&](Document& document) { return !document.IsModified() || close(document); }) &&
           Document::AllDocumentsDo(close);
}

// The same questions when the desktop wants to end the session. All stays open, since another program may
// keep it.
bool settle_for_end_of_session() {
    if (platform::in_the_middle_of_something()) {
        // Nothing can be saved in there, and the desktop doesn't wait. So the session stays, the open dialog
        // comes to the front, and behind playing music the questions of the quit command.
        if (CountDirtyDocuments() == 0) return true;
        platform::MainWindow::the()->bring_to_front();
        PutOffUntilPlaybackEnds(DoQuit);
        return false;
    }
    const StToolClosed finished;
    if (CountDirtyDocuments() > 0) platform::MainWindow::the()->bring_to_front();
    const AllChanges answer = ask_about_all_changes();
    return answer != kCancel && Document::AllDocumentsDo([answer](Document& document) {
               if (answer == kDiscard) document.GiveUpChanges();
               return answer == kDiscard || document.SettleChanges(kQuitting);
           });
}

// With the tool out of the way, since what it holds may be gone afterwards.
void step_in_history(bool (*go)(uint32_t), uint32_t to, const DOCUNDOINFO& step) {
    const StSuspendTool suspended;
    ChangeReader changes;
    changes.skip();
    if (!go(to)) return;
    ChangedMusic changed(changes.read());
    // The text of a verse doesn't tell which of its syllables was another one.
    if (const auto words = PlaceOfTypedWords(step)) changed.add(words->measure, words->staff);
    NewUpdateMusicView(kUpdateNow);
    changed.bring_into_sight();
}

CommandRule history_command(Command code, void (*run)(), bool (*name)(std::string&, bool)) {
    return {.code = code,
            .run = run,
            .enabled =
                [name] {
                    std::string unused;
                    return DocumentInFront() && name(unused, false);
                },
            .text =
                [name] {
                    std::string text;
                    name(text, !DocumentInFront());
                    return text;
                }};
}

const Commands kCommands{
    {.code = command("NewD"), .run = [] { DoNew(true); }},
    {.code = command("NewE"), .run = [] { DoNew(false); }},
    {.code = command("open"), .run = [] { DoOpen(false); }},
    {.code = command("NWin"), .run = [] { top_document().NewWindow(); }, .enabled = DocumentInFront},
    {.code = command("save"),
     .run = save_front_document,
     .enabled = DocumentInFront,
     .during_playback = true},
    {.code = command("svas"), .run = [] { top_document().SaveToFile(kSaveAs); }, .enabled = DocumentInFront},
    {.code = command("rvrt"), .run = revert, .enabled = can_revert},
    {.code = command("clos"), .run = close_front_window, .enabled = DocumentInFront, .during_playback = true},
    {.code = command("quit"), .run = DoQuit, .during_playback = true},
    history_command(command("undo"), DoUndo, GetUndoString),
    history_command(command("redo"), DoRedo, GetRedoString),
    {.code = command("sall"), .run = [] { CurrentTool().DoSelectAll(); }, .enabled = DocumentInFront},
};

const StartUpStep kEndOfSession(
    Stage::kRunning, [] { platform::MainWindow::the()->on_end_of_session = settle_for_end_of_session; },
    [] { platform::MainWindow::the()->on_end_of_session = {}; });

}  // namespace

Document* DoNew(bool from_default_file) {
    if (ORVENAFILE file; !from_default_file || GetDefaultFile(file))
        return Document::OpenDocument({}, from_default_file ? kNewFromDefaultFile : kNewFromDefaults);
    TmxMessageBox(nullptr, kNoteSign, kDefaultFileMissing, GetDefaultFileName());
    return nullptr;
}

// The recent files open as themselves, so a template is none of them: saving would replace it.
bool DoOpen(bool as_templates) {
    bool opened = false;
    for (const ORVENAFILE& file : AskForDocuments(as_templates))
        if (Document::OpenDocument(file, kOpenFile,
                                   {.as_template = as_templates, .add_to_recent_files = !as_templates}))
            opened = true;
    return opened;
}

void DoQuit() {
    if (PutOffUntilPlaybackEnds(DoQuit)) return;
    if (SavePrefsAtQuit) SaveProgramOptions();
    if (close_for_quitting()) platform::quit();
}

void DoUndo() {
    DOCUNDOINFO step;
    step.GetCurrentUndoInfo(false);
    if (!CurrentTool().DoUndoPrepare(step)) step_in_history(TamsorUndo, step.id, step);
    CurrentTool().DoUndoDone(step);
}

void DoRedo() {
    DOCUNDOINFO step;
    step.GetCurrentRedoInfo(false);
    if (!CurrentTool().DoRedoPrepare(step)) step_in_history(TamsorRedo, 0, step);
    CurrentTool().DoRedoDone(step);
}
