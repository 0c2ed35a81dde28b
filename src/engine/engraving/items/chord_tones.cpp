#include "engine/engraving/items/chord_tones.h"

#include <cctype>
#include <cstdlib>
#include <iterator>

#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/records/music_symbols.h"
#include "engine/score/marks/chords.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/pitch.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr OVPU kBehindLetter = 4;

int folded(int value, int size) { return size > 0 ? (value % size + size) % size : 0; }

int letter_index(const EKeySig& key, int degree) {
    return folded(degree + key.tonic_offset(), key.scaleTones);
}
int signature_of(const EKeySig& key, int degree) { return key.GetAlteration(letter_index(key, degree)); }

// To the lowest tone of the scale that isn't too low; a flat makes up for the rest.
void lower(ChordTone& tone, int semitones, const EKeySig& key) {
    int steps = 0, reached = 0;
    for (int next = 1; next < key.scaleTones; ++next) {
        const int below = folded(tone.degree - next, key.scaleTones);
        const int distance =
            folded(key.GetScaleToneIndex(tone.degree) - key.GetScaleToneIndex(below), key.divisions);
        if (distance > semitones) break;
        steps = next, reached = distance;
    }
    tone.degree = folded(tone.degree - steps, key.scaleTones);
    tone.alteration += reached - semitones;
}

// ---- drawing

void set_font(EFONTIDX which, ChordPen pen) {
    ORVENAFONT font = OrvenaFonts[which];
    if (pen.italic) font.effects |= kFontItalic;
    setfont(font);
}

OVPU draw_sign(MusicSymbol sign, OVPU x, OVPU y, ChordPen pen) {
    set_font(kFontChordAlterations, pen);
    return GetGraphicsContext().EGC_CharOVPU(MusicSymbols[sign], x, y, pen.measure);
}

OVPU draw_accidentals(int amount, OVPU x, OVPU y, ChordPen pen) {
    const bool flat = amount < 0;
    y += flat ? CFLATLIFT : CSHARPLIFT;
    if (amount % 2) x = draw_sign(flat ? kSymbolChordFlat : kSymbolChordSharp, x, y, pen);
    for (int i = 0; i < std::abs(amount) / 2; ++i)
        x = draw_sign(flat ? kSymbolChordDoubleFlat : kSymbolChordDoubleSharp, x, y, pen);
    return x;
}

OVPU draw_name(std::string name, bool lowercase, OVPU x, OVPU y, ChordPen pen) {
    if (lowercase)
        for (char& c : name) c = char(std::tolower(uint8_t(c)));
    return DrawChordText(name, x, y, pen) + kBehindLetter;
}

const char* numeral(int degree) {
    static constexpr const char* kNumerals[] = {"I",    "II", "III", "IV", "V",   "VI",  "VII",
                                                "VIII", "IX", "X",   "XI", "XII", "XIII"};
    return size_t(degree) < std::size(kNumerals) ? kNumerals[degree] : "";
}

const char* syllable(int degree, int alteration) {
    static constexpr const char* kSyllables[][3] = {
        {"Ti", "Do", "Di"}, {"Ra", "Re", "Ri"}, {"Me", "Mi", "Fa"}, {"Mi", "Fa", "Fi"},
        {"Se", "So", "Si"}, {"Le", "La", "Li"}, {"Te", "Ti", "Do"}};
    if (size_t(degree) >= std::size(kSyllables)) return "???";
    return kSyllables[degree][alteration < 0 ? 0 : alteration == 0 ? 1 : 2];
}

OVPU DrawGermanChordRoot(char letter, int accidental, bool lowercase, OVPU x, OVPU y, ChordPen pen) {
    if (letter == 'B' && accidental < 0) return draw_name("B", lowercase, x, y, pen);
    x = draw_name({letter == 'B' ? 'H' : letter}, lowercase, x, y, pen);
    if (!accidental) return x;
    return DrawChordText(accidental > 0 ? "is" : letter == 'A' || letter == 'E' ? "s" : "es", x, y, pen);
}

OVPU draw_by_letter(ChordTone tone, ChordNaming naming, const EKeySig& key, OVPU x, OVPU y, ChordPen pen) {
    char letter = tone.letter(key);
    const int accidental = tone.accidental(key);
    if (naming == kGermanChords && std::abs(accidental) <= 1)
        return DrawGermanChordRoot(letter, accidental, tone.lowercase, x, y, pen);
    if (naming == kLettersWithH && letter == 'B' && accidental >= 0) letter = 'H';
    x = draw_name({letter}, tone.lowercase, x, y, pen);
    if (naming == kLettersWithNaturalB && letter == 'B' && !accidental)
        return draw_sign(kSymbolChordNatural, x, y + CNATURALLIFT, pen);
    return draw_accidentals(accidental, x, y, pen);
}

}  // namespace

ChordTone ChordTone::of(const ChordAssign& chord, bool bass, const EKeySig& key, bool capo) {
    ChordTone tone = bass ? ChordTone{chord.bass_degree(), chord.bass_alteration(),
                                      bool(chord.bassWord & kChordBassLowercase)}
                          : ChordTone{chord.root_degree(), chord.root_alteration(),
                                      bool(chord.rootWord & kChordRootLowercase)};
    if (capo && chord.GetUseLocalCapo()) lower(tone, folded(chord.GetLocalCapoFretNum(), key.divisions), key);
    if (UseSimpleChordSpelling && key.scaleTones == 7 && key.divisions == 12) reduc_chrd(key, tone);
    tone.degree = folded(tone.degree, key.scaleTones);
    return tone;
}

char ChordTone::letter(const EKeySig& key) const {
    return ScaleDegreeToUSAChar(key, letter_index(key, degree));
}
int ChordTone::accidental(const EKeySig& key) const { return alteration + signature_of(key, degree); }

void reduc_chrd(const EKeySig& key, ChordTone& tone) {
    ENOTE note{pitch_code(tone.degree, tone.alteration), kNoteInUse};
    enharmonic(note, key);
    const ChordTone other{folded(pitch_step(note.tcd), key.scaleTones), pitch_alteration(note.tcd),
                          tone.lowercase};
    const int now = tone.accidental(key), then = other.accidental(key);
    const int leaning = is_linear_key(key.key) ? key_accidentals(key.key) : 1;
    const bool suits_key =
        !signature_of(key, tone.degree) && signature_of(key, other.degree) && then * leaning > 0;
    if (std::abs(then) < std::abs(now) || (std::abs(then) == std::abs(now) && suits_key)) tone = other;
}

char ScaleDegreeToUSAChar(const EKeySig& key, int letter) {
    return char('C' + (letter < key.scaleTones - 2 ? letter : letter - key.scaleTones));
}

std::optional<std::string> ChordLetterToChordLetterString(const ChordAssign& chord, bool bass, bool capo,
                                                          const EKeySig& key) {
    constexpr int kMostAccidentals = 10;
    const ChordTone tone = ChordTone::of(chord, bass, key, capo);
    const int accidental = tone.accidental(key);
    if (std::abs(accidental) > kMostAccidentals) return std::nullopt;
    const char letter = tone.lowercase ? char(std::tolower(uint8_t(tone.letter(key)))) : tone.letter(key);
    return letter + std::string(size_t(std::abs(accidental)), accidental < 0 ? 'b' : '#');
}

OVPU DrawChordText(const std::string& text, OVPU x, OVPU y, ChordPen pen) {
    set_font(kFontChords, pen);
    return GetGraphicsContext().EGC_StringOVPU(text, x, y, pen.measure);
}

OVPU DrawChordLetter(ChordTone tone, const EKeySig& key, OVPU x, OVPU y, ChordPen pen) {
    const std::string number = std::to_string(tone.degree + 1);
    switch (const ChordNaming naming = ChordNaming(ChordStyle & 0xFF)) {
        case kRomanNumerals:
            return draw_name(numeral(tone.degree), tone.lowercase,
                             draw_accidentals(tone.alteration, x, y, pen), y, pen);
        case kNashvilleSignFirst:
            return draw_name(number, false, draw_accidentals(tone.alteration, x, y, pen), y, pen);
        case kNashvilleSignLast:
            return draw_accidentals(tone.alteration, draw_name(number, false, x, y, pen), y, pen);
        case kSolfegeChords:
            return draw_name(syllable(tone.degree, tone.alteration), false, x, y, pen);
        default:
            return draw_by_letter(tone, naming, key, x, y, pen);
    }
}
