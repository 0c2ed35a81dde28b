#include "app/midi/edits/edit_dialogs.h"

#include <algorithm>

#include "app/dialogs/dialog_class.h"
#include "app/midi/edits/midi_action.h"
#include "app/midi/edits/sound_dialog.h"
#include "engine/score/performance/midi_expressions.h"

namespace {

constexpr int32_t kHighestVelocity = 127;

class MidiEditDialog : public KCTamsorDialog {
public:
    MidiEditDialog(int16_t id, const MIDIACTION& action) : KCTamsorDialog(id), action(action) {}

    MIDIACTION action;

protected:
    enum Item : int16_t { kFirst = 3, kSecond = 4, kThird = 5, kAsValues = 9, kAsPercentages = 10 };

    virtual void show() = 0;
    virtual void read() = 0;

    bool is(MidiView view) const { return action.view == view; }

    // ---- a value of the kind that is edited

    void show_value(int16_t item, int32_t value) {
        if (is(kTempoView)) return SetDlgItemBPMValue(dialog(), item, value);
        if (action.edits_wheel()) return SetDlgItemMidiPitchWheel(dialog(), item, int16_t(value));
        if (edits_sounds()) return SetDlgItemMidiPatch(dialog(), item, uint8_t(value));
        SetDlgItemSignedLong(item, value);
    }
    int32_t read_value(int16_t item) const {
        if (is(kTempoView)) return GetDlgItemBPMValue(dialog(), item);
        if (action.edits_wheel()) return GetDlgItemMidiPitchWheel(dialog(), item);
        if (edits_sounds()) return GetDlgItemMidiPatch(dialog(), item);
        const int32_t value = GetDlgItemSignedShort(item);
        return is(kKeyVelocityView) ? std::clamp(value, 0, kHighestVelocity) : value;
    }

    // ---- what is added to one

    void show_amount(int16_t item, int32_t amount) {
        is(kTempoView) ? SetDlgItemBPMValue(dialog(), item, amount) : SetDlgItemSignedLong(item, amount);
    }
    int32_t read_amount(int16_t item) const {
        return is(kTempoView) ? GetDlgItemBPMValue(dialog(), item) : int32_t(GetDlgItemSignedShort(item));
    }

    // ---- percentages

    void show_share(int16_t item, int32_t share) {
        SetDlgItemFloat(item, share / 100.0, is(kTempoView) ? int16_t(2) : int16_t());
    }
    int32_t read_share(int16_t item) const { return rounded(GetDlgItemFloat(item) * 100); }

    // ---- boxes for the starts and the stops of notes

    void show_targets(int16_t starts, int16_t stops) {
        CheckDlgButton(starts, action.target & kStartOffsets ? 1 : 0);
        CheckDlgButton(stops, action.target & kStopOffsets ? 1 : 0);
    }
    void read_targets(int16_t starts, int16_t stops) {
        if (!is(kNoteDurationsView)) return;
        action.target = uint16_t((IsCheckboxChecked(starts) ? kStartOffsets : 0) |
                                 (IsCheckboxChecked(stops) ? kStopOffsets : 0));
    }

private:
    bool edits_sounds() const { return is(kContinuousDataView) && action.status == MidiExprs::kProgram; }

    bool OnInitDialog() override { return show(), SetDlgFocus(kFirst), false; }
    void OnOK() override { read(), KCTamsorDialog::OnOK(); }
};

class SetToDialog : public MidiEditDialog {
    using MidiEditDialog::MidiEditDialog;
    enum Item : int16_t { kStarts = 6, kStops = 7 };

    void show() override {
        show_value(kFirst, action.value1);
        if (is(kNoteDurationsView)) show_value(kSecond, action.value2), show_targets(kStarts, kStops);
    }
    void read() override {
        action.value1 = read_value(kFirst);
        if (is(kNoteDurationsView)) action.value2 = read_value(kSecond);
        read_targets(kStarts, kStops);
    }
};

class ScaleDialog : public MidiEditDialog {
    using MidiEditDialog::MidiEditDialog;
    enum Item : int16_t { kStarts = 6, kStops = 7 };

    void show() override {
        show_value(kFirst, action.value1), show_value(kSecond, action.value2);
        show_amount(kThird, action.value3);
        CheckRadioButton(kStarts, kStops, action.target & kStartOffsets ? kStarts : kStops);
        CheckRadioButton(kAsValues, kAsPercentages, kAsValues);
    }
    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        if (item != kAsValues && item != kAsPercentages) return 0;
        EnableDlgItem(kThird, item == kAsValues);
        return 1;
    }
    void read() override {
        action.percentMode = IsRadioButtonChecked(kAsPercentages);
        const auto value = [this](int16_t item) {
            return action.percentMode ? read_share(item) : read_value(item);
        };
        action.value1 = value(kFirst), action.value2 = value(kSecond);
        action.value3 = read_amount(kThird);
        if (is(kNoteDurationsView))
            action.target = IsRadioButtonChecked(kStarts) ? kStartOffsets : kStopOffsets;
    }
};

class PercentDialog : public MidiEditDialog {
    using MidiEditDialog::MidiEditDialog;
    void show() override { show_share(kFirst, action.percent); }
    void read() override { action.percent = read_share(kFirst); }
};

class AddDialog : public MidiEditDialog {
    using MidiEditDialog::MidiEditDialog;
    enum Item : int16_t { kStarts = 5, kStops = 6 };

    void show() override { show_amount(kFirst, action.value1), show_targets(kStarts, kStops); }
    void read() override { action.value1 = read_amount(kFirst), read_targets(kStarts, kStops); }
};

class LimitDialog : public MidiEditDialog {
    using MidiEditDialog::MidiEditDialog;
    void show() override { show_value(kFirst, action.value1), show_value(kSecond, action.value2); }
    void read() override { action.value1 = read_value(kFirst), action.value2 = read_value(kSecond); }
};

class AlterFeelDialog : public MidiEditDialog {
    using MidiEditDialog::MidiEditDialog;
    void show() override {
        for (const int16_t item : {kFirst, kSecond, kThird}) SetDlgItemSignedLong(item, 0);
        CheckRadioButton(kAsValues, kAsPercentages, kAsValues);
    }
    void read() override {
        action.percentMode = IsRadioButtonChecked(kAsPercentages);
        const auto amount = [this](int16_t item) {
            return action.percentMode ? read_share(item) : read_amount(item);
        };
        action.value1 = amount(kFirst), action.value2 = amount(kSecond), action.value3 = amount(kThird);
    }
};

class RandomizeDialog : public MidiEditDialog {
    using MidiEditDialog::MidiEditDialog;
    void show() override { show_amount(kFirst, 0), show_amount(kSecond, 0); }
    void read() override {
        action.value1 = read_amount(kFirst), action.value2 = read_amount(kSecond);
        if (is(kNoteDurationsView)) action.target = kStartOffsets | kStopOffsets;
    }
};

template <class Dialog>
bool ask(MIDIACTION& action, int16_t id) {
    Dialog dialog(id, action);
    if (!dialog.DoModal()) return false;
    action = dialog.action;
    return true;
}

// 0: that data has no such edit.
constexpr struct {
    MidiEditKind kind;
    bool (*ask)(MIDIACTION&, int16_t);
    int16_t durations, continuous, tempo, velocity;
} kDialogs[] = {{MidiEditKind::kSetTo, ask<SetToDialog>, 14641, 28772, 28773, 14126},
                {MidiEditKind::kScale, ask<ScaleDialog>, 8285, 12112, 12113, 25996},
                {MidiEditKind::kPercent, ask<PercentDialog>, 18269, 3822, 3823, 28198},
                {MidiEditKind::kAdd, ask<AddDialog>, 29982, 9302, 9303, 4298},
                {MidiEditKind::kLimit, ask<LimitDialog>, 31241, 17521, 17522, 17923},
                {MidiEditKind::kAlterFeel, ask<AlterFeelDialog>, 9878, 0, 0, 14807},
                {MidiEditKind::kRandomize, ask<RandomizeDialog>, 9442, 0, 0, 13307}};

}  // namespace

bool AskForMidiEdit(MIDIACTION& action, int16_t virtual_channel) {
    if (action.view == kContinuousDataView && action.status == MidiExprs::kProgram &&
        action.editKind == MidiEditKind::kSetTo)
        return MIDISetToTmxPatchDialog(action.patch, virtual_channel);
    const auto& row = *std::ranges::find(kDialogs, action.editKind, [](const auto& row) { return row.kind; });
    const int16_t id = action.view == kNoteDurationsView    ? row.durations
                       : action.view == kContinuousDataView ? row.continuous
                       : action.view == kTempoView          ? row.tempo
                                                            : row.velocity;
    return id && row.ask(action, id);
}
