#include "app/tools/regions/full_measures.h"

#include "app/dialogs/dialog_class.h"
#include "app/shell/life/preferences.h"
#include "engine/score/asks.h"
#include "engine/score/time/regions.h"

bool ShowFullMeasureMessage = true, ShowFullMeasureStyleMessage = true;

namespace {

const Preferences kStoredFullMeasures{Preference(548, ShowFullMeasureMessage),
                                      Preference(550, ShowFullMeasureStyleMessage)};

class WholeMeasuresWarning : public KCTamsorDialog {
public:
    WholeMeasuresWarning(int16_t id, bool& shown) : KCTamsorDialog(id), shown_(shown) {}

    void OnOK() override {
        constexpr int16_t kNeverAgain = 6;
        shown_ = !IsCheckboxChecked(kNeverAgain);
        KCTamsorDialog::OnOK();
    }

private:
    bool& shown_;
};

bool may_go_on(int16_t warning, bool& shown) {
    return !shown || WholeMeasuresWarning(warning, shown).DoModal();
}

}  // namespace

bool MustBeFullMeasures(const TMXREGION& region) {
    return IsFullMeasureSelection(region) || may_go_on(192, ShowFullMeasureMessage);
}

bool MayStyleTakeWholeMeasures() { return may_go_on(194, ShowFullMeasureStyleMessage); }
