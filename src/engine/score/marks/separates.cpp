#include "engine/score/marks/separates.h"

#include "engine/score/pages/parts.h"
#include "engine/store/current_document.h"
#include "engine/store/parts/linked_fields.h"
#include "engine/store/tables/others.h"

namespace {

constexpr size_t place(int word) { return word * sizeof(int16_t); }

constexpr LinkedFields kOneOffset[] = {
    {place(2), place(3), 1},
    {place(5), place(5), 2, kLinkHiddenFlags, 1},
};
constexpr LinkedFields kTwoEnds[] = {
    {place(2), place(3), 1},
    {place(4), place(5), 2},
    {place(1), place(1), 3, kLinkHiddenFlags, 1},
};
constexpr LinkedFields kTextAndHook[] = {
    {place(2), place(3), 1},
    {place(5), place(5), 2},
};

}  // namespace

std::span<const LinkedFields> SEPARATES_ONE::linked_fields() const { return kOneOffset; }
std::span<const LinkedFields> SEPARATES_LINE::linked_fields() const { return kTwoEnds; }
std::span<const LinkedFields> SEPARATES_TEXT::linked_fields() const { return kTextAndHook; }

bool SEPARATES::LoadSEPARATES(int16_t measure, int16_t inci, int16_t* count) {
    return LoadOther(GetTag(), uint16_t(measure), inci, &words, count);
}

eOtherKey SEPARATES::key(int16_t measure, int16_t inci) const { return {GetTag(), uint16_t(measure), inci}; }
void SEPARATES::store(int16_t measure, int16_t inci) const {
    SaveOther(GetTag(), uint16_t(measure), inci, &words);
}

int16_t SEPARATES::FindSEPARATES(int16_t measure, int16_t staff, int16_t second) {
    for (int16_t inci = 0; LoadSEPARATES(measure, inci); ++inci)
        if (words[0] == staff && (second == -1 || words[1] == second)) return inci;
    words[0] = staff;
    words[1] = second == -1 ? int16_t(0) : second;
    return -1;
}

int16_t SEPARATES::create(int16_t measure, bool linked) const {
    // An unlinked place moves nothing in the score.
    const int16_t keys[6] = {words[0], has_second_key() ? words[1] : int16_t(0)};
    const int16_t inci = CreateOther(GetTag(), uint16_t(measure), &keys);
    if (linked || inci < 0) return inci;
    const StCurrentPart score(0);
    SetLinkState(kUnlinked, measure, inci, kLinkAll);
    for (const int16_t part : ScoreAndParts())
        if (part) {
            const StCurrentPart scope(part);
            store(measure, inci);
        }
    return inci;
}

void SEPARATES::SaveSEPARATES(int16_t measure, int16_t inci, bool item_is_linked, bool force,
                              LINK_ITEMS_TYPE items) const {
    if (inci < 0) {
        const bool only_here = CurrOrvenaDocClass::CurrentOrvenaPart && !force;
        inci = create(measure, !only_here && item_is_linked && !is_always_unlinked());
        if (inci < 0) return;
    } else {
        if (is_always_unlinked()) SetLinkState(kUnlinked, measure, inci, kLinkAll);
        UnlinkChangedFields(key(measure, inci), &words, linked_fields(), force, items);
    }
    store(measure, inci);
}

bool SEPARATES::SweepSeparates(int16_t tag, int16_t& measure, int16_t& inci) {
    eOtherKey key{tag, uint16_t(measure), inci};
    const bool found = key.SweepOthers(tag);
    measure = int16_t(key.cmper);
    inci = key.inci;
    return found;
}

LINK_STATE SEPARATES::GetLinkState(int16_t measure, int16_t inci) const {
    return GetFieldsLinkState(key(measure, inci), linked_fields());
}
void SEPARATES::SetLinkState(LINK_STATE state, int16_t measure, int16_t inci, LINK_ITEMS_TYPE items) const {
    SetFieldsLinkState(state, key(measure, inci), linked_fields(), items);
}

void SEPARATES::delete_all(int16_t tag, int16_t measure) { DeleteOthersMultiple(tag, uint16_t(measure)); }
void SEPARATES::delete_one(int16_t tag, int16_t measure, int16_t inci) {
    DeleteOther(tag, uint16_t(measure), inci);
}
void SEPARATES::copy_all(int16_t tag, int16_t from, int16_t to) {
    CopyOthers(tag, uint16_t(from), uint16_t(to));
}
