#include "app/editing/care/font_changes.h"
#include "app/editing/care/integrity.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/libraries/definitions/duplicates.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/chords.h"
#include "engine/store/undo/edits.h"
#include "support/bench.h"
#include "support/orchestra.h"
#include "support/score_text.h"

namespace {

constexpr int16_t kCaredDocument = 2, kCaredMeasures = 500, kCaredStaves = 30;

void load_all_frames() {
    const StCurrentDocument document(kCaredDocument);
    TGRAF frame;
    for (int16_t staff = 1; staff <= kCaredStaves; ++staff)
        for (int16_t measure = 1; measure <= kCaredMeasures; ++measure)
            bench::keep(frame.fetch_GHFRAME(staff, measure, 0));
}

void check_integrity() {
    const StCurrentDocument document(kCaredDocument);
    CLEANUP_STATS stats;
    PassStatus status;
    MendDocument(stats, status);
}

// Each edit is taken back.
void swap_the_text_font() {
    const StCurrentDocument document(kCaredDocument);
    const Edit edit(0, kNoTool, true);
    constexpr ORVENAFONT kName{1, 0, 0};
    SwapFont({{DefaultFont_Serif()}, kName}, {{DefaultFont_SansSerif()}, kName}, true);
}

void merge_chord_suffixes() {
    const StCurrentDocument document(kCaredDocument);
    const Edit edit(0, kNoTool, true);
    const uint16_t first = CHSUFFIX::GetNewChordSuffixID();
    for (int made = 0; made < 1000; ++made) {
        CHSUFFIX character;
        character.horz = int16_t(made / 2);
        for (int16_t inci = 0; inci < 3; ++inci) character.SaveChordSuffix(uint16_t(first + made), inci);
    }
    StripDupLibItems().StripDupChordSuffixes(first, 0, 0, 0, true);
}

}  // namespace

BENCHES {
    {
        const StUndoOff off;
        const support::Score score(bench::orchestral_score(kCaredMeasures), kCaredDocument);
        SetDefaultOrvenaFonts();
    }
    bench::compare("30 staves, 500 measures: the integrity check beside loading all frames", check_integrity,
                   load_all_frames, 10);
    bench::measure("the same: one font is swapped for another", swap_the_text_font, 100);
    bench::measure("1,000 chord suffixes are added and half of them merged", merge_chord_suffixes, 200);
}
