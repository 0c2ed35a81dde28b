#include "engine/engraving/notes/tablature.h"

#include <string>

#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/font_annotation.h"
#include "engine/score/asks.h"
#include "engine/score/entries/entry.h"
#include "platform/drawing/fonts.h"

namespace {

constexpr OVPU kCustomLift = 12;     // music characters are centred on their baseline, figures stand on it
constexpr int kClearedPercent = 80;  // of a space, behind a fret
constexpr OVPU kParenthesisLift = 4, kParenthesisOverlap = 2;

// Letters leave out j, which looks like i.
std::string fret_text(int fret, bool letters) {
    if (!letters || fret < 0) return std::to_string(fret);
    return {char('a' + fret + (fret > 8))};
}

}  // namespace

OVPU DoTabEntryString(std::string_view text, OVPU x, OVPU y, FretInk ink, bool parentheses) {
    EGraphicsContext& context = GetGraphicsContext();
    const bool measure = ink == kFretMeasured;
    // Those of fonts for text hang below the figures, and stand apart.
    const bool moved =
        parentheses && GetOrvenaFontName(context.font.GetRequestedFontID()) != platform::kMusicFamily;
    const OVPU lift = moved ? kParenthesisLift : OVPU(), overlap = moved ? kParenthesisOverlap : OVPU();
    if (parentheses) x = context.EGC_StringOVPU("(", x, y + lift, measure) - overlap;
    x = ink == kFretBoundsOnly ? context.EGC_StringBoundRect(text, x, y)
                               : context.EGC_StringOVPU(text, x, y, measure);
    if (!parentheses) return x;
    return context.EGC_StringOVPU(")", x - overlap, y + lift, measure);
}

void DrawFret(const TENTRY& entry, int16_t index, OVPU x, OVPU y, bool stands_out) {
    if (size_t(index) >= entry.tabNoteInfo.size()) return;
    const TabNoteInfo& place = entry.tabNoteInfo[size_t(index)];
    const NOTEALTER& altered = entry.noteInfo[size_t(index)].noteAlter;
    EGraphicsContext& context = GetGraphicsContext();
    const GState& state = GState::CurGState;
    const SAVECOLOR color;
    if (place.marked && state.IsScreen() && !stands_out) SetTrueOrvenaColor(ECOLOR_ORANGE);

    std::string text = fret_text(place.fret, entry.tabLetters);
    if (altered.character) {
        text = char(altered.character);
        y += kCustomLift;
        context.font.SetFont(kFontMusic);
    }
    if (altered.flags & kNoteheadHasFont) context.font.SetFont(altered.font());

    const OVPU width = DoTabEntryString(text, 0, 0, kFretMeasured, place.inParentheses);
    x += (kStaffSpace - width) / 2;
    y += to_ovpu(entry.tabOffset);
    if (altered.flags & kNoteheadHasHeight) y += OVPU(altered.vertOffset);

    const bool seen = state.IsScreen() && GetShowHiddenEntries();
    const bool hidden = place.hidden && !seen;
    if (entry.tabErasesLines && !state.bounds_only && !place.hidden) {
        const OVPU height = scaled(to_ovpu(entry.lineSpacing), kClearedPercent, 100);
        const SAVECOLOR ink;
        SetTrueOrvenaColor(ECOLOR_WHITE);
        context.EGC_Rectangle(x, y, width, height, 0, true);
    }
    if (place.hidden) SetTrueOrvenaColor(LightenColor(OrvenaColor(), HiddenTextShade::GetShade()));
    const bool nowhere = place.fret < 0 && !state.IsScreen();
    const FretInk ink = hidden || nowhere ? kFretBoundsOnly : kFretDrawn;
    // An annotated font has no cells that tell how high its figures are.
    if (font_annotations().GetFontAnnotation(GetOrvenaFontName(context.font.GetRequestedFontID()))) {
        {
            const SuspendObjects alone;
            DoTabEntryString(text, x, y, ink, place.inParentheses);
        }
        UpdateOrvenaObject(y + kStaffSpace, x, y, x + width);
    } else {
        DoTabEntryString(text, x, y, ink, place.inParentheses);
    }
}
