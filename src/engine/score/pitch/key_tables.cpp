#include "engine/score/pitch/key_tables.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>

#include "engine/records/tags.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/scale_steps.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

namespace {

using scale_steps::kTones;
// The letters that flats, and sharps, alter, in the order of signatures.
constexpr int8_t kAlteredLetters[2][kTones] = {{6, 2, 5, 1, 4, 0, 3}, {3, 0, 4, 1, 5, 2, 6}};
constexpr int kMostSigns = 32;  // of a signature that mixes sharps and flats

using scale_steps::modulo;

constexpr uint32_t kHints = kMapSharpHint | kMapFlatHint;

// From the signs on: the alterations, and the map with its scale tones.
void finish(KeyTables& key) {
    key.alteration.assign(size_t(key.scaleTones), 0);
    for (const KeyTables::Sign& sign : key.signs) key.alteration[size_t(sign.letter)] += sign.amount;
    key.map.assign(size_t(key.divisions), 0);
    for (int letter = 0; letter < key.scaleTones; ++letter) {
        const int semitone = key.natural[size_t(letter)] + key.alteration[size_t(letter)];
        key.map[size_t(modulo(semitone, key.divisions))] = kMapScaleTone | uint32_t(letter);
    }
}
int tonic(const KeyTables& key) {
    return key.natural[size_t(key.toneCentre)] + key.alteration[size_t(key.toneCentre)];
}
void hint(KeyTables& key, int semitone, uint32_t hints) {
    uint32_t& entry = key.map[size_t(modulo(semitone, key.divisions))];
    if (!(entry & kMapScaleTone)) entry |= hints;
}

KeyTables ordinary_key(int mode, int accidentals) {
    KeyTables key;
    key.toneCentre = int16_t(modulo(4 * accidentals + (mode == kMinor ? 5 : 0), kTones));
    const bool sharp = accidentals > 0;
    for (int i = 0; i < std::abs(accidentals); ++i)
        key.signs.push_back({kAlteredLetters[sharp][i % kTones], int16_t(sharp ? 1 : -1)});
    finish(key);
    const int first = tonic(key);
    if (mode == kMinor)
        hint(key, first + 9, kMapSharpHint), hint(key, first + 11, kMapSharpHint),
            hint(key, first + 1, kMapFlatHint);
    else
        hint(key, first + 6, kMapSharpHint), hint(key, first + 10, kMapFlatHint);
    return key;
}

// A word of a list that a document keeps for a key; none when there is no such list. All lists together
// default to those of major.
std::optional<int16_t> word(int16_t tag, uint16_t number, int index) {
    OTHERBLOCK words;
    const int in_inci = int(std::size(words.words));
    if (!ExistOther(tag, number)) return {};
    LoadOther(tag, number, int16_t(index / in_inci), &words);
    return int16_t(words.words[index % in_inci]);
}

// Letters and semitones as the document defines them, before any accidentals. False when they make no sense.
bool read_letters(uint16_t number, KeyTables& key, std::vector<uint32_t>& map) {
    const int divisions = word(kKeyFormatTag, number, 0).value_or(0);
    const int tones = word(kKeyFormatTag, number, 1).value_or(0);
    if (divisions) key.divisions = int16_t(divisions);
    if (tones) key.scaleTones = int16_t(tones);
    if (key.divisions < 1 || key.divisions > KeyTables::kMost || key.scaleTones < 1 ||
        key.scaleTones > KeyTables::kMost)
        return false;
    map.assign(size_t(key.divisions), 0);
    if (LoadArrayFromOthers(kKeyMapTag, number, 0, map.data(), map.size() * sizeof map[0])) {
        key.natural.clear();
        for (int i = 0; i < key.divisions; ++i)
            if (map[size_t(i)] & kMapScaleTone) key.natural.push_back(int16_t(i));
    } else {
        const KeyTables major = ordinary_key(kMajor, 0);
        if (key.divisions != major.divisions) return false;
        map = major.map;
    }
    return int(key.natural.size()) == key.scaleTones;
}

std::optional<KeyTables> document_key(uint16_t value) {
    const bool linear = is_linear_key(value);
    const uint16_t number = linear ? uint16_t(key_mode(value)) : value;
    const int accidentals = linear ? key_accidentals(value) : 0;
    KeyTables key;
    std::vector<uint32_t> map;
    if (!read_letters(number, key, map)) return {};

    const bool flat = accidentals < 0;
    const int16_t order = flat ? kKeyFlatOrderTag : kKeySharpOrderTag;
    const int16_t amounts = flat ? kKeyFlatAmountsTag : kKeySharpAmountsTag;
    const auto tonic_letter = [&](bool flats, int count) {
        return word(flats ? kKeyFlatTonicsTag : kKeySharpTonicsTag, number, count)
            .value_or(int16_t(modulo(flats ? -4 * count : 4 * count, key.scaleTones)));
    };
    for (int i = 0; i < (linear ? std::abs(accidentals) : kMostSigns); ++i) {
        const int in_order = linear ? i % key.scaleTones : i;
        const std::optional<int16_t> amount = word(amounts, number, in_order);
        if (!linear && !amount.value_or(0)) break;
        const int letter = word(order, number, in_order).value_or(kAlteredLetters[!flat][in_order % kTones]);
        if (letter < 0 || letter >= key.scaleTones) return {};
        key.signs.push_back({int16_t(letter), amount.value_or(int16_t(flat ? -1 : 1))});
    }
    const int centre = tonic_letter(flat, std::abs(accidentals)), plain_centre = tonic_letter(false, 0);
    if (centre < 0 || centre >= key.scaleTones || plain_centre < 0 || plain_centre >= key.scaleTones)
        return {};
    key.toneCentre = int16_t(centre);
    finish(key);
    // The hints are those of the key without accidentals and move with the tonic.
    const int moved = tonic(key) - key.natural[size_t(plain_centre)];
    for (int i = 0; i < key.divisions; ++i)
        if (map[size_t(i)] & kHints) hint(key, i + moved, map[size_t(i)] & kHints);
    return key;
}

}  // namespace

const KeyTables& GetKeyTables(uint16_t key, bool read_records) {
    const bool is_own = !is_linear_key(key) || key_mode(key) >= kFirstOwnMode;
    if (is_own && read_records)
        if (std::optional<KeyTables> own = document_key(key)) {
            static std::set<KeyTables> own_keys;
            return *own_keys.insert(std::move(*own)).first;
        }
    const int mode = is_own ? kMajor : key_mode(key),
              accidentals = is_linear_key(key) ? key_accidentals(key) : 0;
    static std::map<uint16_t, KeyTables> ordinary;
    const auto [found, is_new] = ordinary.try_emplace(linear_key(mode, accidentals));
    if (is_new) found->second = ordinary_key(mode, accidentals);
    return found->second;
}
