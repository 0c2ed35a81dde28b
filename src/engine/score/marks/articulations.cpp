#include "engine/score/marks/articulations.h"

#include <algorithm>
#include <array>
#include <bit>

#include "engine/records/tags.h"
#include "engine/score/asks.h"
#include "engine/score/packed_fonts.h"
#include "engine/score/whole_records.h"
#include "engine/store/notices.h"
#include "engine/store/parts/linked_fields.h"
#include "engine/store/tables/entry_details.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr OtherRecords kDefinitions{kArticulationTag, 4};
constexpr EntryRecords kAssignments{kArticulationAssignmentTag, 2};

constexpr LinkedFields kLinkedFieldsOfArticulations[] = {
    {offsetof(ArticAssign, horzOffset), offsetof(ArticAssign, lowerEnd), 1},
    {offsetof(ArticAssign, assignFlags), offsetof(ArticAssign, assignFlags), 2, kLinkHiddenFlags,
     kArticulationHidden},
};

void tell_if_played(int16_t articulation) {
    if (ARTICULATION(articulation).has(kArticulationPlays)) notices::times_changed(false);
}

}  // namespace

// ---- definitions

bool ARTICULATION::LoadArticulation(int16_t number) {
    if (kDefinitions.load(number, 0, this)) return true;
    *this = {};
    return false;
}
void ARTICULATION::SaveArticulation(int16_t number) const { kDefinitions.save(number, 0, this); }
bool ARTICULATION::ExistArticulation(int16_t number) { return kDefinitions.exists(number, 0); }
bool ARTICULATION::DeleteArticulation(int16_t number) { return kDefinitions.erase(number, 0); }

bool ARTICULATION::SweepArticulations(int16_t& number) { return kDefinitions.sweep(number, true); }

int16_t ARTICULATION::GetNewArticCmper() {
    return int16_t(GetNewOthersCmper(kArticulationTag, 1, INT16_MAX, true));
}

int16_t ARTICULATION::DuplicateArticulation(int16_t number) {
    ARTICULATION copy;
    const int16_t to = copy.LoadArticulation(number) ? GetNewArticCmper() : int16_t(0);
    copy.SaveArticulation(to);
    return to;
}

ORVENAFONT ARTICULATION::GetOrvenaFontMain() const { return unpack_font(mainFont, mainChar >> 8); }
ORVENAFONT ARTICULATION::GetOrvenaFontAlt() const { return unpack_font(altFont, altChar >> 8); }

static bool set_font(const ORVENAFONT& font, uint16_t& packed, uint16_t& character) {
    if (!pack_font(font, packed)) return false;
    set_field<8, 8>(character, font.effects);
    return true;
}
bool ARTICULATION::SetOrvenaFontMain(const ORVENAFONT& font) { return set_font(font, mainFont, mainChar); }
bool ARTICULATION::SetOrvenaFontAlt(const ORVENAFONT& font) { return set_font(font, altFont, altChar); }

bool operator==(const ARTICULATION& a, const ARTICULATION& b) {
    const auto same_shape = [](uint16_t one, uint16_t other) {
        return one == other || ShapesLookAlike(int16_t(one), int16_t(other));
    };
    const auto rest_of = [](ARTICULATION definition) {
        std::ranges::fill(definition.kept, 0);
        std::ranges::fill(definition.kept2, 0);
        definition.mainShape = definition.altShape = 0;
        return std::bit_cast<std::array<uint16_t, sizeof definition / 2>>(definition);
    };
    return rest_of(a) == rest_of(b) && same_shape(a.mainShape, b.mainShape) &&
           same_shape(a.altShape, b.altShape);
}

// The kept words are single bytes.
void ARTICULATION::ReverseBytes() {
    reverse_words(*this, 0, offsetof(ARTICULATION, kept));
    reverse_words(*this, offsetof(ARTICULATION, articFlags), offsetof(ARTICULATION, kept2));
    reverse_words(*this, offsetof(ARTICULATION, altHorz));
}

// ---- assignments

bool ArticAssign::LoadArticAssign(int32_t entry, int16_t index, int16_t* count) {
    if (count) *count = kAssignments.count(entry);
    if (kAssignments.load(entry, index, this)) return true;
    *this = {};
    return false;
}

int16_t ArticAssign::CreateArticAssign(int32_t entry) const {
    const int16_t index = kAssignments.save(entry, -1, this);
    if (index >= 0) tell_if_played(int16_t(articNum));
    return index;
}

void ArticAssign::SaveArticAssign(int32_t entry, int16_t index, bool force, LINK_ITEMS_TYPE items) const {
    if (!ExistArticAssign(entry, index)) {
        CreateArticAssign(entry);
        return;
    }
    UnlinkChangedFields(kAssignments.key(entry, index), this, kLinkedFieldsOfArticulations, force, items);
    kAssignments.save(entry, index, this);
}

bool ArticAssign::ExistArticAssign(int32_t entry, int16_t index) { return kAssignments.exists(entry, index); }

bool ArticAssign::DeleteArticAssign(int32_t entry, int16_t index) {
    const ArticAssign gone(entry, index);
    if (!kAssignments.erase(entry, index)) return false;
    tell_if_played(int16_t(gone.articNum));
    return true;
}

bool ArticAssign::DeleteArticAssigns(int32_t entry) {
    bool any = false;
    while (DeleteArticAssign(entry, 0)) any = true;
    DeleteEntryDetailsMultiple(kArticulationAssignmentTag, entry);  // and half a record
    return any;
}

bool ArticAssign::SweepArticAssigns(int32_t& entry, int16_t& index, bool forward) {
    return kAssignments.sweep(entry, index, forward);
}
LINK_STATE ArticAssign::GetLinkState(int32_t entry, int16_t index) {
    return GetFieldsLinkState(kAssignments.key(entry, index), kLinkedFieldsOfArticulations);
}
void ArticAssign::SetLinkState(LINK_STATE state, int32_t entry, int16_t index, LINK_ITEMS_TYPE items) {
    SetFieldsLinkState(state, kAssignments.key(entry, index), kLinkedFieldsOfArticulations, items);
}

void ArticAssign::InitStretch(const ARTICULATION& definition) {
    constexpr int16_t kNewLength = 24;
    stretch = definition.repeat() == kRowOfSymbols ? kNewLength : int16_t(0);
    lowerEnd = definition.repeat() == kColumnOfSymbols ? int16_t(vertOffset - kNewLength) : int16_t(0);
}
