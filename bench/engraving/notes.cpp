#include "engine/engraving/staff_frames.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/reports/drawing_state.h"
#include "engine/score/frames/cells.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/undo/edits.h"
#include "platform/drawing/images.h"
#include "support/bench.h"
#include "support/score_text.h"

// Drawing 1,000 entries of one kind, once their frames are prepared.

namespace {

struct Kind {
    const char* name;
    const char* measure;
    int entries;
};
constexpr Kind kKinds[] = {
    {"draw 1,000 quarter notes", "4c5 4d5 4e5 4f5", 4},
    {"draw 1,000 flagged notes", "8c5 4d5 8e5 8c5 4d5 8e5", 6},
    {"draw 1,000 notes under beams", "8c5 8d5 8e5 8f5 8c4 8d4 8e4 8f4", 8},
    {"draw 1,000 notes under double beams", "16c5 16d5 16e5 16f5 8.c4 16d4 16c5 16d5 16e5 16f5 16c4 8.d4",
     12},
    {"draw 1,000 notes in triplets", "3:2/8(8c5 8d5 8e5) 3:2/8(8c5 8d5 8e5) 3:2/4(4c5 4e5 4d5)", 9},
    {"draw 1,000 chords with accidentals", "4c#4+e#4+g#4 4db5+fb5+ab5 4f#4+g4+a#4+c#5 4bb4+d5+f5", 4},
    {"draw 1,000 grace notes and their notes", "g/8d5 4c5 g16e5 g16f#5 4g5 g32a4 g32b4 g32c5 2d5", 9},
    {"draw 1,000 dotted notes and rests", "4.c5 8r 8.r 16r 8.d5 16r", 6},
};

std::vector<STGRAF> frames_of(int16_t staff) {
    std::vector<STGRAF> frames;
    const Kind& kind = kKinds[staff - 1];
    STGRAF music(staff, 1, staff);
    STAFFRANGELIST definitions;
    definitions.LoadStaffRangeList(staff, staff);
    music.PrepTgrafsForDrawing(GFHOLD(staff, staff), definitions, EKeySig(0), TIMESIG(),
                               {.width = 600, .naturalWidth = 600, .reference = 200});
    frames.assign(size_t(1000 / kind.entries), music);
    return frames;
}

BENCHES {
    const StUndoOff off;
    std::string text = "4/4", bars;
    for (const Kind& kind : kKinds) text += " |", bars += std::string(kind.measure) + " |";
    for (size_t i = 0; i < std::size(kKinds); ++i) text += "\ntreble: " + bars;
    static const support::Score score(text);
    static platform::Image image(1000, 500);
    static platform::Canvas canvas(image);
    const PaintScope paint(canvas, 100);
    for (int16_t staff = 1; staff <= int16_t(std::size(kKinds)); ++staff)
        bench::measure(kKinds[staff - 1].name, [frames = frames_of(staff)]() mutable {
            const PaintScope paint(canvas, 100);
            ORVENASTATE state;
            for (STGRAF& music : frames)
                music.mdraw(kPassPage | kPassWithoutReports, state, TIMESIG(), EKeySig(0));
        });
}

}  // namespace
