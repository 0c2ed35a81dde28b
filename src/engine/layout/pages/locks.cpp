#include "engine/layout/pages/locks.h"

#include "engine/records/tags.h"
#include "engine/store/tables/others.h"

FREEZMEAS::FREEZMEAS(int16_t measure) : measure(measure) { Load(measure); }

bool FREEZMEAS::Load(int16_t from) {
    OTHERBLOCK stored;
    if (from <= 0 || !LoadOther(kFrozenMeasuresTag, uint16_t(from), 0, &stored)) return false;
    endMeasure = int16_t(stored.words[0]);
    locked = int16_t(stored.words[1]);
    for (int i = 0; i < 4; ++i) reserved[i] = int16_t(stored.words[i + 2]);
    measure = from;
    return true;
}

void FREEZMEAS::Save(int16_t at, bool lock) {
    locked = lock;
    const OTHERBLOCK stored{{uint16_t(endMeasure), uint16_t(locked), uint16_t(reserved[0]),
                             uint16_t(reserved[1]), uint16_t(reserved[2]), uint16_t(reserved[3])}};
    if (at > 0) SaveOther(kFrozenMeasuresTag, uint16_t(at), 0, &stored);
}

bool FREEZMEAS::Delete(int16_t measure) {
    return measure > 0 && DeleteOthersMultiple(kFrozenMeasuresTag, uint16_t(measure));
}

bool FREEZMEAS::Sweep(int16_t& measure, bool forward) {
    eOtherKey key{kFrozenMeasuresTag, uint16_t(measure), forward ? kAfterLastInci : int16_t(0)};
    const bool found = key.SweepOthers(kFrozenMeasuresTag, 0, forward) && int16_t(key.cmper) > 0;
    if (found) measure = int16_t(key.cmper);
    return found;
}

void KillFrozenMeasures(int16_t first, int16_t last) {
    for (int16_t measure = int16_t(first - 1); FREEZMEAS::Sweep(measure) && measure <= last;)
        FREEZMEAS::Delete(measure);
}

bool FROZENSPLIT::LoadFROZENSPLIT(int16_t system) {
    *this = {};
    return system > 0 && LoadOther(kFrozenSplitTag, uint16_t(system), 0, this) &&
           (firstMeasure || secondMeasure);
}
void FROZENSPLIT::SaveFROZENSPLIT(int16_t system) const {
    if (system > 0) SaveOther(kFrozenSplitTag, uint16_t(system), 0, this);
}
bool FROZENSPLIT::Delete(int16_t system) {
    return system > 0 && DeleteOthersMultiple(kFrozenSplitTag, uint16_t(system));
}
