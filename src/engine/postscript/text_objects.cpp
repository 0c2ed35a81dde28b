// Texts as objects for other programs: what kind of object, the path that it fills or begins at, and after
// the strings its end.
#include "engine/graphics/contexts/gstate.h"
#include "engine/postscript/context.h"
#include "engine/postscript/page.h"
#include "engine/text/asks.h"
#include "engine/text/formatted_text.h"

bool BeginTextObject(const FORMATTED_TEXT_BLOCK& text, OVPU dx, OVPU dy) {
    enum AI_TEXT_OBJECT_TYPE { kPointText = 0, kAreaText = 1 };
    PSPage* page = PostScriptContext().page();
    if (!page || text.HasShape()) return false;
    const AI_TEXT_OBJECT_TYPE type = text.m_TextBlock.width != 0 ? kAreaText : kPointText;
    const ERECT& extent = text.GetExtentRect();

    DPOINT origin{double((text.m_Offset.x + dx).value), double((text.m_Offset.y + dy).value)};
    if (type == kPointText) {
        const JUSTIFY justify = text.m_TextBlock.GetJustify();
        const double width = (extent.right - extent.left).value;
        if (justify == kJustifyRight) origin.x += width;
        if (justify == kJustifyCentre) origin.x += width / 2;
        origin.y += text.GetFirstBaseline().value;
    }
    text.m_Rotation.RotateShapePoint(
        origin, {double(text.m_RotationOrigin.x.value), double(text.m_RotationOrigin.y.value)}, kRotate);
    double cosine, sine;
    text.m_Rotation.GetCosThetaAndSinTheta(kRotate, cosine, sine);

    const GState& s = GState::CurGState;
    const auto x = [&s](double v) { return s.EDOUBLEtoHDOUBLE_X(v); };
    const auto y = [&s](double v) { return s.EDOUBLEtoHDOUBLE_Y(v); };
    PSText& to = page->drawing;
    to.line(int(type), "To").line(cosine, sine, -sine, cosine, x(origin.x), y(origin.y), 0, "Tp");
    if (type == kAreaText) {
        const double left = x(extent.left.value), right = x(extent.right.value);
        const double top = y(extent.top.value), bottom = y(extent.bottom.value);
        to.line(left, bottom, "m", right, bottom, "L", right, top, "L", left, top, "L", left, bottom, "L n");
    }
    to.line("TP");
    return true;
}

void EndTextObject() { PostScriptContext().page()->drawing.line("TO"); }
