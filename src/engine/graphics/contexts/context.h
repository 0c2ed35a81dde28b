#pragma once

#include <span>
#include <string_view>

#include "engine/graphics/contexts/pen.h"
#include "engine/graphics/fonts/active_font.h"
#include "engine/records/colors.h"
#include "engine/records/points.h"
#include "engine/records/rectangles.h"
#include "engine/utility/rotation.h"

class FSlur;
class MULTIPOLYCURVE;
class POLYCURVE;
class Picture;
class TextRun;

// What the codes of a text mean.
enum EGC_TEXT_ENCODING : int32_t {
    kTextOfFont = 0,  // in the character set of the font
    kTextUnicode = 1,
};

// Extra room in a text, in OVPU.
struct TextSpacing {
    float character = 0;   // between two characters
    float word = 0;        // at each space between words
    bool at_ends = false;  // and at those around the text, for a piece of a line
    bool operator==(const TextSpacing&) const = default;
};

// Draws in document units; y goes up. GetGraphicsContext() answers the one that receives drawing.
//
// Places and lengths are EFLOAT: give OVPU, OFIX or float, mixed as they come. Each call also enlarges the
// bounds of the drawn object that is open (bounds.h); while the state is bounds_only it does nothing else,
// so a measured object covers what the painted one covers.
//
// Lines are drawn with `pen`, characters in `font`, both in the current colour (colors.h). `shade` mixes
// the colour with white, in percent. `measure` only answers where the text would end.
class EGraphicsContext {
public:
    virtual ~EGraphicsContext() = default;

    EPEN pen;
    ACTIVEFONT font;

    // Pen and font as at the start.
    void ResetGraphicsContext();
    void ResetOrvenaPen() { pen = EPEN{.scale = kPenWithDocument}; }
    void CreateOrvenaPen(EPEN_SCALE scale, EFLOAT width, float dash = 0, float dash_gap = 0,
                         int16_t shade = 0) {
        pen = EPEN{scale, width, dash, dash_gap, shade, {}};
    }

    // ---- lines

    void EGC_Line(EFLOAT x1, EFLOAT y1, EFLOAT x2, EFLOAT y2);
    void EGC_Line(EPOINT from, EPOINT to) { EGC_Line(from.x, from.y, to.x, to.y); }
    void EGC_MoveTo(EFLOAT x, EFLOAT y);
    void EGC_LineTo(EFLOAT x, EFLOAT y);
    void EGC_VerticalLine(EFLOAT x, EFLOAT y1, EFLOAT y2, EPEN_VMODE mode = kPenCentred);
    void EGC_Stem(EFLOAT x, EFLOAT y1, EFLOAT y2, EPEN_VMODE mode = kPenCentred);

    // ---- shapes

    // Hangs `thickness` below the line between the points. A mode makes room for the stem at that end.
    void EGC_Beam(EFLOAT x1, EFLOAT y1, EFLOAT x2, EFLOAT y2, EFLOAT thickness, EPEN_VMODE start,
                  EPEN_VMODE end);
    // Filled or not, the outline is `line` wide; 0 leaves a filled shape without one.
    void EGC_Rectangle(const EFRECT& rect, EFLOAT line, bool fill, int16_t shade = 0);
    void EGC_Rectangle(EFLOAT x, EFLOAT y, EFLOAT width, EFLOAT height, EFLOAT line, bool fill,
                       int16_t shade = 0) {
        EGC_Rectangle(EFRECT(x, y, x + width, y + height), line, fill, shade);
    }
    void EGC_Ellipse(EFLOAT centre_x, EFLOAT centre_y, EFLOAT width, EFLOAT height, EFLOAT line, bool fill,
                     int16_t shade = 0);
    void EGC_Ellipse(EPOINT centre, EFLOAT width, EFLOAT height, EFLOAT line, bool fill, int16_t shade = 0) {
        EGC_Ellipse(centre.x, centre.y, width, height, line, fill, shade);
    }
    // Regular, the first corner on top.
    void EGC_Polygon(EFLOAT centre_x, EFLOAT centre_y, EFLOAT width, EFLOAT height, int sides, EFLOAT line,
                     bool fill, int16_t shade = 0);
    // Polylines and slurs add no bounds.
    void EGC_Polyline(std::span<const DPOINT> points, bool fill, int16_t shade = 0, bool close = false);
    void EGC_Slur(const FSlur& slur);
    void EGC_Curve(const DPOINT* four_points);
    void EGC_PolyCurve(const POLYCURVE& curve, bool fill, int16_t shade = 0, bool close = false);
    void EGC_MultiPolyCurve(const MULTIPOLYCURVE& curve, bool fill, int16_t shade = 0, bool close = false);

    // ---- characters: codes in the character set of the font

    float EGC_CharWidth(uint16_t character);
    OVPU EGC_CharWidthOVPU(uint16_t character) { return OVPU(EGC_CharWidth(character)); }
    OFIX EGC_CharWidthOFIX(uint16_t character) { return to_ofix(EGC_CharWidth(character)); }
    // Answers the x after the character. With kPenLeftOf it is set to the left by `width`, that of a stem.
    float EGC_Char(uint16_t character, EFLOAT x, EFLOAT y, bool measure = false,
                   EPEN_VMODE mode = kPenCentred, EFLOAT width = 0);
    OVPU EGC_CharOVPU(uint16_t character, OVPU x, OVPU y, bool measure = false) {
        return OVPU(EGC_Char(character, x, y, measure));
    }
    OFIX EGC_CharOFIX(uint16_t character, OFIX x, OFIX y, bool measure = false, EPEN_VMODE mode = kPenCentred,
                      OFIX width = 0) {
        return to_ofix(EGC_Char(character, x, y, measure, mode, width));
    }
    FPOINT EGC_RotatedChar(uint16_t character, FPOINT at, const EROTATION& rotation, bool measure = false);
    // A flag at the end of a stem, which lies at x + stem; `up` when it points upwards. dx and dy are how far
    // the flag lies to the left and below, at the size of its font.
    float EGC_Flag(uint16_t character, EFLOAT x, EFLOAT y, bool up, EFLOAT stem, EFLOAT dx, EFLOAT dy,
                   bool measure = false);
    // What the character covers when it stands there.
    EFRECT EGC_GetCharBoundingRect(uint16_t character, EFLOAT x, EFLOAT y);
    // The width of the filled notehead at the current size of fonts; music measures many distances by it.
    float GetStroke();

    // ---- texts: bytes in the character set of the font, or 16-bit codes. They end at a zero.

    // Answers the x after the text.
    float EGC_String(std::string_view text, EFLOAT x, EFLOAT y, bool measure = false,
                     TextSpacing spacing = {});
    float EGC_StringWide(std::u16string_view text, EFLOAT x, EFLOAT y, bool measure = false,
                         EGC_TEXT_ENCODING encoding = kTextOfFont, TextSpacing spacing = {});
    FPOINT EGC_RotatedStringWide(std::u16string_view text, FPOINT at, const EROTATION& rotation,
                                 bool measure = false, EGC_TEXT_ENCODING encoding = kTextOfFont,
                                 TextSpacing spacing = {});
    OVPU EGC_StringOVPU(std::string_view text, OVPU x, OVPU y, bool measure = false) {
        return OVPU(EGC_String(text, x, y, measure));
    }
    OFIX EGC_StringOFIX(std::string_view text, OFIX x, OFIX y, bool measure = false) {
        return to_ofix(EGC_String(text, x, y, measure));
    }
    OVPU EGC_StringWidthOVPU(std::string_view text) { return OVPU(EGC_String(text, 0, 0, true)); }
    OFIX EGC_StringWidthOFIX(std::string_view text) { return to_ofix(EGC_String(text, 0, 0, true)); }
    // Measures, and enlarges the bounds all the same.
    OVPU EGC_StringBoundRect(std::string_view text, OVPU x, OVPU y);

    // ---- what the device does

    virtual void SetColor(const ECOLOR& color) = 0;
    // Each clip narrows the one before it and is ended by one RestoreClip. Better: ClipScope (paint.h).
    virtual void Clip(const ERECT& rect) = 0;
    virtual void RestoreClip() = 0;
    // Takes a picture's own program or dots in place of what the screen shows of it; false: it doesn't.
    virtual bool TakePicture(const Picture&, const EFRECT& /*place*/) { return false; }

protected:
    // These paint, and nothing else: bounds, hidden text and ends of texts are settled above them.
    virtual void EGCH_MoveTo(float x, float y) = 0;
    virtual void EGCH_LineTo(float x, float y) = 0;
    virtual void EGCH_Line(float x1, float y1, float x2, float y2) = 0;
    virtual void EGCH_VerticalLine(float x, float y1, float y2, EPEN_VMODE mode) = 0;
    virtual void EGCH_Stem(float x, float y1, float y2, EPEN_VMODE mode) {
        EGCH_VerticalLine(x, y1, y2, mode);
    }
    virtual void EGCH_Beam(float x1, float y1, float x2, float y2, float thickness, EPEN_VMODE start,
                           EPEN_VMODE end) = 0;
    virtual void EGCH_Rectangle(const EFRECT& rect, float line, bool fill, int16_t shade) = 0;
    virtual void EGCH_Ellipse(float centre_x, float centre_y, float width, float height, float line,
                              bool fill, int16_t shade) = 0;
    virtual void EGCH_Polyline(std::span<const DPOINT> points, bool fill, int16_t shade, bool close) = 0;
    virtual void EGCH_Curve(const DPOINT* four_points) = 0;
    virtual void EGCH_Slur(const FSlur& slur) = 0;
    virtual void EGCH_MultiPolyCurve(const MULTIPOLYCURVE& curve, bool fill, int16_t shade, bool close) = 0;
    virtual void EGCH_Char(uint16_t character, FPOINT at, const EROTATION& rotation) = 0;
    virtual void EGCH_StringWide(const TextRun& text, FPOINT at, const EROTATION& rotation) = 0;

private:
    ORVENAFONT stroke_font_;
    float stroke_ = 0;
};
