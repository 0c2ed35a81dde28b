#include "engine/libraries/definitions/presets.h"

#include <cstddef>

#include "engine/libraries/definitions/record_changes.h"
#include "engine/score/marks/metatools.h"

namespace {

struct PresetPlace {
    int16_t kind;
    MetaToolTag tag;
    size_t word;
    bool is_all = false;  // that the preset says
};
constexpr PresetPlace kPresetPlaces[] = {
    {kArticulationTag, kArticulationKeyTag, 0, true},
    {kChordSuffixTag, kChordKeyTag, offsetof(ChordAssign, suffix) / sizeof(uint16_t)},
    {kFretStyleTag, kChordKeyTag, offsetof(ChordAssign, fretStyle) / sizeof(uint16_t)},
    {kTextExpressionTag, kExpressionKeyTag, 0, true},
    {kShapeExpressionTag, kExpressionKeyTag, 0, true},
    {kTextRepeatDefinitionTag, kRepeatKeyTag, 0, true},
    {kLineStyleTag, kSmartShapeKeyTag, 1},
};

const PresetPlace* place_in_presets(int16_t kind) {
    const PresetPlace* place = std::ranges::find(kPresetPlaces, kind, &PresetPlace::kind);
    return place == std::end(kPresetPlaces) ? nullptr : place;
}

// Calls change(number, key) for the presets that name a definition of the kind.
template <class Change>
void change_presets(int16_t kind, Change change) {
    using Words = std::array<uint16_t, sizeof(ChordAssign) / sizeof(uint16_t)>;
    constexpr size_t kIsText = 1;
    const PresetPlace* place = place_in_presets(kind);
    if (!place) return;
    ChangeRecords<Words>(OtherTag(place->tag), kFirstRecordOnly, [&](Words& preset, const eOtherKey& key) {
        if (place->tag == kExpressionKeyTag && (preset[kIsText] != 0) != (kind == kTextExpressionTag)) return;
        if (preset[place->word]) change(preset[place->word], key.cmper);
    });
}

}  // namespace

void RenumberPresets(int16_t kind, const NewNumber& new_number) {
    std::vector<uint16_t> emptied;
    change_presets(kind, [&](uint16_t& number, uint16_t key) {
        number = new_number(number);
        if (!number && place_in_presets(kind)->is_all) emptied.push_back(key);
    });
    for (const uint16_t key : emptied) DeletePreset(kind, key);
}

std::vector<uint16_t> FirstPresetKeys(int16_t kind, uint16_t last) {
    std::vector<uint16_t> keys(last + 1u);
    change_presets(kind, [&](uint16_t number, uint16_t key) {
        if (number <= last && !keys[number]) keys[number] = key;
    });
    return keys;
}

void DeletePreset(int16_t kind, uint16_t key) {
    if (const PresetPlace* place = place_in_presets(kind)) DeleteOthersMultiple(place->tag, key);
}
