#pragma once

#include "engine/transcription/midi_files/file_writer.h"
#include "engine/utility/errors.h"

class ORVENAFILE;
struct TMXREGION;

inline constexpr ORVENA_ERROR kMidiExportCancelled = -20, kMusicNotPlayed = -200;

// The current document as it is played, or the measures and staves of a region. A file of that name stays as
// it is unless the new one is whole. kPracticeMidi takes its staves from kTemporaryStaves, and the last two
// arguments.
ORVENA_ERROR WriteMidiFile(ORVENAFILE& file, WRITEMIDITYPE type, const TMXREGION* region = nullptr,
                           int arrangements = 0, bool general_midi = true);
