#include "engine/files/conversion/old_measures.h"

#include "engine/store/document_store.h"

bool LoadOLDMSPEC(int16_t measure, OLDMSPEC& out) {
    const eDocRec* store = FindCurrentStore();
    MeasSpecData data;
    if (!store || !store->measures.load(measure, data)) return false;
    out = {data.width, data.key, data.beats, data.beatDur, data.flags1, data.flags2};
    return true;
}

bool SaveOLDMSPEC(int16_t measure, const OLDMSPEC& record) {
    eDocRec* store = FindCurrentStore();
    MeasSpecData data;
    if (!store || !store->measures.load(measure, data)) return false;
    data.width = record.width;
    data.key = record.key;
    data.beats = record.beats;
    data.beatDur = record.beatDur;
    data.flags1 = record.flags1;
    data.flags2 = record.flags2;
    return store->measures.save(measure, data);
}
