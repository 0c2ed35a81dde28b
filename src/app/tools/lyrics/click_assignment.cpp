#include "app/tools/lyrics/click_assignment.h"

#include <algorithm>
#include <set>

#include "app/dialogs/dialog.h"
#include "app/dialogs/display.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/messages.h"
#include "app/shell/current_view.h"
#include "app/shell/music_view.h"
#include "app/shell/view_positions.h"
#include "app/tools/entry_search.h"
#include "app/tools/lyrics/assignments.h"
#include "app/tools/lyrics/collisions.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/layout/asks.h"
#include "engine/reports/find_cells.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/sung_notes.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/undo/edits.h"
#include "engine/text/syllables.h"
#include "engine/utility/scoped_value.h"
#include "engine/utility/texts/texts.h"
#include "platform/drawing/canvas.h"
#include "platform/event_loop.h"
#include "platform/windows/windows.h"
#include "texts/10210-click-assignment.h"
#include "texts/2900-lyric-edits.h"

namespace {

enum ClickAssignItem : int16_t {
    kAvoidCollisionsBox = 1,
    kLyricScroller,
    kSyllableScroller,
    kSyllableStrip = 5
};

EDLG click_assign_dialog;

int16_t syllables_of_current_lyric() {
    return saturated<int16_t>(
        std::min(CountSyllables(lyric_text_kind(LyTag), uint16_t(LyNumb)), INT16_MAX - 1));
}

// ---- the palette

void SetClickBoxTitle(EDLG dialog, LyricName lyric) {
    const int32_t title = lyric.tag == kChorusTag    ? kChorusNumber
                          : lyric.tag == kSectionTag ? kSectionNumber
                                                     : kVerseNumber;
    SetWindowText(dialog, platform::fill_text(HardGetString(title), {lyric.number}));
}

void show_current_syllable() {
    const EDLG dialog = click_assign_dialog;
    SetClickBoxTitle(dialog, CurrentLyric());
    SetScrollPos(GetDlgItem(dialog, kLyricScroller), LyNumb);
    SetScrollRange(GetDlgItem(dialog, kSyllableScroller), 0, syllables_of_current_lyric());
    SetScrollPos(GetDlgItem(dialog, kSyllableScroller), int16_t(LySyll - 1));
    UpdateDlgControl(dialog, kSyllableStrip, true, false);
}

void HandleClickAssignUpdate(platform::Canvas& canvas, const EHRECT& rect) {
    constexpr DUNIT kInset = 4;
    canvas.fill_rectangle({0, 0, double(rect.right), double(rect.bottom)}, platform::kWhite);
    const StValue state(GState::CurGState, GState());
    const SAVECOLOR color;
    const PaintScope paint(canvas, 100);
    SetTrueOrvenaColor(ECOLOR_BLACK);
    const GState& units = GState::CurGState;
    const float y = units.DUNITtoEFLOAT_Y(rect.bottom * 3 / 4);
    float x = units.DUNITtoEFLOAT_X(kInset);
    for (int32_t index = LySyll; x < units.DUNITtoEFLOAT_X(rect.right); ++index) {
        auto text = LockSyllable(lyric_text_kind(LyTag), uint16_t(LyNumb), index);
        if (!text) break;
        x = GetGraphicsContext().EGC_Char(' ', PrintSyllable(text->syllable, x, y, text->style, true), y);
    }
}

void scroll_click_assign(int16_t item, ScrollCode code, int16_t thumb) {
    constexpr int kSteps[] = {-1, 1, -10, 10};
    const ControlRef bar = GetDlgItem(click_assign_dialog, item);
    int least = 0, most = 0;
    GetScrollRange(bar, least, most);
    const auto value =
        int16_t(std::clamp(code == kThumbPosition ? thumb : GetScrollPos(bar) + kSteps[code], least, most));
    if (item == kSyllableScroller) {
        LySyll = int16_t(value + 1);
    } else if (value != LyNumb) {
        LyNumb = value, LySyll = 1;
        RefreshBaseLineWnd(false);
    }
    show_current_syllable();
}

intptr_t ClickAssignProc(EDLG dialog, unsigned message, intptr_t wParam, intptr_t lParam, void*) {
    const int16_t item = high_word(lParam);
    if (message == WM_HSCROLL && (item == kLyricScroller || item == kSyllableScroller))
        return scroll_click_assign(item, ScrollCode(wParam), low_word(lParam)), 1;
    // It is hidden with the main window too, but then it isn't closed.
    if (message == WM_SHOWWINDOW && !wParam)
        platform::post([dialog] {
            if (dialog == click_assign_dialog && dialog.window() && !dialog.window()->visible())
                SetLyricMode(kTypeIntoScore);
        });
    return 0;
}

// It mustn't lie on the measure that is worked in.
void move_off_the_music(platform::Window& window) {
    constexpr double kAround = 3, kBelow = 100;
    IMTRACKER cell;
    const MusicView* view = GetCurrentMusicView();
    if (!view || find_imt(LyricInst, LyricMeas, &cell) < 0) return;
    const platform::Point from = view->to_screen(ToViewPoint(cell.CellToDevice({cell.x, cell.topLine})));
    const platform::Point to =
        view->to_screen(ToViewPoint(cell.CellToDevice({cell.x + cell.width, cell.bottomLine})));
    const platform::Rect r = window.content_rect();
    if (r.left < to.x && from.x < r.right && r.top < to.y + kAround && from.y - kAround < r.bottom)
        window.move_to({window.frame().left, to.y + kAround + kBelow});
}

// ---- assigning

bool LyClick_AssignSyll(int32_t entry) {
    if (LySyll > syllables_of_current_lyric()) return false;
    const LyricData assignment{
        .syllable = LySyll,
        .vertOffset = saturated<int16_t>(LyricBaseLine.GetIndividualDisplacement().value)};
    return AssignSyllable(entry, CurrentLyric(), assignment) && ++LySyll;
}

// Answers the last measure that got one.
int16_t assign_run_of_syllables(int16_t staff, EntryPlace first, bool avoid_collisions) {
    std::optional<EntryPlace> at = first;
    if (!TakesSyllable(HENTRY(first.entry))) at = NextSungNote(staff, first, 1);
    std::set<int16_t> measures;
    for (; at && LyClick_AssignSyll(at->entry); at = NextSungNote(staff, *at, 1))
        measures.insert(at->measure);
    for (const int16_t measure : measures)
        if (avoid_collisions && MoveToMeasure(staff, measure) >= 0) DoPoorCollisionAvoid(staff, measure);
    return measures.empty() ? first.measure : *measures.rbegin();
}

}  // namespace

bool InitClickAssign() {
    constexpr int16_t kDialog = 2005, kPalette = 16;
    if (!DoesRawTextBlockExist(lyric_text_kind(LyTag), uint16_t(LyNumb))) return false;
    if (LySyll < 1 || LySyll > syllables_of_current_lyric()) LySyll = 1;
    if (!click_assign_dialog.window())
        click_assign_dialog = TamsorModelessDialog(nullptr, kDialog, ClickAssignProc, nullptr, kPalette);
    platform::Window* window = click_assign_dialog.window();
    if (!window) return false;
    SetDialogUserItemProc(click_assign_dialog, kSyllableStrip, HandleClickAssignUpdate);
    show_current_syllable();
    if (window->visible()) return true;
    window->set_home(platform::Edge::none);
    window->show();
    move_off_the_music(*window);
    return true;
}

void HideClickAssign() { EndTamsorModelessDialog(std::exchange(click_assign_dialog, {})); }

EDLG GetClickAssignDialog() { return click_assign_dialog; }

void LyClick_MouseClickTask(const TM_MOUSECLICK_DATA& click) {
    IMTRACKER cell;
    const int16_t index = GetClosestIMT(click.point, &cell);
    if (DragLyricBaseline(click.point) || index < 0) return;
    LyricInst = cell.staff, LyricMeas = cell.measure;
    RefreshBaseLineWnd(true);
    const int32_t entry = eEntryInfo().FindEntryAtMouse(click.point, click.shift, index);
    if (!entry || LySyll > syllables_of_current_lyric()) return;

    const bool avoid_collisions = IsCheckboxChecked(click_assign_dialog, kAvoidCollisionsBox);
    Edit edit(kUndoAssignSyllables);
    int16_t last = cell.measure;
    if (click.option)
        last = assign_run_of_syllables(cell.staff, {cell.measure, entry}, avoid_collisions);
    else if (LyClick_AssignSyll(entry) && avoid_collisions)
        DoPoorCollisionAvoid(cell.staff, cell.measure);
    UpdateAroundSyllables(cell.staff, cell.measure, last);
    edit.end();
    NewUpdateMusicView(kUpdateSoon);
    show_current_syllable();
}
