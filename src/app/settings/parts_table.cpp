#include "app/settings/parts_table.h"

#include <cstdlib>

#include "engine/layout/pages/linked_parts.h"
#include "engine/records/bits.h"
#include "engine/records/rounding.h"
#include "engine/score/pages/part_specs.h"
#include "engine/store/current_document.h"
#include "engine/text/inserts.h"
#include "engine/utility/texts/texts.h"
#include "texts/10260-parts.h"

void KCPartsTable::SetInitialOptions() {
    SetInitialColumn(kTick, " ", kJustifyCentre, 32);
    SetInitialColumn(kName, HardGetString(kPartColumn), kJustifyLeft, 240);
    SetInitialColumn(kCopies, HardGetString(kCopiesColumn), kJustifyCentre, 70);
    SetEditCells(kCopies);
    numbers_only_ = true;
}

uint16_t KCPartsTable::flag() const {
    constexpr uint16_t kFlagOfMode[] = {0, kPartIsPrinted, kPartIsSelected, kPartIsSpaced};
    return kFlagOfMode[mode_];
}

void KCPartsTable::BuildPartsList() {
    DeleteAllRows();
    parts_.clear();
    InitializeScorePart({});
    AddPartToList(0);
    for (const KCPartSpec& spec : LoadLinkedPartSpecs(true)) AddPartToList(spec.part);
}

void KCPartsTable::AddPartToList(uint16_t part) {
    KCPartDefinition definition;
    definition.LoadPartDefinition(part);
    const int row = AppendRow();
    parts_.push_back(part);
    SetCellCheckbox({row, kTick}, definition.flags & flag());
    SetCellText({row, kName}, GetPartName(int16_t(part), true));
    SetCellText({row, kCopies}, std::to_string(definition.copies));
}

int16_t KCPartsTable::copies_in(int row) const {
    return saturated<int16_t>(std::strtoll(GetCellText({row, kCopies}).c_str(), nullptr, 10));
}

void KCPartsTable::SaveCheckboxState(int row) {
    KCPartDefinition definition;
    if (!definition.LoadPartDefinition(parts_[size_t(row)])) return;
    set_bits(definition.flags, flag(), GetCellCheckbox({row, kTick}));
    if (copies_in(row) >= 1) definition.copies = copies_in(row);
    definition.SavePartDefinition(parts_[size_t(row)]);
}

void KCPartsTable::SavePartsList() {
    for (int row = 0; has(row); ++row) SaveCheckboxState(row);
}

void KCPartsTable::OnOKDialog() {
    ExitEdit();
    SavePartsList();
    DeleteAllRows();
}

void KCPartsTable::CheckAll() {
    for (int row = 0; has(row); ++row) SetCellCheckbox({row, kTick}, true);
}

void KCPartsTable::CheckNone() {
    for (int row = 0; has(row); ++row) SetCellCheckbox({row, kTick}, false);
}

void KCPartsTable::CheckOnlyParts() {
    for (int row = 0; has(row); ++row) SetCellCheckbox({row, kTick}, row > 0);
}

void KCPartsTable::CheckCurrent() {
    for (int row = 0; has(row); ++row)
        SetCellCheckbox({row, kTick}, int16_t(parts_[size_t(row)]) == CurrOrvenaDocClass::CurrentOrvenaPart);
}

bool KCPartsTable::HaveMultCopies() const {
    for (int row = 0; has(row); ++row)
        if (copies_in(row) > 1) return true;
    return false;
}
