#include <quillet_plugin.h>

#include "app/plugins/call_context.h"
#include "app/plugins/plug_in.h"
#include "engine/records/tags.h"
#include "engine/store/tables/others.h"
#include "support/bench.h"
#include "support/orchestra.h"
#include "support/score_text.h"

// What it costs a plug-in to read the records of a large score.

namespace {

constexpr int kMeasures = 500;

uint16_t last_frame() {
    eOtherKey key{kFrameTag, 0xFFFF, kAfterLastInci};
    key.SweepOthers(kFrameTag, 0, false);
    return key.cmper;
}

void by_calls() {
    static TmxPlugIn plug_in("/no such bundle");
    const StPlugInCall call(plug_in, 0);
    EDataID id = {};
    PXFrame frame;
    int32_t size = sizeof frame;
    for (uint16_t number = last_frame(); number; --number) {
        id.other.number = number;
        PX_LoadEData(PX_FRAME, &id, &frame, &size, PX_VERSION);
        bench::keep(frame);
    }
}

void directly() {
    OTHERBLOCK frame;
    for (uint16_t number = last_frame(); number; --number) {
        LoadOther(kFrameTag, number, 0, &frame);
        bench::keep(frame);
    }
}

}  // namespace

BENCHES {
    static const support::Score score(bench::orchestral_score(kMeasures));
    bench::compare("reading records as a plug-in", by_calls, directly, 3);
}
