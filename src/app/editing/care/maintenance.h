#pragma once

#include <cstdint>

#include "app/dialogs/dialog_class.h"
#include "engine/libraries/definitions/pass_status.h"

// No command of this edition leads to these.

// Looks for damaged records of one kind, and asks before it mends them; without `repair` it only tells of
// them. False when some stay.
enum class CheckedRecords { kMeasures, kClefs, kExpressions };
bool CheckRecords(CheckedRecords kind, bool repair);

// Deletes each tempo change that doesn't lie behind those before it in its measure, within the caller's edit.
OD_STAT DoTempoDataCheck(bool show_progress, int32_t& removed);

// What a run of maintenance is to do. The choices last as long as the program runs.
class KCDataCheckFileMaintDialog : public KCTamsorDialog {
public:
    inline static bool removeDeletedItems = true, removeDupTextExprs = true, removeDupShapeExprs = true,
                       removeDupArticulations = true, checkMetatools = true, testFileIntegrity = true;

    KCDataCheckFileMaintDialog() : KCTamsorDialog(29650) {}
    bool OnInitDialog() override;
    void OnOK() override;
};
