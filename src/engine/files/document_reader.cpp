#include "engine/files/document_reader.h"

#include <algorithm>

#include "engine/files/asks.h"
#include "engine/files/conversion.h"
#include "engine/files/file_kind.h"
#include "engine/files/oldest_documents.h"
#include "engine/files/record_intake.h"
#include "engine/files/segment_reader.h"
#include "engine/files/symbol_fonts.h"
#include "engine/files/text_form/text_form.h"
#include "engine/files/version_text.h"
#include "engine/files/worksheet_text.h"
#include "engine/graphics/fonts/default_font_data.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/layout/pages/page_resetting.h"
#include "engine/records/rounding.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/document_store.h"
#include "engine/store/file_forms/file_records.h"
#include "engine/store/open_documents.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/text/stored_texts.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "platform/drawing/fonts.h"
#include "platform/texts.h"
#include "texts/10108-fonts-of-new-documents.h"
#include "texts/10243-what-files-hold.h"
#include "texts/132-engine-errors.h"
#include "texts/136-old-documents.h"
#include "texts/29802-worksheets.h"
#include "texts/31999-program-messages.h"

namespace {

// Reads all segments of an open file behind its header.
ORVENA_ERROR read_segments(ORVENAFILE& file, RecordIntake& intake) {
    SegmentWalk walk(file);
    while (walk.next()) {
        SegmentReader segment(file, walk.segment());
        if (const ORVENA_ERROR error = intake.take_segment(segment, walk.segment().kind)) return error;
    }
    DropUnknownParts();
    return !walk.error() && walk.ended_within_document() ? kFileEnded : walk.error();
}

// Brings fonts and texts of a document that was read into the form that the program works with.
void finish_document(OrvenaFileHeader& header, int16_t platform, TEXT_ENCODING encoding) {
    SyncUninterpOrvena();
    if (encoding != kMacEncoding)
        header.SetTextEncoding(ConvertFileFromForeignOS(platform, encoding, header));
    AddFontsOfTexts();
    SetDefaultOrvenaFonts();
}

ORVENA_ERROR read_binary_document(ORVENAFILE& file, bool show_progress, bool& lost_records) {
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
            ConvertOldFile(file, &header, platform, 0,
                           header.CreateDocumentInformationString(kLastSavedRecord), show_progress))
        return error;
    finish_document(header, platform, header.GetTextEncoding());
    header.SaveOrvenaFileHeader();
    return 0;
}

// Such a file says nothing of its version or its writer.
ORVENA_ERROR read_oldest_document(ORVENAFILE& file, bool show_progress) {
    uint8_t skip_flags = 0;
    DeleteAllDocumentRecords();
    if (const ORVENA_ERROR error = ReadOldestDocument(file, skip_flags)) return error;
    // Macs had the other byte order then.
    const int16_t platform = file.swapped ? kMacPlatform : kWindowsPlatform;
    if (const ORVENA_ERROR error =
            ConvertOldFile(file, nullptr, platform, skip_flags,
                           CreateDocumentInformationString(platform, kThisProgram, 0), show_progress))
        return error;
    OrvenaFileHeader header;
    finish_document(header, platform, platform == kMacPlatform ? kMacEncoding : kWindowsEncoding);
    header.UpdateOrvenaFileHeader(false, kDocumentFile);
    std::ranges::fill(header.versions, EFILEVERSIONINFO());
    header.SaveOrvenaFileHeader();
    return 0;
}

// The window that names a document in text form while it is opened.
class StOXFStatus {
public:
    StOXFStatus(const ORVENAFILE& file, bool show) : shown_(show) {
        if (shown_)
            OpenOXFStatusDialog(platform::fill_text(HardGetString(kUpdatingDocument), {file.CopyFileName()}));
    }
    ~StOXFStatus() {
        if (shown_) CloseOXFStatusDialog();
    }
    StOXFStatus(const StOXFStatus&) = delete;
    StOXFStatus& operator=(const StOXFStatus&) = delete;

private:
    const StNoPainting unseen_;
    bool shown_;
};

// Only the older text form is opened.
ORVENA_ERROR read_text_document(ORVENAFILE& file, bool show_progress, bool& lost_records) {
    const StOXFStatus status(file, show_progress);
    OrvenaFileHeader header;
    DeleteAllDocumentRecords();
    if (const ORVENA_ERROR error = ReadOXF(file, header, false, lost_records)) return error;
    const int16_t platform = header.GetPlatform(kLastSavedRecord);
    const std::string info = header.CreateDocumentInformationString(kLastSavedRecord);
    ShowOXFStatus(info);
    constexpr uint8_t kSkipped = kSkipDynamics | kSkipNoteIDs;
    if (const ORVENA_ERROR error = ConvertOldFile(file, &header, platform, kSkipped, info, false))
        return error;
    finish_document(header, platform, header.GetTextEncoding());
    header.SaveOrvenaFileHeader();
    return 0;
}

// What the file is was found out before.
ORVENA_ERROR read_document(ORVENAFILE& file, EFILE_TYPE kind, bool show_progress, bool& lost_records) {
    const StReadingDocument reading;
    switch (kind) {
        case kDocumentFile:
        case kWorksheetFile:
        case kAssessmentFile:
        case kPracticeFile:
            return read_binary_document(file, show_progress, lost_records);
        case kTransportableFile:
            return kTransportableNotRead;
        case kOldestDocumentFile:
            return read_oldest_document(file, show_progress);
        case kOldTransportableFile:
            return read_text_document(file, show_progress, lost_records);
        case kLessonFile:
            return kLessonNotRead;
        default:
            return kFileKindUnknown;
    }
}

// Without its music font a document would show letters for notes.
void check_music_font(bool quiet) {
    const ORVENAFONT music = OrvenaFonts[kFontMusic];
    const std::string ours = HardGetString(kPrintedFont);
    const std::string name = GetOrvenaFontName(music.id);
    if (!platform::has_font_family(name) &&
        (name.empty() ||
         TmxMessageBox(nullptr, kOkCancelBox | kNoteSign, kMusicFontMissing, name, ours) == kOkAnswer)) {
        SetOrvenaFontInfo(music.id, ours, EFONTINFO::GetOSFontInfo(ours));
        DEFAULT_FONT_DATA fonts;
        fonts.LoadDefaultFontData();
        fonts.SetDefaultMusicFont(music);
        fonts.SaveDefaultFontData();
        PackGlobalsUnlogged();
    } else if (!quiet) {
        ValidateFontAnnotation();
    }
}

// Imported music can have more staves than a page of a new document has room for.
void fit_page_to_staves() {
    PAGEFORMAT& page = uPageFormat;
    const int32_t system = -page.systemTop - page.systemBottom - GetStaffSystemBottom(0, 1, true).value;
    const int32_t needed = page.leftPage.bottom - page.leftPage.top + scaled(system, page.systemPercent, 100);
    if (needed <= 0) return;
    const int32_t percent = scaled(page.pagePercent, page.pageHeight, needed);
    if (percent < page.pagePercent) page.pagePercent = static_cast<int16_t>(percent);
}

ORVENA_ERROR import_midi_file(ORVENAFILE& file) {
    if (ReadMidiFile(file)) return kFileNotRead;
    fit_page_to_staves();
    PackGlobalsUnlogged();
    RedefinePages(PageSides::kAll, 1, INT16_MAX, true);
    return 0;
}

}  // namespace

ORVENA_ERROR ReadMusicFile(ORVENAFILE& file, EFILE_TYPE& kind, bool show_progress, bool quiet) {
    const StUndoOff no_undo(UndoSettings::kSuspended);
    kind = kUnknownFile;
    bool lost_records = false;
    ORVENA_ERROR error = file.OpenOrvenaFile(EFILE_READ);
    if (!error) error = IdentifyOrvenaFile(file, kind);
    if (!error && kind != kMidiFile) error = read_document(file, kind, show_progress, lost_records);
    file.CloseOrvenaFile();
    if (!error && kind == kMidiFile) return import_midi_file(file);
    if (error) {
        DeleteAllDocumentRecords();
        if (error == kBetaFileNotRead) {
            TmxMessageBox(nullptr, kStopSign, kSavedByEarlyVersion);
            return kFileTooNew;
        }
        if (error == kFileKindUnknown)
            TmxMessageBox(nullptr, kNoteSign, kUnknownKindOfFile, file.CopyFileName());
        else
            HardError(error, &file);
        return error;
    }
    if (lost_records) HardError(kFileDamaged, &file);
    if (DropTooLongWorksheet()) TmxMessageBox(nullptr, kNoteSign, kWorksheetLeftOut, file.CopyFileName());

    UnpackGlobals();
    check_music_font(quiet);
    PackGlobalsUnlogged();
    SetCurrentOrvenaDocumentDirtyFlag(kDocumentClean);
    return 0;
}
