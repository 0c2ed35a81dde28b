#include "engine/engraving/fretboards/fretboard_edits.h"

#include <algorithm>
#include <cmath>

#include "engine/engraving/fretboards/diagram.h"
#include "engine/score/chords/fret_style.h"
#include "engine/score/chords/fretboard.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/store/options/option_variables.h"

namespace {

KCFretCell& cell_at(KCFretboard& board, FretPlace place) {
    const auto found = std::ranges::find_if(board.cells, [=](KCFretCell cell) {
        return cell.string() == place.string && cell.row() == place.row;
    });
    return found != board.cells.end()
               ? *found
               : board.cells[size_t(board.AddFretCell(place.string, place.row, 0, kNoMark))];
}

bool erase_cell(KCFretboard& board, FretPlace place) {
    KCFretCell& cell = cell_at(board, place);
    const bool had_sign = cell.flags != 0;
    cell.flags = 0;
    return EraseBarre(board, place) || had_sign;
}

// A string has one finger and one mark, unless the document allows several.
void toggle_sign(KCFretboard& board, FretPlace place, int (KCFretCell::*get)() const,
                 void (KCFretCell::*set)(int), int sign) {
    const bool had_it = (cell_at(board, place).*get)() == sign;
    for (KCFretCell& cell : board.cells)
        if (!gMultFretItemsPerStr && cell.string() == place.string) (cell.*set)(0);
    (cell_at(board, place).*set)(had_it ? 0 : sign);
}

}  // namespace

FretPlace DetermineFretCellClick(const KCFretboard& board, FPOINT place, const KCFretStyle& style,
                                 const KCFretInst& instrument) {
    const FretGrid grid(board, style, instrument.GetNumStrings());
    const float size = GetGlobalFretPercent() / 100;
    const float column =
        std::floor(place.x / size / std::max(grid.string_pitch(), 1.f) + float(grid.strings) / 2);
    const float shown = std::clamp(column, 0.f, float(grid.strings - 1));
    // Each row ends where its line does.
    const float down = -place.y / size - (grid.topLine - grid.fretWidth);
    const float row =
        place.y >= 0 ? 0 : std::floor(std::max(down, 0.f) / std::max(grid.fret_pitch(), 1.f)) + 1;
    return {grid.strings - int(shown), int(std::min(row, float(grid.frets + 1))), column != shown};
}

bool HandleMouseClick(KCFretboard& board, FretPlace place, FRET_TOOL_MODE mode) {
    bool changed = true;
    if (mode == kFretEraser)
        changed = erase_cell(board, place);
    else if (mode >= kFirstFinger && mode <= kFretThumb)
        toggle_sign(board, place, &KCFretCell::finger, &KCFretCell::set_finger, mode - kFirstFinger + 1);
    else if (mode >= kClosedDot && mode <= kCustomDot)
        toggle_sign(board, place, &KCFretCell::marks, &KCFretCell::set_marks, 1 << (mode - kClosedDot));
    else
        changed = false;
    board.RemoveEmptyCells();
    if (changed) board.flags |= kFretboardLocked;
    return changed;
}

bool AddBarre(KCFretboard& board, FretPlace from, FretPlace to) {
    if (from.string == to.string) return false;
    board.AddFretBarre(from.string, to.string, from.row);
    board.flags |= kFretboardLocked;
    return true;
}

bool EraseBarre(KCFretboard& board, FretPlace place) {
    const size_t erased = std::erase_if(board.barres, [=](KCFretBarre barre) {
        return barre.row == place.row && barre.first_string() <= place.string &&
               place.string <= barre.last_string();
    });
    if (erased) board.flags |= kFretboardLocked;
    return erased != 0;
}
