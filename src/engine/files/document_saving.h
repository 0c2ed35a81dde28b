#pragma once

#include "engine/utility/errors.h"
#include "platform/files/files.h"

class ORVENAFILE;

// Saves the current document under the name of the file object. The old file stays whole until the new one
// was written beside it and read back; only then is the document clean. Answers 0 or an engine error, with
// the system's reason in the file object.
ORVENA_ERROR SaveMusicFile(ORVENAFILE& file);

// The same for a backup or a recovery copy: the document stays as changed as it was. Who may read the
// `original` may read the copy.
ORVENA_ERROR SaveMusicFileCopy(ORVENAFILE& file, const FSSpec& original = {});

// Whether a document's file is whole: its header, its chain of segments, and each segment's check word.
// Nothing is read into the store.
bool is_whole_document(const platform::FilePath& path);
