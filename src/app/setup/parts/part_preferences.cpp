#include "app/setup/parts/part_preferences.h"

#include <algorithm>

#include "app/dialogs/dialog_class.h"
#include "app/documents/printing/page_format_dialog.h"
#include "app/shell/life/preferences.h"
#include "engine/layout/pages/even_systems.h"
#include "engine/layout/pages/fitting.h"
#include "engine/layout/update.h"
#include "engine/records/staff_lists.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"

namespace {

const Preferences kPartCreationPreferences{
    Preference(894, gPartCreation.createMMRests),
    Preference(896, gPartCreation.musicSpacing).within(kSpacedAsInScore, kSpacedByTime),
    Preference(898, gPartCreation.fitMusic),
    Preference(900, gPartCreation.measPerSys).within(1, INT16_MAX),
    Preference(902, gPartCreation.mmRestsAsOne),
    Preference(904, gPartCreation.spaceSysEvenly),
};

class KCNewPartPrefsDlg : public KCTamsorDialog {
public:
    KCNewPartPrefsDlg() : KCTamsorDialog(29801) {}

    bool OnInitDialog() override {
        for (const auto& [item, preference] : kSwitches) CheckDlgButton(item, gPartCreation.*preference);
        for (const auto& [item, spacing] : kSpacings)
            if (spacing == gPartCreation.musicSpacing) CheckRadioButton(kByBeats, kAsInScore, item);
        SetDlgItemSignedShort(kMeasures, gPartCreation.measPerSys);
        OnClickFitMeasures();
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        if (item == kMeasures) SetDlgButton(kFit);
        if (item == kMeasures || item == kFit) return OnClickFitMeasures(), 1;
        if (item == kFormat) return KCPageFormatForParts().DoModal(dialog().window()), 1;
        return 0;
    }

    void OnOK() override {
        for (const auto& [item, preference] : kSwitches) gPartCreation.*preference = IsCheckboxChecked(item);
        for (const auto& [item, spacing] : kSpacings)
            if (IsRadioButtonChecked(item)) gPartCreation.musicSpacing = spacing;
        gPartCreation.measPerSys = std::max<int16_t>(GetDlgItemSignedShort(kMeasures), 1);
        KCTamsorDialog::OnOK();
    }

private:
    enum Item : int16_t {
        kRests = 3,
        kByBeats = 5,
        kByNotes = 6,
        kByTime = 7,
        kAsInScore = 8,
        kFit = 10,
        kMeasures = 12,
        kRestsAsOne = 14,
        kEvenly = 15,
        kFormat = 16,
    };
    static constexpr std::pair<int16_t, bool PartCreation::*> kSwitches[] = {
        {kRests, &PartCreation::createMMRests},
        {kFit, &PartCreation::fitMusic},
        {kRestsAsOne, &PartCreation::mmRestsAsOne},
        {kEvenly, &PartCreation::spaceSysEvenly},
    };
    static constexpr std::pair<int16_t, MusicSpacingOptions> kSpacings[] = {
        {kAsInScore, kSpacedAsInScore},
        {kByNotes, kSpacedByNotes},
        {kByBeats, kSpacedByBeats},
        {kByTime, kSpacedByTime},
    };

    void OnClickFitMeasures() { EnableDlgItem(kRestsAsOne, IsCheckboxChecked(kFit)); }
};

}  // namespace

void ApplyPartCreationPrefs() {
    const PartCreation& how = gPartCreation;
    if (how.createMMRests) CreateMultiMeasureRests(kScoreStaves, 1, CountMeasures());
    SpaceWholePart(how.musicSpacing);
    if (how.fitMusic)
        FitMeasures(
            {.perSystem = how.measPerSys, .restsCountAsOne = how.mmRestsAsOne, .keepsRestsWhole = true});
    recalc(kScoreStaves);
    if (how.spaceSysEvenly) SpaceSystemsEvenly({.resetDistances = true});
}

bool DoNewPartPrefsDialog() { return KCNewPartPrefsDlg().DoModal(); }
