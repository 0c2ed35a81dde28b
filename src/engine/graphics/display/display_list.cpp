#include "engine/graphics/display/display_list.h"

#include <cstring>

#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/graphics/fonts/text_run.h"

using namespace display_list;

DISPLIST* DISPLIST::pCurrentRecordingList = nullptr;

DISPLIST* DISPLIST::recording() {
    DISPLIST* list = pCurrentRecordingList;
    return list && list->mode_ == kRecording && !GState::CurGState.bounds_only ? list : nullptr;
}

DISPLIST::~DISPLIST() {
    if (pCurrentRecordingList == this) pCurrentRecordingList = nullptr;
}

void DISPLIST::NewList() {
    if (pCurrentRecordingList == this) pCurrentRecordingList = nullptr;
    // A page is drawn again about as long as it was: the large tables keep their room.
    DISPLIST empty;
    records_.clear(), boxes_.clear(), bytes_.clear();
    empty.records_.swap(records_), empty.boxes_.swap(boxes_), empty.bytes_.swap(bytes_);
    *this = std::move(empty);
}

void DISPLIST::StartRecording(int32_t scale) {
    if (pCurrentRecordingList) return;
    const int32_t dots_per_inch = HardContext().dots_per_inch_x;
    scale = std::max(scale, 1);
    if (records_.empty()) {
        scale_ = scale;
        dots_per_inch_ = dots_per_inch;
    }
    percent_ = float(double(scale_) / scale);
    dots_ = float(double(scale_) / scale * dots_per_inch_ / dots_per_inch);
    dx_ = dy_ = 0;
    clip_ = -1;
    ResumeRecording();
}

void DISPLIST::ResumeRecording() {
    if (pCurrentRecordingList) return;
    pCurrentRecordingList = this;
    mode_ = kRecording;
    shown_ = 1 / dots_;
    modified_ = false;
}

bool DISPLIST::StopRecording() {
    if (pCurrentRecordingList) pCurrentRecordingList->mode_ = kIdle;
    pCurrentRecordingList = nullptr;
    return modified_;
}

// ---- records

namespace {

// The number of a value in a table that holds each once. The latest come again soonest.
template <class T>
uint32_t number_of(std::vector<T>& table, const T& value) {
    for (size_t i = table.size(); i-- > 0;)
        if (table[i] == value) return uint32_t(i);
    table.push_back(value);
    return uint32_t(table.size() - 1);
}

Box box_around(std::span<const FPOINT> points) {
    const GState& s = GState::CurGState;
    Box box;
    for (FPOINT p : points) box.add(s.EFLOATtoHFLOAT_X(p.x), s.EFLOATtoHFLOAT_Y(p.y));
    return box;
}

// Around the text's start. Music characters cover their ink; a text covers its place in the line, and a
// little more for slanted and accented letters.
Box box_around(const GlyphRun& text) {
    if (!text.font->names_glyphs()) {
        const float more = text.size / 8;
        return Box{0, -text.font->descent(text.size), text.width(), text.font->ascent(text.size)}.widen(more);
    }
    const platform::Font font = text.font->font().with_size(text.size);
    Box box;
    for (const GlyphRun::Character& c : text.characters) {
        const platform::Rect ink = font.box(text.font->GetGlyphIndex(c.codes[0]));
        box.add(c.x + float(ink.left), -float(ink.bottom)).add(c.x + float(ink.right), -float(ink.top));
    }
    return box;
}

Box turned(const Box& box, const EROTATION& rotation) {
    if (rotation.IsNullRotation()) return box;
    double cosine, sine;
    rotation.GetCosThetaAndSinTheta(kRotate, cosine, sine);
    Box result;
    for (const float x : {box.left, box.right})
        for (const float y : {box.bottom, box.top})
            result.add(float(x * cosine - y * sine), float(x * sine + y * cosine));
    return result;
}

}  // namespace

uint32_t DISPLIST::state_now() {
    const GState& s = GState::CurGState;
    return number_of(states_, {HardContext().GetHardColor(), s.horizontal_scaling * percent_,
                               s.vertical_scaling * percent_, s.document_scaling * percent_,
                               s.font_scaling * percent_, float(dx_) * dots_, float(dy_) * dots_, clip_});
}

Box DISPLIST::kept(Box on_device) const { return on_device.move(float(dx_), -float(dy_)).scale(dots_); }

int32_t DISPLIST::append(const Record& record, const Box& box) {
    records_.push_back(record);
    boxes_.push_back(kept(box));
    modified_ = true;
    return GetDispListSize() - 1;
}

template <class T>
void DISPLIST::put(const T* items, size_t count) {
    static_assert(std::is_trivially_copyable_v<T> && alignof(T) <= 4);
    const size_t start = bytes_.size(), size = count * sizeof(T);
    bytes_.resize(start + (size + 3) / 4 * 4);
    if (size) std::memcpy(&bytes_[start], items, size);
}

int32_t DISPLIST::AddLine(const EGraphicsContextHard& context, FPOINT from, FPOINT to, EPEN_VMODE mode) {
    const Record record{Kind::kLine, context.GetShouldAntialias(), number_of(pens_, context.pen), state_now(),
                        uint32_t(bytes_.size())};
    const LineData line{from, to, mode};
    put(&line, 1);
    const FPOINT ends[] = {from, to};
    // A pen beside its line reaches as far as it is wide.
    return append(record, box_around(ends).widen(MakeDevicePen(context.pen).width));
}

int32_t DISPLIST::AddFigure(const EGraphicsContextHard& context, const FigureView& figure,
                            FigureStyle style) {
    const Record record{Kind::kFigure, context.GetShouldAntialias(), number_of(pens_, context.pen),
                        state_now(), uint32_t(bytes_.size())};
    const FigureData data{uint32_t(figure.points.size()), uint32_t(figure.verbs.size()), style};
    put(&data, 1);
    put(figure.points.data(), figure.points.size());
    put(figure.verbs.data(), figure.verbs.size());
    Box box = box_around(figure.points);
    if (style.outline) {
        // Where two lines meet at a sharp angle, the corner reaches out by some widths of the pen.
        constexpr float kCorner = 5;
        box.widen(MakeDevicePen(context.pen).width * (figure.points.size() > 2 ? kCorner : 1));
    }
    return append(record, box);
}

int32_t DISPLIST::AddText(const EGraphicsContextHard&, const GlyphRun& text, FPOINT at,
                          const EROTATION& rotation) {
    const Record record{Kind::kText, true, 0, state_now(), uint32_t(bytes_.size())};
    const uint32_t font = number_of(fonts_, {text.font, text.size * dots_, text.encoding, text.lines});
    const TextData data{font, uint32_t(text.characters.size()), at, rotation};
    put(&data, 1);
    for (GlyphRun::Character c : text.characters) {
        c.x *= dots_;
        c.advance *= dots_;
        put(&c, 1);
    }
    const Box place = box_around({&at, 1});
    return append(record, turned(box_around(text), rotation).move(place.left, place.bottom));
}

int32_t DISPLIST::Add(const DLDATA_XGRAPHIC& graphic) {
    const Record record{Kind::kGraphic, true, 0, state_now(), uint32_t(bytes_.size())};
    const Moved<DLDATA_XGRAPHIC> item{graphic, {}};
    put(&item, 1);
    const FPOINT corners[] = {{EFLOAT(graphic.x), EFLOAT(graphic.y)},
                              {EFLOAT(graphic.x + graphic.width), EFLOAT(graphic.y + graphic.height)}};
    return append(record, box_around(corners));
}

int32_t DISPLIST::Add(const DLDATA_ICON& icon) {
    const Record record{Kind::kIcon, true, 0, state_now(), uint32_t(bytes_.size())};
    const Moved<DLDATA_ICON> item{icon, {}};
    put(&item, 1);
    return append(record, Box::everywhere());  // equally large at any scale
}

// Its rectangles are kept from the place of the page, as all other places are.
int32_t DISPLIST::Add(const DLDATA_DRAWPAPER& paper) {
    const Record record{Kind::kPaper, true, 0, state_now(), uint32_t(bytes_.size())};
    const GState& s = GState::CurGState;
    for (const EHRECT& r : {paper.area, paper.paper}) {
        const Box box = kept({float(r.left - s.device_left), float(s.DUNITtoHUNIT_Y(r.bottom)),
                              float(r.right - s.device_left), float(s.DUNITtoHUNIT_Y(r.top))});
        put(&box, 1);
    }
    return append(record, Box::everywhere());
}

int32_t DISPLIST::Add(const DLDATA_SETHARDISPS& displacement) {
    dx_ = displacement.dx;
    dy_ = displacement.dy;
    return GetDispListSize();
}

void DISPLIST::BeginClip(const ERECT& rect) {
    const FPOINT corners[] = {{EFLOAT(rect.left), EFLOAT(rect.top)},
                              {EFLOAT(rect.right), EFLOAT(rect.bottom)}};
    clips_.push_back({kept(box_around(corners)), clip_});
    clip_ = int32_t(clips_.size()) - 1;
}

void DISPLIST::EndClip() {
    if (clip_ >= 0) clip_ = clips_[clip_].around;
}

// ---- marks

OBJECT_MARKER_ADDER::OBJECT_MARKER_ADDER(DISPLIST_INSTRUCTION kind, uint32_t id, int16_t staff,
                                         int16_t measure, int16_t layer)
    : id_(id) {
    DISPLIST* list = DISPLIST::recording();
    begun_ = list;
    if (begun_)
        id_ = list->BeginObject({.code = kind, .id = id, .staff = staff, .measure = measure, .layer = layer});
}

// The list may have died, or another one may record by now.
OBJECT_MARKER_ADDER::~OBJECT_MARKER_ADDER() {
    if (begun_ && DISPLIST::pCurrentRecordingList) DISPLIST::pCurrentRecordingList->EndObject(id_);
}

uint32_t DISPLIST::GetNextObjectID() {
    if (++last_id_ == 0) last_id_ = 1;
    return last_id_;
}

uint32_t DISPLIST::BeginObject(const ObjInfo& object) {
    const uint32_t next = GetNextObjectID();
    ObjInfo begun = object;
    if (object.id == 0) {
        begun.id = next;
    } else {
        begun.selected = DeleteObject(object.id);
    }
    begun.start = append({.kind = Kind::kBegin, .state = state_now(), .data = Record::kOpen}, Box());
    open_.push_back(begun);
    return begun.id;
}

// Objects within it that were left open get no end.
void DISPLIST::EndObject(uint32_t id) {
    const auto found = std::ranges::find(open_.rbegin(), open_.rend(), id, &ObjInfo::id);
    if (found == open_.rend()) return;
    ObjInfo object = *found;
    open_.erase(found.base() - 1, open_.end());
    object.end = GetDispListSize();
    const uint32_t number = uint32_t(objects_.add(object));
    records_[object.start].data = number;
    append({.kind = Kind::kEnd, .data = number}, Box());
}
