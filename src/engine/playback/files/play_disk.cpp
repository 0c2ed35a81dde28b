#include "engine/playback/files/play_disk.h"

#include <algorithm>
#include <utility>

#include "engine/playback/asks.h"
#include "engine/playback/midi/asks.h"
#include "engine/playback/midi/lock.h"
#include "engine/playback/midi/queues.h"
#include "engine/playback/notices.h"
#include "engine/playback/run/transmitter.h"
#include "engine/playback/settings/play_defaults.h"
#include "engine/utility/error_reports.h"

namespace {

constexpr int16_t kDiskInputSlots = 128, kDiskMusicSlots = 1024;
constexpr size_t kMostSoughtMessages = 30000;

uint8_t chased_kinds(const PlayDiskHelper::Settings& settings) {
    if (settings.sync != kSyncToClock) return 0;
    return uint8_t((settings.options & kSyncChasesPatches ? ChasedMessages::kPatches : 0) |
                   (settings.options & kSyncChasesControllers
                        ? ChasedMessages::kAllKinds & ~ChasedMessages::kPatches
                        : 0));
}

bool music_queue_is_fuller_than(int32_t share) {
    uint16_t capacity, count;
    reportMQ(kMusicQueue, capacity, count);
    return int64_t(share >> 16) * capacity / std::max(share & 0xFFFF, 1) < count;
}

}  // namespace

PlayDiskHelper::PlayDiskHelper(PLAYFILE& file, const Settings& settings)
    : file_(file),
      settings_(settings),
      performance_(PlayState, RepeatPlayManager, PlayTiming),
      chased_(chased_kinds(settings)) {
    performance_.mode = kPlayFromFile;
    performance_.chased = &chased_;
}

ORVENA_ERROR PlayDiskHelper::Phase0() {
    {
        const MidiLock lock;
        sync_before_ = std::exchange(MidiSyncMode, settings_.sync);
    }
    error_ = file_.init_pDISK(settings_.options & kUsesFilePatches, settings_.options & kPlaysTempoChanges,
                              settings_.keepTiming);
    if (!error_) start_pDISK();
    return error_;
}

void PlayDiskHelper::SeekMeasPoint() {
    if (file_.file.kind != kPlaybackFile) return;
    pdintproc(false, settings_.start.measure, kToMeasureMark, 0);
    file_.GetPlayPacket(kBackInPlayFile);
}

void PlayDiskHelper::start_pDISK() {
    SeekMeasPoint();
    const std::vector<MIDIPACKET> chased = chased_.messages(kMostSoughtMessages);
    started_ = true;
    notices::playback_starts(settings_.start, 0, PlayTiming.LastODU);
    PlayTiming.marksClocks = PlayCursorFollows();
    SendWaitingNoteOffs(kMusicQueue);
    allocMIDI(kInputQueue, kDiskInputSlots);
    allocMIDI(kMusicQueue, int16_t(kDiskMusicSlots + chased.size()));
    syncMIDI(MidiSyncMode);
    startMIDI(true);
    PlayState.SendMidiPatches(settings_.sendPatches);
    for (const MIDIPACKET& message : chased) Xmit(kMusicQueue, message);
    if (!SyncCountsODU(MidiSyncMode) && MidiSyncMode != kSyncToTimeCode)
        Xmit(kMusicQueue, TempoMetaPacket(PlayTiming, 0));
    if (SyncSendsClock(MidiSyncMode)) Xmit(kSendAtOnce, RealTimeMessage(kMidiStart));
}

bool PlayDiskHelper::has_ended() {
    const PLAYPACKET* packet = file_.GetPlayPacket(kCurrentPlayPacket);
    return !packet || packet->time == PLAYFILE::kEndTime;
}

bool PlayDiskHelper::pdintproc(bool transmit, int32_t target, PlayTarget kind, RTU offset) {
    const auto is_full = [&] { return kind == kToQueueLevel && music_queue_is_fuller_than(target); };
    for (bool found = false; !found && !has_ended(); file_.GetPlayPacket(kNextPlayPacket)) {
        const PLAYPACKET packet = *file_.GetPlayPacket(kCurrentPlayPacket);
        const MidiLock lock;
        if ((kind == kToRealTime && RTU(PlayTiming.real_time(packet.time)) > target) ||
            (kind == kToPosition && std::max(packet.time, PlayTiming.LastODU) > target) || is_full())
            return true;
        if (transmit && !PlaceMidiClocks(PlayTiming, packet.time, INT32_MAX, offset)) return is_full();
        if (!XmitPlayPacket(performance_, packet, transmit, offset)) return is_full();
        found = kind == kToMeasureMark && packet.type == kMeasurePacket && packet.data[0] >= target;
    }
    return true;
}

void PlayDiskHelper::Phase2(bool kill) {
    if (!sync_before_) return;
    if (std::exchange(started_, false)) {
        killMIDI(kill);
        if (SyncSendsClock(MidiSyncMode)) Xmit(kSendAtOnce, RealTimeMessage(kMidiStop));
        XmitEmpty(true);
        stopMIDI();
        freeMIDI(kInputQueue);
        freeMIDI(kMusicQueue);
        PlayState.Clear();
        notices::playback_ends();
    }
    file_.file.CloseOrvenaFile();
    {
        const MidiLock lock;
        MidiSyncMode = *std::exchange(sync_before_, {});
    }
    if (error_) HardError(error_, &file_.file);
    if (!settings_.deleteAfter) return;
    file_.file.DeleteOrvenaFile();
    file_.file.ClearOrvenaFileName();
}
