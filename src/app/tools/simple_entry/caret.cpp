#include "app/tools/simple_entry/caret.h"

#include <algorithm>

#include "app/shell/current_view.h"
#include "app/tools/simple_entry/entry_picture.h"
#include "app/tools/simple_entry/mouse.h"
#include "app/tools/simple_entry/tool_state.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/highlights.h"
#include "engine/reports/page.h"

// Also where the music is all black.
static ECOLOR CaretColor() { return GetColorPrefs().colors[ECI_SELECTION]; }

int16_t KCEntryCursor::inst() const { return gCaretPlace->staff; }
int16_t KCEntryCursor::meas() const { return gCaretPlace->Now().measure; }
ODU KCEntryCursor::odu() const { return gCaretPlace->Now().position; }
int16_t KCEntryCursor::staffPos() const { return gCaretPlace->staff_pos; }

void KCEntryCursor::Init() {
    SetCurrentIMT(-1);
    active = true;
    ghostSuppressed = true;  // nobody has told where the mouse is
}

void KCEntryCursor::Exit() {
    active = false;
    Update();
}

void KCEntryCursor::TurnCaretOn() {
    ValidateCaretPosition();
    caretOn = true;
    SetHideCaret(false);
}

void KCEntryCursor::TurnCaretOff() {
    caretOn = false;
    Update();
}

void KCEntryCursor::SetHideCaret(bool hide) {
    caretHidden = hide;
    Update();
}

void KCEntryCursor::Update() {
    DrawCaret();
    UpdateMouseGhost();
}

// A line through the staff, and on it what would be entered.
void KCEntryCursor::DrawCaret() {
    constexpr OVPU kBeforeTheNotes = 12, kBeyond = 48;
    constexpr float kWidth = 1.5f;  // dots
    const bool can_enter = gSimpleToolState.repitchMode || IsModeOn(kDurationModes);
    IMTRACKER cell;
    if (!active || !shown() || !can_enter || !GetCurrentMusicView() || find_imt(inst(), meas(), &cell) < 0)
        return picture_.Hide();

    const OVPU x = cell.x + std::min(cell.IMTOduToOvpu(odu(), true), cell.width) - kBeforeTheNotes;
    const OVPU head = cell.referenceY - to_ovpu(cell.lineSpacing / 2 * staffPos());
    const auto at = [&](OVPU y) {
        const auto zoom = float(GetCurrentEPagePtr()->viewScale);
        return FPOINT{float(x) * float(cell.systemScale) / zoom, float(y) * float(cell.staffScale) / zoom};
    };
    const EntryPicture entry{.x = x, .staffPos = staffPos(), .color = CaretColor()};
    picture_.Show({OverlayItem::line(at(std::max(cell.topLine, head) + kBeyond),
                                     at(std::min(cell.bottomLine, head) - kBeyond), entry.color, kWidth),
                   entry.In(cell)});
}

bool KCEntryCursor::CheckHideCursor(EHPOINT mouse) {
    if (mouse != lastPoint) ghostSuppressed = false;
    lastPoint = mouse;
    return ghostSuppressed;
}

StCaretPause::StCaretPause() {
    ++gSimpleEntryCursor.pauseCount;
    UpdateMouseGhost();
}

StCaretPause::~StCaretPause() {
    --gSimpleEntryCursor.pauseCount;
    UpdateMouseGhost();
}
