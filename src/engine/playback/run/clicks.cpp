#include "engine/playback/run/clicks.h"

#include <algorithm>

#include "engine/playback/midi/queues.h"
#include "engine/store/options/option_variables.h"

namespace {

void take_click_message(MIDIPACKET& packet, const uint8_t (&bytes)[3]) {
    packet.length = 2;
    packet.status = bytes[0], packet.data1 = bytes[1], packet.data2 = bytes[2];
}

}  // namespace

FLOWCLICK& FlowClick(FLOWCLICK_TYPE kind, FLOWCLICK_DATA_TYPE set) {
    return (set == kClickIsNote ? FlowClicksMidiNote : FlowClicksMidiData)[kind != kFirstBeatClick];
}

int16_t GetRuntimeClickVirtChannel(FLOWCLICK_TYPE kind, FLOWCLICK_DATA_TYPE set) {
    return ClickSourceType == kClickFromProgram ? kInternalClickChannel : FlowClick(kind, set).channel;
}

void MakeClickOn(MIDIPACKET& packet, FLOWCLICK_TYPE kind, FLOWCLICK_DATA_TYPE set) {
    take_click_message(packet, FlowClick(kind, set).on);
}

// A click that is a note has only one key stored.
void MakeClickOff(MIDIPACKET& packet, FLOWCLICK_TYPE kind, FLOWCLICK_DATA_TYPE set) {
    take_click_message(packet, FlowClick(kind, set).off);
    if (set == kClickIsNote) packet.data1 = FlowClick(kind, set).on[1];
}

bool GetSendClickOffMidiMessage(FLOWCLICK_DATA_TYPE set) { return set == kClickIsNote || needPLAYoff; }

int16_t GetRuntimeCountoffBars(bool recording) {
    return (recording ? CountoffWhenRecording : CountoffWhenPlaying) ? CountoffBars : int16_t();
}

bool GetRuntimeShouldBeClicking(bool recording) { return recording ? ClickWhenRecording : ClickWhenPlaying; }

void ResetClickGlobals() {
    for (const FLOWCLICK_TYPE kind : {kFirstBeatClick, kOtherBeatClick})
        FlowClick(kind, kClickIsNote) = FlowClick(kind, kClickIsMidiData) = StdFlowClicks[kind];
    FlowClickDataType = kClickIsNote;
    ClickSourceType = kClickOnChannel;
    CountoffBars = 2;
    CountoffWhenRecording = ClickWhenRecording = true;
    CountoffWhenPlaying = ClickWhenPlaying = false;
}

Metronome::Metronome(int16_t countoff_beats, bool recording)
    : sends_off_(GetSendClickOffMidiMessage(FlowClickDataType)),
      PlaybackCountoffBeatCount(countoff_beats),
      PlayMetronomeAfterCountoff(GetRuntimeShouldBeClicking(recording)) {
    for (const FLOWCLICK_TYPE kind : {kFirstBeatClick, kOtherBeatClick}) {
        Click& click = clicks_[kind];
        MakeClickOn(click.on, kind, FlowClickDataType);
        MakeClickOff(click.off, kind, FlowClickDataType);
        click.on.virtChan = click.off.virtChan = GetRuntimeClickVirtChannel(kind, FlowClickDataType);
        click.length = RTU(std::max<int>(FlowClick(kind, FlowClickDataType).duration, 0));
    }
}

int16_t Metronome::beat(int32_t time, RTU length, int16_t number) {
    if ((PlaybackCountoffBeatCount > 0 || PlayMetronomeAfterCountoff) && RoomInQueue(kClickQueue) >= 2) {
        Click click = clicks_[number == 1 ? kFirstBeatClick : kOtherBeatClick];
        click.on.time = time;
        click.off.time = (RTU(time) + std::min(length, click.length)).value;
        Xmit(kClickQueue, click.on);
        if (sends_off_) Xmit(kClickQueue, click.off);
    }
    if (PlaybackCountoffBeatCount >= 0) --PlaybackCountoffBeatCount;
    return PlaybackCountoffBeatCount;
}
