#include "engine/libraries/kinds/library_kinds.h"

#include "engine/libraries/packets/library_file.h"
#include "engine/libraries/packets/old_packets.h"
#include "engine/records/tags.h"
#include "engine/store/tags.h"
#include "engine/store/undo/edits.h"
#include "fuzz/use.h"
#include "libraries/score_of_uses.h"
#include "support/score_text.h"

namespace fuzz {

static void load_library(Bytes input, unsigned choice) {
    const support::Score score(kSmallScore);
    LIBFILE file{ORVENAFILE(write_file("fuzzed.tql", input))};
    if (OpenTamsorLibrary(file, kLibraryFile)) return;
    Edit edit(1, kNoTool, true);
    LibraryChanges changes;
    const ORVENA_ERROR error = ReadLibData(file, changes, [](int16_t) { return true; });
    file.CloseOrvenaFile();
    if (error) return;
    edit.end();
    look_at_score(choice);
}

// One without a header, of the definitions that only those had.
static std::string old_library() {
    std::string bytes;
    for (OLD_LIBPACKET packet : {OLD_LIBPACKET{kArticulationTag, 1, {'.', 0x1800, 0x0302, 1, 0, 0x0101}},
                                 {kShapeTag, 1, {0, 0, 200, 0, 0, 100}},
                                 {kChordSuffixTag, 3, {'x'}},
                                 {kTextRepeatDefinitionTag, 1, {'D'}}}) {
        packet.tag = NewToOldOtherTag(packet.tag);
        bytes.append(reinterpret_cast<const char*>(&packet), sizeof packet);
    }
    return bytes.append(2, '\0');
}

static Inputs libraries() {
    const ScoreOfUses score;
    Inputs files;
    for (const int kind :
         {int(kChordSuffixTag), int(kPercussionMapTag), int(kClefChartOption), int(kFretStyleTag)}) {
        LIBFILE file{ORVENAFILE(place("seed.tql"))};
        WritePacketFile(file, kLibrarySegment, [&] { WriteLibraryKind(file, int16_t(kind)); });
        files[std::to_string(kind)] = bytes_of(file.GetFullPath());
    }
    files["old"] = old_library();
    return files;
}

const Readers kReaders{{"libraries", load_library, libraries}};

}  // namespace fuzz
