#include <quillet_plugin.h>

#include "app/plugins/call_context.h"
#include "app/plugins/plug_in.h"
#include "engine/records/staff_lists.h"
#include "engine/records/tags.h"
#include "engine/score/frames/frame.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/tables/others.h"
#include "support/bench.h"
#include "support/orchestra.h"
#include "support/score_text.h"

// What it costs a plug-in to read a large score, by its records and by its frames.

namespace {

constexpr int kMeasures = 500;

uint16_t last_frame() {
    eOtherKey key{kFrameTag, 0xFFFF, kAfterLastInci};
    key.SweepOthers(kFrameTag, 0, false);
    return key.cmper;
}

TmxPlugIn& plug_in() {
    static TmxPlugIn plug_in("/no such bundle");
    return plug_in;
}

void by_calls() {
    const StPlugInCall call(plug_in(), 0);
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

void all_frames(const std::function<void(int16_t slot, int16_t measure)>& load) {
    const auto slots = int16_t(IULIST(kScoreStaves).count());
    for (int16_t slot = 1; slot <= slots; ++slot)
        for (int16_t measure = 1; measure <= kMeasures; ++measure) load(slot, measure);
}

void frames_by_calls() {
    const StPlugInCall call(plug_in(), 0);
    all_frames([](int16_t slot, int16_t measure) {
        EXTGFR10a* frame = PX_LoadTGF(kScoreStaves, slot, measure, 0, 0, PX_VERSION);
        bench::keep(frame->count);
        PX_FreeTGF(frame, PX_VERSION);
    });
}

void frames_directly() {
    all_frames([](int16_t slot, int16_t measure) {
        TGRAF frame;
        frame.fetch_GHFRAME(GetInstFromIUSlot(kScoreStaves, slot), measure, 0);
        bench::keep(frame);
    });
}

}  // namespace

BENCHES {
    static const support::Score score(bench::orchestral_score(kMeasures));
    bench::compare("reading records as a plug-in", by_calls, directly, 3);
    bench::compare("reading frames as a plug-in", frames_by_calls, frames_directly, 3);
}
