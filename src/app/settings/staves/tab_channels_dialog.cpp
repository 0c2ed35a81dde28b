// MIDI > Tablature MIDI Channels.

#include "app/dialogs/dialog.h"
#include "app/dialogs/dialog_class.h"
#include "app/settings/choosers/listen_dialogs.h"
#include "app/shell/commands/commands.h"
#include "engine/playback/midi/packet.h"
#include "engine/score/pitch/string_channels.h"
#include "engine/utility/texts/texts.h"
#include "texts/10245-fretted-instruments.h"

namespace {

class KCMidiTabChannelsDlg : public KCTamsorDialog {
public:
    KCMidiTabChannelsDlg() : KCTamsorDialog(11307) {}

private:
    enum Item : int16_t { kListen = 4, kFirstString = 5, kLastString = 28, kUseChannelMap = 61 };

    static int16_t item_of(int16_t string) { return int16_t(kFirstString + string - 1); }

    bool OnInitDialog() override {
        CheckDlgButton(kUseChannelMap, GetUseTabMidiChannels());
        for (int16_t string = 1; string <= kStringsWithChannels; ++string)
            SetDlgItemVirtualChannel(dialog(), item_of(string), GetMidiStringChannel(string));
        if (!uses_map()) UpdateDependencies();
        SetStringFocus(1);
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        const bool is_string = item >= kFirstString && item <= kLastString;
        if (is_string && notify == kGotFocus) return SetStringFocus(int16_t(item - kFirstString + 1)), 1;
        if (is_string && notify == kLostFocus) return OnChannelKillFocus(int16_t(item)), 1;
        if (item == kListen && notify == kItemHit) return OnListen(), 1;
        if (item == kUseChannelMap && notify == kItemHit) return UpdateDependencies(), 1;
        return 0;
    }

    void OnOK() override {
        SetUseTabMidiChannels(uses_map());
        for (int16_t string = 1; uses_map() && string <= kStringsWithChannels; ++string)
            SetMidiChannelString(string, GetDlgItemVirtualChannel(dialog(), item_of(string)));
        KCTamsorDialog::OnOK();
    }

    bool uses_map() const { return IsCheckboxChecked(kUseChannelMap); }

    void UpdateDependencies() {
        // From the last one on, so that the focus is not handed from string to string.
        for (int16_t item = kLastString; item >= kListen; --item) EnableDlgItem(item, uses_map());
        if (uses_map()) SetDlgFocus(kFirstString);
    }

    void SetStringFocus(int16_t string) {
        focused_string_ = string;
        SetDlgItemText(kListen, HardGetString(kListenForString) + std::to_string(string));
    }

    void OnChannelKillFocus(int16_t item) {
        const int32_t typed = GetDlgItemSignedLong(item);
        const int32_t channel = std::clamp<int32_t>(typed, 1, kVirtualChannels);
        if (channel != typed) SetDlgItemSignedLong(item, channel);
    }

    void OnListen() {
        const int16_t item = item_of(focused_string_);
        if (const auto note = ListenMIDINote(GetDialogWindow(dialog()), kListenForStringChannel))
            SetDlgItemVirtualChannel(dialog(), item, note->virtChan);
    }

    int16_t focused_string_ = 1;
};

const Commands kTabChannelCommands{
    {.code = platform::command("tMIc"), .run = [] { KCMidiTabChannelsDlg().DoModal(); }},
};

}  // namespace
