#include <map>

#include "app/devices/asks.h"
#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popup_classes.h"
#include "app/mixer/transport/option_dialogs.h"
#include "app/mixer/transport/stored_option.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/notices.h"
#include "engine/playback/midi/lock.h"
#include "engine/playback/settings/play_defaults.h"
#include "engine/playback/time/midi_time_code.h"
#include "engine/records/staff_lists.h"
#include "engine/score/staves/staff_record.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/staff_names.h"
#include "texts/4600-edits.h"

namespace {

std::map<int16_t, int16_t> chosen_tap_staves;  // by document

// The clock's thread reads it, so it stays while another window borrows the focus.
void use_tap_staff_of_document() {
    const DocumentWindow* window = GetSelectedDocumentWindow();
    const auto chosen = chosen_tap_staves.find(window ? window->GetDocumentID() : int16_t(0));
    const MidiLock lock;
    ExternalSyncTapStaff = chosen == chosen_tap_staves.end() ? kTapTempoStaff : chosen->second;
}
const Listener kTapStaffFollowsWindow(notices::window_selected, Turn::kPalettes, use_tap_staff_of_document);

// Mode, frame rate and start time only show: this edition keeps none of them.
class ReceiveSync : public KCTamsorDialog {
public:
    ReceiveSync() : KCTamsorDialog(501) {}

private:
    enum : int16_t {
        kInternal = 3,
        kClock = 4,
        kTaps = 5,
        kTimeCode = 6,
        kChasePatches = 7,
        kChaseControllers = 8,
        kTapStaff = 9,
        kNoTapStaff = 10,
        kStaffPopup = 12,
        kSpaceBar = 14,
        kNoSpaceBar = 15,
        kRatePopup = 22,
        kStartTime = 25,
        kMovieInDocument = 28,
        kMovieInMovie = 31,
    };

    bool OnInitDialog() override {
        constexpr int16_t kRadioOfMode[] = {kInternal, kInternal, kClock, kTimeCode, kTaps};
        constexpr SMPTE_TIME_TYPE kRates[] = {kTimeCode24, kTimeCode25, kTimeCode29_97Drop, kTimeCode29_97,
                                              kTimeCode30};
        const PLAYDEFS defaults = LoadPlayDefs();
        CheckRadioButton(kInternal, kTimeCode, kRadioOfMode[GetPlaySyncMode(defaults)]);
        CheckDlgButton(kChasePatches, bool(defaults.flags & kSyncChasesPatches));
        CheckDlgButton(kChaseControllers, bool(defaults.flags & kSyncChasesControllers));

        staves_.Init(dialog(), kStaffPopup, kScoreStaves, false);
        staves_.Add(GetStaffName(kTapTempoStaff, 0, kStaffTrack), kTapTempoStaff);
        if (!staves_.SetValue(ExternalSyncTapStaff)) staves_.SetIndex(1);
        CheckRadioButton(kTapStaff, kNoTapStaff,
                         ExternalSyncTapStaff == kTapsByKey ? kNoTapStaff : kTapStaff);
        CheckRadioButton(kSpaceBar, kNoSpaceBar, ExternalSyncTapUseSpaceBar ? kSpaceBar : kNoSpaceBar);

        const SMPTE_TIME_TYPE* rate = std::ranges::find(kRates, SMPTETimeType);
        if (rate == std::end(kRates)) --rate;
        SetTamsorPopupByIndex(dialog(), kRatePopup, int32_t(rate - kRates + 1));
        MTCFrame start{.type = *rate};
        SetFromTime(start, RTU(SMPTEStartTime), false);
        SetDlgItemSMPTETime(dialog(), kStartTime, start);
        SetDlgItemTime(dialog(), kMovieInDocument, gMovieStartInDocument, kHoursToMilliseconds);
        SetDlgItemTime(dialog(), kMovieInMovie, gMovieStartInMovie, kHoursToMilliseconds);
        return true;
    }

    void OnOK() override {
        Edit edit(kUndoPlaybackOptions);
        gMovieStartInDocument = GetDlgItemTime(dialog(), kMovieInDocument);
        gMovieStartInMovie = GetDlgItemTime(dialog(), kMovieInMovie);
        PackGlobals();
        edit.end();
        chosen_tap_staves[CurrOrvenaDocClass::CurrentOrvenaDocument] =
            IsRadioButtonChecked(kNoTapStaff) ? kTapsByKey : int16_t(staves_.GetValue());
        use_tap_staff_of_document();
        {
            const MidiLock lock;
            ExternalSyncTapUseSpaceBar = IsRadioButtonChecked(kSpaceBar);
        }
        MovieWindowResync();
        KCTamsorDialog::OnOK();
    }

    UStaffPopupMenu staves_;
};

}  // namespace

bool ReceiveSyncDialog(WindowRef parent) { return ReceiveSync().DoModal(parent); }
