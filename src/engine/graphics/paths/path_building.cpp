#include <algorithm>

#include "engine/graphics/paths/shape_path.h"
#include "engine/store/options/option_variables.h"

int32_t EGraphicsPath::append(PathCode code, std::span<const PATHDATA> data) {
    const int32_t index = AppendPathInst({.code = code, .count = uint8_t(data.size())});
    if (index >= 0) std::ranges::copy(data, GetPathData(index));
    return index;
}

EGraphicsPath::StartValues EGraphicsPath::start_values(float x, float y, const EROTATION& rotation,
                                                       int32_t x_scale, int32_t y_scale) const {
    StartValues v;
    v.fill(distance(0));
    v[kPathStartX] = distance(x);
    v[kPathStartY] = distance(y);
    v[kPathStartXScale] = distance(float(x_scale));
    v[kPathStartYScale] = distance(float(y_scale));
    v[kPathStartRotation] = rotation.stored();
    return v;
}

int32_t EGraphicsPath::Append_st_startobject(EFLOAT x, EFLOAT y, const EROTATION& rotation, int32_t x_scale,
                                             int32_t y_scale) {
    const int32_t index = append(kPathObject, start_values(x, y, rotation, x_scale, y_scale));
    Set_st_startGroupOrObject(index, {});
    return index;
}

int32_t EGraphicsPath::Append_st_startgroup(EFLOAT x, EFLOAT y, const EROTATION& rotation, int32_t x_scale,
                                            int32_t y_scale) {
    const int32_t index = append(kPathGroup, start_values(x, y, rotation, x_scale, y_scale));
    Set_st_startGroupOrObject(index, {});
    return index;
}

int32_t EGraphicsPath::Append_st_endgroup() { return append(kPathGroupEnd, {}); }
int32_t EGraphicsPath::Append_st_stroke() { return append(kPathStroke, {}); }
int32_t EGraphicsPath::Append_st_fill() { return append(kPathFill, {}); }
int32_t EGraphicsPath::Append_st_fillsolid() { return append(kPathFillSolid, {}); }
int32_t EGraphicsPath::Append_End() { return append(kPathEnd, {}); }

int32_t EGraphicsPath::Append_st_rmoveto(EFLOAT dx, EFLOAT dy) {
    return append(kPathMove, {distance(dx), distance(dy)});
}

int32_t EGraphicsPath::Append_st_rlineto(EFLOAT dx, EFLOAT dy) {
    return append(kPathLine, {distance(dx), distance(dy)});
}

int32_t EGraphicsPath::Append_st_curve(EFLOAT dx1, EFLOAT dy1, EFLOAT dx2, EFLOAT dy2, EFLOAT dx3,
                                       EFLOAT dy3) {
    return append(kPathCurve,
                  {distance(dx1), distance(dy1), distance(dx2), distance(dy2), distance(dx3), distance(dy3)});
}

int32_t EGraphicsPath::Append_st_slur(EFLOAT dx1, EFLOAT dy1, EFLOAT dx2, EFLOAT dy2, EFLOAT dx3,
                                      EFLOAT dy3) {
    return append(kPathSlur,
                  {distance(dx1), distance(dy1), distance(dx2), distance(dy2), distance(dx3), distance(dy3)});
}

int32_t EGraphicsPath::Append_st_tie(EFLOAT dx1, EFLOAT dy1, EFLOAT dx2, EFLOAT dy2, EFLOAT dx3, EFLOAT dy3,
                                     EFLOAT start_thickness, EFLOAT end_thickness) {
    return append(kPathTie, {distance(dx1), distance(dy1), distance(dx2), distance(dy2), distance(dx3),
                             distance(dy3), distance(start_thickness), distance(end_thickness)});
}

int32_t EGraphicsPath::Append_st_closepath() { return append(kPathCloseFigure, {}); }

int32_t EGraphicsPath::Append_st_rectangle(EFLOAT width, EFLOAT height) {
    return append(kPathRectangle, {distance(width), distance(height)});
}

int32_t EGraphicsPath::Append_st_ellipse(EFLOAT width, EFLOAT height) {
    return append(kPathEllipse, {distance(width), distance(height)});
}

int32_t EGraphicsPath::Append_st_drawchar(uint8_t character) {
    return append(kPathCharacter, {int32_t(character)});
}

int32_t EGraphicsPath::Append_st_clonechar(EFLOAT dx, EFLOAT dy, float carried, int32_t baseline_shift,
                                           uint8_t character) {
    return append(kPathRepeat, {distance(dx), distance(dy), distance(carried), baseline_shift,
                                int32_t(int8_t(character))});
}

int32_t EGraphicsPath::Append_st_textblock(int32_t block, int32_t kind, int32_t horizontal, int32_t vertical,
                                           int32_t justify) {
    return append(kPathTextBlock, {block, kind, horizontal, vertical, justify});
}

int32_t EGraphicsPath::Append_st_linewidth(OFIX width) {
    return append(kPathLineWidth, {distance(float(width))});
}

int32_t EGraphicsPath::Append_st_setdash(float dash, float gap) {
    return append(kPathDash, {distance(dash), distance(gap)});
}

int32_t EGraphicsPath::Append_st_setarrowhead(const LINECAP& caps) {
    const uint32_t types = uint32_t(caps.end) << 16 | caps.start;
    return append(kPathLineCaps, {int32_t(types), caps.start_value, caps.end_value, 0});
}

int32_t EGraphicsPath::Append_st_setfont(const ORVENAFONT& font) {
    return append(kPathFont, {int32_t(font.id), int32_t(font.size), int32_t(font.effects)});
}

int32_t EGraphicsPath::Append_st_setgray(float percent) { return append(kPathShade, {distance(percent)}); }

bool EGraphicsPath::BuildPresetArrowPath(int32_t arrowhead, EFLOAT x, EFLOAT y, const EROTATION& rotation) {
    constexpr struct {
        float size;
        bool outlined, barbed;
    } arrowheads[] = {{1, false, false}, {1, true, false}, {1, false, true}, {5, false, true}};
    if (arrowhead < 1 || arrowhead > 4) return false;
    const auto& [size, outlined, barbed] = arrowheads[arrowhead - 1];

    Reset();
    SetPathFloat(true);
    Append_st_startgroup(x, y, rotation);
    Append_st_startobject(0, 0);
    Append_st_setgray(outlined ? 100 : 0);
    Append_st_linewidth(outlined ? DefSmartLineWidth : OFIX(0));
    Append_st_rlineto(-20 * size, 10 * size);
    if (barbed) {
        Append_st_curve(4 * size, -7 * size, 0, -6 * size, -4 * size, -7 * size);
    } else {
        Append_st_rlineto(0, -20 * size);
    }
    Append_st_rlineto(20 * size, 10 * size);
    Append_st_closepath();
    Append_st_fillsolid();
    Append_st_endgroup();
    Append_End();
    return true;
}
