#include "app/midi/recording/backing.h"

#include <algorithm>
#include <optional>

#include "app/midi/recording/continuous_data.h"
#include "app/midi/recording/settings.h"
#include "engine/playback/midi/lock.h"
#include "engine/playback/midi/queues.h"
#include "engine/playback/midi/sync.h"
#include "engine/playback/notices.h"
#include "engine/playback/run/measure_walk.h"
#include "engine/playback/run/play_state.h"
#include "engine/playback/run/playback.h"
#include "engine/playback/time/score_times.h"
#include "engine/score/measures/pickup.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/scoped_value.h"

namespace {

// Whoever leads the music; a run reads it when it is set up.
class StSync {
public:
    explicit StSync(PlaySyncMode mode) : before_(MidiSyncMode) { set(mode); }
    ~StSync() { set(before_); }

private:
    static void set(PlaySyncMode mode) {
        const MidiLock lock;
        MidiSyncMode = mode;
    }
    const PlaySyncMode before_;
};

PlaySyncMode sync_mode() {
    constexpr PlaySyncMode kModes[] = {kSyncNone, kSyncToClock, kSyncToTaps};
    return kModes[RecordingSync()];
}

// Taps begin in the tempo that the music has there.
void prepare_taps(const PlayRequest& request) {
    const auto tempo = ChaseODUandRTURatios({request.start.measure, 1}, request.startPass);
    const MidiLock lock;
    ExternalSyncTapCountoffTaps = 0;
    ExternalSyncTapInitialODUtoRTU = tempo.value_or(TempoRatios::of_document()).ODUtoRTU;
}

void silence_all() {
    for (int16_t slot = 0; PlayState.staff(slot); ++slot)
        for (int16_t entry = 0; entry < kPlayEntries; ++entry) PlayState.Silence(slot, entry);
}

void silence(const std::vector<INPUTMAP_INFO>& recorded) {
    for (const INPUTMAP_INFO& input : recorded) {
        const int16_t slot = PlaybackSlotOfStaff(input.staff);
        PlayState.Silence(slot, input.layer);
        if (gFlowCDRecordState.GetRecord()) PlayState.Silence(slot, kExpressionsEntry);
    }
}

}  // namespace

Backing::Backing(const PlayRequest& request, const std::vector<INPUTMAP_INFO>& recorded) {
    const StSync sync(sync_mode());
    // The run takes the tempo over. Nothing can save the document meanwhile.
    const StValue tempo(uDefTempo, FlowUseTempo ? DefaultTempo{FlowTempo, kQuarterNote} : uDefTempo);
    const StValue clicks(ClickWhenRecording, ClickWhenRecording || !FT_PLAYING);
    if (RecordingSync() == kRecordTempo) prepare_taps(request);
    notices::playback_called();
    if (!setup_playback(request)) return;
    ready_ = FLOW_SCRIBING = true;
    plays_ = FlowStartSignal == kStartsAtOnce || RecordingSync() != kOwnBeat;
    GetPlaybackWalk().continuesPastEnd = true;
    FT_PLAYING ? silence(recorded) : silence_all();
}

Backing::~Backing() {
    if (!ready_) return;
    FLOW_SCRIBING = false;
    finish_playback(true);
}

void Backing::follow(Take& take, const Heard& heard) {
    if (plays_) play_on(take);
    for (MIDIPACKET packet; Rcv(packet);)
        if (plays_)
            heard(packet.status == kMidiMeta ? ODU(packet.time) : packet.position, packet);
        else
            plays_ = FlowStartSignal == kStartsWithAnyEvent || TestFlowTap(packet, bTrig, true);
}

// The first measure starts the clock.
void Backing::play_on(Take& take) const {
    constexpr ODU kAhead = kWholeNote * 4;
    MeasureWalk& walk = GetPlaybackWalk();
    while (!walk.is_over() && (take.expects_nothing() || take.last().end < now() + kAhead)) {
        const bool counts_off = walk.countoff > 0;
        const int16_t measure = walk.point.measure;
        const ODU from = std::max(walk.point.odu, GetMeasureStart(measure));
        if (!play_measure()) return;
        if (!counts_off) take.expect(measure, walk.settled() - from);
    }
}

ODU Backing::now() const { return etimeMIDI(kMusicQueue).position; }
