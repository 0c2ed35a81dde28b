#include "app/devices/menus/name_documents.h"
#include "fuzz/reader.h"

namespace fuzz {

static void read_patch_names(Bytes input, unsigned choice) {
    constexpr int kChannels = 16;
    ReadPatchBanks(write_file("names.midnam", input), int16_t(choice % kChannels));
}

static Inputs patch_names() {
    constexpr size_t kFirstSounds = 4000;
    return {{"general", bytes_of(GeneralMidiNames(false)).substr(0, kFirstSounds)}};
}

const Readers kReaders{{"patch-names", read_patch_names, patch_names}};

}  // namespace fuzz
