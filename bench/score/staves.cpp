#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/current_document.h"
#include "engine/store/undo/edits.h"
#include "support/bench.h"

// What a staff is in each of its measures, for an orchestral score whose staves have styles here and there.

namespace {

constexpr int16_t kDocument = 2;  // the frames are in the first one
constexpr int kStaves = 40;
constexpr int kMeasures = 500;
constexpr double kMostForCell = 0.001;  // milliseconds

BENCHES {
    const StUndoOff off;
    const StCurrentDocument in_document(kDocument);
    STAFFSTYLE style;
    style.styleItems = kStyleSetsTransposition;
    style.SaveStaffStyle(1);
    for (int16_t staff = 1; staff <= kStaves; ++staff) {
        STAFFSPEC().SaveStaffSpec(staff);
        for (int16_t measure = 1; measure < kMeasures; measure += 50) {
            bool warn = false;
            STAFFSTYLE_ASSIGN_LIST::AddStaffStyle(1, staff, {measure, 0, int16_t(measure + 20), kMeasureEnd},
                                                  warn, false);
        }
    }

    bench::measure(
        "20,000 staff definitions, each for itself",
        [] {
            const StCurrentDocument in_document(kDocument);
            for (int16_t measure = 1; measure <= kMeasures; ++measure)
                for (int16_t staff = 1; staff <= kStaves; ++staff) bench::keep(STAFFSPEC(staff, measure, 0));
        },
        kStaves * kMeasures * kMostForCell);
    bench::compare(
        "20,000 staff definitions, kept from measure to measure",
        [] {
            const StCurrentDocument in_document(kDocument);
            for (int16_t staff = 1; staff <= kStaves; ++staff) {
                STAFFSPEC definition(staff, 1, 0);
                for (int16_t measure = 1; measure <= kMeasures; ++measure) {
                    definition.ReloadStaffSpec(measure, 0);
                    bench::keep(definition);
                }
            }
        },
        [] {
            const STAFFSPEC from;
            for (int i = 0; i < kStaves * kMeasures; ++i) {
                const STAFFSPEC definition = from;
                bench::keep(definition);
            }
        });
}

}  // namespace
