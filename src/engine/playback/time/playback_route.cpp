// The order of the whole score.
#include "engine/playback/asks.h"
#include "engine/playback/time/repeat_order.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/store/current_document.h"
#include "engine/utility/texts/texts.h"
#include "texts/10204-playback-route.h"

namespace {

struct WalkedRoute {
    struct Run {
        int16_t first, last;
    };

    RepeatPlayManagerClass order;
    std::vector<Run> runs;
    bool reached_limit = false;

    WalkedRoute() {
        order.Init();
        int32_t walked = 0;
        for (int16_t measure = 1, pass; MSPEC::Exist(measure);) {
            if (runs.empty() || runs.back().last + 1 != measure) runs.push_back({measure, measure});
            runs.back().last = measure;
            bool stopped = ++walked > kMostMeasuresWalked;
            measure = stopped ? int16_t() : order.NextPlayMeasure(measure, pass, &stopped);
            reached_limit |= stopped;
        }
    }
};

std::optional<RepeatPlayManagerClass> CachedRepeatPlayManager;
int16_t cached_document = 0;  // whose order that is

bool is_cached() {
    return CachedRepeatPlayManager && cached_document == CurrOrvenaDocClass::CurrentOrvenaDocument;
}

}  // namespace

int16_t CalcRepeatPassesForMeasPoint(MEASPOINT point) {
    if (!is_cached()) CachedRepeatPlayManager = WalkedRoute().order;
    cached_document = CurrOrvenaDocClass::CurrentOrvenaDocument;
    return CachedRepeatPlayManager->passes_of(point.measure);
}

void InvalidateCalcRepeatPassesCache() { CachedRepeatPlayManager.reset(); }

int16_t IncrementMeasurePassInRepeatPassesCache(int16_t measure) {
    return is_cached() ? CachedRepeatPlayManager->IncrementMeasurePass(measure) : int16_t();
}

std::string PlaybackRouteText() {
    const WalkedRoute route;
    const std::string separator = HardGetString(kRouteSeparator);
    std::string text;
    for (const auto [first, last] : route.runs) {
        const std::string from = MeasureNumberToMeasureStr(first), to = MeasureNumberToMeasureStr(last);
        if (!text.empty()) text += separator;
        text += first == last ? platform::fill_text(HardGetString(kRouteOfMeasure), {from})
                              : platform::fill_text(HardGetString(kRouteOfMeasures), {from, to});
    }
    return route.reached_limit ? text + separator + HardGetString(kRouteTooLong) : text;
}

void TestPlaybackRoute() { ShowLongText(HardGetString(kPlaybackRouteTitle), PlaybackRouteText()); }
