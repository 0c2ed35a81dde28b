#include "engine/engraving/items/syllable_places.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/reports/drawing_state.h"
#include "engine/reports/drawn_system.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/lyrics.h"
#include "engine/score/pages/systems.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/lyric_assignments.h"
#include "engine/text/syllables.h"

SyllableBlock GetMaxSyllableWidth(int32_t entry) {
    const SAVEFONT font;
    SyllableBlock block;
    LYRICS lyric;
    for (int16_t i = 0; lyric.GetLyricAssignment(entry, i); ++i) {
        block.hasFirstSyllable |= lyric.data.syllable == 1;
        block.hasExtension |= lyric.data.wordExt != 0;
        auto text = LockSyllable(lyric_text_kind(lyric.tag), uint16_t(lyric.data.lyric_number()),
                                 lyric.data.syllable);
        if (text)
            block.width =
                std::max(block.width, PrintSyllable(text->syllable, 0, 0, text->style, false, true));
    }
    return block;
}

LyricAlignment GetResolvedLyricAlignJustify(int32_t entry, const SyllableBlock& block, bool at_system_start) {
    const auto is = [](bool applies, LY_SYLL_POS_TYPE kind) {
        return applies && GetGlobalLyricSyllPosTypeOn(kind);
    };
    const LY_SYLL_POS_TYPE kind = is(block.hasExtension, kSyllableWithExtension) ? kSyllableWithExtension
                                  : is(block.hasFirstSyllable, kFirstSyllable)   ? kFirstSyllable
                                  : is(at_system_start, kSyllableAtSystemStart)  ? kSyllableAtSystemStart
                                                                                 : kOrdinarySyllable;
    LyricEntryInfo own;
    if (!own.LoadLyricEntryInfo(entry)) own = {};
    const LY_ALIGN align = own.GetLyricAlign();
    const LY_JUSTIFY justify = own.GetLyricJustify();
    return {align ? align : GetGlobalLyricAlign(kind), justify ? justify : GetGlobalLyricJustify(kind),
            !align, !justify};
}

float CalcLyricStartPos(float left, float right, float block_width, float width, LyricAlignment alignment) {
    const float block = alignment.align == kLyricAtLeft    ? left
                        : alignment.align == kLyricAtRight ? right - block_width
                                                           : (left + right - block_width) / 2;
    const float spare = block_width - width;
    return block + (alignment.justify == kLyricLeft    ? 0
                    : alignment.justify == kLyricRight ? spare
                                                       : spare / 2);
}

bool IsEntrySystemStart(const LTGRAF& frame, const ORVENASTATE& state, int16_t entry) {
    const TENTRY* before = frame.entry(frame.PrevEntryVoice(entry));
    if (before && !(before->visibility & kLeavesNoReport)) return false;
    if (state.firstMeasure) return state.measure == state.firstMeasure;
    SSYSTRACKER drawn;
    if (state.system && find_systrk(state.system, drawn)) return state.measure == drawn.firstMeasure;
    const int16_t system = FindSystem(state.measure);
    return system && state.measure == SSPEC(system).startMeasure;
}

void DrawHyphenDashes(float start, float end, float y, const TEXTSTYLE& style, bool at_least_one,
                      bool from_start) {
    EGraphicsContext& context = GetGraphicsContext();
    setfont(style.font);
    const float width = context.EGC_CharWidth('-'), room = end - start;
    float gap = (room - width) / (from_start ? 1 : 2);
    if (gap < 0) {
        if (at_least_one) context.EGC_Char('-', start, y);
        return;
    }

    int count = 1;
    if (gap > MaxHyphenSeparation.value) {
        constexpr float kMostDashes = 500;  // a damaged file can ask for millions
        const float most = std::max(float(MaxHyphenSeparation) + width, 1.f);
        count = int(std::clamp(std::ceil(room / most), 2.f, kMostDashes));
        gap = room / float(count) - width;
    }
    const float first = start + (from_start ? 0 : count == 1 ? gap : gap / 2);
    for (int i = 0; i < count; ++i) context.EGC_Char('-', first + float(i) * (gap + width), y);
}
