#include <algorithm>

#include "engine/records/tags.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/chords/fret_presets.h"
#include "engine/score/marks/chords.h"
#include "engine/score/packed_fonts.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/details.h"

namespace {

constexpr int kKeyOfC = 60, kRoots = KCFretGroup::kBoards;

// In semitones above the root, by the kinds of the presets.
constexpr std::array<uint8_t, 4> kTonesOfPresets[kPresetKinds] = {
    {4, 7},    {3, 7},        {4, 8}, {4, 7, 10}, {4, 7, 11}, {3, 7, 10}, {3, 6, 9},  {4, 8, 10},
    {4, 7, 9}, {2, 4, 7, 10}, {5, 7}, {5, 7, 10}, {3, 7, 9},  {2, 4, 7},  {3, 6, 10}, {3, 4, 6, 10},
};

// Roots count from C here.
uint16_t suffix_of_preset(int root, int kind) { return uint16_t(root * kPresetKinds + kind + 1); }

void make_characters(int root, const ORVENAFONT& font) {
    const bool exist = CHSUFFIX::ExistFretSuffix(suffix_of_preset(root, 0));
    for (int kind = 0; kind < kPresetKinds; ++kind) {
        CHSUFFIX character;
        if (!exist) {
            character.character = GetPresetCharacter({kind, (root + KCFretGroup::kBoardOfC) % kRoots});
            character.effects = font.effects;
        } else if (!character.LoadFretSuffix(suffix_of_preset(root, kind))) {
            continue;
        }
        pack_font(font, character.font);
        character.SaveFretSuffix(suffix_of_preset(root, kind), 0);
    }
}

void make_choices(int root) {
    const auto root_key = uint16_t(kKeyOfC + root);
    if (ExistDetail(kFretboardChoicesTag, root_key, 0)) return;
    for (int kind = 0; kind < kPresetKinds; ++kind) {
        CROSSCHORD choice{suffix_of_preset(root, kind), {uint8_t(root_key)}};
        uint8_t* end = choice.keys + 1;
        for (const int tone : kTonesOfPresets[kind])
            if (tone) *end++ = uint8_t(kKeyOfC + (root + tone) % kRoots);
        std::stable_sort(choice.keys, end);  // compilers warn of std::sort here, for nothing
        CreateDetail(kFretboardChoicesTag, root_key, 0, &choice);
    }
}

}  // namespace

void MakeOrvenaGuitarRecords() {
    for (int root = 0; root < kRoots; ++root) {
        make_characters(root, OrvenaFonts[kFontFretboards]);
        make_choices(root);
    }
}
