#include <algorithm>

#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/options/old_line_widths.h"
#include "engine/files/conversion/options/option_steps.h"
#include "engine/files/conversion/options/option_words.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

using namespace option_places;
using namespace conversion;

// Options of the second release, and of the betas of the third.

namespace {

// Where the names of staves stand, behind the font of clefs, which came first then.
struct OldNamePosition {
    int16_t clef_font = 0;
    int16_t horz = -72, vert = -22;
    ORVENAFONT font;
};
static_assert(sizeof(OldNamePosition) == 12);

void make_short_name_position() {
    constexpr int16_t kNamePositionTag = 18, kShortNamePositionTag = 80;
    OldNamePosition names;
    if (!LoadOther(kNamePositionTag, kOptionsCmper, 0, &names)) {
        names = {};
        names.font = {DefaultFont_Serif(), 12, 0};
    }
    write_options(kShortNamePositionTag,
                  {names.horz, names.vert, names.font.id, names.font.size, names.font.effects, 0});
}

void convert_record(int16_t tag, void (*convert)(OTHERBLOCK& record)) {
    OTHERBLOCK record;
    if (!LoadOther(tag, kOptionsCmper, 0, &record)) return;
    convert(record);
    SaveOther(tag, kOptionsCmper, 0, &record);
}

// Beams that nobody had set were as thick as the distance between them asked for.
void convert_beam_width() {
    constexpr int32_t kUnset = 30000, kStandardDistance = 12;
    const int32_t distance = take_option(word(34, 3));
    change_option(wide(76, 4), [distance](int32_t width) {
        if (distance != kStandardDistance && width == kUnset) width = distance * 2500;
        return scaled(width, 256, 10000);
    });
}

}  // namespace

void ConvertOptions_TmxR30(Conversion&) {
    delete_options({66, 67, 68, 69, 59, 60, 61, 62, 63, 71});
    set_option(word(23, 4), 0);
    make_short_name_position();
    set_option(word(26, 5), 0);
    set_option(word(27, 1), 1024);  // playback counts quarters
    set_option(word(35, 0), 0);
    for (const int place : {2, 3, 5}) set_option(word(37, int16_t(place)), 0);
    set_option(word(51, 5), 0);
    set_option(word(55, 5), true);
    write_options(72, {0, 18, 0, 18, 224, 224});  // dashes; widths of barlines and staff lines
    write_options(73, {224, 6, 6, 0, 0, 0});      // ledger lines
    convert_record(79, Convert_ot_65);
    convert_beam_width();
    convert_record(78, Convert_ot_64);
    set_option(word(48, 5), 0);
    change_option(word(58, 3), [](int32_t hidden) { return hidden ? 0 : int32_t{kCautionaryAll}; });
    set_option(word(58, 5), 2);
}

// ---- The block that held most settings of playback, smart shapes and tools

namespace {

constexpr int16_t kOldBlockTag = 193;
constexpr uint16_t kSmartShapeGroup = 11, kDashGroup = 12, kPageLayoutGroup = 10;

void split_old_block() {
    constexpr struct {
        uint16_t group;
        int16_t first;
        size_t length;
    } kPieces[] = {{1, 0, 16},  {2, 2, 32},  {3, 5, 32},  {4, 8, 96}, {5, 16, 96},
                   {6, 24, 96}, {7, 32, 16}, {8, 34, 48}, {9, 40, 12}};
    uint8_t bytes[96];
    for (const auto& piece : kPieces)
        if (LoadArrayFromOthers(kOldBlockTag, kOptionsCmper, piece.first, bytes, piece.length))
            SaveArrayToOthers(kOptionGroupsTag, piece.group, 0, bytes, piece.length);

    const auto old = [](int16_t inci, int place) {
        OTHERBLOCK record;
        LoadOther(kOldBlockTag, kOptionsCmper, inci, &record);
        return record.words[place];
    };
    write_options(kOptionGroupsTag, {old(46, 4), old(46, 5), old(51, 5), old(52, 2), old(52, 3), old(52, 4)},
                  kPageLayoutGroup);
}

}  // namespace

void ConvertOptionBlock_TmxR30(Conversion& document) {
    constexpr uint32_t kLastWithBlock = 0x030001FF;
    if (document.versions.file <= kLastWithBlock) split_old_block();

    OTHERBLOCK shapes;
    if (!LoadOther(kOptionGroupsTag, kSmartShapeGroup, 0, &shapes)) shapes = {{36, 0, 0, 1, 0, 0}};
    auto& [crescendo_height, crescendo_width, hook, repeats_play, line_width, octave_as_text] = shapes.words;
    if (line_width == 0) line_width = 118;
    OTHERBLOCK old;
    if (LoadOther(kOldBlockTag, kOptionsCmper, 55, &old)) {
        crescendo_width = old.words[0];
        hook = old.words[1];
    }
    SaveOther(kOptionGroupsTag, kSmartShapeGroup, 0, &shapes);

    const auto is_set = [](int16_t place) {
        return word(kOptionGroupsTag, place, kDashGroup).load().value_or(0) != 0;
    };
    if (!is_set(1) || !is_set(3)) write_options(kOptionGroupsTag, {0, 18, 0, 18, 0, 0}, kDashGroup);
    delete_options({kOldBlockTag});
}

// ---- Keys

// Only the first records of own keys mean anything, and of their formats the first two words.
void ConvertKeyFormats_TmxR30(Conversion&) {
    constexpr uint16_t kFirstKey = 1;
    DeleteOthersMultiple(kKeyFormatTag, kFirstKey, 1);
    for (const int16_t tag : {kKeyFlatTonicsTag, kKeySharpTonicsTag}) DeleteOthersMultiple(tag, kFirstKey, 2);
    change_others(kKeyFormatTag,
                  [](auto& format) { std::fill(format.words + 2, std::end(format.words), 0); });
}
