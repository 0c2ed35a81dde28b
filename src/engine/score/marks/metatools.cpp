#include "engine/score/marks/metatools.h"

#include <algorithm>

#include "engine/score/marks/smart_shape_kinds.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/5100-metatool-edits.h"

namespace {

struct PresetEditNames {
    int16_t tag;
    int32_t added, replaced, deleted;
};
constexpr PresetEditNames kPresetEditNames[] = {
    {kArticulationKeyTag, kUndoDefineArticulationMetatool, kUndoRedefineArticulationMetatool,
     kUndoDeleteArticulationMetatool},
    {kChordKeyTag, kUndoDefineChordMetatool, kUndoRedefineChordMetatool, 0},
    {kExpressionKeyTag, kUndoDefineExpressionMetatool, kUndoRedefineExpressionMetatool,
     kUndoDeleteExpressionMetatool},
    {kRepeatKeyTag, kUndoDefineRepeatMetatool, kUndoRedefineRepeatMetatool, kUndoDeleteRepeatMetatool},
    {kKeySignatureKeyTag, kUndoDefineKeySignatureMetatool, kUndoRedefineKeySignatureMetatool,
     kUndoDeleteKeySignatureMetatool},
    {kMetreKeyTag, kUndoDefineTimeSignatureMetatool, kUndoRedefineTimeSignatureMetatool,
     kUndoDeleteTimeSignatureMetatool},
    {kTupletKeyTag, kUndoDefineTupletMetatool, kUndoRedefineTupletMetatool, kUndoDeleteTupletMetatool},
    {kStaffStyleKeyTag, kUndoDefineStaffStyleMetatool, kUndoRedefineStaffStyleMetatool,
     kUndoDeleteStaffStyleMetatool},
    {kClefKeyTag, kUndoDefineClefMetatool, kUndoRedefineClefMetatool, kUndoDeleteClefMetatool},
};
const PresetEditNames& preset_edit_names(int16_t tag) {
    return *std::ranges::find(kPresetEditNames, tag, &PresetEditNames::tag);
}

// By the preset's number, from 1.
constexpr int32_t kToolsOfShapePresets[] = {217, 205, 203, 207, 218, 210, 213, 202, 215, 209,
                                            216, 211, 201, 214, 219, 223, 220, 221, 222};

// Saves each preset for which `change` answers true.
template <class Preset>
void change_presets(auto change) {
    Preset preset;
    for (uint16_t key = 0; (key = metatools::next_key(Preset::kTag, key)) != 0;)
        if (preset.LoadMetaToolRecord(key) && change(preset)) preset.SaveMetaToolRecord(key);
}

template <class Number>
bool exchange_number(Number& number, int a, int b) {
    if (number != Number(a) && number != Number(b)) return false;
    number = Number(number == Number(a) ? b : a);
    return true;
}

}  // namespace

bool metatools::load(int16_t tag, uint16_t key, void* preset, size_t size) {
    return LoadArrayFromOthers(tag, key, 0, preset, size) >= size;
}

void metatools::save(int16_t tag, uint16_t key, const void* preset, size_t size) {
    const PresetEditNames& names = preset_edit_names(tag);
    Edit edit(ExistOther(tag, key) ? names.replaced : names.added);
    SaveArrayToOthers(tag, key, 0, preset, size);
    edit.end();
}

bool metatools::erase(int16_t tag, uint16_t key) {
    Edit edit(preset_edit_names(tag).deleted);
    const bool deleted = DeleteOthersMultiple(tag, key);
    edit.end();
    return deleted;
}

uint16_t metatools::next_key(int16_t tag, uint16_t after) {
    eOtherKey key{tag, after, kAfterLastInci};
    return key.SweepOthers(tag) ? key.cmper : uint16_t(0);
}

bool METACHORD::Sweep(eOtherKey& key) {
    key = {kTag, metatools::next_key(kTag, key.cmper), 0};
    return key.cmper != 0;
}

void METACHORD::SwapSuffixCMPERS(uint16_t a, uint16_t b) {
    change_presets<METACHORD>([=](METACHORD& preset) { return exchange_number(preset.chord.suffix, a, b); });
}

void METACHORD::SwapFretIncis(uint16_t suffix, int16_t a, int16_t b) {
    change_presets<METACHORD>([=](METACHORD& preset) {
        int16_t group = preset.chord.GetFretGroupInci();
        if (preset.chord.suffix != suffix || !exchange_number(group, a, b)) return false;
        preset.chord.SetFretGroupInci(group);
        return true;
    });
}

uint16_t METADYNAM::SearchForMetaTool(int16_t number, bool text, uint16_t after) {
    return Search(after, [=](const METADYNAM& p) { return p.number == number && bool(p.isText) == text; });
}

uint16_t METAKEYSIG::SearchForMetaTool(int16_t key, int16_t mode, bool first, bool second, uint16_t after) {
    return Search(after, [=](const METAKEYSIG& p) {
        return p.key == key && p.mode == mode && bool(p.firstOption) == first &&
               bool(p.secondOption) == second;
    });
}

uint16_t METASHAPE::SearchForMetaTool(TMXTOOLID tool, uint16_t line_style, uint16_t after) {
    const bool styled = GetShapeKind(KindOfTool(tool, true)).newStyle != nullptr;
    return Search(after, [=](const METASHAPE& p) {
        return MetaShapeToTmxToolID(p.shape) == tool && (!styled || p.lineStyle == line_style);
    });
}

TMXTOOLID METASHAPE::MetaShapeToTmxToolID(int16_t shape) {
    if (shape < 1 || shape > std::ssize(kToolsOfShapePresets)) return TTID_None;
    return TMXTOOLID(kToolsOfShapePresets[shape - 1]);
}

int16_t METASHAPE::TmxToMetaShapeToolID(TMXTOOLID tool) {
    const int32_t* found = std::ranges::find(kToolsOfShapePresets, tool);
    return found == std::end(kToolsOfShapePresets) ? int16_t(0) : int16_t(found - kToolsOfShapePresets + 1);
}

bool METATIMESIG::DeleteMetaToolRecord(uint16_t key) {
    Edit edit(preset_edit_names(kTag).deleted);
    if (METATIMESIG preset; preset.LoadMetaToolRecord(key)) {
        preset.metre.DeleteTimeSig();
        preset.shown.DeleteTimeSig();
    }
    const bool deleted = METATOOL::DeleteMetaToolRecord(key);
    edit.end();
    return deleted;
}

uint16_t METATIMESIG::SearchForMetaTool(const TIMESIG& metre, const TIMESIG& shown, uint16_t after) {
    return Search(after, [&](const METATIMESIG& p) { return p.metre == metre && p.shown == shown; });
}

uint16_t METATUPLET::SearchForMetaTool(const TUPLETDEF& tuplet, uint16_t after) {
    return Search(after, [&](const METATUPLET& p) { return p.tuplet == tuplet; });
}
