#pragma once

#include <optional>

#include "app/tools/page_overlay.h"
#include "engine/reports/cell.h"

// A strip at the left edge of the view, beside one staff, whose arrow drags a baseline: of a lyric, of chord
// symbols, of expressions. Its owner calls Create whenever the page was drawn and Update when it is scrolled,
// and hands on the mouse:
//
//     if (strip.IsBaseLineWndClick(click.point)) {
//         Edit edit(name);
//         strip.TrackBaseLineWnd(click.point, false);
//         edit.end();
class BASELINE_WINDOW {
public:
    enum ARROW_INDEX { kOfPiece = 0, kOfStaff = -1, kOfSystem = -2, kIndividual = -3 };
    static constexpr DUNIT kWidth = 16;

    // Beside a cell of the current page; without one it stays closed. The kind is a ...BaselineTag or the tag
    // of a lyric's syllables. The default stands in for a missing record of the whole piece.
    bool Create(int16_t cell, int16_t kind, int16_t lyric, OVPU by_default, OVPU individual);
    void Destroy();
    void Move(int16_t cell);
    void Update(bool roll_over = false);

    bool IsOpen() const { return cell_.has_value(); }
    bool IsBaseLineWndClick(EHPOINT place) const;
    EHRECT CalcBaselineRect() const;  // in the view; empty while it is closed
    DUNIT HardBaseLinePos() const { return height_of(shown_displacement()); }

    OVPU GetDisplacement(ARROW_INDEX arrow) const;
    OVPU GetIndividualDisplacement() const { return individual_; }
    // Kind 0: its own.
    void BumpBaseLineDisp(ARROW_INDEX arrow, OVPU by, int16_t kind = 0);

    // Follows the mouse and stores at its release. With `both`, chord symbols and fretboards move together.
    void TrackBaseLineWnd(EHPOINT start, bool both);
    // Whether the mouse is on the strip.
    bool AdjustCursorAndDrawRollOverIcons(EHPOINT mouse);

private:
    // All three levels, as the signs have them.
    OVPU shown_displacement() const {
        return GetDisplacement(kOfPiece) + GetDisplacement(kOfStaff) + GetDisplacement(kOfSystem) +
               dragged_.value_or(OVPU());
    }
    DUNIT height_of(OVPU displacement) const;
    void DisplayBaseLineMessage() const;

    std::optional<IMTRACKER> cell_;
    int16_t kind_ = 0, lyric_ = 0;
    OVPU default_, individual_;
    std::optional<OVPU> dragged_;  // so far
    PageOverlay overlay_;
};
