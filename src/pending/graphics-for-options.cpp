#include <array>

#include "engine/graphics/asks.h"

// The document's options aren't kept yet. These are the values of a new document, text fonts without a name.
static constexpr int16_t kText = 1;
ORVENAFONT OrvenaFonts[kStandardFonts] = {
    {0, 24, 0},     {0, 24, 0},     {0, 24, 0},     {0, 24, 0},     {kText, 12, 0}, {0, 24, 0},
    {kText, 10, 0}, {kText, 10, 3}, {kText, 12, 0}, {kText, 12, 0}, {kText, 12, 0}, {kText, 12, 0},
    {kText, 14, 0}, {0, 0, 0},      {kText, 12, 0}, {kText, 12, 0}, {kText, 12, 2}, {kText, 36, 0},
    {0, 24, 0},     {0, 24, 0},     {0, 24, 0},     {0, 24, 0},     {0, 24, 0},     {0, 24, 0},
    {0, 24, 0},     {0, 24, 0},     {0, 24, 0},     {0, 24, 0},     {kText, 11, 0}, {0, 24, 0},
    {kText, 10, 0}, {kText, 12, 0}, {kText, 12, 0}, {kText, 12, 0}, {0, 24, 0},     {0, 24, 0},
    {0, 24, 0},     {0, 24, 0},     {0, 24, 0},     {kText, 12, 0}, {kText, 12, 0}, {kText, 12, 0},
    {kText, 12, 0}, {0, 24, 0},     {0, 24, 0},
};
OFIX DefStemWidth = 224;
float psULWIDTH = 0.5f, psULDEPTH = -1.5f;
ETOFFSET SlurThicknessCP1{0, 6}, SlurThicknessCP2{0, 6};
float PathSlurTipWidth = 1, TieTipWidth = 1;
OFIX DefSmartLineWidth = 224;
int16_t BEZIERSTEP = 32;
uint16_t music_symbol(int slot) { return slot == 0 ? 0xCF : 0; }
