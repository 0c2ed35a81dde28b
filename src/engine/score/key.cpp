#include "engine/score/key.h"

#include <algorithm>
#include <cstdio>
#include <map>
#include <memory>

#include "engine/records/tags.h"
#include "engine/score/measure.h"
#include "engine/score/own_key_and_metre.h"
#include "engine/score/percussion.h"
#include "engine/score/pitch.h"
#include "engine/score/staff.h"
#include "engine/score/transposition.h"
#include "engine/store/option_variables.h"
#include "engine/store/others.h"

struct EKeySig::Tables {
    int16_t natural[kMostTones] = {0, 2, 4, 5, 7, 9, 11};  // semitones of the letters
    int8_t alteration[kMostTones] = {};
    uint32_t map[kMostTones] = {};
};

namespace {

constexpr int kTones = 7;
constexpr int kSemitones = 12;
// The letters that flats, and sharps, alter, in the order of signatures.
constexpr int8_t kAlteredLetters[2][kTones] = {{6, 2, 5, 1, 4, 0, 3}, {3, 0, 4, 1, 5, 2, 6}};

constexpr int modulo(int value, int size) { return (value % size + size) % size; }
constexpr int floor_divide(int value, int size) { return (value - modulo(value, size)) / size; }

// Where C major has its tonic, and A minor.
int tone_centre(int mode, int accidentals) {
    return modulo(4 * accidentals + (mode == kMinor ? 5 : 0), kTones);
}

// Where flats, and sharps, stand in treble.
constexpr int8_t kAccidentalRows[2][kTones] = {{-4, -1, -5, -2, -6, -3, -7}, {0, -3, 1, -2, -5, -1, -4}};

}  // namespace

bool KEYSATTRIB::Load(uint16_t key) { return LoadOther(kKeyAttributesTag, key, 0, this); }
bool KEYSATTRIB::Save(uint16_t key) const { return SaveOther(kKeyAttributesTag, key, 0, this); }

void EKeySig::SetupKeySig(uint16_t value, bool read_records) {
    // Bit 15 means nothing; what the document doesn't define counts as major.
    key = value & 0x8000 ? linear_key(kMajor, key_accidentals(value)) : value;
    const bool is_linear = is_linear_key(key);
    const int accidentals = is_linear ? key_accidentals(key) : 0;
    const int mode = is_linear && key_mode(key) == kMinor ? kMinor : kMajor;
    scaleTones = kTones;
    divisions = kSemitones;
    toneCentre = int16_t(tone_centre(mode, accidentals));
    attributes = {};
    if (read_records) attributes.Load(is_linear ? uint16_t(key_mode(key)) : key);

    // Signatures are few and live as long as the program.
    static std::map<uint16_t, std::unique_ptr<const Tables>> signatures;
    auto& signature = signatures[linear_key(mode, accidentals)];
    if (!signature) {
        auto tables = std::make_unique<Tables>();
        for (int i = 0; i < std::abs(accidentals); ++i)
            tables->alteration[kAlteredLetters[accidentals > 0][i % kTones]] += accidentals > 0 ? 1 : -1;
        for (int letter = 0; letter < kTones; ++letter)
            tables->map[modulo(tables->natural[letter] + tables->alteration[letter], kSemitones)] =
                kMapScaleTone | uint32_t(letter);
        const int tonic = tables->natural[toneCentre] + tables->alteration[toneCentre];
        const auto hint = [&](int above_tonic, uint32_t flag) {
            uint32_t& entry = tables->map[modulo(tonic + above_tonic, kSemitones)];
            if (!(entry & kMapScaleTone)) entry |= flag;
        };
        if (mode == kMinor)
            hint(9, kMapSharpHint), hint(11, kMapSharpHint), hint(1, kMapFlatHint);
        else
            hint(6, kMapSharpHint), hint(10, kMapFlatHint);
        signature = std::move(tables);
    }
    tables_ = signature.get();
}

void EKeySig::SetKeySig(int16_t staff, int16_t measure, bool transposed, int16_t* interval,
                        const MeasSpecData* record, const STAFFSPEC* definition, bool* chromatic) {
    SetupKeySig(GetKeySig(staff, measure, transposed, interval, record, definition, chromatic), true);
}

int16_t EKeySig::GetAlteration(int letter) const { return tables_->alteration[modulo(letter, scaleTones)]; }

int16_t EKeySig::GetScaleToneIndex(int step) const {
    const int letter = modulo(step + tonic_offset(), scaleTones);
    return int16_t(modulo(tables_->natural[letter] + tables_->alteration[letter], divisions));
}

uint32_t EKeySig::map(int semitone) const { return tables_->map[modulo(semitone, divisions)]; }

int16_t EKeySig::ConvertHarmonicValueToMIDIKeyNumber(int harmonic) const {
    const int letter = modulo(harmonic, scaleTones);
    return int16_t(reference_key() + floor_divide(harmonic, scaleTones) * divisions +
                   tables_->natural[letter] + tables_->alteration[letter]);
}

int16_t EKeySig::ConvertTcdAmtToMIDIKeyNumber(int step, int alteration) const {
    return int16_t(ConvertHarmonicValueToMIDIKeyNumber(step + tonic_offset()) + alteration);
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

int16_t EKeySig::CountKeyAccidentals() const {
    return is_linear_key(key) ? int16_t(std::abs(key_accidentals(key))) : int16_t(0);
}

bool EKeySig::GetKeyAccidental(int i, int16_t& letter, int16_t& amount) const {
    if (i < 0 || i >= CountKeyAccidentals()) return false;
    const bool sharp = key_accidentals(key) > 0;
    letter = kAlteredLetters[sharp][i % kTones];
    amount = sharp ? int16_t(1) : int16_t(-1);
    return true;
}

int16_t EKeySig::GetKeyAccidentalPosition(int i, int16_t clef) const {
    const int middle_c = ClefChart[clef >= 0 && clef < kClefs ? clef : int16_t(kTrebleClef)].middleC;
    int shift = modulo(middle_c + 10, kTones);
    if (shift > 3) shift -= kTones;
    int position = kAccidentalRows[key_accidentals(key) > 0][i % kTones] + shift;
    if (shift > 0) {
        if (position > 0) position -= kTones;
        if (position < -9) position += kTones;
    }
    return int16_t(position);
}

void EKeySig::GetKeyName(char* buffer, int16_t size, int16_t format) const {
    if (size <= 0) return;
    *buffer = 0;
    if (!is_linear_key(key)) return;
    const int alteration = GetAlteration(toneCentre);
    char signs[kMostTones + 1] = {};
    std::fill_n(signs, std::abs(alteration), alteration > 0 ? '#' : 'b');
    const char* mode = format                    ? ""
                       : key_mode(key) == kMajor ? " major"
                       : key_mode(key) == kMinor ? " minor"
                                                 : "";
    std::snprintf(buffer, size_t(size), "%c%s%s", "CDEFGAB"[toneCentre % kTones], signs, mode);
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
        if (definition->is_percussion() || definition->has(kStaffIgnoresKeys)) {
            key = 0;
        } else {
            FLOATS floats;
            if (definition->has(kStaffHasOwnKey) && floats.Load(staff, measure) && floats.flags & kHasOwnKey)
                key = floats.key;
            if (transposed && uDOTRANSPOSE && !definition->is_tablature() &&
                !definition->transposition.is_none())
                key = TransposeStaffKey(key, definition->transposition, moves, by_semitones);
        }
    }
    if (interval) *interval = moves;
    if (chromatic) *chromatic = by_semitones;
    return key;
}

int16_t GetToneCenter(uint16_t key) { return EKeySig(key).toneCentre; }

uint16_t WrapKey(uint16_t key) {
    if (!is_linear_key(key)) return key;
    int accidentals = key_accidentals(key);
    while (accidentals > kTones) accidentals -= kSemitones;
    while (accidentals < -kTones) accidentals += kSemitones;
    return linear_key(key_mode(key), accidentals);
}
