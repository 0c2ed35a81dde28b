#include "engine/files/document_saving.h"

#include "engine/files/document_writer.h"
#include "engine/files/file_header.h"
#include "engine/files/file_kind.h"
#include "engine/files/segment_reader.h"
#include "engine/store/current_document.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/undo_steps.h"
#include "engine/utility/files/copied_mode.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/10243-what-files-hold.h"

ORVENA_ERROR SaveMusicFile(ORVENAFILE& file) {
    if (const ORVENA_ERROR error = SaveMusicFileCopy(file)) return error;
    NoteDocumentSaved();
    SetCurrentOrvenaDocumentDirtyFlag(kDocumentClean);
    return 0;
}

ORVENA_ERROR SaveMusicFileCopy(ORVENAFILE& file, const FSSpec& original) {
    PackGlobalsUnlogged();
    int lost_pictures = 0;
    const ORVENA_ERROR error = file.ReplaceOrvenaFile(
        [&](ORVENAFILE& next) {
            CopyFileMode(original, next.GetFullPath());
            return WriteBinaryFile(next, nullptr, nullptr, false, &lost_pictures);
        },
        is_whole_document);
    if (!error && lost_pictures) TmxMessageBox(nullptr, kCautionSign, kPicturesNotSaved, file.CopyFileName());
    return error;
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
