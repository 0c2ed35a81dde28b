#include "engine/files/asks.h"
#include "engine/files/conversion/options/option_steps.h"
#include "engine/files/conversion/options/option_words.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/store/options/option_variables.h"

using namespace option_places;
using namespace conversion;

// Flags were drawn at places that followed from the music font and from three switches. They have offsets of
// their own now, in OFIX.

namespace {

struct OldFlagSwitches {
    bool at_stem = true, short_up = true, short_down = true;
};

ORVENAFONT music_font() {
    auto fonts = OrvenaFonts;
    load(record(38), fonts);
    return fonts[kFontMusic];
}

void place_flags(const OldFlagSwitches& old) {
    const int right = old.at_stem ? 0 : 1696;
    write_options(87, {right, 0, right, 0, right, 0});
    const int up = old.short_up ? 1536 : 5376;
    write_options(88, {up, old.short_down ? -1536 : -5376, 1536, -1536, up, old.short_down ? -1536 : -5655});

    const bool has_all_flags = GetOrvenaFontName(music_font().id) == "Sonata";
    if (has_all_flags) {
        write_options(89, {});
        write_options(90, {19, 5});
    } else {
        write_options(89, {115, 83, 0, 0, 1536, -1536});
        write_options(90, {24});
    }
}

}  // namespace

void ConvertFlagAdjustmentGlobals(Conversion&) {
    const auto take_switch = [](const Word& place) {
        const bool on = place.load().value_or(true) != 0;
        set_option(place, 0);
        return on;
    };
    place_flags({take_switch(word(50, 5)), take_switch(word(24, 4)), take_switch(word(24, 5))});
    set_option(word(24, 3), 0);
}

// One music font of the second release was so small that it was used at 71 points.
void CheckBorvane71_Tmx30a1(Conversion&) {
    constexpr int16_t kSizeThen = 71, kSize = 24;
    const ORVENAFONT music = music_font();
    if (music.size != kSizeThen || GetOrvenaFontName(kMusicFontID) != "Borvane") return;
    {
        const StUnpackedOptions options;
        ScaleDocumentFont(kMusicFontID, kSize, kSizeThen);
    }
    place_flags({});
    set_option(word(55, 3), -24);  // rests of 64ths and 128ths
    set_option(word(55, 4), -48);
}
