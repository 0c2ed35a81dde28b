#include "app/documents/asks.h"
#include "engine/transcription/midi_files/track_map_file.h"
#include "engine/utility/files/file_object.h"
#include "fuzz/use.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace fuzz {

static void open_midi_file(Bytes input, unsigned choice) { work_on(write_file("fuzzed.mid", input), choice); }

static Inputs midi_files() {
    Inputs files;
    for (const char* name : {"signs", "invention"}) {
        const support::Score score(support::read_score("tests/scores/" + std::string(name) + ".txt"));
        ORVENAFILE file(place("seed.mid"));
        ExportMidiFile(file);
        files[name] = bytes_of(file.GetFullPath());
    }
    return files;
}

static void read_track_map(Bytes input, unsigned) {
    ORVENAFILE file(write_file("map", input));
    ReadTrackMap(file);
}

static Inputs track_maps() {
    ORVENAFILE file(place("map"));
    WriteTrackMap(file, TrackSlots(2));
    return {{"two", bytes_of(file.GetFullPath())}};
}

const Readers kReaders{{"midi-files", open_midi_file, midi_files},
                       {"track-maps", read_track_map, track_maps}};

}  // namespace fuzz
