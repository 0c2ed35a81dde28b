#include "engine/store/parts/part_definition.h"

#include "engine/records/bits.h"
#include "engine/records/tags.h"
#include "engine/store/document_store.h"
#include "engine/store/tables/others.h"

bool KCPartDefinition::LoadPartDefinition(uint16_t part) {
    if (!Exist(part)) return false;
    LoadOther(kPartDefinitionTag, part, 0, this);
    reserved[0] = reserved[1] = 0;
    return true;
}

void KCPartDefinition::SavePartDefinition(uint16_t part) const {
    SaveOther(kPartDefinitionTag, part, 0, this);
}

uint16_t KCPartDefinition::InitializeNewPart() {
    const uint16_t part = GetNewOthersCmper(kPartDefinitionTag, 1, INT16_MAX, true);
    flags |= kPartIsNew;
    if (part) SavePartDefinition(part);
    return part;
}

void KCPartDefinition::SetNeedsRecalc(uint16_t part, bool needs) {
    KCPartDefinition definition;
    if (!definition.LoadPartDefinition(part)) return;
    set_bits(definition.flags, kPartNeedsRecalculation, needs);
    definition.SavePartDefinition(part);
}

void KCPartDefinition::Delete(uint16_t part) {
    KCPartDefinition gone, other;
    if (part == 0 || !gone.LoadPartDefinition(part)) return;
    DeleteOther(kPartDefinitionTag, part, 0);
    for (uint16_t next = 0; Sweep(next);) {
        if (!other.LoadPartDefinition(next) || other.order <= gone.order) continue;
        --other.order;
        other.SavePartDefinition(next);
    }
}

void KCPartDefinition::DeleteAll() {
    for (uint16_t part = 0; Sweep(part);) DeleteOther(kPartDefinitionTag, part, 0);
    if (!Exist(0)) KCPartDefinition().SavePartDefinition(0);
}

bool KCPartDefinition::Exist(uint16_t part) { return ExistOther(kPartDefinitionTag, part); }

bool KCPartDefinition::Sweep(uint16_t& part) {
    constexpr uint16_t kLastPart = 0xFFFE;  // one more would stand before the score
    eOtherKey key{kPartDefinitionTag, uint16_t(part + 1), kBeforeFirstInci};
    if (part == kLastPart || !key.SweepOthers(kPartDefinitionTag)) return false;
    part = key.cmper;
    return true;
}

bool KCPartDefinition::Sweep(int16_t& part) {
    auto number = uint16_t(part);
    if (!Sweep(number)) return false;
    part = int16_t(number);
    return true;
}

int KCPartDefinition::CountParts() { return CountOtherCmpers(kPartDefinitionTag, 1, false); }

void RemoveAllOrvenaRecordsForPart(int16_t part) {
    eDocRec* store = FindCurrentStore();
    if (!store || part <= 0) return;
    const LoggedChange change(store->history);
    const auto remove = [part](int16_t, auto& manager) { manager.delete_part(part); };
    store->others.for_each(remove);
    store->details.for_each(remove);
    store->measures.delete_part(part);
}
