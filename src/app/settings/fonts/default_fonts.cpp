#include "app/settings/fonts/default_fonts.h"

#include <algorithm>

#include "engine/graphics/fonts/default_font_data.h"
#include "engine/layout/pages/even_systems.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/libraries/definitions/record_changes.h"
#include "engine/records/rounding.h"
#include "engine/records/text_kinds.h"
#include "engine/score/chords/fret_presets.h"
#include "engine/score/frames/cells.h"
#include "engine/score/marks/chords.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff_flags.h"
#include "engine/score/time/regions.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/styled_text.h"

namespace {

// From one size of chord suffixes to another.
class SuffixScale {
public:
    SuffixScale(int16_t from, int16_t to) : from_(from > 0 ? from : to), to_(to) {}
    int16_t size(int16_t points) const {
        return from_ > 0 ? usable_font_size(scaled(points, to_, from_)) : points;
    }
    int16_t distance(int16_t offset) const {
        return from_ > 0 ? saturated<int16_t>(scaled(offset, to_, from_)) : offset;
    }

private:
    int16_t from_, to_;
};

void ChangeChordSuffixes(const ORVENAFONT& font, const SuffixScale& scale) {
    ChangeRecords<CHSUFFIX>(kChordSuffixTag, kRecordsInARow, [&](CHSUFFIX& character) {
        const ORVENAFONT old = character.GetOrvenaFont();
        const bool is_sign = old.id == kMusicFontID;
        character.SetOrvenaFont(
            {is_sign ? old.id : font.id, is_sign ? scale.size(old.size) : font.size, font.effects});
        character.horz = scale.distance(character.horz), character.vert = scale.distance(character.vert);
    });
}

void ChangeLyricFonts(const ORVENAFONT& font) {
    constexpr ORVENAFONT kAny{}, kAllOfIt{1, 1, 0xFFFF};
    for (const int16_t kind : {kVerseText, kChorusText, kSectionText})
        for (uint16_t number = 0; (number = next_text(kind, number));) {
            STYLED_TEXT_STREAM text;
            text.LoadText(get_text(kind, number));
            if (text.SwapFont(kAny, kAny, font, kAllOfIt)) put_text(kind, number, text.GetText());
        }
}

// Empty measures keep the width that they have.
void SpaceMusic() {
    const std::vector<int16_t> staves = AllStaves();
    const auto has_music = [](int16_t staff, int16_t measure) {
        return staff != kTapTempoStaff &&
               std::ranges::any_of(GFHOLD(staff, measure).frames, [](uint16_t frame) { return frame != 0; });
    };
    for (int16_t measure = 1; measure <= CountMeasures(); ++measure)
        if (std::ranges::any_of(staves, [&](int16_t staff) { return has_music(staff, measure); }))
            ApplyAutomaticSpacing(measure);
}

}  // namespace

void ApplyDefaultFonts(DEFAULT_FONT_DATA fonts) {
    DEFAULT_FONT_DATA old;
    old.LoadDefaultFontData();
    const auto changes = [&](EFONTIDX slot) { return fonts.fonts[slot] != old.fonts[slot]; };
    const bool suffixes = changes(kFontChordSuffixes), lyrics = changes(kFontVerses);
    const SuffixScale scale(old.fonts[kFontChordSuffixes].size, fonts.fonts[kFontChordSuffixes].size);
    if (suffixes)
        for (const EFONTIDX slot : {kFontChordAlterations, kFontFretboards})
            fonts.fonts[slot].size = scale.size(fonts.fonts[slot].size);
    const bool fretboards = changes(kFontFretboards);
    fonts.SaveDefaultFontData();
    PackGlobals();

    if (fretboards) MakeOrvenaGuitarRecords();
    if (suffixes) ChangeChordSuffixes(fonts.fonts[kFontChordSuffixes], scale);
    if (lyrics) {
        ChangeLyricFonts(fonts.fonts[kFontVerses]);
        SpaceMusic();
        SpaceSystemsEvenly({.resetDistances = true});
    }
    Force_UpdateLayout(lyrics);
}
