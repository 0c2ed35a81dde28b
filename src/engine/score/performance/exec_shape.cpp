#include "engine/score/performance/exec_shape.h"

#include "engine/records/tags.h"
#include "engine/score/asks.h"
#include "engine/score/marks/definition_numbers.h"
#include "engine/store/notices.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"

bool EXECSHAPE::LoadExecShape(int16_t number) { return LoadOther(kExecShapeTag, uint16_t(number), 0, this); }

void EXECSHAPE::SaveExecShape(int16_t number) const {
    if (number <= 0) return;
    // A tempo mark may follow it.
    if (EXECSHAPE before; before.LoadExecShape(number) && before != *this) notices::times_changed(false);
    SaveOther(kExecShapeTag, uint16_t(number), 0, this);
}

bool EXECSHAPE::ExistExecShape(int16_t number) { return ExistOther(kExecShapeTag, uint16_t(number)); }

bool EXECSHAPE::SweepExecShape(int16_t& number) {
    eOtherKey key{kExecShapeTag, uint16_t(number), kAfterLastInci};
    if (!key.SweepOthers(kExecShapeTag) || key.cmper > INT16_MAX) return false;
    number = int16_t(key.cmper);
    return true;
}

int16_t EXECSHAPE::GetNewExecShapeCmper() {
    return int16_t(GetNewOthersCmper(kExecShapeTag, 1, INT16_MAX, true));
}

bool EXECSHAPE::DeleteExecShape(int16_t number) {
    return DeleteDefinitionRecords(kExecShapeTag, uint16_t(number));
}

bool EXECSHAPE::Move(int16_t from, int16_t to) {
    return MoveDefinitionRecords(kExecShapeTag, uint16_t(from), uint16_t(to));
}

void EXECSHAPE::DeleteLibraryElementAndClose(int16_t number) {
    DeleteExecShape(number);
    CloseDefinitionGap(kExecShapeTag, uint16_t(number));
}

int16_t EXECSHAPE::DuplicateExecShape(int16_t number) {
    EXECSHAPE copy;
    const int16_t to = GetNewExecShapeCmper();
    if (!to || !copy.LoadExecShape(number)) return 0;
    copy.shape = DuplicateStoredShape(copy.shape);
    copy.SaveExecShape(to);
    if (copy.has(kHasSampleList)) CopyOthers(kExecShapeListTag, uint16_t(number), uint16_t(to));
    return to;
}

bool EXECSHAPE::IsEquivalent(const EXECSHAPE& a, const EXECSHAPE& b) {
    EXECSHAPE settings = a;
    settings.shape = b.shape;
    return settings == b && (a.shape == b.shape || ShapesLookAlike(a.shape, b.shape));
}

bool EXECSHAPE::PlayAlike(int16_t a, int16_t b) {
    if (a == b) return true;
    EXECSHAPE one, other;
    return one.LoadExecShape(a) && other.LoadExecShape(b) && IsEquivalent(one, other) &&
           (!one.has(kHasSampleList) || strip_sample(a) == strip_sample(b));
}

void EXECSHAPE::ReverseBytes() { reverse_words(*this); }

void EXECLIST::SaveExecList(int16_t number) const {
    DeleteOthersMultiple(kExecShapeListTag, uint16_t(number));
    if (samples[0]) SaveOther(kExecShapeListTag, uint16_t(number), 0, this);
}

std::vector<int16_t> strip_sample(int16_t number, int16_t most) {
    return LoadTwobyteList(kExecShapeListTag, uint16_t(number), 0, size_t(std::max<int>(most, 0)));
}
