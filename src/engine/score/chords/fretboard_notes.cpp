#include <algorithm>
#include <optional>

#include "engine/score/chords/fretboard.h"
#include "engine/score/pitch/fretted_instruments.h"

namespace {

constexpr int kFretsInOctave = 12;

bool sounds_open(int16_t row) { return row == 0 || row == STRING_OPEN_SHAPE; }

// A grip moves within its grid, and the grid along the neck.
struct GripMove {
    int rows = 0, grid = 0;
};

std::optional<GripMove> plan_move(const KCFretboard& board, const KCFretboard::FretOffsets& grip, int frets,
                                  int frets_of_neck) {
    if (frets == 0 || (grip.open && (frets < 0 || board.is_up_the_neck()))) return {};
    if (frets > 0) {
        if (frets + board.GetNumFrets() - grip.below > frets_of_neck) return {};
        if (board.is_up_the_neck()) return GripMove{0, frets};
        if (frets <= grip.below) return GripMove{frets, 0};
        if (!grip.open) return GripMove{-grip.above, frets + grip.above};
        if (grip.below <= 0) return {};
        return GripMove{1, frets - 1};
    }
    if (!board.is_up_the_neck()) {
        if (-frets > grip.above + 1) return {};
        return GripMove{frets, 0};
    }
    const int beyond_nut = -(board.fretNumber + frets);
    if (beyond_nut <= 0) return GripMove{0, frets};
    if (beyond_nut > grip.above) return {};
    return GripMove{-beyond_nut, -board.fretNumber};
}

// Answers how many rows the grip has to move besides: no grid begins before the first fret.
int move_grid(KCFretboard& board, int frets) {
    int number = board.frets_above() + 1 + frets;
    if (board.frets_above() + 1 < kFretsInOctave) number %= kFretsInOctave;
    board.fretNumber = uint16_t(std::max(number, 1));
    set_bits(board.flags, kFretboardUpTheNeck, board.fretNumber > 1);
    return number == 0 ? -1 : 0;
}

bool move_cells(KCFretboard& board, int rows) {
    for (KCFretCell& cell : board.cells) {
        const bool is_outside = cell.row() == 0 || cell.row() > board.GetNumFrets();
        if (is_outside && rows > 0 && (cell.marks() & kOpenMark))
            cell.set_marks(kClosedMark), cell.set_row(0);
        else if (is_outside)
            continue;
        const int row = cell.row() + rows;
        if (row < 0 || row > board.GetNumFrets()) return false;
        cell.set_row(row);
        if (row == 0 && ((cell.marks() & kClosedMark) || cell.finger())) cell.flags = kOpenMark;
    }
    return true;
}

bool move_barres(KCFretboard& board, int rows) {
    std::erase_if(board.barres, [=](KCFretBarre barre) { return barre.row + rows < 0; });
    for (KCFretBarre& barre : board.barres) barre.row = uint16_t(barre.row + rows);
    return std::ranges::all_of(board.barres,
                               [&](KCFretBarre barre) { return barre.row < board.GetNumFrets(); });
}

// The finger that takes the place of the nut.
void bar_open_strings(KCFretboard& board, const std::vector<int16_t>& rows_before, int row) {
    std::vector<int> open;
    for (size_t i = 0; i < rows_before.size(); ++i)
        if (sounds_open(rows_before[i])) open.push_back(int(i) + 1);
    if (open.size() > 1) board.AddFretBarre(open.front(), open.back(), row);
}

}  // namespace

KCFretboard::FretOffsets KCFretboard::GetFretOffsets(int strings) const {
    FretOffsets grip{std::vector<int16_t>(size_t(std::max(strings, 0)), STRING_NOT_USED)};
    int highest = 0, lowest = frets_ + 1;
    for (const KCFretCell cell : cells) {
        const bool in_grid = cell.row() <= frets_;  // below it only open and muted marks count
        if (in_grid && cell.row() > 0)
            highest = std::max(highest, cell.row()), lowest = std::min(lowest, cell.row());
        if (cell.string() < 1 || cell.string() > strings) continue;
        int16_t& sounding = grip.rows[size_t(cell.string() - 1)];
        if (sounding == STRING_MUTED_BY_SHAPE || (cell.marks() & kMutedMark))
            sounding = STRING_MUTED_BY_SHAPE;
        else if (in_grid && ((cell.marks() & kClosedMark) || cell.finger()))
            sounding = std::max(sounding, int16_t(cell.row()));
        else if ((cell.marks() & kOpenMark) && sounding == STRING_NOT_USED)
            sounding = STRING_OPEN_SHAPE;
    }
    grip.open = int(std::ranges::count_if(grip.rows, sounds_open));
    grip.below = frets_ - highest;
    grip.above = lowest - 1;
    return grip;
}

std::vector<int16_t> KCFretboard::GetMIDINotes(const KCFretInst& instrument, int capo) const {
    const std::vector<int16_t> rows = GetFretOffsets(instrument.GetNumStrings()).rows;
    std::vector<int16_t> keys;
    for (int16_t string = instrument.GetNumStrings(); string > 0; --string) {
        const int16_t row = rows[size_t(string - 1)];
        if (row == STRING_NOT_USED || row == STRING_MUTED_BY_SHAPE) continue;
        const int fret = capo + (sounds_open(row) ? 0 : row + frets_above());
        keys.push_back(
            int16_t(instrument.GetStringPitch(string) + instrument.FretToPitchOffset(int16_t(fret))));
    }
    return keys;
}

bool KCFretboard::ShiftBoard(int frets, const KCFretInst& instrument) {
    const FretOffsets grip = GetFretOffsets(instrument.GetNumStrings());
    const std::optional<GripMove> move = plan_move(*this, grip, frets, instrument.GetNumFrets());
    if (!move) return false;

    KCFretboard moved = *this;
    set_bits(moved.flags, kFretboardLocked, false);
    const int rows = move->rows + (move->grid ? move_grid(moved, move->grid) : 0);
    if (rows && !(move_cells(moved, rows) && move_barres(moved, rows))) return false;
    if (rows > 0) bar_open_strings(moved, grip.rows, rows - 1);
    *this = moved;
    return true;
}
