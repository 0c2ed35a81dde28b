#include <algorithm>
#include <bit>

#include "engine/engraving/items/fretboards.h"
#include "engine/libraries/branches/record_trees.h"
#include "engine/libraries/kinds/kind_readers.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/records/playback_tags.h"
#include "engine/score/marks/chords.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/store/tags.h"

namespace {

constexpr int16_t kBeamAnglesTag = 1019;

// The records that a library may bring without a reader of their own. They are definitions and settings:
// whatever belongs to the music itself is damage.
constexpr struct TreeKind {
    int16_t tag;
    bool replaces;  // what has its number in the document; else it gets a free one
    bool first_row;
} kTreeKinds[] = {
    {kChordSuffixTag, false, true},      {kFretStyleTag, false, false},     {kFretSuffixTag, true, true},
    {kLayerAttributesTag, true, false},  {kPlayDefaultsTag, true, false},   {kBeamAnglesTag, true, false},
    {kFretboardChoicesTag, true, false}, {kExactFretboardTag, true, false},
};

// Fretboards and playback of a number that had no suffix: nothing can name them.
bool is_orphan(int16_t tag) {
    return tag == kSuffixPlaybackTag || tag == kFretGroupTag || tag == kFretboardTag ||
           tag == kFrettedInstrumentTag;
}

class TreeReader {
public:
    explicit TreeReader(LIBFILE& file) : file_(file), kind_(file.current_id()) {}

    void read() {
        while (const int16_t id = file_.current_id()) {
            if (id == kLearnedChordTag)
                read_learned_chord();
            else if (is_orphan(id))
                file_.next();
            else
                read_tree(id);
        }
        if (file_.error) return;
        if (kind_ == kPlayDefaultsTag) UnpackGlobals();
    }

private:
    void read_tree(int16_t tag) {
        const auto kind = std::ranges::find(kTreeKinds, tag, &TreeKind::tag);
        if (kind == std::end(kTreeKinds)) {
            file_.error = kFileDamaged;
            return;
        }
        const LIBPACKET& head = *file_.reader.current();
        TreeReading tree{.tag = tag, .number = head.cmper, .number2 = head.cmper2};
        tree.first_row = kind->first_row;
        tree.allocate = !kind->replaces;
        if (!tree.allocate) tree.new_number = tree.number;
        if (tag > kFirstDetailTag) {
            DeleteDetailsMultiple(tag, tree.number, tree.number2);
            while (ReadLibTreeDetail(file_, tree)) continue;
            turn_option_on(tag);
        } else {
            if (!tree.allocate) DeleteOthersMultiple(tag, tree.number);
            while (ReadLibTreeOther(file_, tree)) continue;
            file_.used.LibraryHasBeenRead(tag, tree.number, tree.new_number);
        }
    }

    static void turn_option_on(int16_t tag) {
        if (tag == kBeamAnglesTag)
            LOOK_FOR_BEAM_ANGLE_CHARTS = true, LINES_AND_SPACES = 128;
        else
            gFretboardOptions = kFretboardsEverywhere | kFretboardWithoutBass;
        PackGlobals();
    }

    // Its suffix came before it.
    void read_learned_chord() {
        const auto packet = file_.take<DTLIB>(kLearnedChordTag);
        auto chord = std::bit_cast<LearnedChordDef>(packet->record);
        const uint16_t* suffix = file_.used.SearchLibrUsed(kChordSuffixTag, chord.suffix);
        if (chord.suffix && !suffix) return;
        if (suffix) chord.suffix = *suffix;
        chord.CreateLearnedChord(packet->cmper, packet->cmper2);
    }

    LIBFILE& file_;
    const int16_t kind_;
};

}  // namespace

void ReadRecordTreeLibrary(LIBFILE& file) { TreeReader(file).read(); }
