#include "engine/score/marks/definition_numbers.h"

#include <vector>

#include "engine/records/tags.h"
#include "engine/score/library_asks.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/store/tags.h"

namespace {

// Details have the definition's number as their first one.
std::vector<int16_t> tags_of_definition(int16_t definition) {
    std::vector<int16_t> tags{definition};
    for (const RecordKind& kind : KindsThatLie(Lies::kUnderDefinition))
        if (kind.definition == definition) tags.push_back(kind.tag);
    return tags;
}

// All that stands under a definition's number.
class DefinitionRecords {
public:
    DefinitionRecords(int16_t kind, uint16_t number) : kind_(kind) {
        for (const int16_t tag : tags_of_definition(kind)) {
            if (tag < kFirstDetailTag) {
                for (eOtherKey key; key.SweepOthers(tag, number);)
                    LoadOther(key, &others_.emplace_back(key, OTHERBLOCK()).second);
            } else {
                for (eDetailKey key; key.SweepDetails(tag, number);)
                    LoadDetail(key, &details_.emplace_back(key, DETAILBLOCK()).second);
            }
        }
    }

    void store_as(uint16_t number) const {
        DeleteDefinitionRecords(kind_, number);
        for (const auto& [key, record] : others_) SaveOther(key.tag, number, key.inci, &record);
        for (const auto& [key, record] : details_) SaveDetail(key.tag, number, key.cmper2, key.inci, &record);
    }

private:
    int16_t kind_;
    std::vector<std::pair<eOtherKey, OTHERBLOCK>> others_;
    std::vector<std::pair<eDetailKey, DETAILBLOCK>> details_;
};

}  // namespace

// Throughout, number 0 is refused: to a sweep it stands for all.

bool DeleteDefinitionRecords(int16_t kind, uint16_t number) {
    if (!number) return false;
    bool any = false;
    for (const int16_t tag : tags_of_definition(kind)) {
        if (tag < kFirstDetailTag) {
            any |= DeleteOthersMultiple(tag, number);
        } else {
            SweepDeleteDetails(tag, number);
        }
    }
    return any;
}

void CopyDefinitionRecords(int16_t kind, uint16_t from, uint16_t to) {
    if (from && to && from != to) DefinitionRecords(kind, from).store_as(to);
}

bool MoveDefinitionRecords(int16_t kind, uint16_t from, uint16_t to) {
    if (!from || !to || from == to || !ExistOther(kind, from)) return false;
    CopyDefinitionRecords(kind, from, to);
    return DeleteDefinitionRecords(kind, from);
}

// Uses go first, here and below: texts are read with the fonts that the table has.
void SwapDefinitions(int16_t kind, uint16_t a, uint16_t b) {
    if (!a || !b || a == b) return;
    RenumberUses(kind, [=](uint16_t number) { return number == a ? b : number == b ? a : number; });
    const DefinitionRecords first(kind, a), second(kind, b);
    first.store_as(b);
    second.store_as(a);
}

void CloseDefinitionGap(int16_t kind, uint16_t deleted) {
    if (!deleted || deleted == UINT16_MAX) return;
    const int last = deleted + CountOtherCmpers(kind, uint16_t(deleted + 1), true);
    RenumberUses(kind,
                 [=](uint16_t number) { return uint16_t(number - (number > deleted && number <= last)); });
    for (int number = deleted; number < last; ++number)
        MoveDefinitionRecords(kind, uint16_t(number + 1), uint16_t(number));
}

void ARTICULATION::SwapArticulation(int16_t a, int16_t b) {
    if (a > 0 && b > 0) SwapDefinitions(kArticulationTag, uint16_t(a), uint16_t(b));
}

void ARTICULATION::DeleteLibraryElementAndClose(int16_t number) {
    if (DeleteDefinitionRecords(kArticulationTag, uint16_t(number)))
        CloseDefinitionGap(kArticulationTag, uint16_t(number));
}

void TextRepeatDef::Swap(int16_t a, int16_t b) {
    if (a > 0 && b > 0) SwapDefinitions(kTextRepeatDefinitionTag, uint16_t(a), uint16_t(b));
}

void TextRepeatDef::DeleteLibraryElementAndClose(int16_t number) {
    if (DeleteDefinitionRecords(kTextRepeatDefinitionTag, uint16_t(number)))
        CloseDefinitionGap(kTextRepeatDefinitionTag, uint16_t(number));
}
