#include "engine/store/undo/undo_log_file.h"

#include "engine/store/current_document.h"
#include "engine/store/undo/undo_info.h"
#include "engine/store/undo/undo_steps.h"
#include "engine/utility/debugging.h"
#include "engine/utility/texts/local_forms.h"

namespace {

constexpr const char* kFile = "tmxundo.log";
bool keeps_log = false;

// Once in each run.
void DoUndoFileSessionHeader() {
    static bool is_written = false;
    if (is_written) return;
    is_written = true;
    TmxDebugStringFile(kFile, "\nSession Log %s %s\n\n", FormatCurrentOrvenaDate(kShortDate).c_str(),
                       FormatCurrentOrvenaTime(false).c_str());
}

}  // namespace

bool GetKeepUndoLog() { return keeps_log; }
void SetKeepUndoLog(bool keep) { keeps_log = keep; }

void LogToUndoFile(const std::string& text) {
    if (!keeps_log) return;
    DoUndoFileSessionHeader();
    TmxDebugStringFile(kFile, "%s:    %s\n", GetCurrentOrvenaDocumentName().c_str(), text.c_str());
}

void LogTransactionToUndoFile() {
    if (!keeps_log) return;
    DOCUNDOINFO step;
    step.GetUndoInfo(GetLastTransactionID());
    const std::string name = step.GetString();
    LogToUndoFile(name.empty() ? "-- no undo ID --" : name);
}
