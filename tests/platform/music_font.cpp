#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"
#include "platform/drawing/images.h"
#include "support/support.h"

using namespace platform;

namespace {

// In OVPU: 288 to the inch, four to a dot at 100%. The font's 24 points are four staff spaces.
constexpr double kSpace = 24, kEm = 4 * kSpace, kLine = 3.5, kStem = 3.5, kStemLength = 84;

// Codes of the music font.
enum Symbol : uint8_t {
    kTrebleClef = 38,
    kSharp = 35,
    kFlat = 98,
    kNatural = 110,
    kFour = 52,
    kDot = 46,
    kFilled = 207,
    kHalf = 250,
    kWhole = 119,
    kFlagUp = 106,
    kFlagDown = 74,
    kFlag16Up = 114,
    kFlag16Down = 82,
    kAddedUp = 75,
    kAddedDown = 239,
    kRestWhole = 183,
    kRestHalf = 238,
    kRestQuarter = 206,
    kRestEighth = 228,
    kRest16 = 197,
};

// A flag's origin lies this much nearer to the head than the end of the stem, which the flag may lengthen.
struct Flag {
    Symbol symbol;
    double lift, longer = 0;
};

struct Note {
    Symbol head;
    bool up;
    std::vector<Flag> flags = {};
};

const Note kHalfUp{kHalf, true}, kHalfDown{kHalf, false}, kQuarterUp{kFilled, true};
const Note kEighthUp{kFilled, true, {{kFlagUp, 24}}}, kEighthDown{kFilled, false, {{kFlagDown, 24}}};
const Note k16thUp{kFilled, true, {{kFlag16Up, 19}}}, k16thDown{kFilled, false, {{kFlag16Down, 20}}};
const Note k32ndUp{kFilled, true, {{kFlag16Up, 19}, {kAddedUp, 4, 20}}};
const Note k32ndDown{kFilled, false, {{kFlag16Down, 20}, {kAddedDown, 8, 20}}};

struct Sheet {
    Sheet(double width, double height, double percent)
        : image(int(width * percent / 400), int(height * percent / 400)),
          canvas((image.fill(kWhite), image)) {
        canvas.scale(percent / 400, percent / 400);
    }

    double draw(Symbol code, double x, double y) {
        const uint32_t glyph = font.glyph(kMusicPage + code);
        canvas.glyph(font, glyph, {x, y});
        return font.advance(glyph);
    }

    // The stem lies inside the head's edge; flags begin at the stem's left edge.
    void draw(const Note& note, double x, double y) {
        const double width = draw(note.head, x, y), up = note.up ? -1 : 1;
        const double stem = note.up ? x + width - kStem / 2 : x + kStem / 2, end = y + up * kStemLength;
        double longer = 0;
        for (const Flag& flag : note.flags) {
            draw(flag.symbol, stem - kStem / 2, end - up * flag.lift);
            longer += flag.longer;
        }
        canvas.line({stem, y + up * 4}, {stem, end + up * longer}, {.width = kStem});
    }

    Image image;
    Canvas canvas;
    Font font{kMusicFamily, kEm};
};

void draw_staff(double percent, const std::string& name) {
    Sheet sheet(1480, 300, percent);
    const double top = 100, middle = top + 2 * kSpace, bottom = top + 4 * kSpace, left = 20, right = 1460;
    sheet.canvas.set_smooth(false);
    for (int line = 0; line < 5; ++line)
        sheet.canvas.line({left, top + line * kSpace}, {right, top + line * kSpace}, {.width = kLine});
    for (double x : {left + kLine / 2, right - kLine / 2})
        sheet.canvas.line({x, top - kLine / 2}, {x, bottom + kLine / 2}, {.width = kLine});
    sheet.canvas.set_smooth(true);

    sheet.draw(kTrebleClef, 36, bottom - kSpace);
    sheet.draw(kSharp, 110, top);
    sheet.draw(kSharp, 134, top + 1.5 * kSpace);
    sheet.draw(kFour, 180, top + kSpace);
    sheet.draw(kFour, 180, top + 3 * kSpace);
    sheet.draw(kWhole, 260, middle);
    sheet.draw(kHalfUp, 340, bottom - kSpace);
    sheet.draw(kFlat, 416, middle + kSpace / 2);
    sheet.draw(kQuarterUp, 440, middle + kSpace / 2);
    sheet.draw(kDot, 480, middle + kSpace / 2);
    sheet.draw(kEighthUp, 540, bottom);
    sheet.draw(k16thUp, 620, middle + kSpace);
    sheet.draw(k32ndUp, 700, middle + kSpace);
    sheet.draw(kNatural, 780, middle - kSpace / 2);
    sheet.draw(kEighthDown, 804, middle - kSpace / 2);
    sheet.draw(k16thDown, 880, middle - kSpace);
    sheet.draw(k32ndDown, 960, middle - kSpace);
    sheet.draw(kHalfDown, 1040, top + kSpace);
    sheet.draw(kRestWhole, 1120, middle);
    sheet.draw(kRestHalf, 1190, middle);
    sheet.draw(kRestQuarter, 1260, middle);
    sheet.draw(kRestEighth, 1320, middle);
    sheet.draw(kRest16, 1380, middle);
    ASSERT_TRUE(sheet.image.save(support::picture_path(name)));
}

// How many pieces of ink the picture holds that don't touch.
int pieces(const Image& image) {
    const int width = image.width(), height = image.height();
    std::vector<bool> left(width * height);
    for (int i = 0; i < width * height; ++i) left[i] = image.dot(i % width, i / width).red < 200;
    int count = 0;
    std::vector<int> next;
    for (int start = 0; start < width * height; ++start) {
        if (!left[start]) continue;
        ++count;
        for (next = {start}; !next.empty();) {
            const int at = next.back();
            next.pop_back();
            if (at < 0 || at >= width * height || !left[at]) continue;
            left[at] = false;
            next.insert(next.end(), {at - 1, at + 1, at - width, at + width});
        }
    }
    return count;
}

}  // namespace

TEST(MusicFont, draws_a_staff) {
    draw_staff(100, "staff-100");
    draw_staff(400, "staff-400");
}

TEST(MusicFont, heads_stems_and_flags_meet) {
    for (const Note& note :
         {kHalfUp, kHalfDown, kQuarterUp, kEighthUp, kEighthDown, k16thUp, k16thDown, k32ndUp, k32ndDown})
        for (double percent : {100, 237, 1000}) {
            Sheet sheet(120, 280, percent);
            sheet.draw(note, 41, 140);
            EXPECT_EQ(pieces(sheet.image), 1) << int(note.head) << (note.up ? " up, " : " down, ")
                                              << note.flags.size() << " flags, " << percent << "%";
        }
}
