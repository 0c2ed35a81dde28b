#include "engine/graphics/display_list.h"

#include <algorithm>

#include "engine/graphics/colors.h"
#include "engine/graphics/gstate.h"

DISPLIST* DISPLIST::pCurrentRecordingList = nullptr;

DLDATA_MARKER_OBJECT::DLDATA_MARKER_OBJECT(DISPLIST_INSTRUCTION kind, int16_t staff, int16_t measure,
                                           int16_t layer)
    : DLDATA(kind), color(OrvenaColor()), staff(staff), measure(measure), layer(layer) {
    const GState& s = GState::CurGState;
    scaling = {s.horizontal_scaling, s.vertical_scaling, s.document_scaling};
}

OBJECT_MARKER_ADDER::OBJECT_MARKER_ADDER(DISPLIST_INSTRUCTION kind, uint32_t id, int16_t staff,
                                         int16_t measure, int16_t layer)
    : id_(id) {
    DISPLIST::AddToDisplayList(DLDATA_MARKER_OBJECT(kind, staff, measure, layer), &id_);
}

OBJECT_MARKER_ADDER::~OBJECT_MARKER_ADDER() { DISPLIST::AddToDisplayList(DLDATA_MARKER_END()); }

DISPLIST::~DISPLIST() {
    if (pCurrentRecordingList == this) pCurrentRecordingList = nullptr;
}

void DISPLIST::NewList() {
    if (pCurrentRecordingList == this) pCurrentRecordingList = nullptr;
    records_.clear();
    objects_.clear();
    open_.clear();
    last_id_ = 0;
    scale_ = 0;
    mode_ = kIdle;
    modified_ = false;
}

void DISPLIST::StartRecording(int32_t scale) {
    if (pCurrentRecordingList) return;
    pCurrentRecordingList = this;
    mode_ = kRecording;
    if (records_.empty()) scale_ = scale;
    modified_ = false;
}

bool DISPLIST::StopRecording() {
    pCurrentRecordingList = nullptr;
    mode_ = kIdle;
    return modified_;
}

uint32_t DISPLIST::GetNextObjectID() {
    if (++last_id_ == 0) last_id_ = 1;
    return last_id_;
}

int32_t DISPLIST::Add(const DLDATA& record, uint32_t* id) {
    if (mode_ != kRecording || GState::CurGState.bounds_only) return -1;
    const bool selected = id && *id != 0 && DeleteObject(*id);
    const int32_t offset = GetDispListSize();
    records_.push_back(record.Clone());
    if (record.code == DL_MARKER_END && !open_.empty()) {
        open_.back().end = offset;
        objects_.push_back(open_.back());
        open_.pop_back();
    } else if (record.code >= DLOBJ_FIRST) {
        DLDATA& mark = *records_.back();
        const uint32_t next = GetNextObjectID();
        mark.id = id && *id != 0 ? *id : next;
        mark.selected = selected;
        if (id) *id = mark.id;
        open_.push_back({record.code, mark.id, offset, -1});
    }
    modified_ = true;
    return offset;
}

// The objects around it become shorter, those inside go with it, those after it move up.
bool DISPLIST::DeleteObject(uint32_t id) {
    const auto found = std::ranges::find(objects_, id, &ObjInfo::id);
    if (found == objects_.end()) return false;
    const ObjInfo gone = *found;
    const int32_t count = gone.end - gone.start + 1;
    const bool selected = records_[gone.start]->selected;
    records_.erase(records_.begin() + gone.start, records_.begin() + gone.end + 1);
    std::erase_if(objects_, [&](const ObjInfo& o) { return o.start >= gone.start && o.start < gone.end; });
    for (std::vector<ObjInfo>* list : {&objects_, &open_}) {
        for (ObjInfo& o : *list) {
            if (o.start > gone.end) o.start -= count;
            if (o.end > gone.end) o.end -= count;
        }
    }
    modified_ = true;
    return selected;
}
