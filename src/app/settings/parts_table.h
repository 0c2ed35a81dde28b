#pragma once

#include <cstdint>
#include <vector>

#include "app/dialogs/items/table.h"

// The score and its linked parts, one in each row, with a tick that stands for a flag of their definitions.
//
//     KCPartsTable parts_{KCPartsTable::kPrinting};
//     bool OnInitDialog() override { return parts_.OnInitDialog(dialog(), 3), parts_.BuildPartsList(), true;
//     } void OnOK() override { parts_.OnOKDialog(), KCTamsorDialog::OnOK(); }
//
// Building and saving write records: open the dialog inside an Edit.
class KCPartsTable : public KCEditableTable {
public:
    // Which flag; kPrinting also has the number of copies, to be typed.
    enum Mode { kNamesOnly, kPrinting, kSelecting, kSpacing };
    explicit KCPartsTable(Mode mode = kNamesOnly) : mode_(mode) {}
    void Initialize(Mode mode) { mode_ = mode; }

    void BuildPartsList();
    void SavePartsList();
    // Saves, and empties the table.
    void OnOKDialog() override;

    void CheckAll();
    void CheckNone();
    void CheckOnlyParts();
    void CheckCurrent();
    bool HaveMultCopies() const;

private:
    enum Column { kTick, kName, kCopies };

    int InitialColumnCount() const override { return mode_ == kPrinting ? 3 : 2; }
    ColumnType GetColumnType(int column) const override {
        return column == kTick ? kCheckColumn : kTextColumn;
    }
    bool ColumnIsHierarchical(int) const override { return false; }
    void SetInitialOptions() override;

    void AddPartToList(uint16_t part);
    void SaveCheckboxState(int row);
    int16_t copies_in(int row) const;  // 0: no number
    uint16_t flag() const;

    Mode mode_;
    std::vector<uint16_t> parts_;  // by row
};
