#include "files/full_score.h"

#include "app/editing/notes/mirrors.h"
#include "engine/files/document_saving.h"
#include "engine/files/worksheet_text.h"
#include "engine/layout/pages/linked_parts.h"
#include "engine/layout/update.h"
#include "engine/records/tags.h"
#include "engine/score/attached/placed_graphics.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/pages/part_voicing.h"
#include "engine/score/pages/parts.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"
#include "engine/store/document_store.h"
#include "engine/store/options/options.h"
#include "engine/store/parts/part_definition.h"
#include "engine/utility/files/file_object.h"
#include "support/drawing.h"
#include "support/pictures.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace {

constexpr char kScore[] = R"-(3/4 F "Allegro" |: | 1. :| 2. 6/8 D | | | | | | |
treble: 4c5.[F#m7/A] 8d5> 8eb5 4f5~ | 4~f5"dolce" 3:2/8(8g5 8f#5 8e5) g/8e5 4d5+e5+g#5U | 2.c5[Bb7] | 2c5[C] {4a4 4g4} 4r | 4.d5 16e5 16f#5 8r 8a5 | 2.d5
  shapes: slur 1.1-2.3, 8va 2.1-3.1, trill 4.1-5.1, dashed-slur 5.1-6.1, bracket-above 5.1-5.3
  layer 2: 4f4 4g4 4a4 | 2.bb4
  verse 1: Hal- le- lu- jah _ a- men la la- la
bass: "mf" 16f2 16c3 16a3 16c3 2f3 | 4c3 treble 4c4 bass 4e3 | 2.f3 | 2.f2 | 4.d3 4.a2 | 2.d3
  shapes: crescendo 1.1-2.2, line 3.1-4.1@40/80
name 1 "Voice" "V."
brace 1-2 "Piano" "Pno."
title "Study"
footer "Page ^page(0)"
numbers 2 boxed
barline 4 double
break 5
metre 6 3/8+3/8
sign 5 right "Fine"
rest 7-8
fretboards
ossia 1 3 200 60 1 2
page-ossia 700 -1700 70 1 1 2 2
notation 1 9 slashes
notation 2 9-10 two-bars)-";

// The document has copies of their files, so that these are damaged too.
void place_pictures() {
    const platform::FilePath folder = platform::temporary_folder();
    const platform::FilePath tiff = support::write_tiff(folder / "red.tif", {255, 0, 0}),
                             eps = support::write_eps(folder / "box.eps", "0 0 9 9 rectfill");
    support::place_picture(MakeGraphicID(kPageGraphicTag, 1, -2, -1), tiff, {.width = 90, .height = 60},
                           true);
    support::place_picture(MakeGraphicID(kMeasureGraphicTag, 1, 2, -1), eps, {.x = 40}, true);
}

}  // namespace

void SaveFullScore(ORVENAFILE& file) {
    const support::Score score(kScore);
    place_pictures();
    const FRAMEATTS higher{.transposition = 2, .flags = kMirrorTransposes | kMirrorRebeams};
    mirror_meas(MakeRegion(kScoreStaves, 1, 1, 0, 1, 2, kMeasureEnd), {kScoreStaves, 2, 11, 0}, higher, 0);
    InitializeScorePart({});
    const auto linked = int16_t(KCPartDefinition().InitializeNewPart());
    IULIST staves(kScoreStaves);
    {
        const StCurrentPart shown(linked);
        staves.Save(kScoreStaves, false);
        DeleteIUSlot(kScoreStaves, 1, true);
        KCPartVoicing voicing;
        voicing.SetVoicingEnabled(true);
        voicing.SavePartVoicing(2);
    }
    SetWorksheetsDataAsXML(
        "<question>Which key?</question><type>M</type><answer0>F</answer0><answer1>D</answer1>");
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart shown(part);
        const support::Drawing measuring(1, 1);
        support::space_music();
        SettleLayout(kScoreStaves);
    }
    SaveMusicFile(file);
    DeleteAllDocumentRecords();
    ResetGlobals();
}
