#include "app/tools/regions/full_measures.h"

#include "app/dialogs/notice.h"
#include "app/shell/life/preferences.h"
#include "engine/score/asks.h"
#include "engine/score/time/regions.h"

bool ShowFullMeasureMessage = true, ShowFullMeasureStyleMessage = true;

namespace {

const Preferences kStoredFullMeasures{Preference(548, ShowFullMeasureMessage),
                                      Preference(550, ShowFullMeasureStyleMessage)};

bool may_go_on(int16_t warning, bool& shown) {
    constexpr int16_t kNeverAgain = 6;
    return KCNoticeWithEnd(warning, shown, kNeverAgain).may_go_on();
}

}  // namespace

bool MustBeFullMeasures(const TMXREGION& region) {
    return IsFullMeasureSelection(region) || may_go_on(192, ShowFullMeasureMessage);
}

bool MayStyleTakeWholeMeasures() { return may_go_on(194, ShowFullMeasureStyleMessage); }
