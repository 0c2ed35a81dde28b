// Placed pictures in PostScript: an EPS file as it stands, all others by their dots.
#include <string_view>

#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/picture.h"
#include "engine/postscript/context.h"
#include "engine/postscript/page.h"

namespace {

void doPSIncludeEPSF(PSText& text, const EpsFile& eps, const platform::Rect& place) {
    const std::string_view program(reinterpret_cast<const char*>(eps.program.data()), eps.program.size());
    text.line(eps.left, eps.bottom, eps.right, eps.top, 0, place.width() / (double(eps.right) - eps.left),
              place.height() / (double(eps.top) - eps.bottom), place.left, place.top, "epsBegin");
    text.line("%%BeginDocument: EPS").raw(program).raw("\n").line("%%EndDocument").line("epsEnd");
}

// Where the picture lets the page through, it is white.
void write_dots(PSText& text, const platform::Image& image, const platform::Rect& place) {
    constexpr char kDigits[] = "0123456789abcdef";
    constexpr int kDotsInLine = 12;
    const int width = image.width(), height = image.height();
    text.line("gs", place.left, place.top, "translate", place.width(), place.height(), "scale");
    text.line("/picstr", 3 * width, "string def");
    text.line(width, height, "8 [", width, "0 0", -height, "0", height, "]");
    text.line("{currentfile picstr readhexstring pop} false 3 colorimage");
    std::string row;
    for (int y = 0; y < height; ++y) {
        row.clear();
        for (int x = 0; x < width; ++x) {
            const platform::Color c = image.dot(x, y);
            for (const uint8_t part : {c.red, c.green, c.blue}) {
                const int shown = 255 - (255 - part) * c.alpha / 255;
                row += kDigits[shown >> 4];
                row += kDigits[shown & 15];
            }
            if (x % kDotsInLine == kDotsInLine - 1) row += '\n';
        }
        text.raw(row).raw("\n");
    }
}

}  // namespace

bool EGraphicsContextPostScript::TakePicture(const Picture& picture, const EFRECT& r) {
    const GState& s = GState::CurGState;
    const platform::Rect place{s.EDOUBLEtoHDOUBLE_X(r.left), s.EDOUBLEtoHDOUBLE_Y(r.bottom),
                               s.EDOUBLEtoHDOUBLE_X(r.right), s.EDOUBLEtoHDOUBLE_Y(r.top)};
    if (!page_ || place.empty()) return true;
    if (const EpsFile& eps = picture.eps(); !eps.program.empty()) {
        // One that covers nothing is left out.
        if (eps.left < eps.right && eps.bottom < eps.top) doPSIncludeEPSF(page_->drawing, eps, place);
        return true;
    }
    if (picture.image().empty()) return false;
    write_dots(page_->drawing, picture.image(), place);
    restore();
    return true;
}
