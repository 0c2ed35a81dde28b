#include "app/devices/menus/name_documents.h"
#include "engine/transcription/midi_files/track_map_file.h"
#include "fuzz/reader.h"

namespace fuzz {

static void read_patch_names(Bytes input, unsigned choice) {
    ReadPatchBanks(write_file("names.midnam", input), choice % 16);
}

static Inputs patch_names() {
    constexpr size_t kFirstSounds = 4000;
    return {{"general", bytes_of(GeneralMidiNames(false)).substr(0, kFirstSounds)}};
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

const Readers kReaders{{"patch-names", read_patch_names, patch_names},
                       {"track-maps", read_track_map, track_maps}};

}  // namespace fuzz
