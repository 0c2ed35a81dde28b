#include "engine/playback/time/score_times.h"

#include <memory>
#include <tuple>
#include <utility>

#include "engine/layout/asks.h"
#include "engine/layout/changes.h"
#include "engine/playback/run/measure_walk.h"
#include "engine/playback/run/transmitter.h"
#include "engine/playback/time/midi_time_code.h"
#include "engine/score/asks.h"
#include "engine/score/measures/measure.h"
#include "engine/store/notices.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/undo_steps.h"
#include "engine/text/asks.h"
#include "engine/utility/texts/times.h"

namespace {

std::optional<TempoMap> walk_for_times() {
    TempoMap map;
    const auto state = std::make_unique<PlaybackState>();
    RepeatPlayManagerClass repeats;
    repeats.Init();
    PLAYBACK_STUFF timing;
    timing.set_tempo(TempoRatios::of_document().RTUtoODU);
    timing.DoTempoChanges = true;
    Performance performance(*state, repeats, timing);
    performance.tempoMap = &map;

    MeasureWalk walk(performance, {}, kOnlyTimes);
    while (!walk.is_over()) {
        if (!walk.play_measure()) return {};
        plintproc(performance, walk.settled());
    }
    walk.add_end_marker();
    plintproc(performance, ODU::max());
    return map;
}

// The times of the document that was asked about last. Loading a frame can tell of a change where there is
// none, also while a page that shows times is drawn: so they are walked anew only when a record has changed
// too.
class KnownTimes {
public:
    std::map<std::pair<int16_t, MeasPointAndPass>, RTU> added;  // by document

    void doubt() { doubted_ = true, added.clear(); }

    const TempoMap* map() {
        const ChangeReader::Changes changes = changes_.read();
        records_changed_ |= !changes || !(*changes).empty();
        if (const Basis now = basis(); std::exchange(basis_, now) != now || (doubted_ && records_changed_)) {
            map_ = walk_for_times();
            doubted_ = records_changed_ = false;
        }
        return map_ ? &*map_ : nullptr;
    }

private:
    using Basis = std::tuple<int16_t, int16_t, DefaultTempo, bool, int16_t, ODU>;
    static Basis basis() {
        return {CurrOrvenaDocClass::CurrentOrvenaDocument,
                CurrOrvenaDocClass::CurrentOrvenaPart,
                uDefTempo,
                DoPlaybackRepeats,
                uRepeatMaxPasses,
                GRACEoffDUR};
    }

    std::optional<TempoMap> map_;
    Basis basis_;
    ChangeReader changes_;
    bool doubted_ = true, records_changed_ = true;
};

KnownTimes gTempoMap;
std::optional<bool> delayed_route_change;
bool times_are_shown = false, shown_times_are_stale = false;

std::pair<int16_t, MeasPointAndPass> cache_key(MEASPOINT point, int16_t pass) {
    if (point.odu > 0) point.odu = std::min(point.odu, MSPEC(point.measure).GetMeasureDuration());
    return {CurrOrvenaDocClass::CurrentOrvenaDocument, {point, pass}};
}

const Listener kForgetsTimes(notices::times_changed, Turn::kEngine,
                             [](bool route) { TimeChanged(route, false); });
const Listener kRedrawsTimes(notices::times_settled, Turn::kViews, [](bool) { UpdateForTimeChange(); });

}  // namespace

std::optional<RTU> ChaseRTU(MEASPOINT point, int16_t pass) {
    if (const std::optional<RTU> known = FindInChaseRTUCache(point, pass)) return known;
    const TempoMap* map = gTempoMap.map();
    return map ? map->CalcRTU({point, pass}) : std::nullopt;
}

std::optional<RTU> ElapsedTime(MeasPointAndPass from, MeasPointAndPass to) {
    const std::optional<RTU> start = ChaseRTU(from.point, from.pass), end = ChaseRTU(to.point, to.pass);
    return start && end ? std::optional(*end - *start) : std::nullopt;
}

std::optional<MeasPointAndPass> ChaseODU(RTU time) {
    const TempoMap* map = gTempoMap.map();
    return map ? map->place_at(time) : std::nullopt;
}

std::optional<TempoRatios> ChaseODUandRTURatios(MEASPOINT point, int16_t pass) {
    const TempoMap* map = gTempoMap.map();
    return map ? map->tempo_before({point, pass}) : std::nullopt;
}

void AddToChaseRTUCache(MEASPOINT point, int16_t pass, RTU time) {
    gTempoMap.added[cache_key(point, pass)] = time;
}

std::optional<RTU> FindInChaseRTUCache(MEASPOINT point, int16_t pass) {
    const auto found = gTempoMap.added.find(cache_key(point, pass));
    return found == gTempoMap.added.end() ? std::nullopt : std::optional(found->second);
}

// ---- Changes

void TimeChanged(bool route, bool force) {
    LogEditSpecial(route ? kSpecialTimeRoute : kSpecialTime);
    if (FLOW_SCRIBING && !force) {
        delayed_route_change = route || delayed_route_change.value_or(false);
        return;
    }
    gTempoMap.doubt();
    if (route) InvalidateCalcRepeatPassesCache();
    shown_times_are_stale |= std::exchange(times_are_shown, false);
}

void ReplayDelayedTimeChange() {
    if (const std::optional<bool> route = std::exchange(delayed_route_change, {})) TimeChanged(*route, true);
}

bool UpdateForTimeChange() {
    if (!std::exchange(shown_times_are_stale, false)) return false;
    // Only this way are systems drawn anew whose own records are as before.
    NewUpdateMusicView(kUpdateAllDocuments);
    return true;
}

// ---- Times that the music shows

std::string GetMeasureTimeText(int16_t measure, int16_t style, bool hours) {
    static constexpr ETIMEFORMAT kFormats[][2] = {{kMinutesSeconds, kHoursMinutesSeconds},
                                                  {kMinutesToTenths, kHoursToTenths},
                                                  {kMinutesToHundredths, kHoursToHundredths},
                                                  {kMinutesToMilliseconds, kHoursToMilliseconds}};
    const std::optional<RTU> time = ChaseRTU({measure, 0});
    times_are_shown = true;
    if (!time) return "?";
    if (size_t(style) < std::size(kFormats)) return FormatTime(time->value, kFormats[style][hours]);
    MTCFrame frame;
    frame.type = SMPTE_TIME_TYPE(SMPTETimeType);
    SetFromTime(frame, *time, true);
    return frame.FormatTime(hours);
}

std::string FormatPerformanceTime(uint32_t form) {
    const std::optional<RTU> time = ChaseRTU({int16_t(CountMeasures() + 1), 0});
    times_are_shown = true;
    return time ? FormatTime(time->value, ETIMEFORMAT(form)) : std::string();
}
