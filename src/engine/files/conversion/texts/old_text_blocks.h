#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/records/alignment.h"
#include "engine/records/fonts.h"
#include "engine/score/marks/text_blocks.h"

// Until release 3.6 a text block was two records: one named its text, another one how that is laid out.

inline constexpr int16_t kOldTextBlockTag = 236, kOldTextLayoutTag = 239;
inline constexpr uint16_t kOldNewPositioning = 0x0001;  // OldTextBlock::flags

struct OldTextBlock {
    uint16_t text = 0;
    uint16_t layout = 0;  // 0: as OldTextLayout stands here
    int16_t width = 0, height = 0;
    int16_t reserved = 0;
    uint16_t flags = 0;
};
static_assert(sizeof(OldTextBlock) == 12);

struct OldTextLayout {
    uint16_t shape = 0;
    uint16_t moreShapes = 0;  // a list of shapes that are one with it
    int16_t lineSpacing = 100;
    int16_t textX = 0, textY = 0;
    uint16_t flags = kTextShowsShape | kTextKeepsSingleWords | kTextWraps | kTextSpacingIsPercent;
};
static_assert(sizeof(OldTextLayout) == 12);

// A text on a page, until release 3.7. The flags are those of a PageTextAssign.
struct OldPageText {
    uint16_t textBlock = 0;
    int16_t x = 0, y = 0;
    int16_t firstPage = 0, lastPage = 0;  // 0: to the end
    uint16_t flags = 0;
};
static_assert(sizeof(OldPageText) == 12);

// A text that had no commands, as one that can have them: a caret stays a character.
std::string WithoutCommands(std::string_view text, int16_t font);

// A new block with a text that begins in this font. Answers its number; 0, and nothing is stored, when none
// is free.
uint16_t CreateOldTextBlock(const ORVENAFONT& font, std::string_view text, JUSTIFY justification);

// The size of a page in percent.
int16_t GetOldPagePercent(uint16_t page);

// Above and below a text's first baseline, on a page of this size. OVPU.
struct TextHeights {
    int16_t ascent = 0, descent = 0;
};
TextHeights GetFontAscentDescent(const ORVENAFONT& font, int16_t page_percent);
