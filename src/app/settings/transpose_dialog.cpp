#include "app/settings/transpose_dialog.h"

#include <algorithm>
#include <cstdlib>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popups.h"
#include "app/dialogs/messages.h"
#include "engine/score/pitch/transposition.h"

namespace {

constexpr int16_t kOctave = 7;  // steps
// Together they stay within the byte that a chromatic interval has for its steps.
constexpr int16_t kMostOctaves = 9, kMostSteps = 9 * kOctave, kMostAlteration = 12;

struct Transposition {
    bool diatonic = true;
    int16_t value = 0;
    bool keep_originals = false;
};
Transposition last_confirmed;

struct Interval {
    int16_t steps = 0, alteration = 0;
    bool operator==(const Interval&) const = default;
};

// The entries of the chromatic popup, from the perfect unison to the perfect octave.
constexpr Interval IntervalArray[] = {
    {0, 0}, {0, 1},  {1, -2}, {1, -1}, {1, 0},  {1, 1}, {2, -2}, {2, -1}, {2, 0},
    {2, 1}, {3, -1}, {3, 0},  {3, 1},  {4, -1}, {4, 0}, {4, 1},  {5, -2}, {5, -1},
    {5, 0}, {5, 1},  {6, -2}, {6, -1}, {6, 0},  {6, 1}, {7, -1}, {7, 0},
};
// Both popups end with an entry for all other intervals.
constexpr int32_t kOtherChromatic = std::size(IntervalArray) + 1, kOtherDiatonic = kOctave + 2;

int32_t chromatic_entry(Interval interval) {
    return int32_t(std::ranges::find(IntervalArray, interval) - std::begin(IntervalArray) + 1);
}
int32_t diatonic_entry(int16_t steps) { return steps >= 0 && steps <= kOctave ? steps + 1 : kOtherDiatonic; }

class AnyIntervalDialog : public KCTamsorDialog {
public:
    AnyIntervalDialog(int16_t& steps, int16_t* alteration)
        : KCTamsorDialog(405), steps_(steps), alteration_(alteration) {}

    bool OnInitDialog() override {
        SetDlgItemSignedShort(kNumber, int16_t(steps_ + (steps_ < 0 ? -1 : 1)));
        SetDlgItemSignedShort(kAlteration, alteration_ ? *alteration_ : int16_t(0));
        for (const int16_t item : {kAlterationName, kAlteration}) EnableDlgItem(item, alteration_);
        return true;
    }

    void OnOK() override {
        const int number = GetDlgItemSignedShort(kNumber);
        steps_ = int16_t(std::clamp<int>(number + (number < 0 ? 1 : -1), -kMostSteps, kMostSteps));
        if (alteration_)
            *alteration_ =
                std::clamp<int16_t>(GetDlgItemSignedShort(kAlteration), -kMostAlteration, kMostAlteration);
        KCTamsorDialog::OnOK();
    }

private:
    enum Item : int16_t { kNumber = 6, kAlterationName = 7, kAlteration = 8 };

    int16_t& steps_;
    int16_t* alteration_;
};

class TranspositionDialog : public KCTamsorDialog {
public:
    TranspositionDialog(Transposition& result, bool offers_keeping)
        : KCTamsorDialog(404), result_(result), offers_keeping_(offers_keeping) {}

    bool OnInitDialog() override {
        const int steps = result_.diatonic ? result_.value : interval_steps(result_.value);
        const int alteration = result_.diatonic ? 0 : interval_alteration(result_.value);
        const bool down = steps < 0 || (steps == 0 && alteration < 0);
        const auto octaves = int16_t(std::abs(steps) == kOctave ? 0 : std::abs(steps) / kOctave);
        interval_ = {int16_t(std::abs(steps) - octaves * kOctave), int16_t(down ? -alteration : alteration)};

        for (const int16_t item : {kUp, kDown}) SetDlgItemRadioGroupNum(item, 1);
        for (const int16_t item : {kDiatonic, kChromatic}) SetDlgItemRadioGroupNum(item, 2);
        CheckRadioButton(kUp, kDown, down ? kDown : kUp);
        CheckRadioButton(kDiatonic, kChromatic, result_.diatonic ? kDiatonic : kChromatic);
        SetDlgItemSignedShort(kOctaves, octaves);
        CheckDlgButton(kKeep, result_.keep_originals);
        ShowHideDlgControl(kKeep, offers_keeping_);
        show_interval();
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (item == kDiatonicPopup && notify == kItemHit)
            take_diatonic_entry();
        else if (item == kChromaticPopup && notify == kItemHit)
            take_chromatic_entry();
        else if (item != kDiatonic && item != kChromatic)
            return 0;
        show_interval();
        return 1;
    }

    void OnOK() override {
        const int direction = IsRadioButtonChecked(kDown) ? -1 : 1;
        const int octaves = std::min<int>(GetDlgItemUnsignedShort(kOctaves), kMostOctaves);
        const int steps = (octaves * kOctave + interval_.steps) * direction;
        result_.diatonic = IsRadioButtonChecked(kDiatonic);
        result_.value =
            result_.diatonic ? int16_t(steps) : chromatic_interval(steps, interval_.alteration * direction);
        if (offers_keeping_) result_.keep_originals = IsCheckboxChecked(kKeep);
        KCTamsorDialog::OnOK();
    }

private:
    enum Item : int16_t {
        kUp = 6,
        kDown = 7,
        kDiatonic = 8,
        kChromatic = 9,
        kDiatonicPopup = 11,
        kChromaticPopup = 12,
        kOctaves = 14,
        kKeep = 16,
    };

    void show_interval() {
        const bool diatonic = IsRadioButtonChecked(kDiatonic);
        SetTamsorPopupByIndex(dialog(), kDiatonicPopup, diatonic_entry(interval_.steps));
        SetTamsorPopupByIndex(dialog(), kChromaticPopup, chromatic_entry(interval_));
        ShowHideDlgControl(kDiatonicPopup, diatonic);
        ShowHideDlgControl(kChromaticPopup, !diatonic);
    }

    void take_diatonic_entry() {
        const int32_t entry = GetTamsorPopupIndex(dialog(), kDiatonicPopup);
        if (entry == kOtherDiatonic)
            IntervalDialog(dialog().window(), interval_.steps, nullptr);
        else if (entry)
            interval_.steps = int16_t(entry - 1);
    }

    void take_chromatic_entry() {
        const int32_t entry = GetTamsorPopupIndex(dialog(), kChromaticPopup);
        if (entry == kOtherChromatic)
            IntervalDialog(dialog().window(), interval_.steps, &interval_.alteration);
        else if (entry)
            interval_ = IntervalArray[entry - 1];
    }

    Transposition& result_;
    bool offers_keeping_;
    Interval interval_;  // upwards, without the octaves of their own field
};

}  // namespace

bool TransposeDialog(WindowRef parent, int16_t& diatonic, int16_t& chromatic, bool* keep_originals) {
    const bool confirmed = TranspositionDialog(last_confirmed, keep_originals).DoModal(parent);
    diatonic = last_confirmed.diatonic ? last_confirmed.value : int16_t(0);
    chromatic = last_confirmed.diatonic ? int16_t(0) : last_confirmed.value;
    if (confirmed && keep_originals) *keep_originals = last_confirmed.keep_originals;
    return confirmed;
}

bool ForcedTransposeDialog(WindowRef parent, int16_t& diatonic, int16_t& chromatic, bool* keep_originals,
                           bool is_diatonic) {
    last_confirmed.diatonic = is_diatonic;
    last_confirmed.value = is_diatonic ? diatonic : chromatic;
    if (keep_originals) last_confirmed.keep_originals = *keep_originals;
    return TransposeDialog(parent, diatonic, chromatic, keep_originals);
}

bool IntervalDialog(WindowRef parent, int16_t& steps, int16_t* alteration) {
    return AnyIntervalDialog(steps, alteration).DoModal(parent);
}
