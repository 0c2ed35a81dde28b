#pragma once

#include "engine/store/options/option_places.h"
#include "engine/store/options/option_variables.h"

inline constexpr option_places::Record kStandardFontTable = option_places::record(38);

// While this is alive OrvenaFonts is what the document uses its fonts for; then its table is stored.
class StStandardFonts {
public:
    StStandardFonts() { option_places::load(kStandardFontTable, OrvenaFonts); }
    ~StStandardFonts() { option_places::save(kStandardFontTable, OrvenaFonts); }
    StStandardFonts(const StStandardFonts&) = delete;
    StStandardFonts& operator=(const StStandardFonts&) = delete;
};
