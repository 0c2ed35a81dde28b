#include "app/midi/edits/note_dialog.h"

#include <algorithm>

#include "app/dialogs/dialog_class.h"
#include "app/editing/mass_edit.h"
#include "app/midi/edits/midi_action.h"
#include "app/midi/edits/midi_edits.h"
#include "engine/score/performance/performance_data.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/texts/texts.h"
#include "texts/2001-midi-edits.h"

namespace {

class EditNoteDialog : public KCTamsorDialog {
public:
    EditNoteDialog(const PERFDATA& data, int16_t key)
        : KCTamsorDialog(14127),
          start(data.startOffset),
          stop(data.durationOffset),
          velocity(int16_t(data.velocityOffset + primeAMP)),
          key_(key) {}

    int16_t start, stop, velocity;

private:
    enum Item : int16_t { kKey = 6, kStart = 8, kStop = 10, kVelocity = 12 };

    bool OnInitDialog() override {
        SetDlgItemMidiNote(dialog(), kKey, key_);
        SetDlgItemSignedShort(kStart, start), SetDlgItemSignedShort(kStop, stop);
        SetDlgItemSignedShort(kVelocity, velocity);
        return true;
    }
    void OnOK() override {
        start = GetDlgItemSignedShort(kStart), stop = GetDlgItemSignedShort(kStop);
        velocity = std::clamp<int16_t>(GetDlgItemSignedShort(kVelocity), 0, 127);
        KCTamsorDialog::OnOK();
    }

    int16_t key_;
};

}  // namespace

bool EditMidiNote(const TMXREGION& moment, int32_t entry, int16_t note_id, int16_t key) {
    EditNoteDialog dialog(PERFDATA(entry, note_id), key);
    if (!dialog.DoModal()) return false;
    MIDIACTION velocity = NewMidiAction(kKeyVelocityView, MidiEditKind::kSetTo);
    velocity.value1 = dialog.velocity;
    MIDIACTION times = NewMidiAction(kNoteDurationsView, MidiEditKind::kSetTo);
    times.value1 = dialog.start, times.value2 = dialog.stop;
    const MidiSelection only_this{.stretches = {}, .notes = {{entry, note_id}}};
    CancellableEdit edit(kUndoEditNote);
    if (!EditMidi(moment, velocity, &only_this) || !EditMidi(moment, times, &only_this)) return false;
    edit.end();
    return true;
}
