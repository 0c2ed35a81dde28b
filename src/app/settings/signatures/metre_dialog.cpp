#include "app/settings/signatures/metre_dialog.h"

#include <utility>

#include "app/dialogs/dialog_class.h"
#include "app/editing/measures/signatures.h"
#include "app/settings/signatures/metre_preview.h"
#include "app/shell/documents/auto_backup.h"
#include "engine/records/bits.h"
#include "engine/records/region.h"
#include "engine/score/time/composite_metre.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/10001-metre-dialog.h"
#include "texts/1500-metre-edits.h"

namespace {

constexpr int kMostBeatsOffered = 100;

// The places of the scroll bar, from 1.
constexpr uint16_t kBeatDurations[] = {128, 192, 256, 384, 512, 768, 1024, 1536, 2048, 3072, 4096};

int TiBeatDurToValue(uint16_t duration) {
    return std::max(int(std::ranges::upper_bound(kBeatDurations, duration) - kBeatDurations), 1);
}

int place_after_scrolling(int place, intptr_t code, intptr_t lParam, int most) {
    if (code == kThumbPosition) return std::clamp<int>(low_word(lParam), 1, most);
    return std::clamp(code == kLineUp || code == kPageUp ? place - 1 : place + 1, 1, most);
}

class MetreDialog : public KCTamsorDialog {
public:
    MetreDialog(int32_t title, bool offers_sign, const TMXREGION* region)
        : KCTamsorDialog(title == kTitleOfMetrePreset ? 479 : 406),
          title_(title),
          offers_sign_(offers_sign),
          region_(region) {}

    TIMESIG metre;  // with lists of its own

private:
    enum Item : int16_t {
        kTitle = 3,
        kPicture = 5,
        kBeats = 9,
        kBeat = 11,
        kAsSign = 29,
        kBeatsInWords,
        kBeatInWords,
        kMeasures
    };

    bool OnInitDialog() override {
        SetDlgItemText(kTitle, title_);
        ShowHideDlgControl(kTitle, title_);
        ShowHideDlgControl(kAsSign, offers_sign_);
        ShowHideDlgControl(kMeasures, region_);
        if (region_) name_measures(region_->start.measure, region_->end.measure);
        CreateDlgDisplayWnd(dialog(), kPicture, TIFrameProc, &metre);
        SetScrollRange(GetDlgItem(kBeats), 1, kMostBeatsOffered);
        SetScrollRange(GetDlgItem(kBeat), 1, int16_t(std::size(kBeatDurations)));
        show();
        return !SetDlgFocus(kBeats);
    }

    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        if (item != kAsSign) return 0;
        set_bits(metre.flags, kMetreAbbreviated, CanBeAbbreviated() && IsCheckboxChecked(kAsSign));
        return show(), 1;
    }

    // The wheel comes as WM_VSCROLL.
    intptr_t OnMSG(unsigned message, intptr_t code, intptr_t lParam) override {
        const int16_t item = high_word(lParam);
        if ((message != WM_HSCROLL && message != WM_VSCROLL) || (item != kBeats && item != kBeat)) return 0;
        const TIMESIG before = metre;
        item == kBeats ? scroll_beats(code, lParam) : scroll_beat(code, lParam);
        if (metre != before) metre.SetAbbrv();
        return show(), 1;
    }

    // The first step makes a composite side a plain one.
    void scroll_beats(intptr_t code, intptr_t lParam) {
        if (metre.flags & kMetreCompositeBeats) {
            TIMEUPPER::Delete(std::exchange(metre.beats, GetDefaultTimeSig().beats));
            set_bits(metre.flags, kMetreCompositeBeats, false);
        } else {
            metre.beats = uint16_t(place_after_scrolling(metre.beats, code, lParam, kMostBeatsOffered));
        }
    }

    void scroll_beat(intptr_t code, intptr_t lParam) {
        if (metre.flags & kMetreCompositeDurations) {
            TIMELOWER::Delete(std::exchange(metre.beatDur, GetDefaultTimeSig().beatDur));
            set_bits(metre.flags, kMetreCompositeDurations, false);
        } else {
            const int place = TiBeatDurToValue(metre.beatDur);
            metre.beatDur =
                kBeatDurations[place_after_scrolling(place, code, lParam, std::size(kBeatDurations)) - 1];
        }
    }

    bool CanBeAbbreviated() const { return metre == TIMESIG(kMetre2_2) || metre == TIMESIG(kMetre4_4); }

    void show() {
        const bool plain_beats = !(metre.flags & kMetreCompositeBeats);
        const int place = TiBeatDurToValue(metre.beatDur);
        const bool named =
            !(metre.flags & kMetreCompositeDurations) && kBeatDurations[place - 1] == metre.beatDur;
        SetScrollPos(GetDlgItem(kBeats), int16_t(metre.CountBeats()));
        SetScrollPos(GetDlgItem(kBeat), int16_t(place));
        SetDlgItemText(kBeatsInWords, plain_beats ? std::to_string(metre.beats) : "");
        SetDlgItemText(kBeatInWords, named ? kNameOfShortestBeat + place - 1 : 0);
        EnableDlgItem(kAsSign, CanBeAbbreviated());
        CheckDlgButton(kAsSign, (metre.flags & kMetreAbbreviated) != 0);
        UpdateDlgControl(kPicture, true, false);
    }

    void name_measures(int16_t first, int16_t last) {
        SetDlgItemText(kMeasures,
                       first == last
                           ? platform::fill_text(HardGetString(kMeasureWillChange), {first})
                           : platform::fill_text(HardGetString(kMeasuresWillChange), {first, last}));
    }

    int32_t title_;
    bool offers_sign_;
    const TMXREGION* region_;
};

}  // namespace

bool TimeSignatureDialog(WindowRef parent, int32_t title, TIMESIG& real, TIMESIG* shown,
                         const TMXREGION* region) {
    const StPauseAutoBackup paused;
    Edit edit(kUndoMetre);
    MetreDialog dialog(title, shown != nullptr, region);
    dialog.metre.DeepCopyTimeSig(shown ? *shown : real);
    const bool accepted = dialog.DoModal(parent);
    if (accepted) std::swap(real, dialog.metre);
    dialog.metre.DeleteTimeSig();
    if (accepted && shown) {
        shown->DeleteTimeSig();
        shown->DeepCopyTimeSig(real);
        real.SetAbbrv();
    }
    RebarWhenTimeSigChanged = true;
    edit.end();
    return accepted;
}
