#include "app/tools/baselines/baseline_window.h"

#include <algorithm>

#include "app/dialogs/items/user_units.h"
#include "app/shell/current_view.h"
#include "app/shell/message_bar.h"
#include "app/shell/music_view.h"
#include "app/shell/track_mouse.h"
#include "app/tools/nudges.h"
#include "engine/records/far_limits.h"
#include "engine/reports/asks.h"
#include "engine/reports/find_cells.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/lyrics.h"
#include "engine/utility/texts/local_forms.h"
#include "engine/utility/texts/texts.h"
#include "platform/windows/cursors.h"
#include "texts/10240-baseline-drag.h"

namespace {

constexpr DUNIT kBaselineArrowHeight = 19, kBaselineArrowInset = 3;
enum BaselineIcon { kPlainBaselineArrow = 301, kLitBaselineArrow = 302, kPressedBaselineArrow = 303 };

// One of the three records that add up to a baseline.
struct BaselineLevel {
    BaselineLevel(BASELINE_WINDOW::ARROW_INDEX arrow, const IMTRACKER& cell, int16_t kind, int16_t lyric)
        : kind(kind),
          lyric(lyric),
          system(arrow == BASELINE_WINDOW::kOfSystem ? cell.system : int16_t(0)),
          staff(arrow == BASELINE_WINDOW::kOfPiece ? int16_t(0) : cell.staff) {}

    BASELINES load(OVPU of_piece) const {
        BASELINES line;
        const bool found = lyric_text_kind(kind)
                               ? line.LoadLyricBaselinesRecord(kind, system, staff, lyric) >= 0
                               : line.LoadBaselinesRecord(kind, system, staff);
        line.displacement = within_limits(found ? OVPU(line.displacement) : staff ? OVPU() : of_piece).value;
        return line;
    }
    void save(BASELINES line) const {
        lyric_text_kind(kind) ? line.SaveLyricBaselinesRecord(kind, system, staff, lyric)
                              : line.SaveBaselinesRecord(kind, system, staff);
    }

    int16_t kind, lyric, system, staff;
};

// An icon has its arrow in its lower left corner.
OverlayItem baseline_arrow(DUNIT left, DUNIT height, BaselineIcon icon) {
    constexpr DUNIT kSide = 32;
    const EHPOINT centre{height + kBaselineArrowHeight / 2 - kSide / 2,
                         left + kBaselineArrowInset + kSide / 2};
    OverlayItem arrow = OverlayItem::handle_at(ToOverlay(centre), false, OverlayItem::kSolid, float(kSide));
    arrow.kind = OverlayItem::kIcon;
    arrow.icon = icon;
    return arrow;
}

}  // namespace

bool BASELINE_WINDOW::Create(int16_t cell, int16_t kind, int16_t lyric, OVPU by_default, OVPU individual) {
    kind_ = kind, lyric_ = lyric, default_ = by_default, individual_ = individual;
    Move(cell);
    return IsOpen();
}

void BASELINE_WINDOW::Destroy() {
    cell_.reset();
    overlay_.Hide();
}

void BASELINE_WINDOW::Move(int16_t cell) {
    if (!GetIMT(cell, &cell_.emplace())) return Destroy();
    Update();
}

// ---- where it is

DUNIT BASELINE_WINDOW::height_of(OVPU displacement) const {
    if (!cell_) return 0;
    return cell_->CellToDevice({0, (cell_->referenceY + cell_->bottomLine) / 2 + displacement}).v;
}

EHRECT BASELINE_WINDOW::CalcBaselineRect() const {
    if (!cell_) return {};
    const DUNIT centre = height_of(0), line = HardBaseLinePos(), left = GetMusicRect().left;
    const DUNIT span = 2 * (cell_->GetHardBottom() - cell_->GetHardTop()), half = kBaselineArrowHeight / 2;
    return {std::min(centre - span, line) - half - 1, left, std::max(centre + span, line) + half + 2,
            left + kWidth};
}

bool BASELINE_WINDOW::IsBaseLineWndClick(EHPOINT place) const {
    const EHRECT r = CalcBaselineRect();
    return r.left <= place.h && place.h < r.right && r.top <= place.v && place.v < r.bottom;
}

void BASELINE_WINDOW::Update(bool roll_over) {
    if (!cell_) return;
    const EHRECT r = CalcBaselineRect();
    const DUNIT line = HardBaseLinePos();
    const BaselineIcon icon = dragged_    ? kPressedBaselineArrow
                              : roll_over ? kLitBaselineArrow
                                          : kPlainBaselineArrow;
    std::vector items{OverlayItem::fill(ToOverlay(r), ECOLOR_WHITE),
                      OverlayItem::frame(ToOverlay(r), kGuideColor), baseline_arrow(r.left, line, icon)};
    if (dragged_) {
        items.push_back(OverlayItem::line(ToOverlay(EHPOINT{line, r.right + 1}),
                                          ToOverlay(EHPOINT{line, GetMusicRect().right}), kGuideColor));
        items.back().dashed = true;
    }
    overlay_.Show(std::move(items));
}

// ---- the records

OVPU BASELINE_WINDOW::GetDisplacement(ARROW_INDEX arrow) const {
    if (arrow == kIndividual) return individual_;
    return cell_ ? OVPU(BaselineLevel(arrow, *cell_, kind_, lyric_).load(default_).displacement) : OVPU();
}

void BASELINE_WINDOW::BumpBaseLineDisp(ARROW_INDEX arrow, OVPU by, int16_t kind) {
    if (arrow == kIndividual) individual_ += by;
    if (arrow == kIndividual || !cell_ || by == 0) return;
    const BaselineLevel level(arrow, *cell_, kind ? kind : kind_, lyric_);
    BASELINES line = level.load(default_);
    line.displacement = within_limits(OVPU(line.displacement) + by).value;
    level.save(line);
}

// ---- the mouse

void BASELINE_WINDOW::DisplayBaseLineMessage() const {
    const auto length = [](OVPU height) {
        std::string text = OVPUsToUserUnits(height.value);
        DecimalToLocal(text);
        return text;
    };
    HardMessage("(" + std::string(HardGetString(kBaselineOfWholePiece)) + ": " +
                length(GetDisplacement(kOfPiece) + dragged_.value_or(OVPU())) + "), " +
                std::string(HardGetString(kFromStaffMiddle)) + length(shown_displacement()));
}

void BASELINE_WINDOW::TrackBaseLineWnd(EHPOINT start, bool both) {
    if (!cell_) return;
    const int32_t scale = cell_->staffScale;
    const auto show = [this](OVPU distance) {
        dragged_ = distance;
        Update();
        DisplayBaseLineMessage();
        return true;
    };
    show(0);
    TrackMouse(start, kNeverConstrain,
               [&](const DragState& drag) { return show(DotsInStaff(drag.total.dots, scale).y); });

    const OVPU by = *std::exchange(dragged_, std::nullopt);
    BumpBaseLineDisp(kOfPiece, by);
    if (both && kind_ == kChordBaselineTag) BumpBaseLineDisp(kOfPiece, by, kFretboardBaselineTag);
    if (both && kind_ == kFretboardBaselineTag) BumpBaseLineDisp(kOfPiece, by, kChordBaselineTag);
    Update();
    HardResetMessage();
}

bool BASELINE_WINDOW::AdjustCursorAndDrawRollOverIcons(EHPOINT mouse) {
    const bool inside = IsBaseLineWndClick(mouse);
    Update(inside && std::abs((mouse.v - HardBaseLinePos()).value) <= kBaselineArrowHeight.value / 2);
    if (MusicView* view = GetCurrentMusicView(); view && inside) view->set_cursor(platform::kArrowCursor);
    return inside;
}
