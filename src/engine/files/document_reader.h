#pragma once

#include "engine/records/file_kinds.h"
#include "engine/utility/errors.h"

class ORVENAFILE;

// Reads a file into the current document, which is new and empty: a document, or a MIDI file. `kind` becomes
// what the file was found to be. The user is told what went wrong; the document then holds nothing. `quiet`
// leaves playback settings and font annotations as they are.
ORVENA_ERROR ReadMusicFile(ORVENAFILE& file, EFILE_TYPE& kind, bool show_progress, bool quiet = false);
