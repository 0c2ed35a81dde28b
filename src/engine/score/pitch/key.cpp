#include "engine/score/pitch/key.h"

#include <algorithm>
#include <cstdio>
#include <string>

#include "engine/records/tags.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/pitch/key_tables.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/pitch/scale_steps.h"
#include "engine/score/pitch/spelling.h"
#include "engine/score/pitch/transposition.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

namespace {

using scale_steps::kTones;
constexpr int kSemitones = 12;

using scale_steps::modulo;
constexpr int floor_divide(int value, int size) { return (value - modulo(value, size)) / size; }

constexpr int kMiddleLine = -4, kLowestSign = -9;
// Where flats, and sharps, stand in treble.
constexpr int8_t kAccidentalRows[2][kTones] = {{-4, -1, -5, -2, -6, -3, -7}, {0, -3, 1, -2, -5, -1, -4}};

// Where the document puts the signs of a key under a clef, in octaves from the ordinary places.
#pragma pack(push, 2)
struct SignOctaves {
    uint32_t signs[2] = {};  // four bits for each of 16
    int16_t all = 0;
};
#pragma pack(pop)

int octave_shift(const EKeySig& key, int i, int16_t clef, bool sharps) {
    const uint16_t number = is_linear_key(key.key) ? uint16_t(key_mode(key.key)) : key.key;
    SignOctaves octaves;
    if (!(key.attributes.flags & kKeyHasSignOctaves) ||
        !LoadDetail(sharps ? kKeySharpOctavesTag : kKeyFlatOctavesTag, number, uint16_t(clef), 0, &octaves))
        return 0;
    const int nibble = i < 16 ? int(octaves.signs[i / 8] >> i % 8 * 4 & 15) : 0;
    return (nibble > 7 ? nibble - 16 : nibble) + octaves.all;
}

}  // namespace

bool KEYSATTRIB::Load(uint16_t key) { return LoadOther(kKeyAttributesTag, key, 0, this); }
bool KEYSATTRIB::Save(uint16_t key) const { return SaveOther(kKeyAttributesTag, key, 0, this); }

void KEYSATTRIB::ComputeHasClefOctaveRecords(uint16_t key, KEYSATTRIB* record) {
    bool any = false;
    for (uint16_t clef = 0; clef < kClefs; ++clef)
        any |= ExistDetail(kKeyFlatOctavesTag, key, clef) || ExistDetail(kKeySharpOctavesTag, key, clef);
    KEYSATTRIB stored;
    if (!record) stored.Load(key);
    KEYSATTRIB& attributes = record ? *record : stored;
    if (any == ((attributes.flags & kKeyHasSignOctaves) != 0)) return;
    set_bits(attributes.flags, kKeyHasSignOctaves, any);
    if (!record) stored.Save(key);
}

void EKeySig::SetupKeySig(uint16_t value, bool read_records) {
    // Bit 15 means nothing.
    key = value & 0x8000 ? linear_key(kMajor, key_accidentals(value)) : value;
    tables_ = &GetKeyTables(key, read_records);
    scaleTones = tables_->scaleTones;
    divisions = tables_->divisions;
    toneCentre = tables_->toneCentre;
    attributes = {};
    if (read_records) attributes.Load(is_linear_key(key) ? uint16_t(key_mode(key)) : key);
}

void EKeySig::SetKeySig(int16_t staff, int16_t measure, bool transposed, int16_t* interval,
                        const MeasSpecData* record, const STAFFSPEC* definition, bool* chromatic) {
    SetupKeySig(GetKeySig(staff, measure, transposed, interval, record, definition, chromatic), true);
}

int16_t EKeySig::GetAlteration(int letter) const {
    return tables_->alteration[size_t(modulo(letter, scaleTones))];
}

int16_t EKeySig::GetScaleToneIndex(int step) const {
    const auto letter = size_t(modulo(step + tonic_offset(), scaleTones));
    return int16_t(modulo(tables_->natural[letter] + tables_->alteration[letter], divisions));
}

uint32_t EKeySig::map(int semitone) const { return tables_->map[size_t(modulo(semitone, divisions))]; }

int EKeySig::interval(int steps) const {
    if (steps < 0) return -interval(-steps);
    return steps / scaleTones * divisions + tables_->natural[size_t(steps % scaleTones)] -
           tables_->natural[0];
}

int16_t EKeySig::ConvertHarmonicValueToMIDIKeyNumber(int harmonic) const {
    const auto letter = size_t(modulo(harmonic, scaleTones));
    return int16_t(reference_key() + floor_divide(harmonic, scaleTones) * divisions +
                   tables_->natural[letter] + tables_->alteration[letter]);
}

int16_t EKeySig::ConvertTcdAmtToMIDIKeyNumber(int step, int alteration) const {
    return int16_t(ConvertHarmonicValueToMIDIKeyNumber(step + tonic_offset()) + alteration);
}

int16_t EKeySig::SpellMIDIKeyNumber(int key_number, bool flat, int16_t* alteration) const {
    const int semitone = key_number - reference_key();
    int distance = 0;  // to the scale tone that gives the letter
    while (!(map(semitone + (flat ? distance : -distance)) & kMapScaleTone) && distance < divisions)
        ++distance;
    if (flat) distance = -distance;
    const int letter = int(map(semitone - distance) & kMapLetterMask);
    const int in_octave = tables_->natural[size_t(letter)] + tables_->alteration[size_t(letter)];
    if (alteration) *alteration = int16_t(distance);
    return int16_t(floor_divide(semitone - distance - in_octave, divisions) * scaleTones + letter -
                   tonic_offset());
}

int16_t EKeySig::ConvertMIDIKeyNumberToNoteTCD(int key_number, int16_t* alteration) const {
    return SpellMIDIKeyNumber(key_number, SpellKeyNumber(int16_t(key_number), *this), alteration);
}

int16_t EKeySig::ConvertNoteToMIDIKeyNumber(const ENOTE& note, const FETCH_TCD_PARAMS& params) const {
    const StPercussion off(false);
    int16_t alteration;
    const int16_t step = fetch_tcd(note, params, &alteration);
    return ConvertTcdAmtToMIDIKeyNumber(step, alteration);
}

int16_t EKeySig::GetAccidentalCount(const ENOTE& note, const FETCH_TCD_PARAMS& params) const {
    int16_t alteration;
    const int16_t step = fetch_tcd(note, params, &alteration);
    return int16_t(alteration + GetAlteration(step + tonic_offset()));
}

int16_t EKeySig::CountKeyAccidentals() const { return int16_t(tables_->signs.size()); }

bool EKeySig::GetKeyAccidental(int i, int16_t& letter, int16_t& amount) const {
    if (i < 0 || i >= CountKeyAccidentals()) return false;
    letter = tables_->signs[size_t(i)].letter;
    amount = tables_->signs[size_t(i)].amount;
    return true;
}

int16_t EKeySig::GetKeyAccidentalPosition(int i, int16_t clef) const {
    int16_t letter, amount;
    if (!GetKeyAccidental(i, letter, amount)) return 0;
    const int middle_c = ClefChart[size_t(clef >= 0 && clef < kClefs ? clef : int16_t(kTrebleClef))].middleC;
    int position;
    if (is_linear_key(key) && key_mode(key) < kFirstOwnMode) {
        int shift = modulo(middle_c + 10, kTones);
        if (shift > 3) shift -= kTones;
        position = kAccidentalRows[amount > 0][i % kTones] + shift;
        if (shift > 0 && position > 0) position -= kTones;
        if (position < kLowestSign) position += kTones;
    } else {
        // As near to the middle line as it can be, the higher place of two.
        position = kMiddleLine - scaleTones / 2 +
                   modulo(letter + middle_c - kMiddleLine + scaleTones / 2, scaleTones);
        if (scaleTones % 2 == 0 && position == kMiddleLine - scaleTones / 2) position += scaleTones;
    }
    return int16_t(position + scaleTones * octave_shift(*this, i, clef, amount > 0));
}

bool EKeySig::GetAccidentalSymbol(int amount, ORVENAFONT& font, char* buffer, std::size_t size) const {
    if (!attributes.symbolList || size == 0) return false;
    const std::string symbol =
        LoadStringFromDetails(kAccidentalSymbolTag, attributes.symbolList, uint16_t(amount), 0);
    if (symbol.empty()) return false;
    buffer[symbol.copy(buffer, size - 1)] = '\0';
    font = OrvenaFonts[kFontKeySignatures];
    font.id = attributes.symbolFont;
    return true;
}

void EKeySig::GetKeyName(char* buffer, int16_t size, int16_t format) const {
    if (size <= 0) return;
    *buffer = 0;
    if (!is_linear_key(key)) return;
    const int alteration = GetAlteration(toneCentre);
    const std::string signs(size_t(std::abs(alteration)), alteration > 0 ? '#' : 'b');
    const char* mode = format                    ? ""
                       : key_mode(key) == kMajor ? " major"
                       : key_mode(key) == kMinor ? " minor"
                                                 : "";
    std::snprintf(buffer, size_t(size), "%c%s%s", "CDEFGAB"[toneCentre % kTones], signs.c_str(), mode);
}

const EKeySig& GlobalKey_CMajor() {
    static const EKeySig key = [] {
        EKeySig major;
        major.SetupKeySig(0, false);
        return major;
    }();
    return key;
}

uint16_t GetKeySig(int16_t staff, int16_t measure, bool transposed, int16_t* interval,
                   const MeasSpecData* record, const STAFFSPEC* definition, bool* chromatic) {
    int16_t moves = 0;
    bool by_semitones = false;
    MSPEC own;
    if (!record) {
        own.LoadMSPEC(measure);
        record = &own;
    }
    uint16_t key = record->key;
    if (staff) {
        STAFFSPEC loaded;
        if (!definition) loaded.LoadStaffSpec(staff, measure, 0), definition = &loaded;
        const bool no_keys = definition->ignores_keys();
        FLOATS floats;
        if (no_keys)
            key = 0;
        else if (definition->has(kStaffHasOwnKey) && floats.Load(staff, measure) && floats.flags & kHasOwnKey)
            key = floats.key;
        if (transposed && uDOTRANSPOSE && !definition->is_percussion() && !definition->is_tablature() &&
            !definition->transposition.is_none())
            key = TransposeStaffKey(
                key, no_keys ? definition->transposition.without_key() : definition->transposition, moves,
                by_semitones);
    }
    if (interval) *interval = moves;
    if (chromatic) *chromatic = by_semitones;
    return key;
}

int16_t GetToneCenter(uint16_t key) { return EKeySig(key).toneCentre; }

uint16_t WrapKey(uint16_t key) {
    if (!is_linear_key(key)) return key;
    const KeyTables& mode = GetKeyTables(linear_key(key_mode(key), 0), true);
    const int count = key_accidentals(key), sign = count < 0 ? -1 : 1;
    int accidentals = std::abs(count);
    while (accidentals > mode.scaleTones && 2 * accidentals > mode.divisions) accidentals -= mode.divisions;
    return linear_key(key_mode(key), sign * accidentals);
}

uint16_t EKeySig::GetNewLinearKey() {
    return GetNewOthersCmper(kKeyFormatTag, kFirstOwnMode, kLastMode, true);
}
uint16_t EKeySig::GetNewNonLinearKey() {
    return GetNewOthersCmper(kKeyFormatTag, kNonLinearKey, uint16_t(2 * kNonLinearKey - 1), true);
}

int16_t GetMaxScaleTones() {
    int16_t most = kTones;
    KeyFormat format;
    for (eOtherKey key; key.SweepOthers(kKeyFormatTag);)
        if (LoadOther(key, &format) && format.scaleTones <= KeyTables::kMost)
            most = std::max(most, format.scaleTones);
    return most;
}

void EKeySig::ConvertNonStandardKeySigs_TmxR12b46() {
    for (eOtherKey key{kKeyFormatTag, kFirstOwnMode, kBeforeFirstInci}; key.SweepOthers(kKeyFormatTag);) {
        KeyFormat format;
        if (key.inci || !LoadOther(key, &format) || (format.divisions && format.scaleTones)) continue;
        if (!format.divisions) format.divisions = kSemitones;
        if (!format.scaleTones) format.scaleTones = kTones;
        SaveOther(kKeyFormatTag, key.cmper, 0, &format);
    }
}
