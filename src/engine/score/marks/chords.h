#pragma once

#include <cstdint>

#include "engine/records/bits.h"
#include "engine/records/fonts.h"
#include "engine/records/links.h"

class EKeySig;
struct eDetailKey;

// The tones of a chord symbol are degrees of the key (0 is the tonic), altered against the key signature.
// ChordAssign::rootWord and bassWord, beside degree and alteration:
enum ChordRootFlag : uint16_t {
    kChordPlaysRoot = 0x0020,
    kChordShowsRoot = 0x0040,
    kChordPlaysSuffix = 0x0080,
    kChordPlaysFretboard = 0x1000,
    kChordShowsSuffix = 0x2000,
    kChordShowsFretboard = 0x4000,
    kChordRootLowercase = 0x8000,

    kNewChord =
        kChordPlaysRoot | kChordShowsRoot | kChordPlaysSuffix | kChordShowsSuffix | kChordShowsFretboard,
};
enum ChordBassFlag : uint16_t {
    kChordPlaysBass = 0x0020,
    kChordShowsBass = 0x0040,
    kBassUnderLine = 0x0080,
    kBassAfterBar = 0x4000,
    kChordBassLowercase = 0x8000,
};

// The numbers of the fretboard groups of chords without a suffix. All others have the number of their suffix.
inline constexpr uint16_t kMajorFretGroups = 65534, kMinorFretGroups = 65533;

// A chord symbol on an entry. Offsets are in OVPU.
struct ChordAssign {
    uint16_t rootWord = kNewChord;
    uint16_t bassWord = 0;
    uint16_t suffix = 0;  // 0 = none
    int16_t chordHorz = 12, chordVert = 144;
    int16_t fretHorz = 12, fretVert = 0;
    uint16_t fretStyle = 0;
    uint16_t fretboardWord = 0;  // see GetFretGroupInci
    uint16_t settings = 0;       // see GetLocalCapoFretNum

    ChordAssign();  // with the document's fret style
    bool LoadChordAssign(int32_t entry, int16_t index, int16_t* count = nullptr);
    void SaveChordAssign(int32_t entry, int16_t index) const;
    bool LoadChordAssign(const eDetailKey& key, int16_t* count = nullptr);
    void SaveChordAssign(const eDetailKey& key) const;
    int16_t CreateChordAssign(int32_t entry) const;
    static bool Delete(int32_t entry);
    static bool DeleteChordAssign(int32_t entry, int16_t index);
    static bool Sweep(eDetailKey& key, bool forward = true);
    // For the symbol, its fretboard, or both.
    static LINK_STATE GetLinkState(int32_t entry, int16_t index, bool symbol, bool fretboard);
    static void SetLinkState(LINK_STATE state, int32_t entry, int16_t index, LINK_ITEMS_TYPE items);

    int root_degree() const { return get_field<0, 5>(rootWord); }
    void set_root_degree(int degree) { set_field<0, 5>(rootWord, degree); }
    int root_alteration() const { return get_signed_field<8, 4>(rootWord); }
    void set_root_alteration(int alteration) { set_field<8, 4>(rootWord, alteration); }
    int bass_degree() const { return get_field<0, 5>(bassWord); }
    void set_bass_degree(int degree) { set_field<0, 5>(bassWord, degree); }
    int bass_alteration() const { return get_signed_field<8, 4>(bassWord); }
    void set_bass_alteration(int alteration) { set_field<8, 4>(bassWord, alteration); }

    bool GetHidden() const { return (settings & 0x0080) != 0; }
    void SetHidden(bool on) { set_bits(settings, 0x0080, on); }
    bool GetPlaySuffix() const { return (rootWord & kChordPlaysSuffix) != 0; }
    void SetPlaySuffix(bool on) { set_bits(rootWord, kChordPlaysSuffix, on); }
    bool GetPlayFretboard() const { return (rootWord & kChordPlaysFretboard) != 0; }
    void SetPlayFretboard(bool on) { set_bits(rootWord, kChordPlaysFretboard, on); }
    bool GetUseFretFont() const { return (fretboardWord & 0x8000) != 0; }
    void SetUseFretFont(bool on) { set_bits(fretboardWord, 0x8000, on); }
    int16_t GetFretGroupInci() const { return int16_t(fretboardWord & 0x7FFF); }
    void SetFretGroupInci(int16_t inci);
    bool GetUseLocalCapo() const { return (settings & 0x0040) != 0; }
    void SetUseLocalCapo(bool on) { set_bits(settings, 0x0040, on); }
    int16_t GetLocalCapoFretNum() const { return int16_t(get_field<0, 6>(settings)); }
    void SetLocalCapoFretNum(int16_t fret);
    char GetAltBassSeparator() const;
    bool UseItalicText() const;
    uint16_t GetFretGroupNumber() const;

    // Moves root and bass to where a transposing staff shows them; for a copy that is about to be drawn.
    void TransposeForDisplay(int16_t interval, bool chromatic, const EKeySig& from, const EKeySig& to);

    // The twelve-byte chords of old documents.
    void CopyFromOldChord(const uint16_t (&old)[5]);
    void ReverseBytes();
    bool operator==(const ChordAssign&) const = default;
};
static_assert(sizeof(ChordAssign) == 20);

// Only older documents have them: a hidden fretboard of a chord.
struct FNGRBRDOFFSET {
    int16_t reserved[4] = {};
    uint16_t flags = 0;
    bool hidden() const { return (flags & 0x0800) != 0; }
};
static_assert(sizeof(FNGRBRDOFFSET) == 10);

// CHSUFFIX::suffixFlags.
enum SuffixFlag : uint16_t {
    kSuffixMinus = 0x0010,
    kSuffixPlus = 0x0020,
    kSuffixSharp = 0x0040,
    kSuffixFlat = 0x0080,
    kSuffixIsNumber = 0x0800,  // `character` is one
};

// A character of a chord suffix. Offsets are in OVPU from the suffix's start and base line.
struct CHSUFFIX {
    uint16_t character = 0;
    int16_t horz = 0, vert = 0;
    uint16_t font = 0;  // see GetOrvenaFont
    uint16_t effects = 0;
    uint16_t suffixFlags = 0;

    static constexpr int kHighestNumber = 65530;

    CHSUFFIX() = default;
    CHSUFFIX(uint16_t number, int16_t inci, bool chord);
    bool LoadChordSuffix(uint16_t number, int16_t inci = 0, int16_t* count = nullptr);
    int16_t SaveChordSuffix(uint16_t number, int16_t inci) const;  // a negative inci appends
    static bool ExistChordSuffix(uint16_t number, int16_t inci = 0);
    static bool SweepChordSuffix(uint16_t& number, int16_t& inci);
    // Of fretboards drawn as characters.
    bool LoadFretSuffix(uint16_t number, int16_t inci = 0, int16_t* count = nullptr);
    int16_t SaveFretSuffix(uint16_t number, int16_t inci) const;
    static bool ExistFretSuffix(uint16_t number, int16_t inci = 0);
    static bool SweepFretSuffix(uint16_t& number, int16_t& inci);

    static uint16_t GetNewChordSuffixID();
    static bool IsEquivalent(uint16_t a, uint16_t b);
    ORVENAFONT GetOrvenaFont() const;
    bool SetOrvenaFont(const ORVENAFONT& font);
    void ReverseBytes();
    bool operator==(const CHSUFFIX&) const = default;
};
static_assert(sizeof(CHSUFFIX) == 12);

// A fretboard of characters, and the chord that it shows.
struct CROSSCHORD {
    uint16_t suffix = 0;
    uint8_t keys[8] = {};  // in one octave, rising; a 0 ends them
};
static_assert(sizeof(CROSSCHORD) == 10);

// Kept for documents that have them; nothing learns chords.
struct LearnedChordDef {
    uint16_t rootWord = 0, bassWord = 0;
    uint16_t suffix = 0;
    uint16_t kept = 0;
    uint16_t reserved = 0;

    bool LoadLearnedChord(uint16_t root_key, uint16_t bass_key, int16_t inci);
    void SaveLearnedChord(uint16_t root_key, uint16_t bass_key, int16_t inci) const;
    int16_t CreateLearnedChord(uint16_t root_key, uint16_t bass_key) const;
};
static_assert(sizeof(LearnedChordDef) == 10);
