#pragma once

#include <cstddef>
#include <cstdint>

#include "engine/records/note.h"

struct FETCH_TCD_PARAMS;
struct KeyTables;
struct ORVENAFONT;
struct MeasSpecData;
struct STAFFSPEC;

// A key value: for ordinary keys the mode in the high byte and the count of accidentals in the low one,
// sharps positive. A major is 3, C minor 0x01FD. Documents can define further modes (2 to 63) and, from
// 0x4000 on, keys without any order of accidentals, which are only numbers.
inline constexpr uint16_t kNonLinearKey = 0x4000;
enum KeyMode : uint8_t { kMajor = 0, kMinor = 1, kFirstOwnMode = 2, kLastMode = 63 };

constexpr bool is_linear_key(uint16_t key) { return (key & 0xC000) == 0; }
constexpr uint16_t linear_key(int mode, int accidentals) {
    return uint16_t(mode << 8 | uint8_t(accidentals));
}
constexpr int key_mode(uint16_t key) { return key >> 8; }
constexpr int key_accidentals(uint16_t key) { return int8_t(key); }

// KEYSATTRIB::flags: under some clefs the signs stand in other octaves.
inline constexpr uint16_t kKeyHasSignOctaves = 0x0001;

// Attributes that the document keeps for a key.
struct KEYSATTRIB {
    int16_t harmonicReference = 0;  // steps from the tone centre to the tonic's place counted from middle C
    int16_t referenceKey = 0;       // MIDI key of middle C; 0 means 60
    int16_t symbolFont = 0;         // of the accidentals; 0 is the music font
    int16_t reserved = 0;
    uint16_t symbolList = 0;
    uint16_t flags = 0;  // kKeyHasSignOctaves

    bool Load(uint16_t key);
    bool Save(uint16_t key) const;
    // Without a record the stored one is brought up to date.
    static void ComputeHasClefOctaveRecords(uint16_t key, KEYSATTRIB* record);
};
static_assert(sizeof(KEYSATTRIB) == 12);

// EKeySig::map.
enum KeyMapFlag : uint32_t {
    kMapLetterMask = 0x000000FF,  // of a scale tone
    kMapFlatHint = 0x04000000,
    kMapSharpHint = 0x08000000,
    kMapScaleTone = 0x80000000,
};

// A key as pitches need it. Letters count from C = 0, in ordinary keys up to B = 6.
class EKeySig {
public:
    EKeySig() : EKeySig(uint16_t(0)) {}  // C major
    explicit EKeySig(uint16_t key) { SetupKeySig(key, true); }
    // The key in force, as the notes are stored. A loaded staff definition spares loading it again.
    EKeySig(int16_t staff, int16_t measure, const STAFFSPEC* definition = nullptr) {
        SetKeySig(staff, measure, false, nullptr, nullptr, definition);
    }

    // Without `read_records` modes of the document count as major.
    void SetupKeySig(uint16_t key, bool read_records);
    void SetKeySig(int16_t staff, int16_t measure, bool transposed = false, int16_t* interval = nullptr,
                   const MeasSpecData* record = nullptr, const STAFFSPEC* definition = nullptr,
                   bool* chromatic = nullptr);

    uint16_t key = 0;
    int16_t scaleTones = 7;  // letters of an octave
    int16_t divisions = 12;  // semitones of an octave
    int16_t toneCentre = 0;  // letter of the tonic
    KEYSATTRIB attributes;

    // From a step counted from the tonic to one counted from middle C.
    int tonic_offset() const { return toneCentre + attributes.harmonicReference; }
    int reference_key() const { return attributes.referenceKey ? attributes.referenceKey : 60; }

    // What the signature does to a letter; any step is folded to one.
    int16_t GetAlteration(int letter) const;
    // Semitones from C up to a step counted from the tonic, 0 to 11; -1 when the key has no such tone.
    int16_t GetScaleToneIndex(int step) const;
    // KeyMapFlag bits of a semitone counted from C.
    uint32_t map(int semitone) const;
    // Semitones of so many steps up or down when no letter is altered: major and perfect intervals.
    int interval(int steps) const;

    // MIDI keys; the results aren't held within 0 to 127.
    int16_t ConvertHarmonicValueToMIDIKeyNumber(int harmonic) const;
    int16_t ConvertTcdAmtToMIDIKeyNumber(int step, int alteration) const;
    int16_t ConvertNoteToMIDIKeyNumber(const ENOTE& note, const FETCH_TCD_PARAMS& params) const;
    // The step from the tonic; the spelling always gives the same MIDI key back.
    int16_t ConvertMIDIKeyNumberToNoteTCD(int key_number, int16_t* alteration) const;
    // The same with the choice made for a chromatic key: the letter above, lowered, or the one below.
    int16_t SpellMIDIKeyNumber(int key_number, bool flat, int16_t* alteration) const;
    // What an accidental in front of the note says: 0 is a natural.
    int16_t GetAccidentalCount(const ENOTE& note, const FETCH_TCD_PARAMS& params) const;

    // The signature as it is drawn, i from 0.
    int16_t CountKeyAccidentals() const;
    bool GetKeyAccidental(int i, int16_t& letter, int16_t& amount) const;
    // In half line spaces from the top line, upward positive.
    int16_t GetKeyAccidentalPosition(int i, int16_t clef) const;
    // The text that stands for an alteration. False when the key has none of its own: the ordinary signs
    // serve then.
    bool GetAccidentalSymbol(int amount, ORVENAFONT& font, char* buffer, std::size_t size) const;

    // "Bb major"; format 1 gives the tonic alone.
    void GetKeyName(char* buffer, int16_t size, int16_t format) const;

    static uint16_t GetNewLinearKey();  // 0 when none is free
    static uint16_t GetNewNonLinearKey();
    static void ConvertNonStandardKeySigs_TmxR12b46();

private:
    const KeyTables* tables_ = nullptr;
};

const EKeySig& GlobalKey_CMajor();

// The key in force on a staff in a measure. The notes are stored in it, unless `transposed` asks for the key
// that the staff shows; how far notes move then goes into `interval` and `chromatic`.
uint16_t GetKeySig(int16_t staff, int16_t measure, bool transposed = false, int16_t* interval = nullptr,
                   const MeasSpecData* record = nullptr, const STAFFSPEC* definition = nullptr,
                   bool* chromatic = nullptr);
int16_t GetToneCenter(uint16_t key);
int16_t GetMaxScaleTones();
// Folds 8 and more accidentals to the key that sounds the same.
uint16_t WrapKey(uint16_t key);
inline bool IsPredefinedKey(uint16_t key) { return key < 512; }
// A major key and its relative minor do.
inline bool KeysLookAlike(uint16_t a, uint16_t b) {
    return a == b || (IsPredefinedKey(a) && IsPredefinedKey(b) && key_accidentals(a) == key_accidentals(b));
}
