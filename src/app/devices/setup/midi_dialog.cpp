// Which devices play which channels, and who keeps time with whom.
#include "app/devices/midi/midi_system.h"
#include "app/devices/midi/system_choice.h"
#include "app/devices/notices.h"
#include "app/devices/ports/port_service.h"
#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popup_classes.h"
#include "app/dialogs/messages.h"
#include "app/shell/commands/commands.h"
#include "app/shell/life/notices.h"
#include "engine/playback/midi/lock.h"
#include "engine/utility/scoped_value.h"
#include "platform/controls/popup.h"
#include "platform/texts.h"

namespace {

using ListedDevice = MIDI_PREF_DEV_INFO;

// A popup that marks the devices of one direction which have a role: a group of channels, or a user flag.
struct RolePopup {
    int16_t item;
    MidiDirection direction;
    int group = -1;
    uint16_t user_flag = 0;
    uint8_t all_flag = 0;  // of the list, for an entry "All"

    bool AllowsSeveral() const { return group >= 0 || all_flag; }
    int FirstDeviceEntry() const { return all_flag ? 4 : 3; }
    bool Has(const ListedDevice& device) const {
        return group >= 0 ? device.IsInGroup(group) : device.userFlags & user_flag;
    }
    // A device serves one group.
    bool MayHave(const ListedDevice& device) const { return group < 0 || device.base < 0 || Has(device); }
    void Give(ListedDevice& device, bool role) const {
        if (role == Has(device)) return;
        device.userFlags ^= user_flag;
        if (group >= 0) device.base = role ? int16_t(group * kChannelsOfDevice) : kUnmappedDevice;
    }
};

class MidiDialog : public KCTamsorDialog {
public:
    MidiDialog() : KCTamsorDialog(2330) {
        for (int group = 0; group < kVirtualChannels / kChannelsOfDevice; ++group) {
            popups_.push_back({int16_t(kFirstOutputs + group), kMidiOutput, group});
            popups_.push_back({int16_t(kFirstInputs + group), kMidiInput, group});
        }
    }

    void FollowPorts() {
        if (!dialog()) return;
        working_.MergeAvailableDevices();
        working_.SortDevicePrefs();
        ShowDevices();
    }

private:
    enum Item : int16_t {
        kSystem = 3,
        kFirstOutputs = 4,
        kSendsClock = 12,
        kClockSource = 13,
        kTimeCodeSource = 14,
        kLatency = 29,
        kOwnPorts = 31,
        kFirstInputs = 32,
        kClockOutputs = 44,
        kTimeCodeOutputs = 45,
        kSendsTimeCode = 46,
    };
    enum Entry { kNoneEntry = 1, kAllEntry = 2 };

    bool OnInitDialog() override {
        const bool available = MIDISystemAvailable(kMidiPorts);
        systems_.Init(dialog(), kSystem);
        systems_.Add(platform::text(32301, 1), kNoMidiPorts);
        systems_.SetEnabled(systems_.Add(platform::text(32301, 7), kMidiPorts), available);
        CheckDlgButton(kSendsClock, SyncSendsClock(MidiSyncMode));
        CheckDlgButton(kSendsTimeCode, MidiSyncMode == kSyncSendsTimeCode || MidiSyncMode == kSyncSendsBoth);
        CheckDlgButton(kOwnPorts, working_.PublishesPorts());
        SetDlgItemSignedLong(kLatency, gMidiInLatency);
        ChooseSystem(available && gPrefMIDISystemID != kNoMidiPorts);
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        if (item == kSystem) ChooseSystem(systems_.GetData() == kMidiPorts);
        if (item == kSendsClock && IsCheckboxChecked(kSendsClock)) SendClockSomewhere();
        if (item == kOwnPorts) PublishPorts(IsCheckboxChecked(kOwnPorts));
        if (const auto popup = std::ranges::find(popups_, item, &RolePopup::item); popup != popups_.end())
            ChooseEntry(*popup, GetTamsorPopupIndex(dialog(), popup->item));
        return 1;
    }

    void OnOK() override {
        working_.StripUnmappedDevices();
        gCMPref = working_;
        // Without any to choose, nothing was chosen.
        if (has_ports_ || MIDISystemAvailable(kMidiPorts))
            gPrefMIDISystemID = has_ports_ ? kMidiPorts : kNoMidiPorts;
        {
            const MidiLock lock;
            gMidiInLatency =
                std::clamp(GetDlgItemSignedLong(kLatency), -kLongestInputLatency, kLongestInputLatency);
            MidiSyncMode = PlaySyncMode((IsCheckboxChecked(kSendsClock) ? kSyncSendsClock : 0) |
                                        (IsCheckboxChecked(kSendsTimeCode) ? kSyncSendsTimeCode : 0));
        }
        KCTamsorDialog::OnOK();
    }

    void ChooseSystem(bool ports) {
        has_ports_ = ports && gCoreMIDIService->SignIn();
        if (!has_ports_) gCoreMIDIService->SignOut();
        systems_.SetByValue(has_ports_ ? kMidiPorts : kNoMidiPorts);
        for (const int16_t item : {kSendsClock, kOwnPorts}) EnableDlgItem(item, has_ports_);
        PublishPorts(working_.PublishesPorts());
    }

    // To all, until the person names some.
    void SendClockSomewhere() {
        if (std::ranges::any_of(working_.devices, [this](const ListedDevice& device) {
                return device.direction == kMidiOutput && working_.SendsClockTo(device);
            }))
            return;
        working_.flags |= MIDI_PREF::kClockToAll;
        ShowDevices();
    }

    void PublishPorts(bool on) {
        working_.SetPublishesPorts(on);
        gCoreMIDIService->EnableVirtualSourcesAndDestinations(on);
        FollowPorts();
    }

    // In the order of a popup's entries. Of the absent ones only those that something is asked of.
    std::vector<ListedDevice*> DevicesOf(const RolePopup& popup) {
        std::vector<ListedDevice*> devices;
        for (ListedDevice& device : working_.devices)
            if (has_ports_ && device.system == kMidiPorts && device.direction == popup.direction &&
                (IsPresent(device) || device.base >= 0 || device.userFlags))
                devices.push_back(&device);
        return devices;
    }
    static bool IsPresent(const ListedDevice& device) { return device.stateFlags & ListedDevice::kPresent; }

    // With Shift a device joins the others, or leaves them.
    void ChooseEntry(const RolePopup& popup, int entry) {
        const bool adds = ShiftHeld() && popup.AllowsSeveral() && entry >= popup.FirstDeviceEntry();
        int its_entry = popup.FirstDeviceEntry();
        for (ListedDevice* device : DevicesOf(popup)) {
            const bool chosen = its_entry++ == entry;
            popup.Give(*device, adds ? popup.Has(*device) != chosen : chosen);
        }
        working_.flags =
            uint8_t((working_.flags & ~popup.all_flag) | (entry == kAllEntry ? popup.all_flag : 0));
        ShowDevices();
    }

    void ShowDevices() {
        for (const RolePopup& popup : popups_) {
            Fill(popup, static_cast<platform::PopupControl&>(*GetDlgItem(popup.item)));
            // Nothing here makes time code.
            EnableDlgItem(popup.item, has_ports_ && popup.item != kTimeCodeOutputs);
        }
    }

    void Fill(const RolePopup& popup, platform::PopupControl& control) {
        control.erase(1, control.count());
        control.append({.text = std::string(platform::text(257, 1))});
        if (popup.all_flag)
            control.append({.text = std::string(platform::text(257, 2)),
                            .marked = has_ports_ && working_.flags & popup.all_flag});
        control.append({.line = true});
        for (const ListedDevice* device : DevicesOf(popup))
            control.append({.text = device->name,
                            .enabled = popup.MayHave(*device),
                            .marked = popup.Has(*device),
                            .italic = !IsPresent(*device)});

        std::string names;
        bool one_is_absent = false;
        control.set_value(kNoneEntry);
        for (int number = 1; number <= control.count(); ++number) {
            const platform::PopupEntry entry = control.entry(number);
            if (!entry.marked) continue;
            if (names.empty()) control.set_value(number);
            names += (names.empty() ? "" : ", ") + entry.text;
            one_is_absent |= entry.italic;
        }
        control.set_caption(names.empty() ? control.entry(kNoneEntry).text : names, one_is_absent);
    }

    CM_PREF working_ = gCMPref;
    bool has_ports_ = false;
    UPopupValueMenu systems_;
    std::vector<RolePopup> popups_{
        {kClockSource, kMidiInput, -1, ListedDevice::kFollowClock},
        {kTimeCodeSource, kMidiInput, -1, ListedDevice::kFollowTimeCode},
        {kClockOutputs, kMidiOutput, -1, ListedDevice::kSendClock, MIDI_PREF::kClockToAll},
        {kTimeCodeOutputs, kMidiOutput, -1, ListedDevice::kSendTimeCode, MIDI_PREF::kTimeCodeToAll},
    };
};

MidiDialog* open_midi_dialog = nullptr;
const Listener kMidiDialogFollowsPorts(notices::midi_ports_changed, Turn::kViews, [] {
    if (open_midi_dialog) open_midi_dialog->FollowPorts();
});

void MIDISetupDialog() {
    SetMIDISystem(kNoMidiPorts);
    MidiDialog dialog;
    const bool confirmed = [&] {
        const StValue open(open_midi_dialog, &dialog);
        return dialog.DoModal();
    }();
    // A server that is away for the moment isn't chosen less for that.
    if (gPrefMIDISystemID != kMidiPorts || !gCoreMIDIService->SignIn()) gCoreMIDIService->SignOut();
    SetMIDISystem(gCoreMIDIService->IsSignedIn() ? kMidiPorts : kNoMidiPorts);
    CheckMIDIConnections(confirmed);
    notices::midi_outputs_changed();
}

const Commands kMidiSetupCommand{{.code = command("MIDs"), .run = MIDISetupDialog}};

const Listener kFirstStartAsksForDevices(notices::work_begins, Turn::kViews, [] {
    if (std::exchange(gLaunchMIDISetupDialogAtAppStartup, false) &&
        !std::ranges::all_of(gCoreMIDIService->endpoints(), &MidiEndpoint::isThrough))
        MIDISetupDialog();
});

}  // namespace
