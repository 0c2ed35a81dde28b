#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/document_store.h"
#include "support/bench.h"
#include "support/score_text.h"

// All frames of an orchestral score.

namespace {

constexpr int kStaves = 40;
constexpr int kMeasures = 500;
constexpr double kMostForCell = 0.020;  // milliseconds

std::string orchestral_score() {
    std::string text = "4/4 D", music;
    for (int measure = 1; measure < kMeasures; ++measure) text += " |";
    for (int measure = 0; measure < kMeasures; ++measure) music += "8c5 8d5 8e5 8f#5 3:2/8(8c5 8d5 8e5) 4r |";
    for (int staff = 0; staff < kStaves; ++staff) text += "\ntreble: " + music;
    return text;
}

BENCHES {
    const StUndoOff off;
    static const support::Score score(orchestral_score());
    bench::measure(
        "load 20,000 frames",
        [] {
            for (int16_t measure = 1; measure <= kMeasures; ++measure)
                for (int16_t staff = 1; staff <= kStaves; ++staff) {
                    TGRAF frame;
                    bench::keep(frame.fetch_GHFRAME(staff, measure, 0));
                }
        },
        kStaves * kMeasures * kMostForCell);

    // As layout does before it measures the notes.
    bench::measure(
        "load and prepare 20,000 frames",
        [] {
            LayerAttributesList layers;
            layers.LoadLayerAttributesList();
            std::vector<STAFFSPEC> staves;
            for (int16_t staff = 1; staff <= kStaves; ++staff) staves.push_back(STAFFSPEC(staff, 1, 0));
            for (int16_t measure = 1; measure <= kMeasures; ++measure)
                for (int16_t staff = 1; staff <= kStaves; ++staff) {
                    STAFFSPEC& definition = staves[size_t(staff - 1)];
                    definition.ReloadStaffSpec(measure, 0);
                    const EKeySig key(staff, measure, &definition);
                    TGRAF frame;
                    GFHOLD cell;
                    const uint16_t number =
                        frame.fetch_GHFRAME(staff, measure, 0, false, &cell, false, &definition);
                    const ODU end = TGRAF::kWholeFrame;
                    frame.ApplyFrameAttributes(number, staff, measure,
                                               TIMESIG(staff, measure, nullptr, &definition), key, false);
                    frame.HideIgnoredEntries(0, end);
                    frame.InitClefs(
                        GetCurrentClef(staff, measure, 0, &definition, -1, nullptr, nullptr, &cell), 0, end);
                    frame.SetupNoteheadFont(definition, 0, end);
                    frame.ApplyLayerAttributes(staff, measure, 0, 0, end, definition, cell, layers, key,
                                               false);
                    frame.harm_const(staff, measure, false, &key, true);
                    frame.SetupStaffClefHval(kScoreStaves, 0, staff, measure, definition, key, 0, 0, end);
                }
        },
        kStaves * kMeasures * kMostForCell);
}

}  // namespace
