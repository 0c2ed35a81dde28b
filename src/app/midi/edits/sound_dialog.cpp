#include "app/midi/edits/sound_dialog.h"

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/patch_group.h"

namespace {

class SetSoundsDialog : public KCTamsorDialog {
public:
    SetSoundsDialog(TMX_PATCH patch, int16_t channel)
        : KCTamsorDialog(8010), patch(patch), channel_(channel) {}

    TMX_PATCH patch;

private:
    bool OnInitDialog() override {
        group_.Init(dialog(),
                    {.type = 5,
                     .msb = 7,
                     .lsb = 9,
                     .program = 11,
                     .lsb_caption = 8,
                     .general_midi = 12,
                     .device = 21,
                     .device_patch = 22,
                     .device_caption = 23,
                     .captions = {6, 10, 13, 14}},
                    channel_);
        group_.SetTmxPatch(patch);
        group_.EnableDlgItems();
        return true;
    }
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        return group_.OnWM_COMMAND(item, notify);
    }
    void OnOK() override { patch = group_.GetTmxPatch(), KCTamsorDialog::OnOK(); }

    UMidiPatchGroup group_;
    int16_t channel_;
};

}  // namespace

bool MIDISetToTmxPatchDialog(TMX_PATCH& patch, int16_t virtual_channel) {
    SetSoundsDialog dialog(patch, virtual_channel);
    if (!dialog.DoModal()) return false;
    patch = dialog.patch;
    return true;
}
