#include "engine/engraving/items/chord_text.h"

#include <algorithm>
#include <cstdlib>

#include "engine/engraving/asks.h"
#include "engine/engraving/items/chord_suffixes.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/records/tags.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/pitch/key.h"
#include "engine/store/tables/others.h"

namespace {

constexpr size_t kLongestTypedSuffix = 127;
constexpr std::string_view kChordBlanks = " \t\n\v\f\r";
constexpr struct { char typed, stored; } TypeIntoScoreMappings[] = {{'%', '\xBF'}, {'*', '\xF7'}};

bool is_small_letter(char c) { return c >= 'a' && c <= 'z'; }
bool is_chord_letter(char c) { return is_small_letter(c) || (c >= 'A' && c <= 'Z'); }
long number_at(const std::string& text, size_t place) {
    return std::strtol(text.c_str() + place, nullptr, 10);
}

// 0 when the document has none that is written so.
uint16_t find_suffix(std::string text) {
    if (text.size() > kLongestTypedSuffix) return 0;
    if (DoTypeIntoScoreMapping)
        for (const auto [typed, stored] : TypeIntoScoreMappings) std::ranges::replace(text, typed, stored);
    for (eOtherKey key; key.SweepOthers(kChordSuffixTag); key.inci = kAfterLastInci)
        if (ChordSuffixToString(key.cmper) == text) return key.cmper;
    return 0;
}

class ChordReader {
public:
    ChordReader(ChordAssign& chord, std::string_view text, const EKeySig& key)
        : chord_(chord), text_(text.substr(0, text.find('\0'))), key_(key) {}

    int16_t place() const { return saturated<int16_t>(int64_t(at_)); }

    // False at the end of the text.
    bool skip_blanks() {
        at_ = std::min(text_.find_first_not_of(kChordBlanks, at_), text_.size());
        return at_ < text_.size();
    }

    void read_root() {
        set_bits(chord_.rootWord, kChordShowsRoot, is_chord_letter(next()));
        const ChordTone root = read_tone();
        set_bits(chord_.rootWord, kChordRootLowercase, root.lowercase);
        chord_.set_root_degree(root.degree);
        chord_.set_root_alteration(root.alteration);
        while (skip_blanks() && take(',')) {
        }
    }

    std::string read_suffix() {
        const size_t start = at_;
        at_ =
            std::min({text_.find_first_of(kChordBlanks, at_), text_.find_first_of("/_|", at_), text_.size()});
        return std::string(text_.substr(start, at_ - start));
    }

    void read_bass() {
        skip_blanks();
        if (take('_'))
            chord_.bassWord |= kBassUnderLine;
        else if (take('|'))
            chord_.bassWord |= kBassAfterBar;
        else
            take('/');
        set_bits(chord_.bassWord, kChordShowsBass, skip_blanks());
        const ChordTone bass = read_tone();
        set_bits(chord_.bassWord, kChordBassLowercase, bass.lowercase);
        chord_.set_bass_degree(bass.degree);
        chord_.set_bass_alteration(bass.alteration);
    }

private:
    char next() const { return at_ < text_.size() ? text_[at_] : '\0'; }
    bool take(char c) { return next() == c && ++at_; }

    ChordTone read_tone() {
        ChordTone tone;
        int step = 0;
        if (is_chord_letter(next())) {
            tone.lowercase = is_small_letter(next());
            step = USACharToScaleDegree(text_[at_++], key_);
            tone.degree = TranslateScaleDegreeFromCMajor(step, key_);
        }
        tone.alteration = -key_.GetAlteration(step);
        if (next() == '#')
            while (take('#')) ++tone.alteration;
        else
            while (take('b')) --tone.alteration;
        return tone;
    }

    ChordAssign& chord_;
    std::string_view text_;
    const EKeySig& key_;
    size_t at_ = 0;
};

// Takes ":f2" off the end. The group counts from 1; less: none is asked for.
long cut_fret_group(std::string& suffix) {
    const size_t colon = suffix.rfind(':');
    if (colon == std::string::npos || (suffix[colon + 1] != 'f' && suffix[colon + 1] != 'F')) return 0;
    const long group = number_at(suffix, colon + 2);
    suffix.resize(colon);
    return group;
}

ChordTextResult take_suffix(ChordAssign& chord, const std::string& text, platform::Window* over,
                            bool interactive) {
    if (text.empty()) return kChordRead;
    if (text.starts_with(":0")) {
        chord.suffix = ChooseChordSuffix(over);
    } else if (text.starts_with(':')) {
        const long number = number_at(text, 1);
        if (number >= 1 && number < GetNewOthersCmper(kChordSuffixTag, 1, 0xFFFF, false))
            chord.suffix = uint16_t(number);
    } else {
        chord.suffix = find_suffix(text);
        if (!chord.suffix && interactive) chord.suffix = ChooseOtherChordSuffix(over, FromDocumentText(text));
        if (!chord.suffix) return kChordSuffixUnknown;
    }
    set_bits(chord.rootWord, kChordShowsSuffix, chord.suffix != 0);
    return kChordRead;
}

void take_fret_group(ChordAssign& chord, long group) {
    const long count = KCFretGroup::CountIncidents(chord);
    set_bits(chord.rootWord, kChordShowsFretboard, count > 0);
    if (count > 0) chord.SetFretGroupInci(int16_t(std::min(group, count) - 1));
}

}  // namespace

int16_t USACharToScaleDegree(char letter, const EKeySig& key) {
    const int capital = is_small_letter(letter) ? letter - 'a' + 'A' : letter;
    return int16_t(capital - 'C' + (capital < 'C' ? key.scaleTones : 0));
}

int16_t TranslateScaleDegreeFromCMajor(int step, const EKeySig& key) {
    const int tones = std::max<int>(key.scaleTones, 1);
    return int16_t(((step - key.tonic_offset()) % tones + tones) % tones);
}

bool ChordToChordString(const ChordAssign& chord, std::string& text, bool capo, const EKeySig& key) {
    const auto append_tone = [&](bool bass) {
        const std::optional<std::string> tone = ChordLetterToChordLetterString(chord, bass, capo, key);
        text += tone.value_or("");
        return tone.has_value();
    };
    text.clear();
    if ((chord.rootWord & kChordShowsRoot) && !append_tone(false)) return false;
    if ((chord.rootWord & kChordShowsSuffix) && chord.suffix) text += ChordSuffixToString(chord.suffix);
    if (!(chord.bassWord & kChordShowsBass)) return true;
    text += chord.GetAltBassSeparator();
    return append_tone(true);
}

ChordTextResult ChordStringToChord(ChordAssign& chord, platform::Window* over, std::string_view text,
                                   const EKeySig& key, int16_t* suffix_start, int16_t* suffix_end,
                                   bool interactive) {
    const auto tell = [](int16_t* out, int16_t place) {
        if (out) *out = place;
    };
    tell(suffix_start, -1), tell(suffix_end, -1);
    chord.suffix = 0;
    chord.bassWord &= kChordPlaysBass;
    chord.rootWord &= kChordPlaysRoot | kChordPlaysSuffix | kChordShowsFretboard;

    ChordReader reader(chord, text, key);
    if (!reader.skip_blanks()) return kNoChordText;
    reader.read_root();
    const int16_t start = reader.place();
    std::string suffix = reader.read_suffix();
    if (!suffix.empty()) tell(suffix_start, start), tell(suffix_end, reader.place());
    const long group = cut_fret_group(suffix);
    const ChordTextResult result = take_suffix(chord, suffix, over, interactive);
    if (group > 0) take_fret_group(chord, group);
    reader.read_bass();
    return result;
}
