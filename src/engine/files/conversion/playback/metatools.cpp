#include "engine/score/marks/metatools.h"

#include <algorithm>
#include <array>
#include <bit>

#include "engine/files/conversion/playback/playback_steps.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

namespace {

constexpr size_t kPresets = 9;  // under the keys '1' to '9'

// A tool's presets lay in one record.
template <class Preset>
std::array<Preset, kPresets> take_presets(uint16_t tool) {
    std::array<Preset, kPresets> presets;
    LoadArrayFromOthers(kOptionGroupsTag, tool, 0, presets.data(), sizeof presets);
    DeleteOthersMultiple(kOptionGroupsTag, tool);
    return presets;
}

// Calls save(preset, key) for those of a tool.
template <class Preset, class Save>
void convert_presets(uint16_t tool, Save save) {
    uint16_t key = '1';
    for (const Preset& preset : take_presets<Preset>(tool)) save(preset, key++);
}

}  // namespace

void Convert380_Metatools(Conversion&) {
    enum Tool : uint16_t {
        kRepeats = 1,
        kExpressions,
        kArticulations,
        kChords,
        kTuplets,
        kKeys = 7,
        kMetres
    };
    struct Numbered {
        int16_t number;
        uint16_t is_text;
    };
    convert_presets<int16_t>(kRepeats, [](int16_t number, uint16_t key) {
        if (number) METAREPEAT(number).SaveMetaToolRecord(key);
    });
    convert_presets<Numbered>(kExpressions, [](const Numbered& expression, uint16_t key) {
        if (expression.number) METADYNAM(expression.number, expression.is_text != 0).SaveMetaToolRecord(key);
    });
    convert_presets<Numbered>(kArticulations, [](const Numbered& articulation, uint16_t key) {
        if (articulation.number) METAARTIC(articulation.number).SaveMetaToolRecord(key);
    });
    convert_presets<OTHERBLOCK>(kChords, [](const OTHERBLOCK& old, uint16_t key) {
        uint16_t words[5];
        std::copy_n(old.words, std::size(words), words);
        ChordAssign chord;
        chord.CopyFromOldChord(words);
        METACHORD(chord).SaveMetaToolRecord(key);
    });
    using TupletWords = std::array<uint16_t, sizeof(TupletData) / 2>;
    convert_presets<TupletWords>(kTuplets, [](const TupletWords& words, uint16_t key) {
        if (words != TupletWords{}) METATUPLET(std::bit_cast<TupletData>(words)).SaveMetaToolRecord(key);
    });
    convert_presets<int16_t>(
        kKeys, [](int16_t signature, uint16_t key) { METAKEYSIG(signature).SaveMetaToolRecord(key); });
    convert_presets<TIMESIG>(kMetres, [](const TIMESIG& metre, uint16_t key) {
        if (!metre.beats) return;
        METATIMESIG preset;
        preset.metre.DeepCopyTimeSig(metre);
        preset.shown.DeepCopyTimeSig(metre);
        preset.SaveMetaToolRecord(key);
    });
}

void AddClefMetatools_TmxR6(Conversion&) {
    constexpr char kKeysOfClefs[] = "123456789ABCDEFG";
    for (int16_t clef = 0; kKeysOfClefs[clef]; ++clef)
        METACLEF(clef).SaveMetaToolRecord(uint16_t(kKeysOfClefs[clef]));
}
