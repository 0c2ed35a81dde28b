#include "engine/score/marks/smart_shape.h"

#include "engine/files/conversion/texts/smart_shape_steps.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tags.h"

// The record of smart shapes grew: what it had no room for is nothing.

void ConvertSmartShapes_TmxR5(Conversion&) {
    SMARTSHAPE shape;
    for (uint16_t number = 0; SMARTSHAPE::Sweep(number);)
        if (shape.Load_PreTmxR5(number)) shape.Save(number);
}

void ConvertSmartShapes_TmxR9b6(Conversion&) {
    SMARTSHAPE shape;
    for (uint16_t number = 0; SMARTSHAPE::Sweep(number);)
        if (shape.Load_PreTmxR9(number)) shape.Save(number);

    const StUnpackedOptions options;
    WordExtConnectStyles[0].offset = {saturated<int16_t>(WordExtHorzOffset.value),
                                      saturated<int16_t>(WordExtVertOffset.value)};
}

namespace {

// Calls change(shape) for each, and stores those that it changed.
template <class Change>
void change_shapes(Change change) {
    for (uint16_t number = 0; SMARTSHAPE::Sweep(number);) {
        const SMARTSHAPE before(number);
        SMARTSHAPE shape = before;
        change(shape);
        if (shape != before) shape.Save(number);
    }
}

}  // namespace

void ConvertSmartShapeLyricTags_R11b1(Conversion&) {
    change_shapes([](SMARTSHAPE& shape) {
        if (!shape.IsLyricBasedSmartShape()) return;
        for (int16_t* tag : {&shape.startLyricTag, &shape.endLyricTag})
            if (*tag) *tag = OldToNewDetailTag(*tag);
    });
}

// A syllable has a tag and a number, or neither. An end without a syllable of its own has a number below 0.
void ConvertSmartShapeLyricTags_R11b22(Conversion&) {
    constexpr auto is_lyric = [](int16_t tag) { return tag >= kChorusTag && tag <= kVerseTag; };
    change_shapes([=](SMARTSHAPE& shape) {
        const bool has_syllables = shape.IsLyricBasedSmartShape();
        if (!has_syllables || !is_lyric(shape.startLyricTag) || shape.startLyric == 0)
            shape.startLyric = shape.startLyricTag = 0;
        if (has_syllables && shape.endLyricTag && (shape.endLyric == -1 || shape.endLyric == -2))
            shape.endLyricTag = 0;
        else if (!has_syllables || !is_lyric(shape.endLyricTag) || shape.endLyric == 0)
            shape.endLyric = shape.endLyricTag = 0;
    });
}
