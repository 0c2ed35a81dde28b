#include "engine/files/document_saving.h"

#include "engine/files/document_writer.h"
#include "engine/files/file_header.h"
#include "engine/files/file_kind.h"
#include "engine/files/segment_reader.h"
#include "engine/store/current_document.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/undo_steps.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"

ORVENA_ERROR SaveMusicFile(ORVENAFILE& file) {
    if (const ORVENA_ERROR error = SaveMusicFileCopy(file)) return error;
    NoteDocumentSaved();
    SetCurrentOrvenaDocumentDirtyFlag(kDocumentClean);
    return 0;
}

ORVENA_ERROR SaveMusicFileCopy(ORVENAFILE& file) {
    const auto failed = [&file](const std::error_code& said, ORVENA_ERROR error) {
        file.system_error = system_error_number(said);
        return file.error = error;
    };
    PackGlobalsUnlogged();
    platform::Replacement next;
    if (const std::error_code said = next.begin(file.GetFullPath())) return failed(said, kFileNotWritten);

    ORVENAFILE written(next.path());
    written.kind = file.kind;
    ORVENA_ERROR error = written.OpenOrvenaFile(EFILE_WRITE);
    int lost_pictures = 0;
    if (!error) error = WriteBinaryFile(written, nullptr, nullptr, false, &lost_pictures);
    const int16_t why = written.system_error;
    const ORVENA_ERROR closing = written.CloseOrvenaFile();
    if (error || closing) {
        file.system_error = error ? why : written.system_error;
        return file.error = error ? error : closing;
    }
    if (const std::error_code said = next.commit(is_whole_document)) return failed(said, kFileNotWritten);
    if (lost_pictures) TmxMessageBox(nullptr, kCautionSign, text_id(10243, 100), file.CopyFileName());
    return failed({}, 0);
}

bool is_whole_document(const platform::FilePath& path) {
    ORVENAFILE file(path);
    OrvenaFileHeader header;
    EFILE_TYPE kind = kUnknownFile;
    if (file.OpenOrvenaFile(EFILE_READ) || IdentifyOrvenaFile(file, kind) ||
        header.ReadOrvenaFileHeader(file))
        return false;
    SegmentWalk walk(file);
    while (walk.next())
        if (SegmentReader(file, walk.segment()).finish()) return false;
    return !walk.error() && !walk.ended_within_document();
}
