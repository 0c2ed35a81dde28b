#include "app/tools/regions/full_measures.h"

#include "app/dialogs/dialog_class.h"
#include "app/shell/life/preferences.h"
#include "engine/score/time/regions.h"

bool ShowFullMeasureMessage = true;

namespace {

const Preferences kStoredFullMeasures{Preference(548, ShowFullMeasureMessage)};

class WholeMeasuresWarning : public KCTamsorDialog {
public:
    WholeMeasuresWarning() : KCTamsorDialog(192) {}

    void OnOK() override {
        constexpr int16_t kNeverAgain = 6;
        ShowFullMeasureMessage = !IsCheckboxChecked(kNeverAgain);
        KCTamsorDialog::OnOK();
    }
};

}  // namespace

bool MustBeFullMeasures(const TMXREGION& region) {
    return IsFullMeasureSelection(region) || !ShowFullMeasureMessage || WholeMeasuresWarning().DoModal();
}
