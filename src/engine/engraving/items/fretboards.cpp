#include "engine/engraving/items/fretboards.h"

#include <algorithm>
#include <climits>
#include <set>

#include "engine/engraving/fretboards/diagram.h"
#include "engine/engraving/items/chord_suffixes.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/records/tags.h"
#include "engine/score/chords/chord_keys.h"
#include "engine/score/pitch/key.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/entry_details.h"
#include "platform/drawing/fonts.h"

namespace {

struct Likeness {
    int mismatches = INT_MAX;
    int weight = 0;  // of the most telling tone in common
};

Likeness compare(const std::set<int>& chord, const CROSSCHORD& candidate, int root, int octave) {
    static constexpr int kWeights[] = {0, 14, 14, 4, 4, 17, 17, 7, 21, 21, 11, 11};  // by interval
    Likeness likeness{int(chord.size()), 0};
    for (const int key : candidate.keys) {
        if (!key) break;
        const bool shared = chord.contains(key);
        likeness.mismatches += shared ? -1 : 1;
        const size_t interval = size_t((key - root + octave) % octave);
        if (shared && interval < std::size(kWeights))
            likeness.weight = std::max(likeness.weight, kWeights[interval]);
    }
    return likeness;
}

uint16_t intervals_of(const std::set<int>& chord, int root, int octave) {
    uint16_t mask = 0;
    for (const int key : chord)
        if (const int interval = (key - root + octave) % octave; interval >= 1 && interval <= 16)
            mask |= uint16_t(1 << (interval - 1));
    return mask;
}

}  // namespace

bool HasFretboard(int32_t entry, int16_t index) {
    FNGRBRDOFFSET own;
    return LoadEntryDetail(kFretboardOffsetTag, entry, index, &own)
               ? !own.hidden()
               : gFretboardOptions & kFretboardsEverywhere;
}

void fingerboard(const ChordAssign& chord, const EKeySig& key, OVPU x, OVPU y) {
    x += OVPU(chord.fretHorz), y += OVPU(chord.fretVert);
    if (!chord.GetUseFretFont()) return DrawFretboardDiagram(chord, key, x, y);
    const int32_t number = GetFingerboardID(chordcalc(chord, key, true), gFretboardOptions, key);
    if (number < 0) return;
    std::vector<CHSUFFIX> characters;
    for (const CHSUFFIX& character : LoadFretSuffixList(uint16_t(number)))
        if (platform::has_font_family(GetOrvenaFontName(character.GetOrvenaFont().id)))
            characters.push_back(character);
        else  // any other font would show a letter
            DrawFretboardOfCharacter(character.character, x + OVPU(character.horz), y + OVPU(character.vert));
    DrawChordSuffix(characters, x - DrawChordSuffix(characters, 0, 0, {.measure = true}).right / 2, y, {});
}

int32_t GetFingerboardID(const ChordKeys& chord, uint16_t options, const EKeySig& key) {
    const int octave = std::max<int>(key.divisions, 1), lowest = key.reference_key();
    const auto fold = [&](int k) { return uint16_t(lowest + ((k - lowest) % octave + octave) % octave); };
    std::set<int> keys;
    for (const int16_t k : chord.keys) keys.insert(fold(k));
    if (keys.empty()) return -1;
    const uint16_t root = fold(chord.root);

    CROSSCHORD stored;
    if ((options & kFretboardOfExactChord) &&
        LoadDetail(kExactFretboardTag, root, intervals_of(keys, root, octave), 0, &stored))
        return stored.suffix;
    if (!(options & (kFretboardByBass | kFretboardWithoutBass))) return -1;

    const uint16_t bass = !chord.bass || (options & kFretboardWithoutBass) ? uint16_t(0) : fold(chord.bass);
    int32_t found = -1;
    Likeness best;
    for (int16_t i = 0; best.mismatches > 0 && LoadDetail(kFretboardChoicesTag, root, bass, i, &stored);
         ++i) {
        const Likeness likeness = compare(keys, stored, root, octave);
        if (likeness.mismatches < best.mismatches && likeness.weight >= best.weight)
            best = likeness, found = stored.suffix;
    }
    return found;
}
