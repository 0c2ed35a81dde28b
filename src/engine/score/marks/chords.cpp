#include "engine/score/marks/chords.h"

#include <algorithm>

#include "engine/records/tags.h"
#include "engine/score/packed_fonts.h"
#include "engine/score/whole_records.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/linked_fields.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/entry_details.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr EntryRecords kChords{kChordTag, 2};
constexpr uint16_t kHidden = 0x0080;  // ChordAssign::settings

constexpr LinkedFields kSymbolFields[] = {
    {offsetof(ChordAssign, chordHorz), offsetof(ChordAssign, chordVert), 1},
    {offsetof(ChordAssign, settings), offsetof(ChordAssign, settings), 2, kLinkHiddenFlags, kHidden},
};
constexpr LinkedFields kFretboardFields[] = {
    {offsetof(ChordAssign, fretHorz), offsetof(ChordAssign, fretVert), 3},
    {offsetof(ChordAssign, rootWord), offsetof(ChordAssign, rootWord), 4, kLinkHiddenFlags,
     kChordShowsFretboard},
};
constexpr LinkedFields kLinkedFieldsOfChords[] = {kSymbolFields[0], kSymbolFields[1], kFretboardFields[0],
                                                  kFretboardFields[1]};

}  // namespace

// ---- on entries

ChordAssign::ChordAssign() : fretStyle(gDefFretStyleID) {}

bool ChordAssign::LoadChordAssign(int32_t entry, int16_t index, int16_t* count) {
    if (count) *count = kChords.count(entry);
    if (kChords.load(entry, index, this)) return true;
    *this = {};
    return false;
}
bool ChordAssign::LoadChordAssign(const eDetailKey& key, int16_t* count) {
    return LoadChordAssign(key.GetEntryNumber(), int16_t(key.inci / kChords.incis), count);
}

void ChordAssign::SaveChordAssign(int32_t entry, int16_t index) const {
    if (kChords.exists(entry, index))
        UnlinkChangedFields(kChords.key(entry, index), this, kLinkedFieldsOfChords, false, kLinkAll);
    kChords.save(entry, index, this);
}
void ChordAssign::SaveChordAssign(const eDetailKey& key) const {
    SaveChordAssign(key.GetEntryNumber(), int16_t(key.inci / kChords.incis));
}
int16_t ChordAssign::CreateChordAssign(int32_t entry) const { return kChords.save(entry, -1, this); }

bool ChordAssign::Delete(int32_t entry) {
    DeleteEntryDetailsMultiple(kFretboardOffsetTag, entry);
    return DeleteEntryDetailsMultiple(kChordTag, entry);
}
bool ChordAssign::DeleteChordAssign(int32_t entry, int16_t index) {
    if (!kChords.erase(entry, index)) return false;
    DeleteEntryDetail(kFretboardOffsetTag, entry, index);
    return true;
}

bool ChordAssign::Sweep(eDetailKey& key, bool forward) {
    int32_t entry = key.GetEntryNumber();
    int16_t index = int16_t(key.inci / kChords.incis);
    const bool found = kChords.sweep(entry, index, forward);
    key = found ? kChords.key(entry, index) : eDetailKey();
    return found;
}

LINK_STATE ChordAssign::GetLinkState(int32_t entry, int16_t index, bool symbol, bool fretboard) {
    const eDetailKey key = kChords.key(entry, index);
    if (symbol == fretboard) return GetFieldsLinkState(key, kLinkedFieldsOfChords);
    return symbol ? GetFieldsLinkState(key, kSymbolFields) : GetFieldsLinkState(key, kFretboardFields);
}
void ChordAssign::SetLinkState(LINK_STATE state, int32_t entry, int16_t index, LINK_ITEMS_TYPE items) {
    SetFieldsLinkState(state, kChords.key(entry, index), kLinkedFieldsOfChords, items);
}

void ChordAssign::SetFretGroupInci(int16_t inci) {
    if (inci >= 0) set_field<0, 15>(fretboardWord, inci);
}
void ChordAssign::SetLocalCapoFretNum(int16_t fret) {
    set_field<0, 6>(settings, std::clamp<int16_t>(fret, 0, 63));
}

char ChordAssign::GetAltBassSeparator() const {
    const bool under = bassWord & kBassUnderLine, after = bassWord & kBassAfterBar;
    return under == after ? '/' : under ? '_' : '|';
}
bool ChordAssign::UseItalicText() const {
    return GetUseLocalCapo() && GetLocalCapoFretNum() != 0 && gItalicizeCapoChords;
}

uint16_t ChordAssign::GetFretGroupNumber() const {
    return suffix ? suffix : rootWord & kChordRootLowercase ? kMinorFretGroups : kMajorFretGroups;
}

void ChordAssign::CopyFromOldChord(const uint16_t (&old)[5]) {
    constexpr int kOldHorz = 12;
    *this = {};
    rootWord = old[0] ^ kChordShowsFretboard;
    bassWord = old[1];
    suffix = old[2];
    chordHorz = int16_t(old[3] + kOldHorz);
    chordVert = int16_t(old[4]);
    fretHorz = kOldHorz;
    fretVert = 0;
    fretStyle = 0;
    SetUseFretFont(true);
}
void ChordAssign::ReverseBytes() { reverse_words(*this); }

// ---- suffixes

CHSUFFIX::CHSUFFIX(uint16_t number, int16_t inci, bool chord) {
    LoadOther(chord ? kChordSuffixTag : kFretSuffixTag, number, inci, this);
}

static int16_t save_suffix(int16_t tag, uint16_t number, int16_t inci, const CHSUFFIX& suffix) {
    if (!number) return -1;
    if (inci < 0) return CreateOther(tag, number, &suffix);
    return SaveOther(tag, number, inci, &suffix) ? inci : int16_t(-1);
}
static bool sweep_suffixes(int16_t tag, uint16_t& number, int16_t& inci) {
    eOtherKey key{tag, number, number ? inci : kAfterLastInci};
    const bool found = key.SweepOthers(tag);
    number = found ? key.cmper : uint16_t(0);
    inci = found ? key.inci : int16_t(0);
    return found;
}

bool CHSUFFIX::LoadChordSuffix(uint16_t number, int16_t inci, int16_t* count) {
    if (count) *count = CountOtherIncis(kChordSuffixTag, number);
    return LoadOther(kChordSuffixTag, number, inci, this);
}
int16_t CHSUFFIX::SaveChordSuffix(uint16_t number, int16_t inci) const {
    return save_suffix(kChordSuffixTag, number, inci, *this);
}
bool CHSUFFIX::ExistChordSuffix(uint16_t number, int16_t inci) {
    return ExistOther(kChordSuffixTag, number, inci);
}
bool CHSUFFIX::SweepChordSuffix(uint16_t& number, int16_t& inci) {
    return sweep_suffixes(kChordSuffixTag, number, inci);
}
bool CHSUFFIX::LoadFretSuffix(uint16_t number, int16_t inci, int16_t* count) {
    if (count) *count = CountOtherIncis(kFretSuffixTag, number);
    return LoadOther(kFretSuffixTag, number, inci, this);
}
int16_t CHSUFFIX::SaveFretSuffix(uint16_t number, int16_t inci) const {
    return save_suffix(kFretSuffixTag, number, inci, *this);
}
bool CHSUFFIX::ExistFretSuffix(uint16_t number, int16_t inci) {
    return ExistOther(kFretSuffixTag, number, inci);
}
bool CHSUFFIX::SweepFretSuffix(uint16_t& number, int16_t& inci) {
    return sweep_suffixes(kFretSuffixTag, number, inci);
}

uint16_t CHSUFFIX::GetNewChordSuffixID() {
    return GetNewOthersCmper(kChordSuffixTag, 1, kHighestNumber, true);
}

bool CHSUFFIX::IsEquivalent(uint16_t a, uint16_t b) {
    const auto same = [=](int16_t tag) {
        const int16_t count = CountOtherIncis(tag, a);
        if (count != CountOtherIncis(tag, b)) return false;
        for (int16_t inci = 0; inci < count; ++inci) {
            OTHERBLOCK first, second;
            LoadOther(tag, a, inci, &first);
            LoadOther(tag, b, inci, &second);
            if (!std::ranges::equal(first.words, second.words)) return false;
        }
        return true;
    };
    return a == b || (same(kChordSuffixTag) && same(kSuffixPlaybackTag));
}

ORVENAFONT CHSUFFIX::GetOrvenaFont() const { return unpack_font(font, effects); }
bool CHSUFFIX::SetOrvenaFont(const ORVENAFONT& wanted) {
    if (!pack_font(wanted, font)) return false;
    effects = wanted.effects;
    return true;
}
void CHSUFFIX::ReverseBytes() { reverse_words(*this); }

// ---- learned chords

bool LearnedChordDef::LoadLearnedChord(uint16_t root_key, uint16_t bass_key, int16_t inci) {
    return LoadDetail(kLearnedChordTag, root_key, bass_key, inci, this);
}
void LearnedChordDef::SaveLearnedChord(uint16_t root_key, uint16_t bass_key, int16_t inci) const {
    SaveDetail(kLearnedChordTag, root_key, bass_key, inci, this);
}
int16_t LearnedChordDef::CreateLearnedChord(uint16_t root_key, uint16_t bass_key) const {
    return CreateDetail(kLearnedChordTag, root_key, bass_key, this);
}
