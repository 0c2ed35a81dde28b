#include "app/setup/exercises/exercise.h"

#include <cstdlib>

#include "engine/score/pitch/key.h"
#include "engine/utility/texts/texts.h"
#include "texts/10217-names-of-keys.h"

namespace {

// "Major (easy)" becomes "Major ". A bracket that closes nothing goes alone.
std::string without_brackets(std::string label) {
    for (size_t close; (close = label.find(')')) != label.npos;) {
        const size_t open = std::min(label.find('('), close);
        label.erase(open, close - open + 1);
    }
    return label;
}

}  // namespace

KCExercise::KCExercise(const KCExerciseTreeItem& item)
    : name(item.name),
      display_name(item.label),
      key(linear_key(item.minor ? kMinor : kMajor, 0)),
      articulation(item.tuplet ? kFirstTupletPattern : 0),
      minor(item.minor),
      tuplet(item.tuplet),
      takes_articulations(!item.rhythm) {
    for (const KCExerciseTreeItem* group = item.parent; group && group->parent; group = group->parent)
        display_name = without_brackets(group->label) + " - " + display_name;
}

std::string NameOfExerciseKey(uint16_t key) {
    constexpr int kMostAccidentals = 7, kLetters = 7;
    const int mode = key_mode(key), accidentals = key_accidentals(key);
    if (mode > kMinor || std::abs(accidentals) > kMostAccidentals) return {};
    // Each sharp moves the tonic four letters up. Counted in fifths from F, the letters repeat with
    // accidentals.
    const int fifths_from_f = accidentals + (mode == kMinor ? 4 : 1);
    constexpr int kLetterF = 5;  // from A
    const int letter = ((kLetterF + 4 * fifths_from_f) % kLetters + kLetters) % kLetters;
    std::string tonic = HardGetString(kKeyNameA + letter);
    if (fifths_from_f >= kLetters) tonic += ' ' + HardGetString(kKeyNameSharp);
    if (fifths_from_f < 0) tonic += ' ' + HardGetString(kKeyNameFlat);
    return tonic + ' ' + HardGetString(mode == kMinor ? kKeyNameMinor : kKeyNameMajor);
}
