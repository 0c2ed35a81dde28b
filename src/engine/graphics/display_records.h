#pragma once

#include <concepts>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/graphics/context.h"
#include "engine/graphics/curves.h"
#include "engine/graphics/object_marks.h"
#include "engine/graphics/polycurves.h"

// One thing that was drawn, or one change of the state that drawing depended on.
struct DLDATA {
    DISPLIST_INSTRUCTION code;

    // Of the marks that begin an object.
    uint32_t id = 0;
    bool selected = false;

    explicit DLDATA(DISPLIST_INSTRUCTION code) : code(code) {}
    virtual ~DLDATA() = default;
    virtual std::unique_ptr<DLDATA> Clone() const = 0;
};
using DLDATAPTR = std::unique_ptr<DLDATA>;

// A record of this code with these fields, made from their values: DLDATA_MOVETO(x, y).
template <DISPLIST_INSTRUCTION kCode, class Fields>
struct DLRecord final : DLDATA, Fields {
    template <class... Values>
    requires(!(std::derived_from<std::remove_cvref_t<Values>, DLDATA> ||
               ...)) explicit DLRecord(Values&&... v)
        : DLDATA(kCode), Fields{std::forward<Values>(v)...} {}
    DLDATAPTR Clone() const override { return std::make_unique<DLRecord>(*this); }
};

// Places and lengths are in OVPU, at the scaling that the records before set.
namespace display_list {
struct Line {
    float x1, y1, x2, y2;
    EPEN_VMODE mode;
    EPEN pen;
    bool smooth;
};
struct Place {
    float x, y;
};
struct LineTo {
    float x, y;
    EPEN pen;
    bool smooth;
};
struct Character {
    uint16_t character;
    FPOINT at;
    EROTATION rotation;
    REALFONT font;
};
struct Text {
    std::u16string text;
    FPOINT at;
    EROTATION rotation;
    EGC_TEXT_ENCODING encoding;
    TextSpacing spacing;
    REALFONT font;
};
struct Polyline {
    std::vector<DPOINT> points;
    int16_t shade;
    EPEN pen;
    bool fill, close;
};
struct Ellipse {
    float centre_x, centre_y, width, height;
    EPEN pen;
    bool fill;
    int16_t shade;
};
struct Rectangle {
    EFRECT rect;
    EPEN pen;
    bool fill;
    int16_t shade;
};
struct Beam {
    float x1, y1, x2, y2;
    EPEN_VMODE start, end;
    float thickness, stem_width;
};
struct Curve {
    DPOINT points[4];
    EPEN pen;
};
struct Slur {
    FSlur slur;
    EPEN pen;
};
struct PolyCurve {
    MULTIPOLYCURVE curve;
    int16_t shade;
    EPEN pen;
    bool fill, close;
};
struct Graphic {
    OVPU x, y, width, height;
    int32_t graphic;
};
struct Icon {
    OVPU x, y;
    int32_t icon;
};
struct Paper {
    EHRECT area, paper;
};
struct Scaling {
    float horizontal, vertical, document;
};
struct FontScaling {
    float percent;
};
struct Displacement {
    DUNIT dx, dy;  // from where the device's origin was when playing began
};
struct Color {
    ECOLOR color;
};
struct Clip {
    bool fixed;  // stays when its object is moved
    EHRECT rect;
};
struct Nothing {};
}  // namespace display_list

using DLDATA_LINE = DLRecord<DL_LINE, display_list::Line>;
using DLDATA_LINETO = DLRecord<DL_LINETO, display_list::LineTo>;
using DLDATA_DRAWCHAR = DLRecord<DL_DRAWCHAR, display_list::Character>;
using DLDATA_FILLSHAPE = DLRecord<DL_FILLSHAPE, display_list::Polyline>;
using DLDATA_ELLIPSE = DLRecord<DL_ELLIPSE, display_list::Ellipse>;
using DLDATA_RECTANGLE = DLRecord<DL_RECTANGLE, display_list::Rectangle>;
using DLDATA_BEAM = DLRecord<DL_BEAM, display_list::Beam>;
using DLDATA_CURVE = DLRecord<DL_CURVE, display_list::Curve>;
using DLDATA_DRAWSTRING = DLRecord<DL_DRAWSTRING, display_list::Text>;
using DLDATA_XGRAPHIC = DLRecord<DL_XGRAPHIC, display_list::Graphic>;
using DLDATA_ICON = DLRecord<DL_ICON, display_list::Icon>;
using DLDATA_SLUR = DLRecord<DL_SLUR, display_list::Slur>;
using DLDATA_MULTIPOLYCURVE = DLRecord<DL_MULTIPOLYCURVE, display_list::PolyCurve>;
using DLDATA_DRAWPAPER = DLRecord<DL_DRAWPAPER, display_list::Paper>;
using DLDATA_SCALE_XY = DLRecord<DL_SCALE_XY, display_list::Scaling>;
using DLDATA_FONT_SCALING = DLRecord<DL_FONT_SCALING, display_list::FontScaling>;
using DLDATA_SETHARDISPS = DLRecord<DL_SETHARDISPS, display_list::Displacement>;
using DLDATA_COLOR = DLRecord<DL_COLOR, display_list::Color>;
using DLDATA_CLIP = DLRecord<DL_CLIP, display_list::Clip>;
using DLDATA_CLIP_RESTORE = DLRecord<DL_CLIP_RESTORE, display_list::Nothing>;
using DLDATA_MOVETO = DLRecord<DL_MOVETO, display_list::Place>;
using DLDATA_MARKER_END = DLRecord<DL_MARKER_END, display_list::Nothing>;

// Begins an object, and keeps the colour and the scaling in force so that it can be played alone.
struct DLDATA_MARKER_OBJECT : DLDATA {
    ECOLOR color;
    display_list::Scaling scaling;
    int16_t staff, measure, layer;  // of the marks for measures; else 0

    explicit DLDATA_MARKER_OBJECT(DISPLIST_INSTRUCTION kind, int16_t staff = 0, int16_t measure = 0,
                                  int16_t layer = 0);
    DLDATAPTR Clone() const override { return std::make_unique<DLDATA_MARKER_OBJECT>(*this); }
};
