#include "engine/graphics/paths/shape_path.h"

#include <algorithm>
#include <utility>

#include "engine/graphics/contexts/bounds.h"

static constexpr int32_t kMostValues = INT16_MAX;  // PATHINST::data counts no further
static constexpr int kMostGroups = 64;             // within each other

// ---- queries

int32_t EGraphicsPath::CountShapeInstructions() const {
    const auto end = std::ranges::find(instructions, kPathEnd, &PATHINST::code);
    return int32_t(end - instructions.begin());
}

int32_t EGraphicsPath::CountShapeData(int32_t last) const {
    const int32_t n = CountShapeInstructions();
    if (n == 0) return 0;
    const PATHINST& inst = instructions[last < 0 || last >= n ? n - 1 : last];
    return inst.data + inst.count;
}

const PATHDATA* EGraphicsPath::GetPathData(int32_t index) const {
    const PATHINST* inst = GetPathInst(index);
    return inst ? values.GetItemPtr(inst->data) : nullptr;
}

PATHDATA* EGraphicsPath::GetPathData(int32_t index) {
    return const_cast<PATHDATA*>(std::as_const(*this).GetPathData(index));
}

OVPU EGraphicsPath::GetPathWidth() const {
    return IsEmpty(bounds) ? OVPU(0) : to_ovpu(bounds.right) - to_ovpu(bounds.left);
}

// ---- editing

int32_t EGraphicsPath::InsertPathInst(int32_t index, const PATHINST& instruction) {
    PATHINST inst = instruction;
    if (instructions.count() >= kMostValues || values.count() + inst.count > kMostValues) return -1;
    index = std::clamp(index, 0, instructions.count());
    inst.data = int16_t(index < instructions.count() ? instructions[index].data : values.count());
    instructions.InsertItems(index, 1, &inst);
    values.InsertItems(inst.data, inst.count, nullptr);
    for (PATHINST* after = &instructions[index] + 1; after != instructions.end(); ++after)
        after->data = int16_t(after->data + inst.count);
    return index;
}

void EGraphicsPath::DeletePathInst(int32_t index) {
    if (index < 0 || index >= instructions.count()) return;
    const PATHINST gone = instructions[index];
    values.DeleteItems(gone.data, gone.count);
    instructions.DeleteItem(index);
    for (; index < instructions.count(); ++index)
        instructions[index].data = int16_t(instructions[index].data - gone.count);
}

bool EGraphicsPath::AppendPath(const EGraphicsPath& other) {
    EGraphicsPath source = other;
    source.SetPathFloat(is_float_);
    const int32_t own = instructions.count();
    int32_t at = own > 0 && instructions[own - 1].code == kPathEnd ? own - 1 : own;
    for (int32_t i = 0, n = source.CountShapeInstructions(); i < n; ++i, ++at) {
        const PATHINST& inst = source.instructions[i];
        if (InsertPathInst(at, inst) < 0) return false;
        std::copy_n(source.values.storage() + inst.data, inst.count, GetPathData(at));
    }
    return true;
}

int32_t EGraphicsPath::renumber() {
    int32_t n = 0, groups = 0;
    for (PATHINST& inst : instructions) {
        if (inst.code != kPathEnd && inst.count != PathValueCount(inst.code)) return -1;
        if (inst.code == kPathGroup && ++groups > kMostGroups) return -1;
        if (inst.code == kPathGroupEnd) --groups;
        inst.data = int16_t(n);
        n += inst.count;
        if (n > kMostValues) return -1;
    }
    return instructions.count() <= kMostValues ? n : -1;
}

bool EGraphicsPath::InsertInstructionList(const PATHINST* new_instructions, int32_t n,
                                          const PATHDATA* new_values, int32_t m) {
    EGraphicsPath all = *this;
    if (!all.instructions.InsertItems(0, n, new_instructions) || !all.values.InsertItems(0, m, new_values) ||
        all.renumber() != all.values.count())
        return false;
    *this = std::move(all);
    return true;
}

// Which values of an instruction are fractions in a path of floats.
static bool can_be_float(uint16_t code, int value) {
    switch (code) {
        case kPathObject:
        case kPathGroup:
            return value != kPathStartRotation;
        case kPathRepeat:
            return value < 3;
        case kPathMove:
        case kPathLine:
        case kPathCurve:
        case kPathSlur:
        case kPathTie:
        case kPathEllipse:
        case kPathRectangle:
        case kPathGraphic:
        case kPathLineWidth:
        case kPathShade:
        case kPathDash:
            return true;
        default:
            return false;
    }
}

void EGraphicsPath::SetPathFloat(bool on) {
    if (on == is_float_) return;
    is_float_ = on;
    for (const PATHINST& inst : instructions) {
        for (int i = 0; i < inst.count; ++i) {
            PATHDATA& v = values[inst.data + i];
            if (can_be_float(inst.code, i)) v = on ? PATHDATA(float(v.whole)) : PATHDATA(v.whole);
        }
    }
}

// How many points an instruction steps to, one after the other.
static int steps_of(uint16_t code) {
    switch (code) {
        case kPathMove:
        case kPathLine:
            return 1;
        case kPathCurve:
        case kPathSlur:
        case kPathTie:
            return 3;
        default:
            return 0;
    }
}

void EGraphicsPath::SetShapePoint(int32_t index, int32_t point, EFLOAT x, EFLOAT y) {
    const PATHINST* inst = GetPathInst(index);
    if (!inst || point < 0 || 2 * point + 1 >= inst->count) return;
    PATHDATA* moved = GetPathData(index) + 2 * point;
    const float dx = x - moved[0].value(), dy = y - moved[1].value();
    if (dx == 0 && dy == 0) return;
    moved[0] = distance(x);
    moved[1] = distance(y);

    const auto move_back = [&](PATHDATA* next) {
        next[0] = distance(next[0].value() - dx);
        next[1] = distance(next[1].value() - dy);
    };
    if (point + 1 < steps_of(inst->code)) return move_back(moved + 2);
    // The next step of the figure, if it goes on from here.
    for (++index; index < instructions.count(); ++index) {
        const uint16_t code = instructions[index].code;
        if (steps_of(code) > 0) return move_back(GetPathData(index));
        if (code == kPathEnd || StartsPathLevel(code) || EndsPathLevel(code) || code == kPathCloseFigure ||
            code == kPathToOrigin || code == kPathToFigureStart)
            return;
    }
}

EBOUNDRECT EGraphicsPath::Get_st_startGroupOrObject(int32_t start) const {
    const PATHDATA* v = GetPathData(start);
    if (!v) return {};
    const auto edge = [v](int i) { return OFIX(OVPU(v[i].whole)); };
    return {edge(kPathStartLeft), edge(kPathStartTop), edge(kPathStartRight), edge(kPathStartBottom)};
}

void EGraphicsPath::Set_st_startGroupOrObject(int32_t start, const EBOUNDRECT& rect) {
    PATHDATA* v = GetPathData(start);
    if (!v) return;
    const ERECT r = GetRectOVPU(rect);
    const auto edge = [this](OVPU side) { return is_float_ ? PATHDATA(float(side)) : PATHDATA(side.value); };
    v[kPathStartLeft] = edge(r.left);
    v[kPathStartTop] = edge(r.top);
    v[kPathStartRight] = edge(r.right);
    v[kPathStartBottom] = edge(r.bottom);
}

// ---- objects and groups

int32_t EGraphicsPath::GetGroupOrObject(int32_t index) const {
    int32_t depth = 0, outermost = -1;
    for (int32_t i = 0; i < instructions.count() && i <= index; ++i) {
        const uint16_t code = instructions[i].code;
        if (StartsPathLevel(code) && depth++ == 0) outermost = i;
        if (i == index) return outermost;
        if (EndsPathLevel(code) && depth > 0 && --depth == 0) outermost = -1;
    }
    return -1;
}

int32_t EGraphicsPath::GetEndGroupOrObject(int32_t start) const {
    if (start < 0) return -1;
    for (int32_t i = start, depth = 0; i < instructions.count(); ++i) {
        const uint16_t code = instructions[i].code;
        if (StartsPathLevel(code)) ++depth;
        if (EndsPathLevel(code) && --depth <= 0) return i;
    }
    return -1;
}
