#include "app/settings/fit_music_dialog.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/messages.h"
#include "engine/utility/message_box.h"
#include "texts/304-messages.h"

namespace {

class KCFitMusicDlg : public KCTamsorDialog {
public:
    KCFitMusicDlg(int16_t first, int16_t last) : KCTamsorDialog(8017), first_(first), last_(last) {}
    inline static MeasureFit confirmed;
    // What the fields of the range said, also when the whole score was chosen.
    inline static std::pair<int16_t, int16_t> confirmed_range{1, INT16_MAX};

    bool OnInitDialog() override {
        SetDlgItemSignedShort(kCount, confirmed.perSystem);
        const bool is_given = first_ || last_;
        const auto [first, last] = is_given ? std::pair(first_, last_) : confirmed_range;
        SetDlgItemMeasureNumber(kFirst, std::max<int16_t>(first, 1), kFirstMeasureField);
        SetDlgItemMeasureNumber(kLast, std::max<int16_t>(last, 1), kLastMeasureField);
        if (!last || last == INT16_MAX) SetDlgItemBlank(kLast);
        CheckRadioButton(kPerSystem, kUnlock, int16_t(kPerSystem + int(confirmed.action)));
        // A click selects one measure for much else than to fill systems with it.
        const bool is_meant = first_ != last_ || confirmed.action == MeasureFit::kOneSystem;
        CheckRadioButton(kWhole, kRange, is_given && is_meant ? kRange : kWhole);
        CheckDlgButton(kRestsAsOne, confirmed.restsCountAsOne);
        SelectDlgText(dialog(), kCount, 0, INT16_MAX);
        return false;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        if (item == kCount) CheckRadioButton(kPerSystem, kUnlock, kPerSystem);
        if (item == kFirst || item == kLast) CheckRadioButton(kWhole, kRange, kRange);
        return 0;
    }

    void OnOK() override {
        MeasureFit fit{.action = MeasureFit::Action(WhichRadioIsChecked(kPerSystem, kUnlock) - kPerSystem),
                       .perSystem = GetDlgItemSignedShort(kCount),
                       .restsCountAsOne = IsCheckboxChecked(kRestsAsOne)};
        if (fit.action == MeasureFit::kMeasuresPerSystem && fit.perSystem < 1) {
            TmxMessageBox(dialog().window(), kOkBox | kExclamationSign, kTooFewMeasures);
            return SelectDlgText(dialog(), kCount, 0, INT16_MAX);
        }
        confirmed_range = std::minmax({measure_in(kFirst, fit.first), measure_in(kLast, fit.last)});
        if (IsRadioButtonChecked(kRange)) std::tie(fit.first, fit.last) = confirmed_range;
        confirmed = fit;
        KCTamsorDialog::OnOK();
    }

private:
    enum Item : int16_t {
        kPerSystem = 3,  // the actions, in their order
        kUnlock = 5,
        kCount = 6,
        kRestsAsOne = 7,
        kWhole = 8,
        kRange = 9,
        kFirst = 10,
        kLast = 11,
    };

    int16_t measure_in(int16_t item, int16_t otherwise) const {
        const int16_t measure = IsDlgItemBlank(item) ? int16_t(0) : GetDlgItemMeasureNumber(item);
        return measure > 0 ? measure : otherwise;
    }

    int16_t first_, last_;
};

}  // namespace

std::optional<MeasureFit> FitMusicDialog(int16_t first, int16_t last) {
    if (!KCFitMusicDlg(first, last).DoModal()) return std::nullopt;
    return KCFitMusicDlg::confirmed;
}
