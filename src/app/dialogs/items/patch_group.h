#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "app/dialogs/handle.h"
#include "engine/records/midi_patch.h"

// The popups of MIDI devices and of their patches.
class PatchDevicePopups {
public:
    virtual ~PatchDevicePopups() = default;
    virtual bool AllowEnabling() const = 0;
    virtual void SelectPatch(const TMX_PATCH& patch) = 0;
    virtual std::optional<TMX_PATCH> ChosenPatch() const = 0;
    // A person has chosen a device: its patches are listed. Answers its channel, if it has one.
    virtual std::optional<int16_t> FollowDevice() = 0;
    // Selects the device of this channel, and lists its patches.
    virtual void FollowChannel(int16_t channel) = 0;
};

// The items of a dialog in which a person chooses a sound, kept in step with each other. The dialog passes
// its commands to OnWM_COMMAND.
class UMidiPatchGroup {
public:
    // 0: the dialog has no such item.
    struct Items {
        int16_t type = 0;  // a popup with an entry for each PATCH_TYPE
        int16_t msb = 0, lsb = 0, program = 0;
        int16_t lsb_caption = 0;                                   // gets its words from the type
        int16_t general_midi = 0;                                  // a popup, filled here
        int16_t device = 0, device_patch = 0, device_caption = 0;  // hidden while there are no devices
        int16_t channel = 0;
        std::vector<int16_t> captions = {};  // enabled and shown with the rest
    };

    void Init(EDLG dialog, Items items, int16_t channel = 0);

    void SetTmxPatch(const TMX_PATCH& patch);
    // Bank bytes that its type doesn't send are 0.
    TMX_PATCH GetTmxPatch() const;
    void SetDlgItemVirtualChannel(int16_t channel);

    void EnableDlgItems() const;  // those that the type and the devices allow
    void DisableDlgItems() const;
    void ShowDlgItems() const;
    void HideDlgItems() const;

    // True when the command was the group's.
    bool OnWM_COMMAND(int item, int notify);

private:
    std::vector<int16_t> all_items() const;
    void select_in_popups(const TMX_PATCH& patch);
    void choose(const TMX_PATCH& patch);
    bool follow_devices(int item);

    EDLG dialog_;
    Items items_;
    std::unique_ptr<PatchDevicePopups> devices_;
    int16_t last_channel_ = -1;
};
