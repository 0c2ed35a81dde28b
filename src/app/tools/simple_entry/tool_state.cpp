#include "app/tools/simple_entry/tool_state.h"

#include "app/shell/current_tool.h"
#include "app/shell/message_bar.h"
#include "app/shell/palettes/palette.h"
#include "app/shell/palettes/palette_windows.h"
#include "app/tools/simple_entry/caret.h"
#include "engine/score/asks.h"
#include "engine/utility/texts/texts.h"
#include "platform/event.h"
#include "platform/texts.h"
#include "texts/1600-simple-entry.h"

namespace {

constexpr int32_t kDoubleWhole = 8192;

bool IsNoteDuration(TMXTOOLID tool) { return tool >= kDoubleWholeNoteTool && tool <= k128thNoteTool; }

// 0 for the other buttons.
ODU DurationOf(TMXTOOLID tool) {
    if (IsNoteDuration(tool)) return ODU(kDoubleWhole >> (tool - kDoubleWholeNoteTool));
    return ODU(IsSimpleRestTool(tool) ? kDoubleWhole >> (tool - kDoubleWholeRestTool) : 0);
}

uint32_t ModeOf(TMXTOOLID tool) {
    constexpr SimpleMode kFromSharpOn[] = {kSharpMode,        kFlatMode,    kHalfStepUpMode,
                                           kHalfStepDownMode, kNaturalMode, kGraceMode,
                                           kDotMode,          kTieMode,     kTupletMode};
    if (tool >= kSharpTool && tool <= kTupletTool) return kFromSharpOn[tool - kSharpTool];
    if (tool == kEraserTool) return kEraserMode;
    if (IsNoteDuration(tool)) return kNoteMode;
    return IsSimpleRestTool(tool) ? uint32_t(kRestMode) : 0;
}

void ShowState() {
    RefreshPalettes();
    gSimpleEntryCursor.Update();
}

}  // namespace

ODU KCSimpleToolState::GetDuration(bool dotted) const {
    return dotted && modeFlags & kDotMode ? duration * 3 / 2 : duration;
}

bool KCSimpleToolState::GetDoTask(uint32_t modes) const {
    return modeFlags & kEraserMode ? modes == kEraserMode : (modeFlags & modes) != 0;
}

bool KCSimpleToolState::IsToolActive(TMXTOOLID tool) const {
    if (modeFlags & kEraserMode) return tool == kEraserTool;
    if (repitchMode) return tool == kRepitchTool;
    return modeFlags & ModeOf(tool) && (DurationOf(tool) == 0 || DurationOf(tool) == duration);
}

// The last mode stays on.
void KCSimpleToolState::Toggle(uint32_t mode, uint32_t excluded) {
    if (modeFlags & excluded & kRestMode) duration = 0;
    modeFlags = (modeFlags ^ mode) & (mode | ~excluded);
    if (modeFlags == 0) modeFlags = mode;
}

void KCSimpleToolState::ChooseDuration(TMXTOOLID tool, SimpleMode mode, uint32_t excluded) {
    const bool switches_off = IsToolActive(tool) && modeFlags != mode;
    modeFlags = switches_off ? modeFlags & ~mode : (modeFlags | mode) & ~excluded;
    duration = switches_off ? ODU(0) : DurationOf(tool);
}

void KCSimpleToolState::Apply(TMXTOOLID tool) {
    const uint32_t mode = ModeOf(tool);
    if (mode == kNoteMode)
        ChooseDuration(tool, kNoteMode, kRestMode);
    else if (mode == kRestMode)
        ChooseDuration(tool, kRestMode, kNoteMode | kAccidentalModes | kTieMode);
    else if (mode & kAccidentalModes)
        Toggle(mode, kAccidentalModes | kRestMode);
    else if (mode == kTieMode)
        Toggle(mode, kRestMode);
    else if (mode)
        Toggle(mode, 0);
    if (tool == kEraserTool) gSimpleEntryCursor.SetHideCaret(true);
}

void KCSimpleToolState::SetSimpleToolState(TMXTOOLID tool, ToolChoice how) {
    if (GetToolParent(tool) != TTID_SimpleEntry || (!how.force && IsToolActive(tool))) return;
    const uint32_t now = platform::ticks();
    const bool double_click =
        how.check_double_click && tool == lastToolId && now - lastToolTicks < platform::double_click_ticks();
    lastToolTicks = now;
    lastToolId = tool;
    if (DurationOf(tool) > 0) lastDurationToolId = tool;

    if (how.reset || double_click || tool == kRepitchTool) {
        modeFlags = 0;
        duration = 0;
    }
    // What the eraser covered comes back as it was.
    const bool leaves_eraser = tool != kEraserTool && modeFlags & kEraserMode;
    if (leaves_eraser) modeFlags &= ~kEraserMode;
    repitchMode = tool == kRepitchTool;
    if (!(leaves_eraser || how.only_if_inactive) || !IsToolActive(tool)) Apply(tool);

    hinted_ = IsToolActive(tool) ? tool : lastDurationToolId;
    ShowHint();
    ShowState();
}

void KCSimpleToolState::ShowHint() const {
    if (hinted_ == TTID_None) return HardResetMessage();
    if (DurationOf(hinted_) > 0 && !GetDoTask(kDurationModes)) return HardMessage(kHowToChangeNotes);
    const std::string name(GetToolName(hinted_));
    if (DurationOf(hinted_) <= 0 || !IsToolActive(hinted_)) return HardMessage(name);
    const int32_t how = !IsNoteDuration(hinted_) ? kHowToEnterRests
                        : tabMode                ? kHowToEnterFrets
                                                 : kHowToEnterNotes;
    HardMessage(platform::fill_text(HardGetString(how), {name}));
}

void KCSimpleToolState::ReselectLastDuration() {
    if (!repitchMode) SetSimpleToolState(lastDurationToolId, {.check_double_click = false, .force = false});
}

void KCSimpleToolState::ToggleRestState() {
    if (GetDoTask(kDurationModes)) modeFlags ^= kDurationModes;
    ShowState();
}

void SetSimpleEntryCaret(ODU position) { gSimpleToolState.selectionEndPos = position; }
