#include "app/setup/exercises/articulation_tiles.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "app/settings/choosers/choice_tiles.h"
#include "app/setup/exercises/exercise.h"
#include "engine/utility/texts/unicode.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"

namespace {

// Notes (o) with what stands above them (. staccato, > accent), and slurs in brackets.
constexpr std::string_view kPatterns[] = {
    "oooo",     "(oooo)",   "(oo)(oo)", "(oo)o.o.", "o.o.(oo)", "(ooo)o.", "o.(ooo)", "o.(oo)o.",
    "o.o.o.o.", "o>o>o>o>", "ooo",      "(ooo)",    "(oo)o.",   "o.(oo)",  "o.o.o.",  "o>o>o>"};

class PatternPicture {
public:
    PatternPicture(platform::Canvas& canvas, const platform::Rect& tile, std::string_view pattern)
        : canvas_(canvas),
          notes_(int(std::ranges::count(pattern, 'o'))),
          step_((tile.right - tile.left) / (notes_ + 0.8)),
          left_(tile.left + 0.9 * step_),
          middle_((tile.top + tile.bottom) / 2 - 5),
          pattern_(pattern) {}

    void draw() {
        draw_beamed_notes();
        for (const char sign : pattern_) draw(sign);
        if (notes_ == 3) draw_three();
    }

private:
    static constexpr double kHead = 3.5, kStem = 16, kBeam = 3, kAbove = 8;  // dots

    double x_of(int note) const { return left_ + note * step_; }

    void draw_beamed_notes() const {
        for (int note = 0; note < notes_; ++note) {
            const double x = x_of(note);
            canvas_.fill_ellipse({x - kHead - 1, middle_ - kHead + 1, x + kHead, middle_ + kHead - 1},
                                 platform::kBlack);
            canvas_.line({x - kHead, middle_}, {x - kHead, middle_ + kStem}, {});
        }
        canvas_.fill_rectangle(
            {x_of(0) - kHead - 0.5, middle_ + kStem - kBeam, x_of(notes_ - 1) - kHead + 0.5, middle_ + kStem},
            platform::kBlack);
    }

    void draw(char sign) {
        const double x = x_of(drawn_ - 1), y = middle_ - kAbove;
        if (sign == 'o') ++drawn_;
        if (sign == '.') canvas_.fill_ellipse({x - 1.5, y - 1.5, x + 1.5, y + 1.5}, platform::kBlack);
        if (sign == '>')
            canvas_.line({x - 3, y - 2.5}, {x + 3, y}, {}), canvas_.line({x + 3, y}, {x - 3, y + 2.5}, {});
        if (sign == '(') slur_ = x_of(drawn_);
        if (sign == ')') {
            platform::Path curve;
            curve.move_to(slur_, y).cubic_to(slur_ + 3, y - 7, x - 3, y - 7, x, y);
            canvas_.stroke(curve, {.width = 1.3});
        }
    }

    void draw_three() const {
        const platform::Font font(platform::kSerifFamily, 11, platform::kItalic);
        const double middle = (x_of(0) + x_of(notes_ - 1)) / 2 - kHead;
        canvas_.text(font, u"3", {middle - font.width(u"3") / 2, middle_ + kStem + 10});
    }

    platform::Canvas& canvas_;
    const int notes_;
    const double step_, left_, middle_;
    const std::string_view pattern_;
    int drawn_ = 0;
    double slur_ = 0;
};

}  // namespace

void ShowArticulationTiles(EDLG dialog, int16_t item, bool tuplet, int chosen,
                           std::function<void(int)> on_choice) {
    constexpr int kTuplets = KCExercise::kFirstTupletPattern;
    const int first = tuplet ? kTuplets : 0;
    ShowChoiceTiles(
        dialog, item,
        {.count = tuplet ? int(std::size(kPatterns)) - kTuplets : kTuplets,
         .chosen = chosen - first,
         .engrave = [first](platform::Canvas& canvas, const platform::Rect& tile,
                            int index) { PatternPicture(canvas, tile, kPatterns[first + index]).draw(); },
         .on_choice = [first, on_choice](int index) { on_choice(first + index); }});
}
