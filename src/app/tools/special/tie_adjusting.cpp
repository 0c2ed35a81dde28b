// What a step of a drag does to the five handles of a tie.
#include <array>
#include <optional>

#include "app/shell/message_bar.h"
#include "app/tools/note_parts/part_records.h"
#include "app/tools/selection_table.h"
#include "app/tools/special/drag_step.h"
#include "app/tools/special/special_tools.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/score/entries/entry.h"
#include "engine/score/entries/tie_alterations.h"
#include "engine/utility/texts/texts.h"
#include "texts/10224-special-tools.h"

namespace special {
namespace {

constexpr int kWholeTie = 2048;  // what insets are parts of

// A handle with its tie: as it was drawn, and as it is stored.
class HandledTie {
public:
    // Nothing for what is no tie's handle, or one whose entry isn't in the frame.
    static std::optional<HandledTie> of(const SELECTIONS& handle) {
        const int index = handle.data[kTieHandleWord] >> 8;
        TENTRY* entry = sel_tgfent(handle.GetEntryNumber());
        if (!entry || index < 0 || index >= kTieHandles || index > &handle - SelectTable().all().data())
            return {};
        const auto* drawn = std::any_cast<TIE_SEL_AUX_INFO>(&(&handle - index)->aux);
        return drawn ? std::optional(HandledTie(handle, *entry, *drawn)) : std::nullopt;
    }

    TieHandle kind() const { return TieHandle(word_ >> 8); }
    bool is_point() const { return kind() == kTieStartHandle || kind() == kTieEndHandle; }
    OVPU outwards(OVPU up) const { return word_ & kHandleOfTieOver ? up : -up; }

    bool has_own_point(TieSide end) const {
        return moved_since_drawn(end) ||
               (drawn_end(end).altered &&
                (end == kTieStarts ? tie_.startConnection : tie_.endConnection) & kTieOffsetOn);
    }
    ETOFFSET point(TieSide end) const {
        if (!has_own_point(end)) return drawn_end(end).offset;
        return end == kTieStarts ? ETOFFSET{tie_.startHorz, tie_.startVert}
                                 : ETOFFSET{tie_.endHorz, tie_.endVert};
    }
    void move_point(TieSide end, EPOINT by) {
        ETOFFSET offset = point(end);
        shift(offset.x, by.x), shift(offset.y, by.y);
        (end == kTieStarts ? tie_.startHorz : tie_.endHorz) = offset.x;
        (end == kTieStarts ? tie_.startVert : tie_.endVert) = offset.y;
        uint16_t& bits = end == kTieStarts ? tie_.startConnection : tie_.endConnection;
        bits = uint16_t((bits & ~(kTieContextBits | kTieOffsetOfOver | kTieOffsetOfUnder)) | connection(end));
        tie_.SetTiePlacementOptionsToGlobals();
    }

    bool has_own_controls() const { return tie_.controlFlags & kTieControlsOn; }
    std::array<TIESPEC::Control, 2> controls() const {
        if (has_own_controls() && !(tie_.controlFlags & kTieInsetsInOvpu))
            return {tie_.control1, tie_.control2};
        return {{{drawn_->controls[0].fraction, drawn_->controls[0].height},
                 {drawn_->controls[1].fraction, drawn_->controls[1].height}}};
    }
    void set_controls(const std::array<TIESPEC::Control, 2>& both) {
        tie_.control1 = both[0], tie_.control2 = both[1];
        tie_.controlFlags = uint16_t((tie_.controlFlags & ~kTieInsetsInOvpu) | kTieControlsOn);
    }

    void SaveTieSpec() {
        entry_->flags |= kHasDotOrTieAlterations;
        tie_.SaveTIESPEC(entry_->entnum, note_, side());
    }

private:
    HandledTie(const SELECTIONS& handle, TENTRY& entry, const TIE_SEL_AUX_INFO& drawn)
        : entry_(&entry),
          drawn_(&drawn),
          word_(handle.data[kTieHandleWord]),
          note_(handle.data[kTieNoteWord]) {
        if (entry.flags & kHasDotOrTieAlterations) tie_.LoadTIESPEC(entry.entnum, note_, side());
    }

    TieSide side() const { return word_ & kHandleOfArrivingTie ? kTieEnds : kTieStarts; }
    const DrawnTie::End& drawn_end(TieSide end) const {
        return end == kTieStarts ? drawn_->start : drawn_->end;
    }
    uint16_t connection(TieSide end) const {
        return uint16_t(kTieOffsetOn | (drawn_end(end).context & kTieContextBits) |
                        (word_ & kHandleOfTieOver ? kTieOffsetOfOver : kTieOffsetOfUnder));
    }
    // Steps add up also where the tie isn't drawn between them.
    bool moved_since_drawn(TieSide end) const {
        constexpr uint16_t kTelling = kTieOffsetOn | kTieContextBits | kTieOffsetOfOver | kTieOffsetOfUnder;
        return ((end == kTieStarts ? tie_.startConnection : tie_.endConnection) & kTelling) ==
               connection(end);
    }

    TENTRY* entry_;
    const TIE_SEL_AUX_INFO* drawn_;
    int16_t word_, note_;
    TIESPEC tie_;
};

// When both ends are selected, the start has taken the end up or down already.
void move_tie_end(Step& step, HandledTie& tie) {
    const bool is_start = tie.kind() == kTieStartHandle;
    const bool rises = step.fine.y != 0 && (is_start || step.drag.tieEndsApart || !step.tie_start_moved);
    const OVPU up = rises ? step.by.y : OVPU();
    if (rises || step.fine.x != 0) tie.move_point(is_start ? kTieStarts : kTieEnds, {step.by.x, up});
    if (rises && !step.drag.tieEndsApart) tie.move_point(is_start ? kTieEnds : kTieStarts, {0, up});
    step.tie_start_moved |= is_start;
}

void bend_tie(const Step& step, HandledTie& tie) {
    auto both = tie.controls();
    for (TIESPEC::Control& control : both) shift(control.height, tie.outwards(step.by.y));
    if (step.fine.y != 0) tie.set_controls(both);
}

void move_tie_control(const Step& step, HandledTie& tie) {
    ST_DRAG_STUFF& drag = step.drag;
    drag.tieDragPoint.h += step.dots.h, drag.tieDragPoint.v += step.dots.v;
    int64_t along = (GState::CurGState.DUNITtoOVPU_X(drag.tieDragPoint.h) - drag.tieAnchorX).value;
    if (drag.tieScaleDenominator) along = scaled(along, drag.tieScaleNumerator, drag.tieScaleDenominator);
    const bool is_first = tie.kind() == kTieControl1;
    auto both = tie.controls();
    TIESPEC::Control& control = both[is_first ? 0 : 1];
    control.inset =
        saturated<int16_t>(is_first ? drag.controlPoint1Start + along : drag.controlPoint2Start - along);
    shift(control.height, tie.outwards(step.by.y));
    tie.set_controls(both);
}

TieSide end_of(const HandledTie& tie) { return tie.kind() == kTieStartHandle ? kTieStarts : kTieEnds; }

bool show_alike(const HandledTie& a, const HandledTie& b) {
    if (a.is_point() != b.is_point()) return false;
    return a.is_point() ? a.point(end_of(a)) == b.point(end_of(b)) : a.controls() == b.controls();
}

}  // namespace

void adjust_tie(Step& step, SELECTIONS& handle) {
    std::optional<HandledTie> tie = HandledTie::of(handle);
    if (!tie) return;
    const bool bends = tie->kind() == kTieBendHandle;
    if (tie->is_point())
        move_tie_end(step, *tie);
    else if (step.drag.editEndHandles)
        bends ? bend_tie(step, *tie) : move_tie_control(step, *tie);
    tie->SaveTieSpec();
    handle.MoveSelectHandle(bends ? DUNIT() : step.dots.h, step.dots.v);
}

bool show_tie_message() {
    std::optional<HandledTie> first;
    bool all_own = true;
    for (const SELECTIONS& handle : SelectTable().selected()) {
        const std::optional<HandledTie> tie = HandledTie::of(handle);
        if (!tie) continue;
        if (!first) first = tie;
        if (!show_alike(*first, *tie)) return false;
        all_own &= tie->is_point() ? tie->has_own_point(end_of(*tie)) : tie->has_own_controls();
    }
    if (!first) return false;
    if (first->is_point()) {
        const ETOFFSET offset = first->point(end_of(*first));
        DisplayOffsetMessage(all_own ? kTieEndByHand : kTieEndAsUsual, offset.x, offset.y);
    } else {
        const auto [left, right] = first->controls();
        HardMessage(all_own ? kTieCurveByHand : kTieCurveAsUsual,
                    {length_text(left.height), 100.0 * left.inset / kWholeTie, length_text(right.height),
                     100.0 * right.inset / kWholeTie});
    }
    return true;
}

}  // namespace special
