#include "app/midi/recording/settings.h"

#include "app/shell/life/preferences.h"
#include "engine/playback/settings/play_spec_handler.h"

namespace {

const Preferences kStoredRecording{
    Preference(34, FT_CLICKING),
    Preference(36, FlowExternalSync).within(kOwnBeat, kRecordTempo),
    Preference(96, FlowRefresh),
    Preference(100, FlowChannel).within(0, kVirtualChannels),
    Preference(110, FlowStartSignal),
    Preference(122, FlowTempo).within(1, INT16_MAX),
    Preference(292, SplitType).within(kNoSplit, kSplitByChannel),
    Preference(318, FT_PLAYING),
    Preference(384, UseFlowTapStates),
    Preference(942, FlowUseTempo),
};

// A sign has five places in a row; its channel was added later.
Preferences stored_sign(uint16_t first, uint16_t channel, FLOWMARKS& sign) {
    return {
        Preference(first, sign.status),
        Preference(uint16_t(first + 2), sign.data1),
        Preference(uint16_t(first + 4), sign.data2),
        Preference(uint16_t(first + 6), sign.beatLength).within(1, INT16_MAX),
        Preference(uint16_t(first + 8), sign.resolution).within(1, INT16_MAX),
        Preference(channel, sign.virtChan),
    };
}
const Preferences kStoredSigns[] = {
    stored_sign(112, 332, bTrig),
    stored_sign(126, 334, flowtap),
    stored_sign(136, 336, FlowTapStates[0]),
    stored_sign(146, 338, FlowTapStates[1]),
    stored_sign(156, 340, FlowTapStates[2]),
};

}  // namespace

FlowSync RecordingSync() {
    return gPlaySpecHandler.GetTapTempoStaffRecord() == kRecords ? kRecordTempo : FlowExternalSync;
}

bool IsBeatTapped() { return !FT_PLAYING && !FT_CLICKING && RecordingSync() == kOwnBeat; }

bool TestFlowTap(const MIDIPACKET& packet, const FLOWMARKS& sign, bool exactly) {
    constexpr uint8_t kSustainPedal = 64, kPedalDown = 127;
    if (packet.status != sign.status) return false;
    const bool is_program = packet.command() == kMidiProgram;
    if (!exactly) return packet.data1 == sign.data1 || !(is_program || packet.command() == kMidiController);
    if (packet.data1 != sign.data1) return false;
    if (is_program) return true;
    // A pedal can be half down.
    if (sign.data2 && packet.status == kMidiController && packet.data1 == kSustainPedal)
        return packet.data2 == kPedalDown;
    return (packet.data2 != 0) == (sign.data2 != 0);
}
