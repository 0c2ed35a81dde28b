#include "app/editing/care/maintenance.h"

#include "app/editing/care/status_dialog.h"
#include "engine/score/frames/cells.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/measures/measure.h"
#include "engine/score/performance/tempo.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/10220-integrity-check.h"
#include "texts/304-messages.h"

namespace {

constexpr int16_t kTempoStatusDialog = 2211;

// Each answers how many records are damaged.
struct RecordCheck {
    int16_t (*check)(bool repair);
    uint16_t box;
    int32_t question, message;  // message 0: none
};
constexpr RecordCheck kRecordChecks[] = {
    {MSPEC::CheckMeasureCorruption, kOkCancelBox | kCautionSign, kAskToMendMeasures, 0},
    {GFHOLD::CheckClefCorruption, kOkCancelBox | kCautionSign, kAskToMendClefs, kHoldsDamagedClefs},
    {MeasExprAssign::CheckMeasExprAssignCorruption, kYesNoBox | kStopSign, kAskToRemoveExpressions,
     kHoldsDamagedExpressions},
};

using Maintenance = KCDataCheckFileMaintDialog;
constexpr std::pair<int16_t, bool*> kMaintenanceBoxes[] = {
    {3, &Maintenance::removeDeletedItems},  {6, &Maintenance::removeDupTextExprs},
    {7, &Maintenance::removeDupShapeExprs}, {8, &Maintenance::removeDupArticulations},
    {9, &Maintenance::checkMetatools},      {10, &Maintenance::testFileIntegrity},
};

}  // namespace

bool CheckRecords(CheckedRecords kind, bool repair) {
    const auto& [check, box, question, message] = kRecordChecks[int(kind)];
    if (!check(false)) return true;
    if (!repair) {
        if (message) TmxMessageBox(nullptr, kTellBox | kCautionSign, message);
        return false;
    }
    const int16_t answer = TmxMessageBox(nullptr, box, question);
    if (answer != kOkAnswer && answer != kYesAnswer) return false;
    check(true);
    return true;
}

OD_STAT DoTempoDataCheck(bool show_progress, int32_t& removed) {
    StatusDialog status(show_progress ? kTempoStatusDialog : StatusDialog::kNeverShown);
    status.ShowOldDataType(kCheckingTempos);
    removed = 0;
    for (int16_t measure = 0, inci = -1; TempoDef::Sweep(measure, inci);) {
        status.ShowOldDataPass(measure);
        status.ShowOldDataLimit(TempoDef::Count(measure));
        ODU last = -1;
        int32_t in_measure = 0;
        for (TempoDef change; change.LoadTempoDef(measure, inci);) {
            if (change.position > last) {
                last = change.position;
                ++inci;
                continue;
            }
            TempoDef::Delete(measure, inci);
            ++removed;
            status.ShowOldDataCount(++in_measure);
            if (status.CheckStatusAbort()) return OD_STAT_STOPPED;
        }
    }
    return removed ? OD_STAT_ERRORS_FOUND : OD_STAT_CONTINUE;
}

bool KCDataCheckFileMaintDialog::OnInitDialog() {
    for (const auto& [item, choice] : kMaintenanceBoxes) CheckDlgButton(item, *choice);
    return true;
}

void KCDataCheckFileMaintDialog::OnOK() {
    for (const auto& [item, choice] : kMaintenanceBoxes) *choice = IsCheckboxChecked(item);
    KCTamsorDialog::OnOK();
}
