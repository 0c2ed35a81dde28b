#pragma once

#include <string_view>
#include <vector>

#include "engine/graphics/context.h"
#include "platform/geometry.h"

namespace platform {
class Canvas;
}

// Where the characters of a text stand. Drawing, measuring, fitting and hit testing all take it from here,
// so they can't differ. Lengths are in dots of the device, from the start of the text.
class TextRun {
public:
    struct Character {
        std::u16string_view text;  // one code, or the two halves of a Unicode character
        double x, advance;
    };

    // Ends at the first zero. The text must outlive the run.
    TextRun(const ACTIVEFONT& font, std::u16string_view text, EGC_TEXT_ENCODING encoding,
            TextSpacing spacing);

    const std::vector<Character>& characters() const { return characters_; }
    double width() const { return width_; }
    void draw(platform::Canvas& canvas, platform::Point origin, platform::Color color) const;

private:
    const CFontMetrics& metrics_;
    float size_;
    EGC_TEXT_ENCODING encoding_;
    std::vector<Character> characters_;
    double width_ = 0;
};
