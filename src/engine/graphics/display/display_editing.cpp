#include <algorithm>
#include <unordered_set>

#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/display/display_list.h"
#include "engine/graphics/fonts/text_run.h"

using namespace display_list;

// ---- finding

bool DISPLIST::GetObjectInfo(uint32_t id, ObjInfo& object) const {
    const int32_t found = objects_.find(id);
    if (found >= 0) object = objects_[found];
    return found >= 0;
}

uint32_t DISPLIST::GetParentObject(int16_t staff, int16_t measure, int16_t layer, ObjInfo& object) const {
    const int32_t found = measure == 0 ? -1 : objects_.find(staff, measure, std::max<int16_t>(layer, -1));
    if (found < 0) return 0;
    object = objects_[found];
    return object.id;
}

int32_t DISPLIST::FindMeasMarkerObjectOffset(int16_t measure) const {
    const int32_t found = objects_.find(0, measure, -1);
    return found < 0 ? -1 : objects_[found].start;
}

int32_t DISPLIST::FindInstMeasMarkerObjectOffset(int16_t staff, int16_t measure) const {
    const int32_t found = objects_.find(staff, measure, -1);
    return found < 0 ? -1 : objects_[found].start;
}

void DISPLIST::GetObjectIDList(int32_t from, int32_t to, std::vector<uint32_t>& ids) const {
    if (to <= 0) to = GetDispListSize();
    for (const ObjInfo& object : objects_.all())
        if (object.id && object.start >= from && object.start < to) ids.push_back(object.id);
}

// ---- selecting

bool DISPLIST::set_selected(uint32_t id, bool selected) {
    if (id != 0) {
        const int32_t found = objects_.find(id);
        if (found >= 0) objects_[found].selected = selected;
        return found >= 0;
    }
    for (ObjInfo& object : objects_.all()) object.selected = selected;
    return !objects_.empty();
}

bool DISPLIST::SelectObjectAtOffset(int32_t offset) {
    if (offset < 0 || offset >= GetDispListSize()) return false;
    const Record& mark = records_[offset];
    if (mark.kind != Kind::kBegin || mark.data == Record::kOpen) return false;
    objects_[int32_t(mark.data)].selected = true;
    return true;
}

std::vector<ObjInfo> DISPLIST::selected_objects(int32_t first, int32_t last) const {
    std::vector<ObjInfo> all;
    for (const ObjInfo& object : objects_.all())
        if (object.id && object.selected && object.start >= first && object.end <= last)
            all.push_back(object);
    std::ranges::sort(all, {}, &ObjInfo::start);
    int32_t end = -1;
    std::erase_if(all, [&end](const ObjInfo& object) {
        if (object.end < end) return true;
        end = object.end;
        return false;
    });
    return all;
}

// ---- moving and recolouring

bool DISPLIST::OffsetObject(uint32_t id, DUNIT dx, DUNIT dy, const ECOLOR* color) {
    const int32_t found = objects_.find(id);
    if ((dx == 0 && dy == 0) || found < 0) return false;
    const ObjInfo whole = objects_[found];
    const float scale = float(1 / shown_);
    for (const ObjInfo& object : selected_objects(whole.start, whole.end)) {
        move(object, float(dx) * scale, -float(dy) * scale);
        if (color) recolor(object, *color);
    }
    return true;
}

// In dots of the list, y upwards. Clips that the object sets for itself go with it.
void DISPLIST::move(const ObjInfo& object, float dx, float dy) {
    const int32_t clip_around = states_[records_[object.start].state].clip;
    std::unordered_set<int32_t> clips;
    const auto dots = [this](float percent) {  // for each OVPU
        return percent < 0 ? 1 : float(double(dots_per_inch_) * percent / 28800);
    };
    for (int32_t i = object.start + 1; i < object.end; ++i) {
        const Record& record = records_[i];
        if (record.kind == Kind::kNone || record.kind == Kind::kBegin || record.kind == Kind::kEnd) continue;
        boxes_[i].move(dx, dy);
        const State& state = states_[record.state];
        const float x = dx / dots(state.horizontal);
        const float y = dy / dots(state.vertical);
        const auto shift = [x, y](FPOINT& p) { p = {p.x + x, p.y + y}; };
        switch (record.kind) {
            case Kind::kLine:
                shift(at<LineData>(record)->from);
                shift(at<LineData>(record)->to);
                break;
            case Kind::kFigure: {
                FPOINT* points = at<FPOINT>(record, sizeof(FigureData));
                std::for_each_n(points, at<FigureData>(record)->points, shift);
                break;
            }
            case Kind::kText:
                shift(at<TextData>(record)->at);
                break;
            case Kind::kGraphic:
                shift(at<Moved<DLDATA_XGRAPHIC>>(record)->by);
                break;
            case Kind::kIcon:
                shift(at<Moved<DLDATA_ICON>>(record)->by);
                break;
            default:  // the paper stays where it is
                break;
        }
        for (int32_t clip = state.clip; clip >= 0 && clip != clip_around; clip = clips_[clip].around)
            if (clips.insert(clip).second) clips_[clip].box.move(dx, dy);
    }
    index_.changed_from(object.start);
}

// Each object has one colour of its own, that of its first drawing; what it draws in others keeps them.
void DISPLIST::recolor(const ObjInfo& object, const ECOLOR& color) {
    std::vector<const ECOLOR*> own;  // of the objects around the record
    const std::vector<State> before = states_;
    for (int32_t i = object.start; i <= object.end; ++i) {
        Record& record = records_[i];
        switch (record.kind) {
            case Kind::kNone:
                break;
            case Kind::kBegin:
                if (record.data != Record::kOpen) own.push_back(nullptr);
                break;
            case Kind::kEnd:
                if (!own.empty()) own.pop_back();
                break;
            default:
                if (own.empty()) break;
                State state = before[record.state];
                if (!own.back()) own.back() = &before[record.state].color;
                if (state.color != *own.back()) break;
                state.color = color;
                const auto found = std::ranges::find(states_, state);
                record.state = uint32_t(found - states_.begin());
                if (found == states_.end()) states_.push_back(state);
                break;
        }
    }
}

// ---- deleting

bool DISPLIST::DeleteObject(uint32_t id) {
    if (id == 0) {
        for (int32_t object = 0; object < int32_t(objects_.all().size()); ++object)
            if (objects_[object].id) erase(object);
        return false;
    }
    const int32_t found = objects_.find(id);
    if (found < 0) return false;
    const bool selected = objects_[found].selected;
    erase(found);
    return selected;
}

void DISPLIST::DeleteSelectedObjects() {
    for (const ObjInfo& object : selected_objects(0, GetDispListSize())) DeleteObject(object.id);
}

// Its records stay as gaps, so that all offsets hold while a page is drawn.
void DISPLIST::erase(int32_t number) {
    const ObjInfo object = objects_[number];
    for (int32_t i = object.start; i <= object.end; ++i) {
        Record& record = records_[i];
        if (record.kind == Kind::kNone) continue;
        if (record.kind == Kind::kBegin && record.data != Record::kOpen)
            objects_.remove(int32_t(record.data));
        record = {};
        boxes_[i] = {};
        ++deleted_;
    }
    index_.changed_from(object.start);
    modified_ = true;
}

size_t DISPLIST::size_of(const Record& record) {
    switch (record.kind) {
        case Kind::kLine:
            return sizeof(LineData);
        case Kind::kFigure: {
            const FigureData& figure = *at<FigureData>(record);
            return sizeof(FigureData) + figure.points * sizeof(FPOINT) + figure.verbs;
        }
        case Kind::kText:
            return sizeof(TextData) + at<TextData>(record)->characters * sizeof(GlyphRun::Character);
        case Kind::kGraphic:
            return sizeof(Moved<DLDATA_XGRAPHIC>);
        case Kind::kIcon:
            return sizeof(Moved<DLDATA_ICON>);
        case Kind::kPaper:
            return 2 * sizeof(Box);
        default:
            return 0;
    }
}

void DISPLIST::compact() {
    constexpr int32_t kFew = 256;
    if (mode_ == kRecording || deleted_ < kFew || deleted_ < GetDispListSize() / 4) return;
    const std::vector<int32_t> numbers = objects_.compact();
    std::vector<int32_t> offsets(records_.size());
    std::vector<std::byte> bytes;
    int32_t next = 0;
    for (int32_t i = 0; i < GetDispListSize(); ++i) {
        Record record = records_[i];
        offsets[i] = next;
        if (record.kind == Kind::kNone) continue;
        if (record.kind == Kind::kBegin || record.kind == Kind::kEnd) {
            if (record.data != Record::kOpen) record.data = uint32_t(numbers[record.data]);
        } else {
            const std::byte* from = &bytes_[record.data];
            const size_t size = (size_of(record) + 3) / 4 * 4;
            record.data = uint32_t(bytes.size());
            bytes.insert(bytes.end(), from, from + size);
        }
        records_[next] = record;
        boxes_[next++] = boxes_[i];
    }
    records_.resize(next);
    boxes_.resize(next);
    bytes_ = std::move(bytes);
    index_.changed_from(0);
    deleted_ = 0;
    for (std::vector<ObjInfo>* objects : {&objects_.all(), &open_}) {
        for (ObjInfo& object : *objects) {
            object.start = offsets[object.start];
            if (object.end >= 0) object.end = offsets[object.end];
        }
    }
}

// ---- moving into another object

bool DISPLIST::MoveObjectIntoParentObject(uint32_t id, int16_t staff, int16_t measure, int16_t layer) {
    return MoveObjectsIntoParentObjects({{id, staff, measure, layer}});
}

bool DISPLIST::MoveObjectsIntoParentObjects(const std::vector<Adoption>& adoptions) {
    std::vector<Move> moves;
    for (const auto& [id, staff, measure, layer] : adoptions) {
        ObjInfo object, parent;
        if (!GetObjectInfo(id, object) || !GetParentObject(staff, measure, layer, parent)) continue;
        const bool within = object.start > parent.start && object.end < parent.end;
        const bool around = object.start <= parent.start && object.end >= parent.end;
        if (within || around) continue;
        moves.push_back({object.start, object.end, parent.end});
    }
    return reorder(std::move(moves));
}

void DISPLIST::MoveObjectsIntoObject(const std::vector<uint32_t>& ids, uint32_t parent, bool below) {
    std::vector<Move> moves;
    for (const uint32_t id : ids)
        if (ObjInfo object, around; GetObjectInfo(id, object) && GetObjectInfo(parent, around))
            moves.push_back({object.start, object.end, below ? around.start + 1 : around.end});
    reorder(std::move(moves));
}

void DISPLIST::ReplaceObjects(const std::vector<Replacement>& replacements) {
    std::vector<Move> moves;
    for (const auto& [id, old] : replacements) {
        ObjInfo object, before;
        if (id == old || !GetObjectInfo(id, object) || !GetObjectInfo(old, before)) continue;
        moves.push_back({object.start, object.end, before.start});
        DeleteObject(old);
    }
    reorder(std::move(moves));
}

bool DISPLIST::reorder(std::vector<Move> moves) {
    if (moves.empty()) return false;
    int32_t first = GetDispListSize(), last = 0;
    for (const Move& move : moves) {
        first = std::min({first, move.start, move.before});
        last = std::max({last, move.end + 1, move.before + 1});
    }

    // The new offset of each record from `first` to `last`.
    constexpr int32_t kStays = 0, kLeaves = -1;
    std::vector<int32_t> offsets(size_t(last - first), kStays);
    const auto offset_of = [&](int32_t old) -> int32_t& { return offsets[size_t(old - first)]; };
    std::vector<int32_t> order;
    for (const Move& move : moves) std::fill_n(&offset_of(move.start), move.end + 1 - move.start, kLeaves);
    std::ranges::stable_sort(moves, {}, &Move::before);
    auto move = moves.begin();
    for (int32_t i = first; i < last; ++i) {
        for (; move != moves.end() && move->before == i; ++move)
            for (int32_t moved = move->start; moved <= move->end; ++moved) order.push_back(moved);
        if (offset_of(i) == kStays) order.push_back(i);
    }

    const std::vector<Record> records(records_.begin() + first, records_.begin() + last);
    const std::vector<Box> boxes(boxes_.begin() + first, boxes_.begin() + last);
    for (int32_t next = first; const int32_t old : order) {
        records_[next] = records[old - first];
        boxes_[next] = boxes[old - first];
        offset_of(old) = next++;
    }
    for (std::vector<ObjInfo>* objects : {&objects_.all(), &open_})
        for (ObjInfo& object : *objects)
            for (int32_t* offset : {&object.start, &object.end})
                if (*offset >= first && *offset < last) *offset = offset_of(*offset);
    index_.changed_from(first);
    modified_ = true;
    return true;
}
