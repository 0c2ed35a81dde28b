#include "engine/score/measures/text_repeats.h"

#include <algorithm>
#include <cstring>

#include "engine/records/tags.h"
#include "engine/score/marks/enclosure.h"
#include "engine/score/marks/separates.h"
#include "engine/score/whole_records.h"
#include "engine/store/notices.h"
#include "engine/store/parts/linked_fields.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr OtherRecords kAssignments{kTextRepeatTag, 2};
constexpr size_t kMostPasses = 255, kLongestText = 63, kLongestMark = 64;
constexpr int16_t kDefinitionTags[] = {kTextRepeatDefinitionTag, kTextRepeatEnclosureTag, kTextRepeatTextTag};
constexpr int16_t kFirstPassInci = 1;  // behind the definition

constexpr LinkedFields kLinkedFieldsOfTextRepeats[] = {
    {offsetof(TextRepeatAssign, horzOffset), offsetof(TextRepeatAssign, horzOffset), 1},
    {offsetof(TextRepeatAssign, vertOffset), offsetof(TextRepeatAssign, vertOffset), 1},
    {offsetof(TextRepeatAssign, repFlags), offsetof(TextRepeatAssign, repFlags), 1, kLinkPositions,
     kRepeatPlacedPerStaff},
};

bool sweep_numbers(int16_t tag, int16_t& number) {
    eOtherKey key{tag, uint16_t(number), kAfterLastInci};
    const bool found = key.SweepOthers(tag);
    number = found ? int16_t(key.cmper) : int16_t(0);
    return found;
}

}  // namespace

// ---- definitions

bool TextRepeatDef::LoadTextRepeatDef(int16_t number) {
    if (number > 0 && LoadOther(kTextRepeatDefinitionTag, uint16_t(number), 0, this)) return true;
    *this = {};
    return false;
}
void TextRepeatDef::SaveTextRepeatDef(int16_t number) const {
    if (number > 0) SaveOther(kTextRepeatDefinitionTag, uint16_t(number), 0, this);
}
bool TextRepeatDef::Exist(int16_t number) {
    return number > 0 && ExistOther(kTextRepeatDefinitionTag, uint16_t(number));
}
bool TextRepeatDef::Sweep(int16_t& number) { return sweep_numbers(kTextRepeatDefinitionTag, number); }
int16_t TextRepeatDef::GetNewCmper() {
    return int16_t(GetNewOthersCmper(kTextRepeatDefinitionTag, 1, INT16_MAX, true));
}
int16_t TextRepeatDef::GetLastCmper() {
    eOtherKey key{kTextRepeatDefinitionTag, 0xFFFF, kAfterLastInci};
    return key.SweepOthers(kTextRepeatDefinitionTag, 0, false) ? int16_t(key.cmper) : int16_t(0);
}

void TextRepeatDef::DeleteDeep(int16_t number) {
    for (const int16_t tag : kDefinitionTags) DeleteOthersMultiple(tag, uint16_t(number));
}
bool TextRepeatDef::Move(int16_t from, int16_t to) {
    if (from == to || to <= 0 || !Exist(from)) return false;
    for (const int16_t tag : kDefinitionTags) MoveOthers(tag, uint16_t(from), uint16_t(to));
    return true;
}
int16_t TextRepeatDef::Duplicate(int16_t number) {
    const int16_t to = Exist(number) ? GetNewCmper() : int16_t(0);
    if (to)
        for (const int16_t tag : kDefinitionTags) CopyOthers(tag, uint16_t(number), uint16_t(to));
    return to;
}

void TextRepeatDef::SetOrvenaFont(const ORVENAFONT& font) {
    fontID = font.id, fontSize = font.size, fontEffects = font.effects;
}
TextRepeatJustification TextRepeatDef::GetJustification() const {
    const int stored = get_field<0, 2>(defFlags);
    return stored == kTextRepeatRight || stored == kTextRepeatCentre ? TextRepeatJustification(stored)
                                                                     : kTextRepeatLeft;
}
void TextRepeatDef::SetJustification(TextRepeatJustification justification) {
    set_field<0, 2>(defFlags, justification);
}

std::string TextRepeatDef::LoadText(int16_t number) {
    return LoadStringFromOthers(kTextRepeatTextTag, uint16_t(number), 0);
}
void TextRepeatDef::SaveText(int16_t number, const std::string& text) {
    SaveStringToOthers(kTextRepeatTextTag, uint16_t(number), 0, text.substr(0, kLongestText));
}
std::vector<int16_t> TextRepeatDef::LoadPasses(int16_t number) {
    return LoadTwobyteList(kTextRepeatDefinitionTag, uint16_t(number), kFirstPassInci, kMostPasses);
}
void TextRepeatDef::SavePasses(int16_t number, const std::vector<int16_t>& passes) {
    if (!Exist(number)) return;
    if (passes.empty())
        DeleteOthersMultiple(kTextRepeatDefinitionTag, uint16_t(number), kFirstPassInci);
    else
        SaveArrayToOthers(kTextRepeatDefinitionTag, uint16_t(number), kFirstPassInci, passes.data(),
                          std::min(passes.size(), kMostPasses) * sizeof passes[0]);
}

bool TextRepeatDef::IsEquivalent(int16_t a, const TextRepeatDef& a_definition, int16_t b,
                                 const TextRepeatDef& b_definition) {
    const auto enclosure = [](int16_t number, const TextRepeatDef& definition) {
        ENCLSPEC enclosure;
        if (!definition.UseEnclosure()) return enclosure;
        if (!LoadOther(kTextRepeatEnclosureTag, uint16_t(number), 0, &enclosure)) enclosure.ResetEnclosure();
        return enclosure;
    };
    return a_definition.GetOrvenaFont() == b_definition.GetOrvenaFont() &&
           a_definition.defFlags == b_definition.defFlags && LoadPasses(a) == LoadPasses(b) &&
           LoadText(a) == LoadText(b) && enclosure(a, a_definition) == enclosure(b, b_definition);
}
void TextRepeatDef::ReverseBytes() { reverse_words(*this); }

// ---- in measures

TextRepeatAssign::TextRepeatAssign(const TextRepeatAssignPreR10a10& old)
    : horzOffset(old.horzOffset),
      passNum(old.passNum),
      target(old.target),
      defNum(old.defNum),
      vertOffset(old.vertOffset),
      repFlags(repeat_flags_from_old(old.flags, RepeatKind::kText)) {}

bool TextRepeatAssign::LoadTextRepeatAssign(int16_t measure, int16_t index, int16_t* count) {
    if (count) *count = kAssignments.count(measure);
    if (kAssignments.load(measure, index, this)) return true;
    *this = {};
    return false;
}
int16_t TextRepeatAssign::SaveTextRepeatAssign(int16_t measure, int16_t index, bool force,
                                               LINK_ITEMS_TYPE items) const {
    if (Exist(measure, index))
        UnlinkChangedFields(kAssignments.key(measure, index), this, kLinkedFieldsOfTextRepeats, force, items);
    return kAssignments.save(measure, index, this);
}
bool TextRepeatAssign::Exist(int16_t measure, int16_t index) { return kAssignments.exists(measure, index); }

bool TextRepeatAssign::Delete(int16_t measure) {
    if (measure <= 0) return false;
    SEPARATES_TextRepeat::Delete(measure);
    if (!DeleteOthersMultiple(kTextRepeatTag, uint16_t(measure))) return false;
    notices::times_changed(true);
    return true;
}

bool TextRepeatAssign::Delete(int16_t measure, int16_t index) {
    if (!kAssignments.erase(measure, index)) return false;
    SEPARATES_TextRepeat place;
    for (int16_t inci = CountOtherIncis(kTextRepeatPlacesTag, uint16_t(measure)); inci-- > 0;) {
        place.LoadSEPARATES(measure, inci);
        int16_t& of = place.words[1];
        if (of == index) {
            SEPARATES_TextRepeat::Delete(measure, inci);
        } else if (of > index) {
            --of;
            place.SaveSEPARATES(measure, inci);
        }
    }
    notices::times_changed(true);
    return true;
}

void TextRepeatAssign::Copy(int16_t from, int16_t to) {
    CopyOthers(kTextRepeatTag, uint16_t(from), uint16_t(to));
}
void TextRepeatAssign::Move(int16_t from, int16_t index, int16_t to) {
    if (from == to || !Exist(from, index)) return;
    const int16_t moved = kAssignments.count(to);
    for (int inci = 0; inci < kAssignments.incis; ++inci)
        CopyOther(kTextRepeatTag, uint16_t(from), int16_t(index * kAssignments.incis + inci), uint16_t(to));
    SEPARATES_TextRepeat place;
    for (int16_t inci = 0; place.LoadSEPARATES(from, inci); ++inci) {
        if (place.words[1] != index) continue;
        place.words[1] = moved;
        place.SaveSEPARATES(to, CopyOther(kTextRepeatPlacesTag, uint16_t(from), inci, uint16_t(to)));
    }
    Delete(from, index);
}
bool TextRepeatAssign::Sweep(int16_t& measure, int16_t& index, bool forward) {
    return kAssignments.sweep(measure, index, forward);
}
int16_t TextRepeatAssign::CountLogIncis(int16_t measure) { return kAssignments.count(measure); }
LINK_STATE TextRepeatAssign::GetLinkState(int16_t measure, int16_t index) {
    return GetFieldsLinkState(kAssignments.key(measure, index), kLinkedFieldsOfTextRepeats);
}
void TextRepeatAssign::SetLinkState(LINK_STATE state, int16_t measure, int16_t index, LINK_ITEMS_TYPE items) {
    SetFieldsLinkState(state, kAssignments.key(measure, index), kLinkedFieldsOfTextRepeats, items);
}

void TextRepeatAssign::SetTarget(int16_t value, bool check) {
    const bool changed = target != value;
    target = value;
    if (check && changed) notices::times_changed(true);
}

void TextRepeatAssign::SetIndividualPositioning(bool on, int16_t measure, int16_t index) {
    set_bits(repFlags, kRepeatPlacedPerStaff, on);
    SEPARATES_TextRepeat place;
    for (int16_t inci = 0; !on && place.LoadSEPARATES(measure, inci); ++inci) {
        if (place.words[1] != index) continue;
        place.set_offset(0, 0);
        place.SaveSEPARATES(measure, inci);
    }
}
bool TextRepeatAssign::IsIndividualPositioningLinked(int16_t measure, int16_t index) {
    return !HasOwnField(kAssignments.key(measure, index), offsetof(TextRepeatAssign, repFlags),
                        kRepeatPlacedPerStaff);
}

// Each took one inci. The second one is put behind it, so that parts keep what they had changed in the first.
void TextRepeatAssign::Convert_TmxR10a10() {
    for (eOtherKey key; key.SweepOthers(kTextRepeatTag); key.inci = kAfterLastInci)
        for (int16_t inci = CountOtherIncis(kTextRepeatTag, key.cmper); inci-- > 0;) {
            TextRepeatAssignPreR10a10 old;
            LoadOther(kTextRepeatTag, key.cmper, inci, &old);
            InsertOther(kTextRepeatTag, key.cmper, int16_t(inci + 1), nullptr);
            OTHERBLOCK halves[2];
            const TextRepeatAssign converted(old);
            std::memcpy(static_cast<void*>(halves), &converted, sizeof halves);
            for (int16_t half = 0; half < 2; ++half)
                SaveOther(kTextRepeatTag, key.cmper, int16_t(inci + half), &halves[half]);
        }
}
void TextRepeatAssign::ReverseBytes() { reverse_words(*this); }

// ---- rehearsal marks

bool REHEARSALMARK::Load(int16_t number) { return LoadOther(kRehearsalMarkTag, uint16_t(number), 0, this); }
void REHEARSALMARK::Save(int16_t number) const {
    if (number > 0) SaveOther(kRehearsalMarkTag, uint16_t(number), 0, this);
}
bool REHEARSALMARK::Sweep(int16_t& number) { return sweep_numbers(kRehearsalMarkTag, number); }
std::string REHEARSALMARK::LoadText(int16_t number) {
    return LoadStringFromOthers(kRehearsalMarkTextTag, uint16_t(number), 0);
}
void REHEARSALMARK::SaveText(int16_t number, const std::string& text) {
    SaveStringToOthers(kRehearsalMarkTextTag, uint16_t(number), 0, text.substr(0, kLongestMark));
}
