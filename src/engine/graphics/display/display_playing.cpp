#include <cmath>

#include "engine/graphics/asks.h"
#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/graphics/display/display_list.h"
#include "engine/graphics/fonts/text_run.h"
#include "engine/graphics/icons.h"

using namespace display_list;

// Paints records of a list at a scale, where the GState has the page. Puts everything back when it ends.
class DisplayListPlayer {
public:
    DisplayListPlayer(DISPLIST& list, int32_t scale, const ECOLOR* color, bool paper)
        : list_(list),
          color_(color),
          paper_(paper),
          scale_(list.scale_ > 0 && scale > 0 ? double(scale) / list.scale_ : 1),
          dots_(scale_ * context_.dots_per_inch_x / std::max(list.dots_per_inch_, 1)),
          mode_(std::exchange(list.mode_, DISPLIST::kPlaying)),
          before_(GState::CurGState),
          pen_before_(context_),
          hard_color_(context_.GetHardColor()),
          smooth_(context_.GetShouldAntialias()) {
        list.shown_ = dots_;
        context_.DoSetHardColor(color ? *color : hard_color_);
        // Lines get no thinner than one dot, so from afar they reach out of their boxes.
        constexpr float kLine = 2;
        area_ = area_of(context_.canvas().clip_bounds()).widen(float(kLine / dots_));
    }
    ~DisplayListPlayer() {
        while (clips_ > 0) end_clip();
        context_.SetShouldAntialias(smooth_);
        context_.DoSetHardColor(hard_color_);
        GState::CurGState = before_;
        list_.mode_ = mode_;
    }
    DisplayListPlayer(const DisplayListPlayer&) = delete;
    DisplayListPlayer& operator=(const DisplayListPlayer&) = delete;

    // What lies in the clip of all records in [first, last).
    void play(int32_t first, int32_t last) {
        list_.index_.find(list_.boxes_, area_, size_t(first), size_t(last),
                          [this](size_t i) { paint(list_.records_[i]); });
    }

    // A place of the canvas in the list's units, and back.
    Box area_of(const platform::Rect& r) const {
        const double left = before_.device_left.value, top = page_top();
        return {float((r.left - left) / dots_), float((top - r.bottom) / dots_),
                float((r.right - left) / dots_), float((top - r.top) / dots_)};
    }
    EHRECT on_device(const Box& box) const {
        const auto x = [this](float v) { return before_.device_left + DUNIT(v * dots_); };
        const auto y = [this](float v) { return DUNIT(page_top()) - DUNIT(v * dots_); };
        return {y(box.top), x(box.left), y(box.bottom), x(box.right)};
    }

private:
    double page_top() const { return double(before_.page_top.value) + before_.device_top.value; }
    void end_clip() {
        context_.DoRestoreClip();
        --clips_;
    }
    void begin_clips(int32_t clip) {
        if (clip < 0) return;
        begin_clips(list_.clips_[clip].around);
        context_.DoClip(on_device(list_.clips_[clip].box));
        ++clips_;
    }

    void use(const State& state) {
        GState& s = GState::CurGState;
        s.document_scaling = float(state.document * scale_);
        s.font_scaling = float(state.fonts * scale_);
        s.SetOrvenaScaling_Float(float(state.horizontal * scale_), float(state.vertical * scale_), false);
        s.SetDeviceUpperLeft(before_.device_left + DUNIT(state.dx * dots_),
                             before_.device_top + DUNIT(state.dy * dots_));
        if (!color_) context_.DoSetHardColor(state.color);
        if (state.clip == clip_) return;
        while (clips_ > 0) end_clip();
        begin_clips(state.clip);
        clip_ = state.clip;
    }

    void paint(const Record& record) {
        if (record.state != state_) use(list_.states_[state_ = record.state]);
        if (record.kind == Kind::kLine || record.kind == Kind::kFigure) {
            if (record.pen != pen_) context_.pen = list_.pens_[pen_ = record.pen];
            context_.SetShouldAntialias(record.smooth || !GState::CurGState.IsScreen());
        }
        switch (record.kind) {
            case Kind::kLine: {
                const LineData& line = *list_.at<LineData>(record);
                return context_.DoLine(line.from, line.to, line.mode);
            }
            case Kind::kFigure: {
                const FigureData& figure = *list_.at<FigureData>(record);
                const FPOINT* points = list_.at<FPOINT>(record, sizeof(FigureData));
                const auto* verbs = reinterpret_cast<const platform::Path::Verb*>(points + figure.points);
                return context_.DoFigure({{verbs, figure.verbs}, {points, figure.points}}, figure.style);
            }
            case Kind::kText: {
                const TextData& text = *list_.at<TextData>(record);
                const TextFont& font = list_.fonts_[text.font];
                const auto* characters = list_.at<GlyphRun::Character>(record, sizeof(TextData));
                const float scale = float(dots_);
                return context_.DoText({font.metrics,
                                        font.size * scale,
                                        font.encoding,
                                        font.lines,
                                        {characters, text.characters},
                                        scale},
                                       text.at, text.rotation);
            }
            case Kind::kGraphic: {
                const auto [graphic, by] = *list_.at<Moved<DLDATA_XGRAPHIC>>(record);
                return draw_graphic(graphic.graphic, graphic.x + OVPU(by.x), graphic.y + OVPU(by.y),
                                    graphic.width, graphic.height);
            }
            case Kind::kIcon: {
                const auto [icon, by] = *list_.at<Moved<DLDATA_ICON>>(record);
                const GState& s = GState::CurGState;
                Draw32x32Icon(s.OVPUtoDUNIT_X(icon.x + OVPU(by.x)), s.OVPUtoDUNIT_Y(icon.y + OVPU(by.y)),
                              icon.icon);
                return;
            }
            case Kind::kPaper: {
                const Box* boxes = list_.at<Box>(record);
                if (paper_) draw_paper(on_device(boxes[0]), on_device(boxes[1]));
                return;
            }
            case Kind::kNone:
            case Kind::kBegin:
            case Kind::kEnd:
                return;
        }
    }

    DISPLIST& list_;
    EGraphicsContextHard& context_ = HardContext();
    const ECOLOR* color_;
    bool paper_;
    double scale_;  // of the picture against the recording
    double dots_;   // of the picture for one of the recording
    DISPLIST::Mode mode_;
    const GState before_;
    SAVEPEN pen_before_;
    ECOLOR hard_color_;
    bool smooth_;
    Box area_;

    // In use at the moment.
    uint32_t state_ = ~0u, pen_ = ~0u;
    int32_t clip_ = -1, clips_ = 0;
};

bool DISPLIST::PlayDisplayList(int32_t scale, PDL_MODE mode, const ECOLOR* color, bool paper) {
    compact();
    const bool drawings = std::ranges::any_of(
        records_, [](const Record& r) { return r.kind != Kind::kNone && r.kind != Kind::kEnd; });
    if (!drawings) return false;

    DisplayListPlayer player(*this, scale, color, paper);
    if (mode == PDL_ALL) {
        player.play(0, GetDispListSize());
        return true;
    }
    int32_t from = 0;
    for (const ObjInfo& object : selected_objects(0, GetDispListSize())) {
        if (mode == PDL_SELECTED)
            player.play(object.start, object.end);
        else
            player.play(from, object.start);
        from = object.end;
    }
    if (mode == PDL_UNSELECTED) player.play(from, GetDispListSize());
    return true;
}

bool DISPLIST::PlayObject(int32_t scale, uint32_t id, const ECOLOR* color) {
    compact();
    const int32_t found = objects_.find(id);
    if (found < 0) return false;
    objects_[found].selected = true;
    DisplayListPlayer(*this, scale, color, false).play(objects_[found].start, objects_[found].end);
    return true;
}

uint32_t DISPLIST::FindObjectAt(int32_t scale, EHPOINT place, DUNIT within) {
    const double x = place.h.value, y = place.v.value, by = within.value;
    const Box area =
        DisplayListPlayer(*this, scale, nullptr, false).area_of({x - by, y - by, x + by, y + by});
    int32_t last = -1;
    index_.find(boxes_, area, 0, records_.size(), [&](size_t i) {
        if (records_[i].kind != Kind::kIcon && records_[i].kind != Kind::kPaper) last = int32_t(i);
    });
    // Objects that end on the way back don't hold it.
    for (int32_t i = last, ended = 0; i >= 0; --i) {
        const Record& record = records_[i];
        if (record.kind == Kind::kEnd) ++ended;
        if (record.kind != Kind::kBegin || record.data == Record::kOpen) continue;
        if (ended-- == 0) return objects_[int32_t(record.data)].id;
    }
    return 0;
}
