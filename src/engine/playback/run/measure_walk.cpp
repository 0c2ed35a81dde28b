#include "engine/playback/run/measure_walk.h"

#include <algorithm>

#include "engine/playback/run/performance.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/time/time_signature.h"

namespace {

constexpr ODU kLongestPerformance = 1 << 30;

ODU click_interval(const TIMESIG& metre) {
    return metre.flags & kMetreCompositeDurations || !metre.MakesSense()
               ? kQuarterNote
               : ODU(std::max<int>(metre.beatDur, 1));
}

}  // namespace

void AdjustForPickup(MEASPOINT& point) { point.odu = std::max(point.odu, GetMeasureStart(point.measure)); }

bool Countoff::is_asked_by(const PlayRequest& request) {
    const PLAYBACK_DATA& clicks = request.clicks;
    return clicks.countoffMeasures > 0 || (clicks.countoffPlaying && request.start.odu > 0);
}

Countoff::Countoff(const PlayRequest& request) {
    if (!is_asked_by(request)) return;
    const TIMESIG metre = MSPEC(request.start.measure).GetTimeSig();
    const int measures = std::max<int>(request.clicks.countoffMeasures, 0);
    const ODU offset = request.start.odu;
    length = metre.CalcTotalDuration() * measures + offset;
    const auto clicks_in = [interval = click_interval(metre)](ODU time) {
        return int64_t((time + interval - 1) / interval);
    };
    beats = saturated<int16_t>(clicks_in(metre.CalcTotalDuration()) * measures + clicks_in(offset));
}

MeasureWalk::MeasureWalk(Performance& performance, const PlayRequest& request, PlayScope scope)
    : point(request.start),
      pass(request.startPass),
      performance_(performance),
      request_(request),
      scope_(scope),
      reads_frames_(scope == kAllMusic || SomeNoteExpressionPlays(scope)) {
    if (request.staves == kStudioStaves) request_.staves = PlaybackStaffList();
    const bool counts = Countoff::is_asked_by(request);
    if (counts) countoff = std::max<int16_t>(request.clicks.countoffMeasures, 0);
    if (request.clicks.clicking || (counts && request.clicks.countoffPlaying)) clickInterval = kClickOnBeats;
}

bool MeasureWalk::is_on_last_measure() const {
    return point.measure == request_.end.measure && (request_.endPass == 0 || request_.endPass == pass);
}

bool MeasureWalk::play_measure() {
    if (over_) return true;
    MSPEC measure;
    const bool exists = measure.LoadMSPEC(point.measure);
    if (!exists && !(continuesPastEnd && measure.LoadMSPEC(CountMeasures()))) {
        point = {};
        return over_ = true;
    }
    if (request_.adjustPickup) AdjustForPickup(point);
    if (countoff >= 0) count_off(measure);
    if (countoff > 0) return --countoff, !performance_.overflowed;

    const bool last = is_on_last_measure();
    if (last && request_.end.odu <= point.odu) return over_ = true;
    const PlayWindow window(point, last ? request_.end.odu : kMeasureEnd, performance_.ODUBaseTime);
    // A count-off that ends inside the measure has marked it.
    if (countoff < 0) AddPlaybackMeasureMark(point, pass, window.base);
    countoff = -1;
    log_beats(measure.GetTimeSig(), window);
    const ODU length = measure.GetMeasureDuration();
    if (exists) MeasurePlayer{performance_, request_, scope_, measure, length, window}.play(reads_frames_);

    settled_ = window.base;
    performance_.ODUBaseTime += std::max(std::min(length, window.to) - window.from, ODU());
    last ? void(over_ = true) : step();
    const bool endless = !performance_.Playing && ++walked_ > kMostMeasuresWalked;
    return !performance_.overflowed && !endless && performance_.ODUBaseTime < kLongestPerformance;
}

// One of the measures before the start, or what the start measure has before the start point.
void MeasureWalk::count_off(const MSPEC& measure) {
    const ODU base = performance_.ODUBaseTime - measure.GetMeasureDuration() * countoff - point.odu;
    AddPlaybackMeasureMark({point.measure, 0}, pass, base);
    log_beats(measure.GetTimeSig(), {{point.measure, 0}, countoff ? kMeasureEnd : point.odu, base});
}

void MeasureWalk::step() {
    const int16_t measure = point.measure;
    point = {performance_.repeats.NextPlayMeasure(measure, pass), 0};
    if (!point.measure && continuesPastEnd && measure < kMostMeasures) point.measure = int16_t(measure + 1);
    over_ = !point.measure;
}

void MeasureWalk::log_beats(const TIMESIG& metre, const PlayWindow& window) {
    if (clickInterval == 0) return;
    PLAYPACKET beat{.time = 0, .layer = KC_DynamicPlayData::kNoLayer, .type = kBeatPacket};
    const ODU length = clickInterval > 0 ? clickInterval : click_interval(metre);
    beat.set_wide(1, length.value);
    const ODU end = std::min(metre.CalcTotalDuration(), window.to);
    for (ODU position; position < end && beat.data[0] < INT16_MAX; position += length) {
        ++beat.data[0];
        beat.time = window.time(position);
        if (position >= window.from) performance_.loginplay(beat);
    }
}

void MeasureWalk::AddPlaybackMeasureMark(MEASPOINT at, int16_t its_pass, ODU time) {
    PLAYPACKET mark{.time = time, .layer = KC_DynamicPlayData::kNoLayer, .type = kMeasurePacket, .count = 1};
    mark.data[0] = at.measure, mark.data[3] = std::max<int16_t>(its_pass, 1);
    mark.set_wide(1, at.odu.value);
    performance_.loginplay(mark);
}

void MeasureWalk::add_end_marker() {
    const MEASPOINT behind(int16_t(CountMeasures() + 1), 0);
    AddPlaybackMeasureMark(point.measure ? request_.end : behind, 1, performance_.ODUBaseTime);
}
