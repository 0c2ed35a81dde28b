#include "engine/files/conversion/early/old_shapes.h"

#include "engine/engraving/expressions/old_expressions.h"
#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/early/shape_steps.h"
#include "engine/graphics/paths/shape_records.h"
#include "engine/records/bits.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/store/tables/details.h"
#include "engine/utility/files/byte_order.h"
#include "engine/utility/files/file_object.h"

using namespace conversion;

namespace {

// Three instructions; one that is 0 ends the record. An instruction has its two letters in the low half, and
// how many values it takes above them.
struct Instructions {
    uint32_t words[3] = {};
};
struct Values {
    int32_t words[3] = {};
};

constexpr uint32_t instruction(const char (&letters)[3], uint32_t values) {
    return 2u << 24 | values << 16 | uint32_t(letters[0]) << 8 | uint32_t(letters[1]);
}

bool has_instructions(int16_t tag, uint16_t list) {
    Instructions first;
    return list && LoadOther(tag, list, 0, &first) && first.words[0] != 0;
}

// The number of a new list with these records, 0 without any.
template <class Record>
uint16_t new_list(int16_t tag, const std::vector<Record>& records) {
    const uint16_t list = records.empty() ? uint16_t(0) : free_number(tag);
    if (list) save_records(tag, list, records);
    return list;
}
uint16_t copy_list(int16_t from_tag, uint16_t from, int16_t tag, ShapeCopies& copies) {
    const auto length = size_t(CountOtherIncis(from_tag, from));
    if (from == 0 || length > copies.records_left) return 0;
    copies.records_left -= length;
    return new_list(tag, records_of(from_tag, from));
}

}  // namespace

void ConvertSHAPEDEFBoundBox(OLDSHAPEDEF& shape) {
    if (shape.instructions || shape.left >= shape.right || shape.top <= shape.bottom) return;
    constexpr int32_t kUnset = INT32_MIN, kLargest = INT32_MAX;
    shape.instructions = new_list<Instructions>(
        kShapeInstructionsTag, {{{instruction("so", 11), instruction("lw", 1), instruction("re", 2)}},
                                {{instruction("st", 0), 0, 0}}});
    shape.data = new_list<Values>(kShapeDataTag, {{{shape.left, shape.top, kLargest}},
                                                  {{kUnset, kUnset, kLargest}},
                                                  {{1000, 1000, 0}},
                                                  {},
                                                  {{shape.right - shape.left, shape.bottom - shape.top, 0}}});
}

void ConvertSHAPEDEF_Tmx30a1(Conversion&) {
    ShapeCopies copies;
    for (eOtherKey key; key.SweepOthers(kShapeTag); key.inci = kAfterLastInci) {
        OLDSHAPEDEF old;
        LoadOther(kShapeTag, key.cmper, 0, &old);
        if (has_instructions(kOldShapeInstructionsTag, old.instructions)) {
            old.instructions =
                copy_list(kOldShapeInstructionsTag, old.instructions, kShapeInstructionsTag, copies);
            old.data = copy_list(kOldShapeDataTag, old.data, kShapeDataTag, copies);
        } else {
            old.instructions = old.data = 0;
            ConvertSHAPEDEFBoundBox(old);
        }
        SHAPEDEF shape;
        shape.instructions = old.instructions;
        shape.data = old.data;
        SaveOther(kShapeTag, key.cmper, 0, &shape);
    }
    SweepDeleteOthers(kOldShapeInstructionsTag);
    SweepDeleteOthers(kOldShapeDataTag);
}

// Stems named a shape; one that is gone is none.
void ConvertShapeReferences_Tmx30a1(Conversion&) {
    struct Reference {
        int16_t shape, reserved, horz, vert, reserved2;
    };
    for (const int16_t tag : {kCustomUpStemTag, kCustomDownStemTag})
        change_details<Reference>(tag, [](Reference& stem) {
            stem = {SHAPEDEF::Exist(stem.shape) ? stem.shape : int16_t(0), 0, stem.horz, stem.vert, 0};
        });
}

// ---- Shape expressions

namespace {

enum OldExpressionFlag : uint16_t {
    kHasBrackets = 0x0200,  // instead of a shape
    kFillsPaths = 0x0400,
    kCurvesAreSlurs = 0x4000,
    kSetsLineWidth = 0x8000,
    kChangesDrawing = kFillsPaths | kCurvesAreSlurs | kSetsLineWidth,
};

void make_own_shape(ShapeExprDefPreR9& expression, int16_t number, ShapeCopies& copies) {
    SHAPEDEF shape;
    if (!shape.LoadShapeDef(int16_t(expression.shape))) {
        expression.shape = 0;
        return;
    }
    if (expression.flags & kHasOwnShape || !has_instructions(kShapeInstructionsTag, shape.instructions))
        return;
    const int16_t own = SHAPEDEF::GetNewShapeID();
    if (own == 0) return;
    auto data = records_of<Values>(kShapeExpressionTag, uint16_t(number));  // behind the definition
    if (!data.empty()) data.erase(data.begin());
    for (Values& record : data)
        for (int32_t& value : record.words)
            if (copies.reversed) value = reversed_bytes(value);
    shape.instructions = copy_list(kShapeInstructionsTag, shape.instructions, kShapeInstructionsTag, copies);
    shape.data = data.empty() ? copy_list(kShapeDataTag, shape.data, kShapeDataTag, copies)
                              : new_list(kShapeDataTag, data);
    shape.SaveShapeDef(own);
    expression.shape = uint16_t(own);
    DeleteOthersMultiple(kShapeExpressionTag, uint16_t(number));
}

void replace(uint32_t& word, const char (&letters)[3]) {
    word = (word & 0x7FFF0000) | (instruction(letters, 0) & 0xFFFF);
}

void change_drawing(uint16_t list, uint16_t flags) {
    std::vector<Instructions> records = records_of<Instructions>(kShapeInstructionsTag, list);
    bool has_slurs = false;
    for (Instructions& record : records)
        for (uint32_t& word : record.words) {
            const uint32_t letters = word & 0xFFFF;
            if (letters == 0) break;
            if (letters == (instruction("cv", 0) & 0xFFFF) && flags & kCurvesAreSlurs) {
                replace(word, "sl");
                has_slurs = true;
            } else if (letters == (instruction("st", 0) & 0xFFFF) && (has_slurs || flags & kFillsPaths)) {
                replace(word, "fs");
            }
        }
    if (flags & kSetsLineWidth)
        records.insert(records.begin(), {{instruction("wo", 0), instruction("nu", 0), instruction("nu", 0)}});
    save_records(kShapeInstructionsTag, list, records);
}

}  // namespace

void ConvertShapeExprDefRecord_Tmx30a1(ShapeExprDefPreR9 expression, int16_t number, ShapeCopies& copies) {
    expression.dropped = 0;
    if (!(expression.flags & kHasBrackets)) {
        make_own_shape(expression, number, copies);
        SHAPEDEF shape;
        if (expression.flags & kChangesDrawing && shape.LoadShapeDef(int16_t(expression.shape)) &&
            copies.changed.insert(shape.instructions).second)
            change_drawing(shape.instructions, expression.flags);
        expression.flags = uint16_t((expression.flags & ~kChangesDrawing) | kHasOwnShape);
    }
    expression.SaveShapeExpression(number);
}

void ConvertShapeExprDefs_Tmx30a1(Conversion& conversion) {
    ShapeCopies copies;
    copies.reversed = conversion.file.swapped;
    for (eOtherKey key; key.SweepOthers(kShapeExpressionTag); key.inci = kAfterLastInci)
        ConvertShapeExprDefRecord_Tmx30a1(ShapeExprDefPreR9(int16_t(key.cmper)), int16_t(key.cmper), copies);
}
