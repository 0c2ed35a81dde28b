#include "app/tools/special/flag_handles.h"

#include <optional>

#include "app/tools/note_parts/part_records.h"
#include "app/tools/note_parts/switches.h"
#include "app/tools/selection_table.h"
#include "app/tools/special/special_tools.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/records/tags.h"
#include "engine/reports/asks.h"
#include "engine/score/entries/durations.h"
#include "engine/score/entries/entry_measures.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"
#include "engine/store/tables/entry_details.h"

namespace {

// Of the location, counted as handles are. Handles are made while another page is drawn, which can't tell.
struct FlagLines {
    DUNIT top, bottom;
};
std::optional<FlagLines> flag_lines;

// What the tool's handles show. Without `high` it stays as it was; without `low` there is no lower handle.
struct Switches {
    std::optional<bool> high, low;
};

std::optional<Switches> switches_of(const TENTRY& entry) {
    const auto has = [&entry](uint32_t flag) { return (entry.flags & flag) != 0; };
    if (CurSpTool == kEntryPositionTool) return Switches{};
    if (CurSpTool == kSecondaryBeamBreakTool && entry.duration < kQuarterNote / 2)
        return Switches{has(kHasBeamBreaks) && ExistEntryDetail(kBeamBreakTag, entry.entnum), {}};
    if (entry.duration >= kWholeNote) return {};
    if (CurSpTool == kFreezeStemTool)
        return Switches{has(kStemFrozen) && has(kStemUp), has(kStemFrozen) && !has(kStemUp)};
    if (CurSpTool == kReverseStemTool) return Switches{has(kReverseUpStem), has(kReverseDownStem)};
    if (CurSpTool == kDoubleStemTool) return Switches{has(kDoubleStem), has(kSplitStem)};
    return {};
}

// Those of a second voice stand further out.
void add_flag_handles(const TENTRY& entry, DUNIT x, Switches on) {
    const DUNIT away = GState::CurGState.OVPUtoHUNIT_Y(kStaffSpace) * 11 / 4 +
                       (entry.IsVoice2() ? GetSelectionHandleHeight() / 2 * 3 : DUNIT());
    const auto add = [&](int16_t tag, DUNIT y, std::optional<bool> selected) {
        SELECTIONS& handle =
            SelectTable().AddSelect({uint16_t(entry.entnum >> 16), uint16_t(entry.entnum), tag});
        handle.handle = {y, x};
        handle.aux = entry.elldur;
        handle.selected = selected.value_or(handle.selected);
    };
    add(kHighFlagTag, flag_lines->top - away, on.high);
    if (on.low) add(kLowFlagTag, flag_lines->bottom + away, on.low);
}

DUNIT handle_x(OVPU in_measure) { return OVPUtoSelPnt_X(in_measure + GState::CurGState.music_left); }

}  // namespace

void PrepareFlagHandles(bool wanted) {
    flag_lines.reset();
    if (EHRECT cell; wanted && getSpecialToolsMeasRect(cell)) {
        flag_lines = {cell.top - GetDeviceOrigin().v, cell.bottom - GetDeviceOrigin().v};
        SetCurrentSpecialToolsLayer(GetCurrentLayer());
    }
}

void CreateMiscSpecialToolsHandles(const LTGRAF& frame, int16_t staff, int16_t measure, int16_t layer) {
    if (!flag_lines || staff != gSTInst || measure != gSTMeas || layer != GetCurrentSpecialToolsLayer())
        return;
    // Of a split stem, the notes on the upper one are selected.
    if (CurSpTool == kDoubleStemTool)
        for (SELECTIONS& handle : SelectTable().active())
            if (const auto* stuff = std::any_cast<NoteSelectStuff>(&handle.aux))
                handle.selected = stuff->note.has(kOnUpStem);
    for (int16_t i = 0; const TENTRY* entry = frame.entry(i); ++i)
        if (const std::optional<Switches> on = switches_of(*entry))
            add_flag_handles(*entry, handle_x(entry->hpos) + GetSelectionHandleWidth() / 2, *on);
}

void FlipStubCallBack(const TENTRY& entry, int16_t, bool chosen, OFIX x, bool right) {
    if (flag_lines && IsEntryInFrame(gSTInst, gSTMeas, GetCurrentSpecialToolsLayer(), entry.entnum))
        add_flag_handles(entry, handle_x(to_ovpu(x)), {chosen && !right, chosen && right});
}
