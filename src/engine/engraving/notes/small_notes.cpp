#include "engine/engraving/notes/small_notes.h"

#include "engine/engraving/notes/stems.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/records/music_symbols.h"
#include "engine/score/entries/durations.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr float kSize = 40;  // percent of the notes around it

// Heights above the line of the text.
constexpr OFIX kHead = 307, kStemStart = 407, kStemEnd = 2387;
// How much longer a stem is for 1, 2, ... flags.
constexpr OFIX kMoreStem[] = {0, 0, 40, 760, 1260, 1760};

uint16_t head_of(ODU plain) {
    if (plain < 32 || plain > 8192) return 0;
    return MusicSymbols[plain == 8192             ? kSymbolDoubleWholeHead
                        : plain == kWholeNote     ? kSymbolWholeHead
                        : plain == kWholeNote / 2 ? kSymbolHalfHead
                                                  : kSymbolQuarterHead];
}

}  // namespace

OFIX DrawSingleEntry(ODU duration, OFIX x, OFIX y, bool draw) {
    EGraphicsContext& context = GetGraphicsContext();
    const OFIX gap = OFIX(context.GetStroke() * 64 * 2 / 5);
    const SAVEPEN pen;
    const SAVEFONT font;
    const ESCALING scaling;
    GState::CurGState.SetFontScalingRelative_Float(kSize);
    setfont(kFontNoteheads);
    const ODU plain = StripDots(duration);
    const uint16_t head = head_of(plain);
    const OFIX right = context.EGC_CharOFIX(head, x, y + kHead, !draw);
    const int flags = head ? CountFlags(plain) : 0;
    if (head && draw && plain < kWholeNote) {
        context.CreateOrvenaPen(kPenWithFont, EFLOAT(DefStemWidth / 2));
        context.EGC_VerticalLine(right, y + kStemStart, y + kStemEnd + kMoreStem[flags], kPenLeftOf);
    }
    if (flags) DrawUpFlag(plain, to_ovpu(right), to_ovpu(y + kStemEnd), 0, draw);

    OFIX next = right + (flags ? gap : gap / 3);
    setfont(kFontDots);
    for (int dots = CountDots(duration); dots > 0; --dots)
        next = context.EGC_CharOFIX(MusicSymbols[kSymbolDot], next, y + kHead, !draw) + gap / 3;
    return next;
}
