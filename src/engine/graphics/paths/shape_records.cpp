#include "engine/graphics/paths/shape_records.h"

#include <algorithm>
#include <vector>

#include "engine/graphics/asks.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/records/far_limits.h"
#include "engine/records/tags.h"
#include "engine/score/asks.h"
#include "engine/score/marks/definition_numbers.h"
#include "engine/store/tables/others.h"

// ---- definitions

bool SHAPEDEF::LoadShapeDef(int16_t shape) { return LoadOther(kShapeTag, uint16_t(shape), 0, this); }
bool SHAPEDEF::SaveShapeDef(int16_t shape) const {
    return shape > 0 && SaveOther(kShapeTag, uint16_t(shape), 0, this);
}

bool SHAPEDEF::Exist(int16_t shape) { return ExistOther(kShapeTag, uint16_t(shape)); }

bool SHAPEDEF::Sweep(int16_t& shape) {
    eOtherKey key;
    if (shape > 0) key = {kShapeTag, uint16_t(shape), kAfterLastInci};
    if (!key.SweepOthers(kShapeTag)) return false;
    shape = int16_t(key.cmper);
    return shape > 0;
}

int16_t SHAPEDEF::GetNewShapeID() { return int16_t(GetNewOthersCmper(kShapeTag, 1, INT16_MAX, true)); }

// 0 when there is none free.
static uint16_t new_list(int16_t tag) { return GetNewOthersCmper(tag, 1, UINT16_MAX, true); }

static uint16_t copy_list(int16_t tag, uint16_t from) {
    if (from == 0 || !ExistOther(tag, from)) return 0;
    const uint16_t copy = new_list(tag);
    if (copy != 0) CopyOthers(tag, from, copy);
    return copy;
}

int16_t SHAPEDEF::DuplicateShape(int16_t from, int16_t to) {
    SHAPEDEF shape;
    if (!shape.LoadShapeDef(from)) return 0;
    if (to == 0) to = GetNewShapeID();
    if (to == 0 || to == from) return to;
    DeleteDeep(to);
    shape.instructions = copy_list(kShapeInstructionsTag, shape.instructions);
    shape.data = copy_list(kShapeDataTag, shape.data);
    return shape.SaveShapeDef(to) ? to : 0;
}

void SHAPEDEF::SwapShapes(int16_t a, int16_t b) { SwapDefinitions(kShapeTag, uint16_t(a), uint16_t(b)); }

void SHAPEDEF::DeleteDeep(int16_t shape) {
    SHAPEDEF definition;
    if (!definition.LoadShapeDef(shape)) return;
    if (definition.instructions) DeleteOthersMultiple(kShapeInstructionsTag, definition.instructions);
    if (definition.data) DeleteOthersMultiple(kShapeDataTag, definition.data);
    DeleteOthersMultiple(kShapeTag, uint16_t(shape));
}

// ---- lists: three words in each record

namespace {

constexpr uint16_t kNothing = path_code("nu");  // a place that older documents left empty

struct ShapeWords {
    int32_t words[3] = {};
};

std::vector<int32_t> load_list(int16_t tag, uint16_t list) {
    std::vector<ShapeWords> records(list == 0 ? 0 : std::max<int>(CountOtherIncis(tag, list), 0));
    if (!records.empty()) LoadOthersBlock(tag, list, 0, int16_t(records.size()), records.data());
    std::vector<int32_t> words;
    for (const ShapeWords& r : records) words.insert(words.end(), r.words, r.words + 3);
    return words;
}

bool save_list(int16_t tag, uint16_t list, const std::vector<int32_t>& words) {
    std::vector<ShapeWords> records((words.size() + 2) / 3);
    for (size_t i = 0; i < words.size(); ++i) records[i / 3].words[i % 3] = words[i];
    return SaveAllOthers(tag, list, records.data(), int(records.size()));
}

PATHINST instruction_of(int32_t word) {
    return {.code = uint16_t(word), .version = uint8_t(word >> 24 & 0x7F), .count = uint8_t(word >> 16)};
}

int32_t word_of(const PATHINST& inst) {
    return inst.code | inst.count << 16 | PATHINST::kCurrentVersion << 24;
}

}  // namespace

int16_t DuplicateStoredShape(int16_t shape) { return SHAPEDEF::DuplicateShape(shape, 0); }

bool ShapesLookAlike(int16_t a, int16_t b) {
    SHAPEDEF first, second;
    return first.LoadShapeDef(a) && second.LoadShapeDef(b) && first.shape_type == second.shape_type &&
           load_list(kShapeInstructionsTag, first.instructions) ==
               load_list(kShapeInstructionsTag, second.instructions) &&
           load_list(kShapeDataTag, first.data) == load_list(kShapeDataTag, second.data);
}

bool EGraphicsPath::LoadShape(int16_t shape) {
    SHAPEDEF definition;
    if (definition.LoadShapeDef(shape)) return LoadShape(definition);
    Reset();
    return false;
}

bool EGraphicsPath::LoadShape(const SHAPEDEF& definition) {
    Reset();
    for (int32_t word : load_list(kShapeInstructionsTag, definition.instructions)) {
        if (word == 0) break;
        if (uint16_t(word) != kNothing) instructions.AddItem(instruction_of(word));
    }
    const bool is_old = std::ranges::any_of(
        instructions, [](const PATHINST& inst) { return inst.version < PATHINST::kCurrentVersion; });
    const int32_t n = instructions.count() == 0 ? -1 : renumber();
    if (n < 0) {
        Reset();
        return false;
    }
    std::vector<int32_t> words = load_list(kShapeDataTag, definition.data);
    words.resize(n);
    for (int32_t word : words) values.AddItem(PATHDATA(word));
    Append_End();
    shape_type = definition.shape_type;
    if (is_old) ConvertPath();
    for (const PATHINST& inst : instructions)
        for (int i = 0; i < PathDistanceCount(inst.code); ++i) {
            PATHDATA& value = values[inst.data + i];
            value = within_limits(OVPU(value.whole)).value;
        }
    return true;
}

int16_t EGraphicsPath::SaveShape(int16_t shape) const {
    std::vector<int32_t> code, data;
    for (int32_t i = 0, n = CountShapeInstructions(); i < n; ++i) {
        const PATHINST& inst = instructions[i];
        code.push_back(word_of(inst));
        for (int v = 0; v < inst.count; ++v) {
            int32_t word = values[inst.data + v].whole;
            if (StartsPathLevel(inst.code) && v == kPathStartRotation) {
                EROTATION rotation(word);
                rotation.ConvertRotationToOld();
                word = rotation.stored();
            }
            data.push_back(word);
        }
    }
    if (!code.empty()) code.push_back(0);

    SHAPEDEF definition;
    if (shape == 0) {
        shape = SHAPEDEF::GetNewShapeID();
    } else {
        definition.LoadShapeDef(shape);
    }
    const SHAPEDEF before = definition;
    const auto list_for = [](int16_t tag, uint16_t now, const std::vector<int32_t>& words) {
        return words.empty() ? uint16_t(0) : now != 0 ? now : new_list(tag);
    };
    definition.instructions = list_for(kShapeInstructionsTag, before.instructions, code);
    definition.data = list_for(kShapeDataTag, before.data, data);
    definition.shape_type = int16_t(shape_type);
    if (shape <= 0 || (!code.empty() && definition.instructions == 0) ||
        (!data.empty() && definition.data == 0))
        return 0;

    if (before.instructions && code.empty()) DeleteOthersMultiple(kShapeInstructionsTag, before.instructions);
    if (before.data && data.empty()) DeleteOthersMultiple(kShapeDataTag, before.data);
    if (!code.empty()) save_list(kShapeInstructionsTag, definition.instructions, code);
    if (!data.empty()) save_list(kShapeDataTag, definition.data, data);
    return definition.SaveShapeDef(shape) ? shape : 0;
}

// ---- older documents

// Line widths and dashes had units of their own, and a gap below 0 asked for dots.
static void convert(PATHINST& inst, PATHDATA* v) {
    if (inst.version >= PATHINST::kCurrentVersion) return;
    inst.version = PATHINST::kCurrentVersion;
    switch (inst.code) {
        case kPathDash: {
            const int32_t dash = scaled(v[0].whole, 4, 100), gap = scaled(v[1].whole, 4, 100);
            const bool dotted = v[1].whole < 0;
            const bool solid = dash == 0 || gap == 0;
            v[0] = dotted || solid ? 18 : dash;
            v[1] = dotted ? -1 : solid ? 0 : gap;
            break;
        }
        case kPathOldLineWidth:
            inst.code = kPathLineWidth;
            v[0] = scaled(v[0].whole, 256, 100);
            break;
        case kPathToFigureStart:
            inst.code = kPathToOrigin;
            break;
    }
}

void EGraphicsPath::ConvertPath() {
    for (int32_t i = 0; i < CountShapeInstructions(); ++i) convert(instructions[i], GetPathData(i));
    if (CountShapeInstructions() == 0 || StartsPathLevel(instructions[0].code)) return;
    if (InsertPathInst(0, {.code = kPathObject, .count = kPathStartValues}) < 0) return;
    std::ranges::copy(start_values(0, 0, {}, kPathFullScale, kPathFullScale), GetPathData(0));
}
