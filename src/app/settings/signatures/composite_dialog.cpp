#include "app/settings/signatures/composite_dialog.h"

#include <bit>
#include <cctype>
#include <cmath>

#include "app/dialogs/dialog_class.h"
#include "app/settings/signatures/metre_preview.h"
#include "app/shell/documents/auto_backup.h"
#include "engine/records/bits.h"
#include "engine/score/time/composite_metre.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "platform/event.h"
#include "platform/windows/alerts.h"
#include "texts/1500-metre-edits.h"

namespace {

// Reads sums like "3 + 2.5".
class SumReader {
public:
    explicit SumReader(std::string text) : text_(std::move(text)) {}

    // False at the end, and at what isn't a number.
    bool next(bool with_fraction) {
        if (begun_ && !take('+')) return false;
        begun_ = true;
        while (take('+') || take(' ')) {
        }
        const int digits = ParseNumber(whole);
        fraction = 0;
        if (!with_fraction || !take('.')) return digits > 0;
        int32_t decimals;
        fraction = std::pow(10.0, -ParseNumber(decimals));
        fraction *= decimals;
        return true;
    }

    int32_t whole = 0;
    double fraction = 0;

private:
    bool take(char wanted) { return text_[at_] == wanted && ++at_; }

    // Answers how many digits count.
    int ParseNumber(int32_t& value) {
        constexpr int kMostDigits = 7;
        int digits = 0;
        for (value = 0; std::isdigit(uint8_t(text_[at_])); ++at_)
            if (digits < kMostDigits) value = value * 10 + text_[at_] - '0', ++digits;
        while (take(' ')) {
        }
        return digits;
    }

    std::string text_;
    size_t at_ = 0;
    bool begun_ = false;
};

BeatElement beats_from(const SumReader& number) {
    constexpr int kMostWhole = 100, kParts = 120;
    const int parts = std::min(int(std::lround(number.fraction * kParts)), kParts - 1);
    return {uint16_t(std::min(number.whole, kMostWhole)), uint16_t(parts ? parts << 8 | kParts : 0)};
}

std::string text_of(const BeatElement& beats) {
    constexpr int kMillion = 1'000'000;
    const int over = beats.fraction >> 8, under = beats.fraction & 0xFF;
    if (!over || over >= under) return std::to_string(beats.whole);
    const std::string decimals = std::to_string(kMillion + over * kMillion / under).substr(1);
    return std::to_string(beats.whole) + '.' + decimals.substr(0, decimals.find_last_not_of('0') + 1);
}

class COMPTIStuff : public KCTamsorDialog {
public:
    explicit COMPTIStuff(const TIMESIG& from) : KCTamsorDialog(29290) {
        metre.DeepCopyTimeSig(from);
        if (metre.flags & kMetreCompositeBeats)
            sides_.LoadUpper(metre.beats);
        else
            sides_.AddUpper(0, 0, {plain_.beats = metre.beats});
        if (metre.flags & kMetreCompositeDurations)
            sides_.LoadLower(metre.beatDur);
        else
            sides_.AddLower(0, 0, {plain_.beatDur = metre.beatDur});
    }

    TIMESIG metre;  // with lists of its own

private:
    enum Item : int16_t { kPicture = 5, kFirstField = 8, kLastField = 17, kClear = 21 };
    static constexpr int16_t kGroups = 5;
    static int16_t upper_field(int group) { return int16_t(kFirstField + 2 * group); }
    static int16_t lower_field(int group) { return int16_t(upper_field(group) + 1); }

    bool OnInitDialog() override {
        CreateDlgDisplayWnd(dialog(), kPicture, TIFrameProc, &metre);
        for (int16_t group = 0; group < kGroups; ++group) show_group(group);
        return true;
    }

    void show_group(int16_t group) {
        std::string upper, lower;
        BeatElement beats;
        DurationElement unit;
        for (int16_t i = 0; sides_.GetUpper(group, i, beats); ++i) upper += (i ? "+" : "") + text_of(beats);
        for (int16_t i = 0; sides_.GetLower(group, i, unit); ++i)
            lower += (i ? "+" : "") + std::to_string(unit.duration ? kWholeNote.value / unit.duration : 0);
        SetDlgItemText(upper_field(group), upper);
        SetDlgItemText(lower_field(group), lower);
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (item == kClear)
            for (int16_t field = kFirstField; field <= kLastField; ++field) SetDlgItemBlank(field);
        else if (item < kFirstField || item > kLastField || notify != kItemHit)
            return 0;
        ParseTheTextUpper(), ParseTheTextLower();
        store();
        UpdateDlgControl(kPicture, true, false);
        return 1;
    }

    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t) override {
        if (message == WM_KEYDOWN && wParam == platform::kKeypadClearKey)
            return OnWM_COMMAND(kClear, 0, 0, 0);
        if (message != WM_CHAR || may_be_typed(wParam)) return 0;
        return platform::beep(), 1;
    }

    bool may_be_typed(intptr_t character) const {
        if (character != '.')
            return character <= ' ' || character == platform::kDeleteKey || character == '+' ||
                   (character >= '0' && character <= '9');
        for (int group = 0; group < kGroups; ++group)
            if (IsDlgItemFocused(upper_field(group))) return true;
        return false;
    }

    void ParseTheTextUpper() {
        sides_.ClearUpper();
        for (int16_t group = 0; group < kGroups && !IsDlgItemBlank(upper_field(group)); ++group) {
            SumReader number(GetDlgItemText(upper_field(group)));
            for (int16_t element = 0; number.next(true); ++element)
                if (!sides_.AddUpper(group, element, beats_from(number))) return;
        }
    }

    void ParseTheTextLower() {
        sides_.ClearLower();
        for (int16_t group = 0; group < kGroups && !IsDlgItemBlank(lower_field(group)); ++group) {
            SumReader number(GetDlgItemText(lower_field(group)));
            for (int16_t element = 0; number.next(false);) {
                if (number.whole < 1 || number.whole > kWholeNote.value) continue;
                const uint16_t duration = std::bit_floor(uint16_t(kWholeNote.value / number.whole));
                if (!sides_.AddLower(group, element++, {duration})) return;
            }
        }
    }

    // A side of one plain number needs no list; an empty one is as it was at first.
    void store() {
        metre.DeleteTimeSig();
        metre = plain_;
        BeatElement beats;
        DurationElement unit;
        if (sides_.GetUpper(0, 0, beats) && beats.whole) metre.beats = beats.whole;
        if (sides_.GetLower(0, 0, unit)) metre.beatDur = unit.duration;
        if (sides_.CountUpperGroups() > 1 || sides_.CountUpperElements(0) > 1 || beats.fraction) {
            sides_.SaveUpper(metre.beats = TIMEUPPER::GetNewCmper());
            metre.flags |= kMetreCompositeBeats;
        }
        if (sides_.CountLowerGroups() > 1 || sides_.CountLowerElements(0) > 1) {
            sides_.SaveLower(metre.beatDur = TIMELOWER::GetNewCmper());
            metre.flags |= kMetreCompositeDurations;
        }
    }

    COMPTIMESIG sides_;
    TIMESIG plain_;
};

}  // namespace

bool CompositeTimeSigDialog(WindowRef parent, TIMESIG& metre) {
    const StPauseAutoBackup paused;
    Edit edit(kUndoMetre);
    COMPTIStuff dialog(metre);
    const bool accepted = dialog.DoModal(parent);
    if (accepted) std::swap(metre, dialog.metre);
    dialog.metre.DeleteTimeSig();
    edit.end();
    return accepted;
}
