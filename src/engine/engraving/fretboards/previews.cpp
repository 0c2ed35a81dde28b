#include "engine/engraving/fretboards/previews.h"

#include "engine/engraving/fretboards/diagram.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/chords/fret_presets.h"
#include "engine/score/chords/fret_style.h"
#include "engine/score/marks/chords.h"
#include "engine/store/options/option_variables.h"
#include "texts/10245-fretted-instruments.h"

namespace {

constexpr DUNIT kAroundPreview = 4;

// At the current scaling, in OVPU.
FPOINT room_in(const EHRECT& place) {
    const GState& state = GState::CurGState;
    return {state.HUNITtoEFLOAT_X(place.right - place.left - 2 * kAroundPreview),
            state.HUNITtoEFLOAT_Y(place.bottom - place.top - 2 * kAroundPreview)};
}

// Dots reach over the outer strings, and the grid stays in the middle beside the number of its fret.
float width_with_signs(const KCFretboard& board, const FretGrid& grid, const KCFretStyle& style) {
    const float with_dots = grid.width() + grid.stringGap;
    if (!board.is_up_the_neck()) return with_dots;
    const SAVEFONT font;
    setfont(style.fretNumberFont);
    const float end = GetGraphicsContext().EGC_String(
        std::to_string(board.fretNumber) + style.GetFretNumText(), length_of(style.fretNumberX), 0, true);
    return with_dots + 2 * std::max(end, 0.f);
}

// The handle that puts the grid's upper edge there.
FPOINT handle_for_grid_at(FPOINT edge, const KCFretStyle& style) {
    const float size = GetGlobalFretPercent() / 100;
    return {edge.x + EFLOAT(length_of(style.handleX)) * size,
            edge.y + EFLOAT(length_of(style.handleY)) * size};
}

}  // namespace

void DrawToFit(const KCFretboard& board, const EHRECT& place, const KCFretStyle& style,
               const KCFretInst& instrument, bool highlight) {
    const GrafGlobals at_origin;
    const ESCALING full_size(100);
    const FretGrid grid(board, style, instrument.GetNumStrings());
    const float size = GetGlobalFretPercent() / 100;
    const float height = size * (float(grid.frets) * grid.fret_pitch() + 2 * grid.fretGap + grid.topLine);
    const FPOINT room = room_in(place);
    const float fitting = std::min(room.y / std::max(height, 1.f),
                                   room.x / std::max(size * width_with_signs(board, grid, style), 1.f));
    const ESCALING fitted(std::clamp(100 * fitting, 1.f, 1000.f));

    GState::CurGState.SetDeviceUpperLeft((place.left + place.right) / 2, place.top + kAroundPreview);
    const SAVECOLOR color;
    if (highlight && GetUseOrvenaColoring()) SetTrueOrvenaColor(ECOLOR_BLUE);
    DrawFretboard(board, handle_for_grid_at({0, -size * grid.fretGap * 4 / 3}, style), style, instrument);
}

void DrawFretboardToFit(const KCFretGroup& group, const EHRECT& place, const ChordAssign& chord,
                        const EKeySig& key, bool highlight) {
    DrawToFit(group.board(KCFretGroup::GetFretboardIndex(chord, key)), place, KCFretStyle(chord.fretStyle),
              group.instrument(), highlight);
}

void DrawFretboardToFit(const KCFretGroup& group, const EHRECT& place, uint16_t style, int board) {
    if (board >= 0 && board < KCFretGroup::kBoards)
        DrawToFit(group.board(board), place, KCFretStyle(style), group.instrument(),
                  board == group.GetActiveFretBoard());
}

void DrawFretboard(const KCFretGroup& group, uint16_t number) {
    const KCFretStyle style(number);
    DrawFretboard(group.active(), handle_for_grid_at({}, style), style, group.instrument());
}

void DrawSample(FPOINT handle, const KCFretStyle& style) {
    KCFretboard sample;
    sample.SetNumFrets(style.GetDefNumFrets());
    sample.fretNumber = 3;
    sample.flags = kFretboardShowsNumber;
    for (const int row : {sample.GetNumFrets() + 1, 3})
        for (int finger = 1; finger <= kThumb; ++finger) sample.AddFretCell(7 - finger, row, finger, kNoMark);
    sample.AddFretCell(6, 0, 0, kOpenMark);
    sample.AddFretCell(5, 0, 0, kMutedMark);
    sample.AddFretCell(6, 2, 0, kClosedMark);
    sample.AddFretCell(5, 2, 0, kCustomMark);
    sample.AddFretBarre(1, 6, 1);
    DrawFretboard(sample, handle, style, KCFretInst());
}

void DefaultTextInRect(const EHRECT& place, uint16_t number) {
    constexpr int16_t kSmallestSize = 4;
    const GrafGlobals at_origin;
    const SAVEFONT saved;
    EGraphicsContext& context = GetGraphicsContext();
    ORVENAFONT font = OrvenaFonts[kFontChordSuffixes];
    const bool has_name = number == kMajorFretGroups || number == kMinorFretGroups;
    const std::string lines[] = {ToDocumentText(HardGetString(kDefaultFretboardName), font.id),
                                 has_name ? ToDocumentText(NameOfFretGroups(number), font.id) : "",
                                 ToDocumentText(HardGetString(kFretboardsTitle), font.id)};
    const auto width_of = [&](const std::string& line) { return context.EGC_String(line, 0, 0, true); };
    const FPOINT room = room_in(place);
    for (;; --font.size) {
        setfont(font);
        const bool fits =
            context.font.metrics().height() * std::size(lines) < room.y &&
            std::ranges::all_of(lines, [&](const std::string& line) { return width_of(line) < room.x; });
        if (fits || font.size <= kSmallestSize) break;
    }
    GState::CurGState.SetDeviceUpperLeft(place.left + kAroundPreview, place.top + kAroundPreview);
    float y = context.font.metrics().descent;
    for (const std::string& line : lines) {
        y -= context.font.metrics().height();
        context.EGC_String(line, (room.x - width_of(line)) / 2, y);
    }
}
