#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/colors.h"
#include "engine/records/fonts.h"
#include "engine/records/units.h"

class CFontMetrics;
class STYLED_TEXT_STREAM;
struct TEXTSTYLE_LISTELEM;

// How the characters of a style are drawn. Lengths are in OVPU.
struct TextLook {
    int16_t style = 0;     // its id in the text
    ORVENAFONT font = {};  // accidentals have their own
    ECOLOR color = {};     // kColorOfBlock when the text says nothing
    const CFontMetrics* metrics = nullptr;
    float size = 0;
    float before = 0, after = 0;  // room around an accidental
    float raise = 0;
    float tracking = 0;            // after each character
    OVPU ascent = 0, descent = 0;  // what the line makes room for
    bool shows = true;             // hidden text takes no room where it doesn't

    float width_of(char16_t code) const;

    static TextLook of(const TEXTSTYLE_LISTELEM& element);
};

// Measures the characters of a text exactly as they are drawn at the current scaling of fonts. All lengths
// are the same at every zoom, so lines break alike everywhere.
//
//     TextRuler ruler(text);
//     ruler.begin_at(20);
//     ruler.x(25);           // how far character 25 stands behind character 20, in OVPU
class TextRuler {
public:
    explicit TextRuler(const STYLED_TEXT_STREAM& text) : text_(text) {}

    void begin_at(int32_t index);
    // Of this character or any one behind the first.
    double x(int32_t index);

    // What the characters [from, to) need around the baseline; when there are none: what the style there
    // does.
    struct Height {
        OVPU ascent, descent;
    };
    Height height(int32_t from, int32_t to);

    const TextLook& look(int32_t run);

private:
    void measure_up_to(int32_t index);

    const STYLED_TEXT_STREAM& text_;
    std::vector<TextLook> looks_;  // of the styles met so far
    int32_t first_ = 0;
    std::vector<double> edges_ = {0};  // of the characters from the first one on
    int32_t run_ = -1, run_end_ = 0;   // that the next character belongs to
};
