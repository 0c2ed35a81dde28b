#include "engine/files/document_reader.h"

#include "engine/files/asks.h"
#include "engine/files/conversion.h"
#include "engine/files/file_kind.h"
#include "engine/files/record_intake.h"
#include "engine/files/segment_reader.h"
#include "engine/graphics/default_fonts.h"
#include "engine/records/rounding.h"
#include "engine/score/staff_slots.h"
#include "engine/store/asks.h"
#include "engine/store/document_store.h"
#include "engine/store/edits.h"
#include "engine/store/file_records.h"
#include "engine/store/option_variables.h"
#include "engine/store/options.h"
#include "engine/text/stored_texts.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/file_object.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts.h"

namespace {

// Reads all segments of an open file behind its header.
ORVENA_ERROR read_segments(ORVENAFILE& file, RecordIntake& intake) {
    SegmentWalk walk(file);
    while (walk.next()) {
        SegmentReader segment(file, walk.segment());
        if (const ORVENA_ERROR error = intake.take_segment(segment, walk.segment().kind)) return error;
    }
    DropUnknownParts();
    return walk.error();
}

void take_encoding(OrvenaFileHeader& header, int16_t platform) {
    const TEXT_ENCODING encoding = header.GetTextEncoding();
    if (encoding != kMacEncoding)
        header.SetTextEncoding(ConvertFileFromForeignOS(platform, encoding, header));
}

ORVENA_ERROR read_binary_document(platform::Window* window, ORVENAFILE& file, bool show_progress,
                                  bool& lost_records) {
    OrvenaFileHeader header;
    if (const ORVENA_ERROR error = header.ReadOrvenaFileHeader(file)) return error;
    const FileVersions versions(&header);
    if (const ORVENA_ERROR error = CheckFileVersions(versions)) return error;

    DeleteAllDocumentRecords();
    RecordIntake intake(versions, file.swapped);
    if (const ORVENA_ERROR error = read_segments(file, intake)) return error;
    lost_records = intake.lost_records();
    const int16_t platform = header.GetPlatform(kLastSavedRecord);
    if (const ORVENA_ERROR error =
            ConvertOldFile(window, file, &header, platform, 0,
                           header.CreateDocumentInformationString(kLastSavedRecord), false, show_progress))
        return error;
    SyncUninterpOrvena();
    take_encoding(header, platform);
    AddFontsOfTexts();
    SetDefaultOrvenaFonts();
    header.SaveOrvenaFileHeader();
    return 0;
}

// What the file is was found out before.
ORVENA_ERROR read_document(platform::Window* window, ORVENAFILE& file, EFILE_TYPE kind, bool show_progress,
                           bool& lost_records) {
    switch (kind) {
        case kDocumentFile:
        case kWorksheetFile:
        case kAssessmentFile:
        case kPracticeFile:
            return read_binary_document(window, file, show_progress, lost_records);
        case kTransportableFile:
            return kTransportableNotRead;
        case kOldTransportableFile:
        case kOldestDocumentFile:
            return kFileTooOld;
        case kLessonFile:
            return kLessonNotRead;
        default:
            return kFileKindUnknown;
    }
}

// Imported music can have more staves than a page of a new document has room for.
void fit_page_to_staves() {
    PAGEFORMAT& page = uPageFormat;
    const int32_t needed = page.leftPage.bottom - page.leftPage.top - page.systemTop - page.systemBottom -
                           GetStaffSystemBottom(0, 1, true).value;
    if (needed <= 0) return;
    const int32_t percent = scaled(page.pagePercent, page.pageHeight, needed);
    if (percent < page.pagePercent) page.pagePercent = static_cast<int16_t>(percent);
}

ORVENA_ERROR import_midi_file(ORVENAFILE& file) {
    if (ReadMidiFile(file)) return kFileNotRead;
    fit_page_to_staves();
    PackGlobalsUnlogged();
    RedefineAllPages();
    return 0;
}

}  // namespace

ORVENA_ERROR ReadMusicFile(platform::Window* window, ORVENAFILE& file, EFILE_TYPE& kind, bool show_progress,
                           bool quiet) {
    const StUndoOff no_undo(UndoSettings::kSuspended);
    kind = kUnknownFile;
    bool lost_records = false;
    ORVENA_ERROR error = file.OpenOrvenaFile(EFILE_READ);
    if (!error) error = IdentifyOrvenaFile(file, kind);
    if (!error && kind != kMidiFile) error = read_document(window, file, kind, show_progress, lost_records);
    file.CloseOrvenaFile();
    if (!error && kind == kMidiFile) return import_midi_file(file);
    if (error) {
        DeleteAllDocumentRecords();
        if (error == kFileKindUnknown)
            TmxMessageBox(window, kNoteSign, text_id(10243, 17), file.CopyFileName());
        else
            HardError(error, &file);
        return error;
    }
    if (lost_records) HardError(kFileDamaged, &file);

    UnpackGlobals();
    PackGlobalsUnlogged();
    if (!quiet) RefreshPlaybackSettings();
    SetCurrentOrvenaDocumentDirtyFlag(kDocumentClean);
    return 0;
}
