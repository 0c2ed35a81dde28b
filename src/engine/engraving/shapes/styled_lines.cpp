#include "engine/engraving/shapes/styled_lines.h"

#include <cmath>

#include "engine/graphics/asks.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/records/alignment.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/raw_texts.h"

namespace {

// Its places count from the start.
class LineBuilder {
public:
    LineBuilder(EPOINT end, SMARTSEG_TYPE type, STAFF_ASPECT aspect, const SSLINESTYLE& style)
        : style_(style), type_(type), end_(end) {
        const LineStyleFlag after = starts() ? SLS_LINE_AFTER_LEFT_START_TEXT : SLS_LINE_AFTER_LEFT_CONT_TEXT;
        from_.x = room_for(left_text(), after) + OVPU(starts() ? style.lineStartX : style.lineContinuationX);
        to_.x = end.x;
        if (ends()) to_.x += OVPU(style.lineEndX) - room_for(kRightEndText, SLS_LINE_BEFORE_RIGHT_END_TEXT);
        from_.y = OVPU(style.lineY);
        to_.y = end.y + from_.y;
        const OVPU rise = aspect.horizontal ? scaled(end.y, aspect.vertical, aspect.horizontal) : end.y;
        slope_ = EROTATION(rise, to_.x - from_.x);
    }

    EGraphicsPath build() && {
        path_.SetPathFloat(true);
        // Where the texts take all the room, the line would run backwards through them.
        if (end_.x < 0 || to_.x >= from_.x) {
            add_line();
            if (starts() && style_.caps.start == kCapHook) add_hook(from_, OFIX(style_.caps.start_value));
            if (ends() && style_.caps.end == kCapHook) add_hook(to_, OFIX(style_.caps.end_value));
        }
        add_text(left_text(), {}, {}, kAlignLeft, kJustifyLeft);
        if (ends()) add_text(kRightEndText, end_, {}, kAlignRight, kJustifyRight);
        add_centre_text();
        path_.Append_End();
        return std::move(path_);
    }

private:
    bool starts() const { return HasShapeSide(type_, kShapeStart); }
    bool ends() const { return HasShapeSide(type_, kShapeEnd); }
    SSLINESTYLE_TEXT left_text() const { return starts() ? kLeftStartText : kLeftContinuationText; }
    OVPU width_of(SSLINESTYLE_TEXT text) const {
        return GetStTextBlockWidth(kSmartShapeText, style_.texts[text]);
    }
    OVPU room_for(SSLINESTYLE_TEXT text, LineStyleFlag if_set) const {
        return style_.has(if_set) ? std::max(width_of(text), OVPU(0)) : OVPU(0);
    }

    void add_line() {
        path_.Append_st_startobject(from_.x, from_.y);
        AppendLineStyle(path_, style_, type_);
        const OVPU dx = to_.x - from_.x, dy = to_.y - from_.y;
        if (style_.kind == kCharacterLineStyle)
            path_.Append_st_clonechar(dx, dy, 0, style_.characters().repeat,
                                      uint8_t(style_.characters().character));
        else
            path_.Append_st_rlineto(dx, dy);
        path_.Append_st_stroke();
    }

    // It begins at the line's far edge, so that the corner has no notch.
    void add_hook(EPOINT at, OFIX length) {
        const OFIX width = style_.kind == kCharacterLineStyle ? DefSmartLineWidth : style_.width();
        const OFIX overlap = (length < 0 ? -width : width) / 2;
        path_.Append_st_startobject(at.x, at.y, slope_);
        path_.Append_st_linewidth(width);
        path_.Append_st_rmoveto(0, -overlap);
        path_.Append_st_rlineto(0, length + overlap);
        path_.Append_st_stroke();
    }

    void add_text(SSLINESTYLE_TEXT text, EPOINT at, const EROTATION& turn, HRZALIGN align, JUSTIFY justify) {
        if (!style_.texts[text]) return;
        path_.Append_st_startobject(at.x, at.y, turn);
        path_.Append_st_rmoveto(OVPU(style_.textOffsets[text].x), OVPU(style_.textOffsets[text].y));
        path_.Append_st_textblock(style_.texts[text], kSmartShapeText, align, kAlignTop, justify);
        path_.Append_st_stroke();
    }

    void add_centre_text() {
        const OVPU length(std::hypot(double(end_.x), double(end_.y)));
        for (const SSLINESTYLE_TEXT text : {kCentreFullText, kCentreShortText})
            if (const OVPU width = width_of(text); width >= 0 && width <= length)
                return add_text(text, midpoint({}, end_), slope_, kAlignCentre, kJustifyCentre);
    }

    const SSLINESTYLE& style_;
    const SMARTSEG_TYPE type_;
    const EPOINT end_;
    EPOINT from_, to_;  // the line between the texts
    EROTATION slope_;
    EGraphicsPath path_;
};

}  // namespace

EGraphicsPath BuildSmartLine(EPOINT start, EPOINT end, SMARTSEG_TYPE type, STAFF_ASPECT aspect,
                             const SSLINESTYLE& style) {
    return LineBuilder({end.x - start.x, end.y - start.y}, type, aspect, style).build();
}

void AppendLineStyle(EGraphicsPath& path, const SSLINESTYLE& style, SMARTSEG_TYPE type) {
    if (style.kind == kCharacterLineStyle)
        path.Append_st_setfont(style.characters().font);
    else
        path.Append_st_linewidth(style.width());
    if (style.kind == kDashedLineStyle) path.Append_st_setdash(EFLOAT(style.dash()), EFLOAT(style.gap()));

    LINECAP caps = style.caps;
    if (!HasShapeSide(type, kShapeStart) || caps.start == kCapHook) caps.start = kCapNone;
    if (!HasShapeSide(type, kShapeEnd) || caps.end == kCapHook) caps.end = kCapNone;
    if (caps.start != kCapNone || caps.end != kCapNone) path.Append_st_setarrowhead(caps);
}

SSLINESTYLE line_style_or_solid(uint16_t number) {
    SSLINESTYLE style;
    if (!style.LoadSmartShapeLineStyle(number)) style.set_solid(DefSmartLineWidth);
    return style;
}

OVPU GetStTextBlockWidth(int16_t kind, uint16_t number) {
    if (!number || !DoesRawTextBlockExist(kind, number)) return -1;
    const MeasureScope no_ink;
    const SuspendObjects no_bounds;
    const EFRECT box = draw_shape_text({number, kind, kAlignLeft, kAlignTop, kJustifyLeft, {}, {}});
    return OVPU(box.right - box.left);
}
