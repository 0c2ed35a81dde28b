#include "engine/score/chords/chord_keys.h"

#include "engine/records/tags.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/marks/chords.h"
#include "engine/score/pitch/key.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

namespace {

// A suffix that doesn't tell makes a triad.
std::vector<int16_t> tones_of_suffix(const ChordAssign& chord) {
    if (chord.suffix && ExistOther(kSuffixPlaybackTag, chord.suffix))
        return LoadTwobyteList(kSuffixPlaybackTag, chord.suffix, 0, ChordKeys::kMostKeys);
    constexpr int16_t kMinorThird = 3, kMajorThird = 4, kFifth = 7;
    return {chord.rootWord & kChordRootLowercase ? kMinorThird : kMajorThird, kFifth};
}

std::vector<int16_t> keys_of_diagram(const ChordAssign& chord, const EKeySig& key) {
    KCFretGroup group;
    if (!group.LoadFretGroup(chord, false, key)) return {};
    return group.GetFretBoardMIDINotes(chord.GetUseLocalCapo() ? chord.GetLocalCapoFretNum() : 0);
}

}  // namespace

int16_t ChordLetterToKeyNumber(const EKeySig& key, int degree, int alteration) {
    return key.ConvertTcdAmtToMIDIKeyNumber(degree, alteration);
}
int16_t GetChordKeyNumber(const ChordAssign& chord, const EKeySig& key) {
    return ChordLetterToKeyNumber(key, chord.root_degree(), chord.root_alteration());
}
int16_t GetAltBassKeyNumber(const ChordAssign& chord, const EKeySig& key) {
    return ChordLetterToKeyNumber(key, chord.bass_degree(), chord.bass_alteration());
}

ChordKeys chordcalc(const ChordAssign& chord, const EKeySig& key, bool force_suffix) {
    ChordKeys all;
    const int16_t written = GetChordKeyNumber(chord, key);
    if (!written) return all;
    const auto add = [&](int number) {
        if (all.keys.size() < ChordKeys::kMostKeys) all.keys.push_back(int16_t(number));
    };
    all.root = int16_t(written + RootAdd * key.divisions);
    if (chord.rootWord & kChordPlaysRoot) add(all.root);
    if (chord.bassWord & kChordShowsBass) {
        all.bass = int16_t(GetAltBassKeyNumber(chord, key) + AltBassAdd * key.divisions);
        if (chord.bassWord & kChordPlaysBass) add(all.bass);
    }
    if (chord.GetPlaySuffix() || force_suffix)
        for (const int16_t offset : tones_of_suffix(chord)) add(all.root + offset);
    if (chord.GetPlayFretboard() && !chord.GetUseFretFont())
        for (const int16_t string : keys_of_diagram(chord, key)) add(string);
    return all;
}
