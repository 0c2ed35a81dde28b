#include "app/settings/choosers/listen_dialogs.h"

#include <cstdlib>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/timers.h"
#include "app/shell/current_tool.h"
#include "engine/playback/midi/asks.h"
#include "engine/playback/midi/queues.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/29620-recording.h"

namespace {

// The input is open. The tool rests, since note entry would take the keys.
class MidiInput {
public:
    MidiInput() {
        constexpr int16_t kSlots = 32;
        allocMIDI(kInputQueue, kSlots);
        syncMIDI(kSyncSendsClock);
        is_open = startMIDI(true);
        timeMIDI(true);
    }
    ~MidiInput() {
        if (is_open) stopMIDI();
        freeMIDI(kInputQueue);
    }
    MidiInput(const MidiInput&) = delete;
    MidiInput& operator=(const MidiInput&) = delete;

    bool is_open = false;

private:
    const StSuspendTool tool_rests_;
};

class ListeningDialog : public KCTamsorDialog {
public:
    ListeningDialog(ListenDialogID id, const std::function<bool()>& hear) : KCTamsorDialog(id), hear_(hear) {}

private:
    bool OnInitDialog() override {
        constexpr uint32_t kPollMs = 33;
        SetTimer(dialog(), 1, kPollMs);
        return true;
    }
    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override {
        if (message != WM_TIMER) return KCTamsorDialog::OnMSG(message, wParam, lParam);
        if (hear_()) OnOK();
        return 1;
    }

    const std::function<bool()>& hear_;
};

std::optional<MIDIPACKET> next_key() {
    for (MIDIPACKET packet; Rcv(packet);)
        if (packet.starts_note()) return packet;
    return {};
}

}  // namespace

bool ListenDialog(WindowRef parent, ListenDialogID id, const std::function<bool()>& hear) {
    const MidiInput input;
    if (!input.is_open) return TmxMessageBox(parent, kExclamationSign, kMidiNotStarted), false;
    return ListeningDialog(id, hear).DoModal(parent);
}

std::optional<MIDIPACKET> ListenMIDIEvent(WindowRef parent) {
    std::optional<MIDIPACKET> heard;
    ListenDialog(parent, kListenForAnything, [&heard] {
        for (MIDIPACKET packet; !heard && Rcv(packet);)
            if (packet.status < kMidiClock) heard = packet;
        return heard.has_value();
    });
    return heard;
}

std::optional<MIDIPACKET> ListenMIDINote(WindowRef parent, ListenDialogID dialog) {
    std::optional<MIDIPACKET> heard;
    ListenDialog(parent, dialog, [&heard] { return (heard = next_key()).has_value(); });
    return heard;
}

std::optional<std::pair<MIDIPACKET, MIDIPACKET>> ListenFilter(WindowRef parent) {
    std::optional<MIDIPACKET> first, second;
    ListenDialog(parent, kListenForAnything, [&] {
        if (!first) first = next_key();
        if (first) second = next_key();
        return second.has_value();
    });
    if (!second) return {};
    return std::pair(*first, *second);
}

std::optional<int16_t> ListenHandWidth(WindowRef parent) {
    const auto keys = ListenFilter(parent);
    if (!keys) return {};
    return int16_t(std::abs(keys->first.data1 - keys->second.data1));
}
