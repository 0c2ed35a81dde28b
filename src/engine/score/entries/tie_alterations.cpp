#include "engine/score/entries/tie_alterations.h"

#include <cstring>

#include "engine/records/bits.h"
#include "engine/records/tags.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entry_details.h"

// Three incis hold one alteration; the first word is the note's id.

namespace {

constexpr int kParts = 3;

int16_t tag_of(TieSide side) { return side == kTieEnds ? kTieEndTag : kTieStartTag; }

int16_t find(int32_t entry, int16_t note, TieSide side) {
    DETAILBLOCK part;
    for (int16_t inci = 0; LoadEntryDetail(tag_of(side), entry, inci, &part); inci += kParts) {
        int16_t id;
        std::memcpy(&id, &part, sizeof id);
        if (id == note) return inci;
    }
    return -1;
}

// Each option has a bit that sets it, and one that says how.
uint16_t set_bit(TIEPLACEMENT_OPT option) { return uint16_t(1 << 2 * option); }
uint16_t value_bit(TIEPLACEMENT_OPT option) { return uint16_t(2 << 2 * option); }
bool is_option(TIEPLACEMENT_OPT option) { return option >= 0 && option < kTiePlacementOptions; }

bool document_option(TIEPLACEMENT_OPT option) {
    switch (option) {
        case kTieOuterPlacement:
            return gTieOptions.useOuterPlacement;
        case kTieAfterSingleDot:
            return gTieOptions.afterSingleDot;
        case kTieAfterMultipleDots:
            return gTieOptions.afterMultipleDots;
        case kTieSecondsPlacement:
            return gTieOptions.secondsPlacement == 3;
        default:
            return gTieOptions.beforeAccidental;
    }
}

TIEBREAK break_of(uint16_t flags, TieAlterationFlag set, TieAlterationFlag on) {
    return !(flags & set) ? kTieBreakAsDocument : flags & on ? kTieBreaks : kTieDoesntBreak;
}

}  // namespace

bool TIESPEC::IsDefaultTie() const {
    TIESPEC plain;
    plain.noteID = noteID, plain.reserved = reserved;
    return *this == plain;
}

bool TIESPEC::LoadTIESPECByIncident(int32_t entry, int16_t inci, TieSide side) {
    DETAILBLOCK parts[kParts];
    static_assert(sizeof parts == sizeof(TIESPEC));
    for (int16_t i = 0; i < kParts; ++i)
        if (inci < 0 || !LoadEntryDetail(tag_of(side), entry, int16_t(inci + i), &parts[i])) return false;
    std::memcpy(static_cast<void*>(this), parts, sizeof parts);
    return true;
}
bool TIESPEC::LoadTIESPEC(int32_t entry, int16_t note, TieSide side, int16_t* index) {
    const int16_t inci = find(entry, note, side);
    if (!LoadTIESPECByIncident(entry, inci, side)) return false;
    if (index) *index = inci;
    return true;
}
void TIESPEC::SaveTIESPECByIncident(int32_t entry, int16_t inci, TieSide side) const {
    DETAILBLOCK parts[kParts];
    std::memcpy(static_cast<void*>(parts), this, sizeof parts);
    for (int16_t i = 0; i < kParts; ++i) SaveEntryDetail(tag_of(side), entry, int16_t(inci + i), &parts[i]);
}
void TIESPEC::SaveTIESPEC(int32_t entry, int16_t note, TieSide side) {
    noteID = note;
    int16_t inci = find(entry, note, side);
    if (inci < 0) inci = int16_t(CountEntryDetailIncis(tag_of(side), entry) / kParts * kParts);
    SaveTIESPECByIncident(entry, inci, side);
}
bool TIESPEC::Delete(int32_t entry, int16_t note, TieSide side) {
    const int16_t inci = find(entry, note, side);
    if (inci < 0) return false;
    for (int16_t i = kParts; i-- > 0;) DeleteEntryDetail(tag_of(side), entry, int16_t(inci + i));
    return true;
}

bool TIESPEC::Sweep(int32_t& entry, int16_t& note, TieSide side, int16_t& inci) {
    eDetailKey key = eDetailKey::of_entry(tag_of(side), entry, entry ? inci + kParts - 1 : kAfterLastInci);
    while (key.SweepEntryDetails(tag_of(side))) {
        DETAILBLOCK part;
        if (key.inci % kParts || !LoadEntryDetail(tag_of(side), key.GetEntryNumber(), key.inci, &part))
            continue;
        entry = key.GetEntryNumber();
        inci = key.inci;
        std::memcpy(&note, &part, sizeof note);
        return true;
    }
    return false;
}
bool TIESPEC::Exists() {
    int32_t entry = 0;
    int16_t note, inci = 0;
    return Sweep(entry, note, kTieStarts, inci) || Sweep(entry, note, kTieEnds, inci);
}

TIEDIR TIESPEC::GetTieDirection() const {
    return !(flags & kTieDirectionSet) ? kTieGoesAutomatic
           : flags & kTieSetUnder      ? kTieGoesUnder
                                       : kTieGoesOver;
}
void TIESPEC::SetTieDirection(TIEDIR direction) {
    set_bits(flags, kTieDirectionSet, direction != kTieGoesAutomatic);
    set_bits(flags, kTieSetUnder, direction == kTieGoesUnder);
}
TIEBREAK TIESPEC::GetTieBreakForTimeSig() const {
    return break_of(flags, kTieTimeSigBreakSet, kTieTimeSigBreakOn);
}
TIEBREAK TIESPEC::GetTieBreakForKeySig() const {
    return break_of(flags, kTieKeySigBreakSet, kTieKeySigBreakOn);
}

TIEPLACEMENT TIESPEC::GetTiePlacementOption(TIEPLACEMENT_OPT option) const {
    if (!is_option(option) || !(placement & set_bit(option))) return kTiePlacedAsDocument;
    return placement & value_bit(option) ? kTiePlacementOn : kTiePlacementOff;
}
void TIESPEC::SetTiePlacementOption(TIEPLACEMENT_OPT option, TIEPLACEMENT value) {
    if (!is_option(option)) return;
    set_bits(placement, set_bit(option), value != kTiePlacedAsDocument);
    set_bits(placement, value_bit(option), value == kTiePlacementOn);
}
void TIESPEC::SetTiePlacementOptionsToGlobals() {
    for (int i = 0; i < kTiePlacementOptions; ++i) {
        const auto option = TIEPLACEMENT_OPT(i);
        if (GetTiePlacementOption(option) == kTiePlacedAsDocument)
            SetTiePlacementOption(option, document_option(option) ? kTiePlacementOn : kTiePlacementOff);
    }
}

ETOFFSET TIESPEC::GetStartEndPoint(TieSide side) const {
    return side == kTieStarts ? ETOFFSET{startHorz, startVert} : ETOFFSET{endHorz, endVert};
}
bool TIESPEC::GetStartEndPointAdjustment(TieSide side) const {
    return (side == kTieStarts ? startConnection : endConnection) & kTieOffsetOn;
}
bool TIESPEC::HasAdditivePlacement() const { return startHorz || startVert || endHorz || endVert; }
