#include "engine/score/staves/name_positions.h"

#include <cstddef>

#include "engine/records/tags.h"
#include "engine/score/staves/staff.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/linked_fields.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr LinkedFields kLinkedFields[] = {
    {offsetof(NamePosData, horzOffset), offsetof(NamePosData, vertOffset), 1},
    {offsetof(NamePosData, nameFlags), offsetof(NamePosData, nameFlags), 2},
};

}  // namespace

bool NAMEPOS::LoadNamePos(int16_t tag, uint16_t cmper) {
    NamePosData data;
    const bool found = LoadOther(tag, cmper, 0, &data);
    *this = found ? data : NamePosData();
    sourceTag = tag;
    sourceCmper = cmper;
    return found;
}

void NAMEPOS::SaveNamePos(int16_t tag, uint16_t cmper, bool force, LINK_ITEMS_TYPE items) const {
    const NamePosData &data = *this, first;
    if (KindOf(tag).parts != Parts::kLinked) return void(SaveOther(tag, cmper, 0, &data));  // the defaults
    // What a part places for the first time stands in the score as it did before.
    if (CurrOrvenaDocClass::CurrentOrvenaPart && !ExistOther(tag, cmper, 0)) SaveOther(tag, cmper, 0, &first);
    UnlinkChangedFields(eOtherKey{tag, cmper}, &data, kLinkedFields, force, items);
    SaveOther(tag, cmper, 0, &data);
}
bool NAMEPOS::DeleteNamePos(int16_t tag, uint16_t cmper) { return DeleteOthersMultiple(tag, cmper); }

bool NAMEPOS::SweepAllNamePos(int16_t tag, uint16_t& cmper) {
    eOtherKey key{tag, cmper, kAfterLastInci};
    const bool found = key.SweepOthers(tag);
    if (found) cmper = key.cmper;
    return found;
}

LINK_STATE NAMEPOS::GetLinkState(int16_t tag, uint16_t cmper) {
    return GetFieldsLinkState(eOtherKey{tag, cmper}, kLinkedFields);
}
void NAMEPOS::SetLinkState(LINK_STATE state, int16_t tag, uint16_t cmper, LINK_ITEMS_TYPE items) {
    SetFieldsLinkState(state, eOtherKey{tag, cmper}, kLinkedFields, items);
}

bool NAMEPOS::LoadNamePosFull(int16_t staff) { return LoadNamePos(kFullNamePositionTag, uint16_t(staff)); }
bool NAMEPOS::LoadNamePosAbbrv(int16_t staff) { return LoadNamePos(kShortNamePositionTag, uint16_t(staff)); }
bool NAMEPOS::LoadNamePosFullStyle(int16_t style) {
    return LoadNamePos(kStyleFullNamePositionTag, uint16_t(style));
}
bool NAMEPOS::LoadNamePosAbbrvStyle(int16_t style) {
    return LoadNamePos(kStyleShortNamePositionTag, uint16_t(style));
}
void NAMEPOS::SaveNamePosFull(int16_t staff) const {
    SaveNamePos(kFullNamePositionTag, uint16_t(staff), false, kLinkPositions);
}
void NAMEPOS::SaveNamePosAbbrv(int16_t staff) const {
    SaveNamePos(kShortNamePositionTag, uint16_t(staff), false, kLinkPositions);
}
void NAMEPOS::SaveNamePosFullStyle(int16_t style) const {
    SaveNamePos(kStyleFullNamePositionTag, uint16_t(style), false, kLinkPositions);
}
void NAMEPOS::SaveNamePosAbbrvStyle(int16_t style) const {
    SaveNamePos(kStyleShortNamePositionTag, uint16_t(style), false, kLinkPositions);
}

void NAMEPOS::Reset(int16_t horz, int16_t vert, bool individual, JUSTIFY justify, HRZALIGN align,
                    bool expand) {
    static_cast<NamePosData&>(*this) = {horz, vert, {}, name_flags(justify, align)};
    SetIndivPos(individual);
    SetExpandSingleWord(expand);
}
JUSTIFY NAMEPOS::GetJustify() const {
    const int justify = get_field<0, 3>(nameFlags);
    return justify <= kJustifyFullAlways ? JUSTIFY(justify) : kJustifyLeft;
}
void NAMEPOS::SetJustify(JUSTIFY justify) { set_field<0, 3>(nameFlags, justify); }
HRZALIGN NAMEPOS::GetAlign() const {
    const int align = get_field<3, 2>(nameFlags);
    return align <= kAlignCentre ? HRZALIGN(align) : kAlignLeft;
}
void NAMEPOS::SetAlign(HRZALIGN align) { set_field<3, 2>(nameFlags, align); }
void NAMEPOS::SetExpandSingleWord(bool on) { set_bits(nameFlags, kNameExpandsSingleWord, on); }
void NAMEPOS::SetIndivPos(bool on) { set_bits(nameFlags, kNameHasOwnPosition, on); }
void NAMEPOS::ReverseBytes() { reverse_words(static_cast<NamePosData&>(*this)); }

void STAFFSPEC::GetStaffNamePosition(bool abbreviated, NAMEPOS& out) const {
    const Source& source = abbreviated ? abbrevNamePos : fullNamePos;
    out.LoadNamePos(source.tag, source.cmper);
    if (!out.GetIndivPos()) static_cast<NamePosData&>(out) = abbreviated ? uNAMEPOSAbrv : uNAMEPOS;
}
