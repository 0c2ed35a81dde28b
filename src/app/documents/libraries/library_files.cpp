#include "app/documents/libraries/library_files.h"

#include <algorithm>

#include "app/documents/libraries/library_dialogs.h"
#include "app/editing/care/re_encoding.h"
#include "app/editing/care/status_dialog.h"
#include "app/editing/mass_edit.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/message_bar.h"
#include "engine/libraries/kinds/library_kinds.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/playback/settings/play_spec_handler.h"
#include "engine/records/playback_tags.h"
#include "engine/records/tags.h"
#include "engine/store/current_document.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/files/file_dialogs.h"
#include "engine/utility/texts/texts.h"
#include "texts/4500-library-edits.h"

namespace {

constexpr int16_t kLoadingDialog = 11630;

enum LibraryMessage : int16_t {
    kLibraryLoaded = 1,
    kLoadingKind = 2,
    kLoadingOther = 16,
    kLoadingStopped = 17
};
constexpr int32_t library_text(int16_t index) { return text_id(10227, index); }

// Where the list of messages has the name of a kind; 0 for one without a name.
int16_t name_of_kind(int16_t kind) {
    static constexpr struct {
        int16_t kind, name;
    } kNames[] = {{kKeyFormatTag, 3},
                  {kTextRepeatDefinitionTag, 4},
                  {kTextExpressionTag, 5},
                  {kAllotmentsTag, 6},
                  {kShapeExpressionTag, 7},
                  {kExecShapeTag, 8},
                  {kShapeTag, 10},
                  {kArticulationTag, 11},
                  {kChordSuffixTag, 12},
                  {kOutputChannelTag, 13},
                  {kNumberedOptions, 14},
                  {kPercussionMapTag, 15},
                  {kPercussionMapPacket, 15},
                  {kStaffStyleTag, 18},
                  {kClefChartOption, 19},
                  {kStemConnectionsOption, 20},
                  {kPageFormatPacket, 21},
                  {kFontsOption, 22},
                  {kFretStyleTag, 23},
                  {kLineStyleTag, 24}};
    const auto* const named = std::ranges::find(kNames, kind, [](const auto& row) { return row.kind; });
    return named == std::end(kNames) ? int16_t(0) : named->name;
}

std::string loading_text(int16_t kind) {
    const int16_t name = name_of_kind(kind);
    return name ? platform::fill_text(HardGetString(library_text(kLoadingKind)),
                                      {HardGetString(library_text(name))})
                : HardGetString(library_text(kLoadingOther));
}

// Whether it was read whole. The document is as it was when not.
ORVENA_ERROR read_as_one_step(LIBFILE& file, LibraryChanges& changes) {
    const StCurrentPart score(0);
    StatusDialog status(kLoadingDialog, file.CopyFileName());
    CancellableEdit edit(kUndoLoadLibrary);
    const ORVENA_ERROR error = ReadLibData(file, changes, [&](int16_t kind) {
        status.show_title(loading_text(kind));
        HardMessage(loading_text(kind));
        return status.CheckStatusAbort() == OD_STAT_CONTINUE;
    });
    if (!error) edit.end();
    return error;
}

const Commands kLibraryCommands{
    {.code = command("SvLb"), .run = [] { MakeTamsorLibrary(nullptr); }, .enabled = DocumentInFront},
    {.code = command("LdLb"), .run = [] { LoadTamsorLibrary(nullptr); }, .enabled = DocumentInFront},
};

}  // namespace

bool SaveLibrary(ORVENAFILE& file, const std::vector<int16_t>& kinds) {
    platform::Replacement next;
    ORVENA_ERROR error = 0;
    std::error_code said = next.begin(file.GetFullPath());
    if (!said) {
        LIBFILE written{ORVENAFILE(next.path())};
        error = WritePacketFile(written, kLibrarySegment, [&] {
            for (const int16_t kind : kinds)
                if (!WriteLibraryKind(written, kind)) return;
        });
        file.system_error = written.system_error;
        if (!error) said = next.commit();
    }
    if (said) error = kFileNotWritten, file.system_error = system_error_number(said);
    if (error) HardError(error, &file);
    return !error;
}

bool LoadLibrary(const ORVENAFILE& from) {
    LIBFILE file(from);
    LibraryChanges changes;
    ORVENA_ERROR error = OpenTamsorLibrary(file, kLibraryFile);
    if (!error) {
        error = read_as_one_step(file, changes);
        file.CloseOrvenaFile();
    }
    if (!error)
        HardMessage(library_text(kLibraryLoaded), {file.CopyFileName()});
    else if (error == kReadingStopped)
        HardMessage(library_text(kLoadingStopped));
    else
        HardResetMessage(), HardError(error, &file);
    if (error) return false;

    if (file.needs_encoding() && gCharEncode_ShowStatusDialog) DoCharEncodeStatusDialog(file.texts);
    if (changes.instruments) gPlaySpecHandler.Init();
    if (changes.redraw) NewUpdateMusicView(kUpdateSoon);
    return true;
}

void MakeTamsorLibrary(WindowRef parent) {
    std::vector<int16_t> kinds;
    ORVENAFILE file;
    if (MakeLibDialog(parent, kinds) && OrvenaSaveAsDlg(&file, kLibraryFile, false)) SaveLibrary(file, kinds);
}

bool LoadTamsorLibrary(WindowRef) {
    ORVENAFILE file;
    return OrvenaOpenDlg(&file, kLibraryFile) && LoadLibrary(file);
}
