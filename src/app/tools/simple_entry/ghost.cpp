// Under the mouse: what a click would enter.
#include "app/shell/commands/key_state.h"
#include "app/shell/current_view.h"
#include "app/tools/simple_entry/entry_picture.h"
#include "app/tools/simple_entry/mouse.h"
#include "app/tools/simple_entry/mouse_target.h"
#include "platform/windows/cursors.h"

namespace {

constexpr int16_t kEnterNotesCursor = 177;
constexpr ECOLOR kGhostColor{0x7000, 0x7000, 0x7000};

PageOverlay ghost;

}  // namespace

void UpdateMouseGhost() {
    const KCEntryCursor& caret = gSimpleEntryCursor;
    if (!caret.active || caret.ghostSuppressed || GetTamsorKeyState(TMXMODKEY_SPACE)) return ghost.Hide();
    // A click with Option only selects.
    if (caret.pauseCount > 0 || GetTamsorKeyState(TMXMODKEY_OPTION) || !HitTestMusicView(caret.lastPoint)) {
        SetMacCursor(platform::kArrowCursor);
        return ghost.Hide();
    }
    const std::optional<MouseTarget> target = FindMouseTarget(caret.lastPoint);
    SetMacCursor(target ? kEnterNotesCursor : int16_t(platform::kMeasureCursor));
    if (!target) return ghost.Hide();
    const EntryPicture picture{.x = target->x,
                               .staffPos = -target->position,
                               .color = kGhostColor,
                               .withMarks = true,
                               .overEntry = target->entry != 0};
    ghost.Show({picture.In(target->cell)});
}
