#include "engine/score/frames/frame_records.h"

#include "engine/records/tags.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

bool FRAMESPEC::LoadFrameSpec(uint16_t frame, int16_t inci, int16_t* count) {
    return LoadOther(kFrameTag, frame, inci, this, count);
}
bool FRAMESPEC::SaveFrameSpec(uint16_t frame, int16_t inci) const {
    return SaveOther(kFrameTag, frame, inci, this);
}

bool FRAMEATTS::Load(uint16_t frame) { return LoadOther(kFrameAttributesTag, frame, 0, this); }
bool FRAMEATTS::Save(uint16_t frame) const { return SaveOther(kFrameAttributesTag, frame, 0, this); }

void DeleteFrameRecords(uint16_t frame) {
    DeleteOthersMultiple(kFrameTag, frame);
    DeleteOthersMultiple(kFrameAttributesTag, frame);
    SweepDeleteDetails(kMirrorNotesTag, frame);
}
