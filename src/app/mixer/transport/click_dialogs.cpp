// The dialogs that say what the metronome sends.
#include <span>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/range_alert.h"
#include "app/mixer/transport/option_dialogs.h"
#include "app/mixer/transport/stored_option.h"
#include "app/settings/choosers/listen_dialogs.h"
#include "engine/playback/midi/queues.h"
#include "engine/playback/run/clicks.h"
#include "engine/store/options/option_variables.h"
#include "texts/10231-ranges.h"
#include "texts/4600-edits.h"

namespace {

class ClickDialogBase : public KCTamsorDialog {
public:
    using KCTamsorDialog::KCTamsorDialog;

protected:
    static constexpr int kHundredth = 10;  // ms

    // These read an item, or tell the person, give it the keys and answer false.
    template <class Number>
    bool read(int16_t item, int32_t least, int32_t most, int32_t label, Number& out) {
        return accept(item, GetDlgItemSignedLong(item), least, most, label, out);
    }
    bool read_channel(int16_t item, int16_t& channel) {
        return read(item, 1, kVirtualChannels, kRangeOfChannels, channel) && (--channel, true);
    }
    bool read_message(int16_t first, std::span<uint8_t, 3> bytes) {
        for (int16_t i = 0; i < 3; ++i)
            if (!accept(first + i, GetDlgItemHex(dialog(), first + i), 0, i ? 127 : 255, kRangeOfBytes,
                        bytes[i]))
                return false;
        return true;
    }

    void show_channel(int16_t item, int16_t channel) { SetDlgItemVirtualChannel(dialog(), item, channel); }
    void show_message(int16_t first, const uint8_t (&bytes)[3]) {
        for (const uint8_t byte : bytes) SetDlgItemHex(dialog(), first++, byte, 2);
    }
    void show_message(int16_t first, const MIDIPACKET& packet) {
        show_message(first, {packet.status, packet.data1, packet.data2});
    }

private:
    template <class Number>
    bool accept(int16_t item, int64_t value, int32_t least, int32_t most, int32_t label, Number& out) {
        if (value >= least && value <= most) return out = Number(value), true;
        AlertGenericRange(dialog().window(), least, most, label);
        SelectDlgText(dialog(), item, 0, INT16_MAX);
        return false;
    }
};

class MetronomeDialog : public ClickDialogBase {
public:
    MetronomeDialog() : ClickDialogBase(500) {}

private:
    enum : int16_t { kCountoff = 8, kClickBox = 10 };
    // A channel, then key and velocity or three bytes, then a duration.
    struct Row {
        FLOWCLICK_TYPE kind;
        FLOWCLICK_DATA_TYPE set;
        int16_t channel, duration, listen;
    };
    static constexpr Row kRows[] = {{kFirstBeatClick, kClickIsNote, 19, 22, 24},
                                    {kOtherBeatClick, kClickIsNote, 25, 28, 30},
                                    {kFirstBeatClick, kClickIsMidiData, 38, 42, 44},
                                    {kOtherBeatClick, kClickIsMidiData, 45, 49, 51}};

    bool OnInitDialog() override {
        SetDlgItemSignedShort(kCountoff, CountoffBars);
        CheckDlgButton(kClickBox, ClickWhenRecording || ClickWhenPlaying);
        for (const Row& row : kRows) {
            const FLOWCLICK& click = FlowClick(row.kind, row.set);
            show(row, click.channel, click.on);
            SetDlgItemSignedShort(row.duration, int16_t(click.duration / kHundredth));
        }
        return true;
    }

    void show(const Row& row, int16_t channel, const uint8_t (&message)[3]) {
        show_channel(row.channel, channel);
        if (row.set == kClickIsMidiData) return show_message(row.channel + 1, message);
        SetDlgItemSignedShort(row.channel + 1, message[1]);
        SetDlgItemSignedShort(row.channel + 2, message[2]);
    }

    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        const Row* row = std::ranges::find(kRows, item, &Row::listen);
        if (row == std::end(kRows)) return 0;
        const WindowRef window = dialog().window();
        if (const auto heard = row->set == kClickIsNote ? ListenMIDINote(window) : ListenMIDIEvent(window))
            show(*row, heard->virtChan, {heard->status, heard->data1, heard->data2});
        return 1;
    }

    bool read_click(const Row& row, FLOWCLICK& click) {
        const auto read_note = [&] {
            return read(row.channel + 1, 0, 127, kRangeOfKeys, click.on[1]) &&
                   read(row.channel + 2, 0, 127, kRangeOfVelocities, click.on[2]);
        };
        if (!read_channel(row.channel, click.channel) ||
            !(row.set == kClickIsNote ? read_note() : read_message(row.channel + 1, click.on)) ||
            !read(row.duration, 0, INT16_MAX / kHundredth, kRangeOfLengths, click.duration))
            return false;
        click.duration *= kHundredth;
        click.off[0] = kMidiNoteOff, click.off[1] = click.on[1], click.off[2] = click.on[2];
        return true;
    }

    void OnOK() override {
        constexpr int kMostCountoffBars = 99;
        int16_t bars = 0;
        FLOWCLICK clicks[std::size(kRows)];
        if (!read(kCountoff, 0, kMostCountoffBars, kRangeOfMeasureCounts, bars)) return;
        for (size_t i = 0; i < std::size(kRows); ++i)
            if (!read_click(kRows[i], clicks[i])) return;

        Edit edit(kUndoPlaybackOptions);
        CountoffBars = bars;
        ClickWhenRecording = IsCheckboxChecked(kClickBox), ClickWhenPlaying = false;
        ClickSourceType = kClickOnChannel, FlowClickDataType = kClickIsNote;
        for (size_t i = 0; i < std::size(kRows); ++i) FlowClick(kRows[i].kind, kRows[i].set) = clicks[i];
        PackGlobals();
        edit.end();
        KCTamsorDialog::OnOK();
    }
};

class ClickOutput : public ClickDialogBase {
public:
    ClickOutput() : ClickDialogBase(29530) {}

private:
    enum : int16_t {
        kOwnSound = 3,
        kAsMidi = 4,
        kChannel = 5,
        kOn = 9,
        kOff = 12,
        kDuration = 16,
        kListen = 18
    };
    static FLOWCLICK& stored() { return FlowClick(kOtherBeatClick, kClickIsMidiData); }

    bool OnInitDialog() override {
        CheckRadioButton(kOwnSound, kAsMidi, MIDIclick ? kAsMidi : kOwnSound);
        show_channel(kChannel, stored().channel);
        show_message(kOn, stored().on), show_message(kOff, stored().off);
        SetDlgItemSignedShort(kDuration, stored().duration);
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        if (item != kListen) return 0;
        constexpr size_t kWanted = 2;  // what starts the click, and what ends it
        std::vector<MIDIPACKET> heard;
        ListenDialog(dialog().window(), kListenForAnything, [&heard] {
            for (MIDIPACKET packet; heard.size() < kWanted && Rcv(packet);)
                if (packet.status < kMidiClock) heard.push_back(packet);
            return heard.size() == kWanted;
        });
        if (heard.empty()) return 1;
        show_channel(kChannel, heard.back().virtChan);
        heard.resize(kWanted);
        show_message(kOn, heard[0]), show_message(kOff, heard[1]);
        return 1;
    }

    void OnOK() override {
        constexpr uint8_t kStatusBit = 0x80;
        FLOWCLICK click;
        if (!read_channel(kChannel, click.channel) || !read_message(kOn, click.on) ||
            !read_message(kOff, click.off) || !read(kDuration, 0, INT16_MAX, kRangeOfLengths, click.duration))
            return;
        Edit edit(kUndoPlaybackOptions);
        stored() = click;
        needPLAYoff = click.off[0] & kStatusBit;
        PackGlobals();
        edit.end();
        MIDIclick = IsRadioButtonChecked(kAsMidi);
        KCTamsorDialog::OnOK();
    }
};

}  // namespace

bool MetronomeOptionsDialog(WindowRef parent) { return MetronomeDialog().DoModal(parent); }
bool ClickOutputDialog(WindowRef parent) { return ClickOutput().DoModal(parent); }
