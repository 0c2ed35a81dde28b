// Drawn shapes and smart shapes.
#include <array>
#include <vector>

#include "app/plugins/records/general_kinds.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/graphics/paths/shape_records.h"
#include "engine/records/tags.h"
#include "engine/score/marks/smart_shape.h"
#include "engine/score/marks/smart_shape_fields.h"
#include "engine/score/stored_words.h"
#include "engine/store/tables/others.h"
#include "engine/store/tags.h"

namespace {

class ShapeRecords : public RecordKind {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        EGraphicsPath path;
        if (!path.LoadShape(number(call))) return false;
        const int32_t instructions = path.instructions.count(), values = path.values.count();
        reply.put(PXShape{path.shape_type,
                          path.origin.x,
                          path.origin.y,
                          path.bounds.left.value,
                          path.bounds.top.value,
                          path.bounds.right.value,
                          path.bounds.bottom.value,
                          path.horizontal_scale,
                          path.vertical_scale,
                          path.IsFloat(),
                          {},
                          int32_t(sizeof(PXShape)),
                          int32_t(sizeof(PXShape) + size_t(instructions) * sizeof(PXShapeInstruction)),
                          instructions,
                          values});
        for (const PATHINST& one : path.instructions)
            reply.put(PXShapeInstruction{one.code, one.version, one.count, one.data, one.flags});
        for (const PATHDATA& one : path.values) reply.put(PXShapeValue{one.real, one.whole, one.is_float, 0});
        return true;
    }

    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        EGraphicsPath path;
        return number(call) > 0 && given.is_given() && take(path, given) && path.SaveShape(number(call));
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        EGraphicsPath path;
        if (!take(path, given)) return false;
        const int16_t wanted = call.id.other.number == plugins::kNewNumber ? int16_t(0) : number(call);
        call.id.other.number = uint16_t(path.SaveShape(wanted));
        return call.id.other.number != 0;
    }
    bool Step(const RecordCall& call, bool forward) const override {
        return plugins::step_to_next_number(call, forward);
    }
    bool is_read_by_steps() const override { return false; }
    bool always_tells_size() const override { return false; }

    static int16_t number(const RecordCall& call) { return int16_t(call.id.other.number); }

    static bool take(EGraphicsPath& path, const GivenRecord& given) {
        if (!given.is_given()) return true;
        PXShape shape;
        if (!given.take(shape) || shape.instruction_count < 0 || shape.value_count < 0) return false;
        const uint64_t values_at =
            sizeof shape + uint64_t(shape.instruction_count) * sizeof(PXShapeInstruction);
        if (values_at + uint64_t(shape.value_count) * sizeof(PXShapeValue) > given.bytes().size())
            return false;

        std::vector<PATHINST> instructions(size_t(shape.instruction_count));
        std::vector<PATHDATA> values(size_t(shape.value_count));
        size_t at = sizeof shape;
        for (PATHINST& one : instructions) {
            PXShapeInstruction from;
            given.take(from, at), at += sizeof from;
            one = {from.code, from.version, from.count, from.first, from.flags};
        }
        for (PATHDATA& one : values) {
            PXShapeValue from;
            given.take(from, at), at += sizeof from;
            one = from.is_float ? PATHDATA(from.fraction) : PATHDATA(from.whole);
        }
        path.shape_type = shape.kind;
        return path.InsertInstructionList(instructions.data(), shape.instruction_count, values.data(),
                                          shape.value_count);
    }
};

class SmartShapeRecords : public NumberedRecords {
    static constexpr size_t kWords = sizeof(PXSmartShape) / sizeof(uint16_t);

    bool Load(const RecordCall& call, RecordReply& reply) const override {
        if (call.id.other.place != 0) return false;
        SMARTSHAPE shape;
        const bool found = shape.Load(call.id.other.number);
        if (!found && !reply.asks_for_size()) return false;
        for (int16_t* tag : {&shape.startLyricTag, &shape.endLyricTag})
            if (*tag) *tag = NewToOldDetailTag(*tag);
        reply.put(ToStoredWords<kWords>(shape, kSmartShapeFields));
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        std::array<uint16_t, kWords> words;
        SMARTSHAPE shape;
        if (call.id.other.place != 0 || !call.id.other.number || !given.take(words)) return false;
        if (given.is_given()) FromStoredWords<kWords>(words, shape, kSmartShapeFields);
        for (int16_t* tag : {&shape.startLyricTag, &shape.endLyricTag})
            if (*tag) *tag = OldToNewDetailTag(*tag);
        shape.Save(call.id.other.number);
        return SMARTSHAPE::Exist(call.id.other.number);
    }
    bool Delete(const RecordCall& call) const override {
        return SMARTSHAPE::DeleteSmartShape(call.id.other.number);
    }
    bool Step(const RecordCall& call, bool forward) const override {
        return step_number<uint16_t>(call, forward, SMARTSHAPE::Sweep);
    }
    int NewNumber() const override { return SMARTSHAPE::NewSmartShapeNum(); }
};

const RecordsOf<ShapeRecords> kShapeRecords{PX_SHAPE};
const RecordsOf<SmartShapeRecords> kSmartShapeRecords{uint32_t(kSmartShapeTag)};

}  // namespace
