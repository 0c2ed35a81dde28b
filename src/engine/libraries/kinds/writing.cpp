#include "engine/libraries/branches/definitions.h"
#include "engine/libraries/branches/record_trees.h"
#include "engine/libraries/branches/shapes.h"
#include "engine/libraries/branches/texts.h"
#include "engine/libraries/kinds/library_kinds.h"
#include "engine/libraries/packets/definition_packets.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/records/playback_tags.h"
#include "engine/score/chords/fret_style.h"
#include "engine/score/marks/chords.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

namespace {

void write_clefs(LIBFILE& file) {
    PackGlobals();
    WriteLibOthersBasic(file, kClefChartOption, kOptionsCmper);
    for (uint16_t key = 0; key <= 1; ++key) {  // major and minor
        WriteKeyAttributes(file, key);
        for (uint16_t clef = 0; clef < kClefs; ++clef)
            for (const int16_t tag : {kKeyFlatOctavesTag, kKeySharpOctavesTag})
                WriteLibDetails(file, tag, key, clef);
    }
    for (const CLEFDEF& clef : ClefChart) {
        if (clef.flags & kClefHasOwnFont) WriteFontName(file, clef.font);
        if (clef.flags & kClefIsShape) WriteShapeDefLibraryBranch(file, clef.shape);
    }
}

void write_chord_suffixes(LIBFILE& file) {
    for (eOtherKey key; key.SweepOthers(kChordSuffixTag); key.inci = kAfterLastInci)
        if (key.cmper <= CHSUFFIX::kHighestNumber) WriteChordSuffixLibraryBranch(file, key.cmper);
    DETAILBLOCK record;
    for (eDetailKey key; key.SweepDetails(kLearnedChordTag) && LoadDetail(key, &record);)
        file.write(DTLIB(kLearnedChordTag, key.cmper1, key.cmper2, record));
    // Empty suffixes carry the fretboards of chords that have none.
    for (const uint16_t carrier : {kMinorFretGroups, kMajorFretGroups}) {
        file.write(OTLIB(kChordSuffixTag, carrier));
        WriteChordSuffixLibraryBranch(file, carrier);
    }
}

void write_percussion_maps(LIBFILE& file) {
    for (uint16_t map = 0; SweepDrumLibs(&map);) file.write(DRUMMAPLIB(map));
}

void write_fret_styles(LIBFILE& file) {
    for (uint16_t style = 0; KCFretStyle::Sweep(style);) WriteLibOthers(file, kFretStyleTag, style);
}

// One exists when it has a name.
void write_output_routes(LIBFILE& file) {
    for (const int16_t tag : {int16_t(kOutputChannelTag), int16_t(kOutputChannelNameTag)})
        for (eOtherKey key; key.SweepOthers(tag); key.inci = kAfterLastInci)
            if (key.cmper && ExistOther(kOutputChannelNameTag, key.cmper))
                WriteLibOthersBasic(file, tag, key.cmper);
}

}  // namespace

bool WriteLibraryKind(LIBFILE& file, int16_t kind) {
    file.used = {};
    switch (kind) {
        case kClefChartOption:
            write_clefs(file);
            break;
        case kChordSuffixTag:
            write_chord_suffixes(file);
            break;
        case kPercussionMapTag:
            write_percussion_maps(file);
            break;
        case kFretStyleTag:
            write_fret_styles(file);
            break;
        case kOutputChannelTag:
            write_output_routes(file);
            break;
    }
    return file.write(NULLPACKET());
}
