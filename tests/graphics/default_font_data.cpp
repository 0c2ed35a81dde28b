#include "engine/graphics/fonts/default_font_data.h"

#include <gmock/gmock.h>

#include "engine/graphics/fonts/document_fonts.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "platform/windows/alerts.h"
#include "support/score_text.h"

namespace {

TEST(DefaultFonts, AMusicFontBringsTheMetricsOfItsFamily) {
    const support::Score score("4/4 C |\ntreble: 1c5");
    const platform::AlertRecorder person;
    const auto choose = [](const char* name) {
        DEFAULT_FONT_DATA fonts;
        fonts.LoadDefaultFontData();
        fonts.SetDefaultMusicFont({AddOrvenaFontName(name, 1), 20, 0});
        fonts.SaveDefaultFontData();
        return fonts;
    };
    DEFAULT_FONT_DATA factory;
    factory.LoadDefaultFontData();
    factory.metrics.flagCharacters[6] = factory.metrics.flagCharacters[7] = 0;

    const DEFAULT_FONT_DATA older = choose("SONATA");
    EXPECT_EQ(std::tuple(FLG16UP_HADJ, FLG16DN_VADJ, FLG2DN, DROP64thREST, uFLAGEXTRA, uDotUpFlagOffset),
              std::tuple(OFIX(1696), OFIX(-5655), 240, OVPU(-36), OVPU(5), OVPU(4)));
    EXPECT_EQ(OrvenaFonts[kFontRests], (ORVENAFONT{0, 20, 0}));
    EXPECT_EQ(choose("Liberation Sans"), older);
    EXPECT_EQ(GetOrvenaFontName(kMusicFontID), "Liberation Sans");
    EXPECT_EQ(choose("Quillet Music"), factory);
    EXPECT_EQ(person.alerts.size(), 2u) << "the shapes of the first two aren't known";
    ResetGlobals();
}

}  // namespace
