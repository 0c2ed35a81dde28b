#include "engine/playback/run/playback.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "engine/playback/asks.h"
#include "engine/playback/files/play_file.h"
#include "engine/playback/midi/asks.h"
#include "engine/playback/midi/lock.h"
#include "engine/playback/midi/queues.h"
#include "engine/playback/notices.h"
#include "engine/playback/run/chased_messages.h"
#include "engine/playback/run/clicks.h"
#include "engine/playback/run/measure_walk.h"
#include "engine/playback/run/transmitter.h"
#include "engine/playback/time/score_times.h"
#include "engine/records/callbacks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "texts/29470-playback.h"

namespace {

constexpr int16_t kInputSlots = 500, kMusicSlots = 500, kClickSlots = 256;
constexpr size_t kMostChasedMessages = 30000;

// The walk stays ahead by so many packets, and by so much time.
constexpr size_t kPacketsAhead = 2339;
constexpr RTU kTimeAhead = 1000;
constexpr int kWalkPeriod = 10;  // ms
// The feeder comes every 8 ms. Taps need to know the notes of two measures before they come.
constexpr int32_t kFeedAhead = 10, kTapFeedAhead = 8192;

ODU gCountoffTimeODU;
RTU gCountoffTimeRTU;

void FMCB_PlacePacketsOnMIDIQueue();
int16_t Playback_PlayBeatCallBack(int32_t time, int32_t length, int16_t number);

MIDIPACKET start_meta(MIDIPACKET::Meta meta, uint16_t flags, RTU time) {
    MIDIPACKET packet = RealTimeMessage(kMidiMeta);
    packet.time = time.value, packet.flags = flags;
    packet.set_data_word(meta);
    return packet;
}

class Run {
public:
    explicit Run(const PlayRequest& asked)
        : request_(with_start_in_measure(asked)),
          performance_(PlayState, RepeatPlayManager, PlayTiming),
          walk_(performance_, request_) {
        performance_.mode = request_.mode;
    }

    MeasureWalk& walk() { return walk_; }
    bool is_heard() const { return is_live() && !captured_; }

    bool set_up() {
        ElapsedTimeToStart = ChaseRTU(request_.start, request_.startPass).value_or(RTU());
        if (!reach_start()) return false;
        prepare_countoff();
        return !is_live() || start_sounding();
    }

    // ---- While it runs

    bool is_far_ahead() const {
        const MidiLock lock;
        const PlayQueue& packets = performance_.packets;
        return is_heard() && packets.size() >= kPacketsAhead &&
               cvETtoRT(walk_.settled() - packets.front().time, PlayTiming.ODUtoRTU) >= kTimeAhead;
    }

    bool play_measure() {
        if (!walk_.play_measure()) return fail(kScoreTooDense);
        if (is_heard()) start_clock();
        if (is_live() && captured_) capture(walk_.settled());
        return true;
    }

    bool must_stop() {
        stopped_ = stopped_ || has_lost_document() || (is_heard() && !OKToSend()) ||
                   (OrvenaCallBacks.stopsPlaying && OrvenaCallBacks.stopsPlaying());
        return stopped_;
    }

    // A timer does the work, since it also runs while a menu is open or a fader is held.
    bool play_all() {
        bool failed = false;
        const auto work = [&] {
            if (failed || stopped_ || has_lost_document()) return;
            failed = true;  // and stays so after an exception
            while (!walk_.is_over() && !is_far_ahead())
                if (!play_measure() || (!is_heard() && must_stop())) return;
            failed = false;
            if (is_heard()) start_clock();
        };
        work();
        if (is_heard() && !wait_until([&] { return failed || walk_.is_over(); }, work)) return false;
        if (!failed) walk_.add_end_marker();
        return !failed;
    }

    void feed() {
        if (!performance_.Playing) return;
        const int32_t ahead = PlayTiming.sync == kSyncToTaps ? kTapFeedAhead : kFeedAhead;
        PlacePacketsOnMIDIQueue(performance_, saturated<int32_t>(int64_t(timeMIDI(false)) + ahead));
    }

    int16_t beat(int32_t time, ODU length, int16_t number) {
        return metronome_.beat(time, cvETtoRT(length, PlayTiming.ODUtoRTU), number);
    }

    // ---- The end

    bool let_it_sound() {
        if (is_live() && captured_) capture(ODU::max());
        if (!is_heard()) return true;
        return wait_until(
            [this] {
                const MidiLock lock;
                return performance_.packets.empty() && XmitEmpty(false);
            },
            [this] { start_clock(); });
    }

    bool finish(bool failed) {
        if (sounds_) stop_sounding();
        if (request_.expressions == kContinueExpressions && !has_lost_document())
            PlayState.SavePlaybackState(PlayTiming.RTUtoODU);
        if (!failed && !is_live())
            failed = !request_.file || !request_.file->query_pvMEM(performance_.packets);
        PlayState.Clear();
        return !failed;
    }

    int32_t message() const { return message_; }

private:
    static PlayRequest with_start_in_measure(PlayRequest request) {
        MEASPOINT& start = request.start;
        start.odu = std::clamp<ODU>(start.odu, 0, MSPEC(start.measure).GetMeasureDuration());
        if (request.adjustPickup) AdjustForPickup(start);
        request.startPass = std::max<int16_t>(request.startPass, 1);
        return request;
    }

    bool is_live() const { return request_.mode == kPlayLive; }
    bool has_lost_document() const {
        return document_ != CurrOrvenaDocClass::CurrentOrvenaDocument ||
               part_ != CurrOrvenaDocClass::CurrentOrvenaPart;
    }
    bool fail(int32_t message) {
        message_ = message;
        return false;
    }

    // ---- Setting up

    // Brings channels, tempo and repeats to where they are at the start point.
    bool reach_start() {
        {
            const MidiLock lock;
            PlayTiming = {};
            PlayTiming.set_tempo(TempoRatios::of_document().RTUtoODU);
            PlayTiming.DoTempoChanges = request_.tempoChanges;
        }
        RepeatPlayManager.Init(is_heard());
        const bool keeps_state = is_live() || request_.mode == kPlayToTemporaryFile;
        if (keeps_state && request_.expressions == kContinueExpressions)
            PlayTiming.set_tempo(PlayState.RestorePlaybackState().value_or(0));
        else
            PlayState.ResetPlaybackState();
        has_chased_ = keeps_state && request_.expressions != kResetExpressions &&
                      request_.expressions != kContinueExpressions;
        if (has_chased_) return chase();
        RepeatPlayManager.Chase(request_.start, request_.startPass, false);
        return true;
    }

    bool chase() {
        PlayRequest before = request_;
        before.start = {1, 0}, before.startPass = 1;
        before.end = request_.start, before.endPass = request_.startPass;
        if (before.end.odu <= GetMeasureStart(before.end.measure)) before.end.odu = 0;
        before.clicks = {};
        performance_.chased = &chased_;
        for (MeasureWalk walk(performance_, before, kOnlySettings); !walk.is_over();) {
            // The start measure is entered again, and counts its passes then.
            std::optional<RepeatPlayManagerClass> counted;
            if (walk.is_on_last_measure()) counted = RepeatPlayManager;
            if (!walk.play_measure()) return fail(kScoreTooDense);
            if (counted) RepeatPlayManager = *counted;
            plintproc(performance_, walk.settled());
        }
        plintproc(performance_, performance_.ODUBaseTime);
        performance_.chased = nullptr;
        return true;
    }

    // What the chase has left in the queue, the rest of a crescendo say, goes on behind the count-off.
    void prepare_countoff() {
        const Countoff countoff(request_);
        performance_.packets.shift(countoff.length - performance_.ODUBaseTime);
        performance_.ODUBaseTime = gCountoffTimeODU = countoff.length;
        if (countoff.length > 0) count_in_tempo_of_start();
        gCountoffTimeRTU = cvETtoRT(countoff.length, PlayTiming.ODUtoRTU);
        PlayTiming.LastODU = 0, PlayTiming.every_MCLK = 0;
        PlayTiming.LastRTUDouble = -gCountoffTimeRTU.value;
        metronome_ = Metronome(countoff.beats, request_.clicks.recording);
    }

    // A change at the start point itself is still to come, and may be a relative one.
    void count_in_tempo_of_start() {
        const auto [measure, offset] = request_.start;
        const auto arriving = has_chased_ ? std::optional<TempoRatios>(PlayTiming)
                                          : ChaseODUandRTURatios(request_.start, request_.startPass);
        const auto starting = ChaseODUandRTURatios({measure, offset + 1}, request_.startPass);
        if (!arriving || !starting || *arriving == *starting) return;
        PLAYPACKET back{.time = gCountoffTimeODU,
                        .layer = KC_DynamicPlayData::kNoLayer,
                        .type = kTempoPacket,
                        .count = 2,
                        .flags = PLAYPACKET::kAbsolute};
        back.set_wide(0, arriving->RTUtoODU);
        performance_.loginplay(back);
        PlayTiming.set_tempo(starting->RTUtoODU);
    }

    bool start_sounding() {
        const std::vector<MIDIPACKET> chased = chased_.messages(kMostChasedMessages);
        PlayTiming.sync = MidiSyncMode;
        if (is_heard()) {
            SendWaitingNoteOffs(kMusicQueue);  // of a note that was just typed
            allocMIDI(kInputQueue, kInputSlots);
            allocMIDI(kMusicQueue, int16_t(kMusicSlots + chased.size()));
            allocMIDI(kClickQueue, kClickSlots);
            syncMIDI(MidiSyncMode);
            if (!startMIDI(true)) return free_queues(), fail(kPlaybackNotStarted);
            // It has nothing to do yet, but keeps auditions from taking the queue or stopping MIDI.
            SetMidiFeeder(FMCB_PlacePacketsOnMIDIQueue);
        }
        sounds_ = true;
        if (is_heard()) notices::playback_starts(request_.start, request_.startPass, ODU());
        PlayTiming.marksClocks = is_heard() && PlayCursorFollows();
        PlayState.SendMidiPatches(request_.sendPatches);

        const MidiLock lock;
        if (request_.clicks.beatCallback) OrvenaCallBacks.beat = Playback_PlayBeatCallBack;
        PlayState.sounds = true;
        PlayState.SendInitialChannelPackets();
        for (const MIDIPACKET& message : chased) Xmit(kMusicQueue, message);
        // A clock that counts ODU begins with the count-off.
        if (is_heard() && !SyncCountsODU(PlayTiming.sync)) SetMIDITimer(-gCountoffTimeRTU.value);
        if (!SyncCountsODU(PlayTiming.sync)) Xmit(kMusicQueue, TempoMetaPacket(PlayTiming, kMidiNow));
        if (SyncSendsClock(PlayTiming.sync)) Xmit(kMusicQueue, RealTimeMessage(kMidiStart));
        return true;
    }

    // ---- Sounding

    // Not before time code has come, if the music follows that.
    void start_clock() {
        if (performance_.Playing) return;
        const std::optional<RTU> movie_end = GetSyncedMovieEnd();
        const MidiLock lock;
        const RTU now(timeMIDI(false));
        if (PlayTiming.sync == kSyncToTimeCode && now == 0) return;
        PlayTiming.LastRTUDouble = now.value;
        const RTU offset = PlayTiming.RTUOffsetFromBaseTime = now - RTU(GetMIDITimerBaseTime());
        if (movie_end > ElapsedTimeToStart)
            Xmit(kMovieQueue,
                 start_meta(MIDIPACKET::kMovieStartMeta, MIDIPACKET::kStartFlag,
                            offset + std::max(RTU(gMovieStartInDocument) - ElapsedTimeToStart, RTU())));
        Xmit(kStartQueue, start_meta(MIDIPACKET::kPlaybackStartMeta,
                                     MIDIPACKET::kStartFlag | kChangedSettingFlag, offset));
        performance_.Playing = true;
        feed();
    }

    void capture(ODU before) {
        const MidiLock lock;
        PlacePacketsOnMIDIQueue(performance_, INT32_MAX, before);
    }

    // False when the run is stopped first.
    bool wait_until(
        const std::function<bool()>& done, std::function<void()> work = [] {}) {
        platform::Timer timer(std::move(work));
        timer.repeat(kWalkPeriod);
        const auto keep_from_others = [this](const platform::Event& event) {
            if (OrvenaCallBacks.stopsPlaying) return false;
            stopped_ |= event.kind == platform::EventKind::mouse_down;
            return true;
        };
        stopped_ |= !platform::run_until([&] { return must_stop() || done(); }, keep_from_others);
        return !stopped_;
    }

    void stop_sounding() {
        {
            const MidiLock lock;
            performance_.Playing = PlayState.sounds = false;
            OrvenaCallBacks.beat = nullptr;
            if (captured_) return ReleaseHeldNotes(performance_);
            SetMidiFeeder(nullptr);
        }
        if (request_.updateCounter) notices::playback_counter_due();
        killMIDI(false);
        if (SyncSendsClock(PlayTiming.sync)) Xmit(kSendAtOnce, RealTimeMessage(kMidiStop));
        XmitEmpty(true);
        stopMIDI();
        free_queues();
        notices::playback_ends();
    }

    static void free_queues() {
        for (const MidiQueue queue : {kInputQueue, kMusicQueue, kClickQueue}) freeMIDI(queue);
    }

    const PlayRequest request_;
    const bool captured_ = GetCurrentMidiPacketQueue() != nullptr;
    const int16_t document_ = CurrOrvenaDocClass::CurrentOrvenaDocument,
                  part_ = CurrOrvenaDocClass::CurrentOrvenaPart;
    Performance performance_;
    MeasureWalk walk_;
    ChasedMessages chased_;
    Metronome metronome_;
    bool has_chased_ = false, sounds_ = false, stopped_ = false;
    int32_t message_ = 0;  // for the person, once all is quiet
};

// The clock thread reaches it only between start_sounding and stop_sounding.
std::unique_ptr<Run> current_run;

void FMCB_PlacePacketsOnMIDIQueue() { current_run->feed(); }

int16_t Playback_PlayBeatCallBack(int32_t time, int32_t length, int16_t number) {
    return current_run->beat(time, ODU(length), number);
}

void forget_run() {
    const int32_t message = std::exchange(current_run, nullptr)->message();
    ReplayDelayedTimeChange();
    if (message) TmxMessageBox(nullptr, kCautionSign, message);
}

// Runs a step after which the run goes on; an exception must not leave it sounding.
template <class Step>
bool guarding_run(Step step) {
    try {
        return step();
    } catch (...) {
        finish_playback(true);
        throw;
    }
}

}  // namespace

bool playback(const PlayRequest& request) {
    notices::playback_called();
    if (!setup_playback(request)) return false;
    return finish_playback(!guarding_run([] { return current_run->play_all(); }));
}

bool setup_playback(const PlayRequest& request) {
    if (current_run || request.mode == kPlayFromFile || !MSPEC::Exist(request.start.measure)) return false;
    current_run = std::make_unique<Run>(request);
    if (guarding_run([] { return current_run->set_up(); })) return true;
    PlayState.Clear();
    forget_run();
    return false;
}

MeasureWalk& GetPlaybackWalk() { return current_run->walk(); }
bool playq_full() { return current_run && current_run->is_far_ahead(); }
bool play_measure() { return current_run && current_run->play_measure(); }
bool stopPLAY() { return !current_run || current_run->must_stop(); }

bool finish_playback(bool failed) {
    if (!current_run) return false;
    failed = failed || !guarding_run([] { return current_run->let_it_sound(); });
    const bool succeeded = current_run->finish(failed);
    forget_run();
    return succeeded;
}

bool GetPlaybackON() { return current_run != nullptr; }
int16_t GetCurrentProcessMeasure() { return current_run ? current_run->walk().point.measure : int16_t(); }
ODU GetCountoffTimeODU() { return gCountoffTimeODU; }
RTU GetCountoffTimeRTU() { return gCountoffTimeRTU; }
