#include "app/tools/chords/fretboard_dialog.h"

#include <algorithm>

#include "app/dialogs/items/pictures.h"
#include "app/dialogs/items/popups.h"
#include "app/settings/choosers/paper_paint.h"
#include "app/settings/fret_style_popup.h"
#include "app/shell/current_view.h"
#include "app/shell/palettes/dialog_palette.h"
#include "app/tools/chords/chord_moves.h"
#include "app/tools/chords/chord_options.h"
#include "engine/engraving/fretboards/previews.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/graphics/paths/polycurves.h"
#include "engine/playback/settings/staff_play_spec.h"
#include "engine/score/chords/fret_style.h"
#include "engine/score/frames/layers.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "platform/controls/form.h"
#include "texts/10245-fretted-instruments.h"

namespace {

constexpr int16_t kFretboardDialog = 29000, kFretToolPalette = 137;
constexpr int16_t kLockedPicture = 308, kUnlockedPicture = 309;

enum FretboardItem : int16_t {
    kGroupNameItem = 3,
    kSizeItem = 4,
    kInstrumentItem = 5,
    kEditInstrumentItem = 6,
    kPlayItem = 8,
    kFretsItem = 9,
    kShowNumberItem = 10,
    kFretNumberItem = 11,
    kPercentItem = 12,
    kStyleItem = 13,
    kSeveralSignsItem = 14,
    kClearItem = 15,
    kClearAllItem = 16,
    kGenerateItem = 17,
    kFirstThumbnail = 18,
    kEditorItem = 48,
    kToolsItem = 49,
    kHeightItem = 58,
    kFirstLock = 60,
    kLockAllItem = 72,
    kUnlockAllItem = 73,
};
constexpr int kBoards = KCFretGroup::kBoards;

constexpr struct {
    int16_t tool;
    FRET_TOOL_MODE mode;
} kFretTools[] = {{700, kFretHand},    {701, kFirstFinger},
                  {702, kFretEraser},  {703, FRET_TOOL_MODE(kFirstFinger + 1)},
                  {704, kOpenString},  {705, FRET_TOOL_MODE(kFirstFinger + 2)},
                  {706, kClosedDot},   {707, FRET_TOOL_MODE(kFirstFinger + 3)},
                  {708, kMutedString}, {709, kFretThumb},
                  {710, kCustomDot},   {711, kFretBarreTool}};

bool is_fret_tool(int item) { return item >= kFretTools[0].tool && item <= std::rbegin(kFretTools)->tool; }

}  // namespace

// ---- The diagram that is being edited

void KCFretEditDlg::Editor::draw() {
    DrawFretboard(dialog_.group_, dialog_.style_);
    if (barre_start_) draw_hint_barre();
}

// A crescent from the place of the press, as far as the mouse has come.
void KCFretEditDlg::Editor::draw_hint_barre() const {
    const float gap = EFLOAT(length_of(KCFretStyle(dialog_.style_).fretGap));
    const float width = barre_end_.x - barre_start_->x;
    const auto at = [&](float along, float up) -> DPOINT {
        return {barre_start_->x + along * width, barre_start_->y + up * gap};
    };
    POLYCURVE crescent;
    crescent.AddMoveTo(at(0, 0));
    crescent.AddCurveTo(at(0.25f, 0.7f), at(0.75f, 0.7f), at(1, 0));
    crescent.AddCurveTo(at(0.75f, 7 / 24.f), at(0.25f, 7 / 24.f), at(0, 0));
    GetGraphicsContext().EGC_PolyCurve(crescent, true, 0, true);
}

FretPlace KCFretEditDlg::Editor::hit(FPOINT place) const {
    return DetermineFretCellClick(dialog_.group_.active(), place, KCFretStyle(dialog_.style_),
                                  dialog_.group_.instrument());
}

bool KCFretEditDlg::Editor::press(FPOINT place) {
    if (dialog_.mode_ == kFretHand) return false;
    const FretPlace cell = hit(place);
    if (cell.beside) return true;
    KCFretboard& board = dialog_.group_.active();
    if (dialog_.mode_ != kFretBarreTool ? HandleMouseClick(board, cell, dialog_.mode_)
                                        : EraseBarre(board, cell))
        dialog_.show_board(dialog_.group_.GetActiveFretBoard());
    else if (dialog_.mode_ == kFretBarreTool)
        barre_start_ = barre_end_ = place;
    return true;
}

void KCFretEditDlg::Editor::drag(FPOINT place) {
    if (!barre_start_) return;
    barre_end_ = place;
    Redraw();
}

void KCFretEditDlg::Editor::release() {
    if (!barre_start_) return;
    AddBarre(dialog_.group_.active(), hit(*barre_start_), hit(barre_end_));
    barre_start_.reset();
    dialog_.show_board(dialog_.group_.GetActiveFretBoard());
}

// ---- The dialog

KCFretEditDlg::KCFretEditDlg(const KCFretGroup& group, uint16_t style)
    : KCTamsorDialog(kFretboardDialog), group_(group), style_(style), is_large_(FretEditMaximized) {}

bool KCFretEditDlg::OnInitDialog() {
    SetDlgItemText(kGroupNameItem, FromDocumentText(group_.GetName()));
    styles_.Init(dialog(), kStyleItem);
    BuildStylePopup(styles_, style_);
    instruments_.Init(dialog(), kInstrumentItem, group_.GetInstID());
    SetMode(TMXTOOLID(FretEditToolID));
    InitDlgToolPalette(dialog(), kToolsItem, kFretToolPalette, TMXTOOLID(FretEditToolID),
                       {.sends_tools = true});
    InitTamsorPopup(dialog(), kPercentItem, 0);
    SetTamsorPopupByValue(dialog(), kPercentItem, FretEditPerc);
    editor_.Init(dialog(), kEditorItem, FretEditPerc);
    for (int board = 0; board < kBoards; ++board) {
        thumbnails_[size_t(board)] = {this, board};
        CreateDlgDisplayWnd(dialog(), int16_t(kFirstThumbnail + board), ThumbnailWndProc,
                            &thumbnails_[size_t(board)]);
        show_lock(board);
    }
    show_size();
    InitFretboardControls(group_.GetActiveFretBoard());
    player_.Init();
    return true;
}

intptr_t KCFretEditDlg::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (notify != kItemHit) return false;
    const int active = group_.GetActiveFretBoard();
    if (is_fret_tool(item)) return SetMode(TMXTOOLID(item)), true;
    if (const int board = item - kFirstLock; board >= 0 && board < kBoards)
        return SetLock(board, !group_.GetLockFretboard(board)), true;
    switch (item) {
        case kGroupNameItem:
            group_.SetName(ToDocumentText(GetDlgItemText(kGroupNameItem)));
            break;
        case kSizeItem:
            is_large_ = !is_large_;
            show_size();
            break;
        case kInstrumentItem:
            group_.SetInstID(instruments_.GetCurrInstID(), true);
            show_all();
            break;
        case kEditInstrumentItem:
            OnEditInstButton();
            break;
        case kPlayItem:
            OnPlay();
            break;
        case kFretsItem:
            group_.active().SetNumFrets(GetDlgItemUnsignedShort(kFretsItem));
            show_board(active);
            break;
        case kShowNumberItem:
            set_bits(group_.active().flags, kFretboardUpTheNeck, IsCheckboxChecked(kShowNumberItem));
            show_board(active);
            break;
        case kFretNumberItem:
            group_.active().fretNumber =
                std::clamp<uint16_t>(GetDlgItemUnsignedShort(kFretNumberItem), 1, KCFretboard::kMostFrets);
            show_board(active);
            break;
        case kPercentItem:
            editor_.SetPercent(GetTamsorPopupValue(dialog(), kPercentItem));
            break;
        case kStyleItem:
            style_ = uint16_t(styles_.GetData());
            show_all();
            break;
        case kSeveralSignsItem: {
            Edit edit(kUndoSeveralSigns);
            gMultFretItemsPerStr = IsCheckboxChecked(kSeveralSignsItem);
            PackGlobals();
            edit.end();
            break;
        }
        case kClearItem:
            group_.ClearFretboard();
            show_board(active);
            break;
        case kClearAllItem:
            group_.ClearAllFretboards();
            show_all();
            InitFretboardControls(active);
            break;
        case kGenerateItem:
            group_.GenerateFretBoards();
            show_all();
            InitFretboardControls(active);
            break;
        case kLockAllItem:
        case kUnlockAllItem:
            for (int board = 0; board < kBoards; ++board) SetLock(board, item == kLockAllItem);
            break;
        default:
            return false;
    }
    return true;
}

void KCFretEditDlg::OnOK() {
    remember();
    {
        Edit edit(kUndoFretboards);
        group_.SaveFretGroup();
        if (!gFretboardOptions) ToggleGlobalShowFretboards();
        edit.end();
    }
    KCTamsorDialog::OnOK();
    NewUpdateMusicView(kUpdateSoon);
}

void KCFretEditDlg::OnCancel() {
    remember();
    KCTamsorDialog::OnCancel();
}

void KCFretEditDlg::remember() const {
    FretEditToolMode = mode_;
    FretEditPerc = editor_.percent();
    FretEditMaximized = is_large_;
}

void KCFretEditDlg::InitFretboardControls(int board) {
    const int before = group_.GetActiveFretBoard();
    group_.SetActiveFretBoard(board);
    const KCFretboard& active = group_.active();
    SetDlgItemUnsignedShort(kFretsItem, uint16_t(active.GetNumFrets()));
    SetDlgItemUnsignedShort(kFretNumberItem, active.fretNumber);
    CheckDlgButton(kShowNumberItem, active.is_up_the_neck());
    CheckDlgButton(kSeveralSignsItem, gMultFretItemsPerStr);
    editor_.ResetOrigin();
    for (const int shown : {before, board}) show_board(shown);
}

void KCFretEditDlg::SetMode(TMXTOOLID tool) {
    for (const auto& row : kFretTools)
        if (row.tool == tool) FretEditToolID = tool, mode_ = row.mode;
}

void KCFretEditDlg::SetLock(int board, bool lock) {
    group_.SetLockFretboard(lock, board);
    show_lock(board);
}

void KCFretEditDlg::show_lock(int board) {
    SetDlgItemPictID(dialog(), int16_t(kFirstLock + board),
                     group_.GetLockFretboard(board) ? kLockedPicture : kUnlockedPicture);
}

// An empty item beside the diagram makes the window tall.
void KCFretEditDlg::show_size() {
    SetDlgItemText(kSizeItem, is_large_ ? kFretboardSmaller : kFretboardLarger);
    ShowHideDlgControl(kHeightItem, is_large_);
    dialog().form()->fit_window();
}

void KCFretEditDlg::show_board(int board) {
    EnableDlgItem(kFretNumberItem, IsCheckboxChecked(kShowNumberItem));
    UpdateDlgControl(int16_t(kFirstThumbnail + board), true, false);
    show_lock(board);
    editor_.Redraw();
}

void KCFretEditDlg::show_all() {
    for (int board = 0; board < kBoards; ++board) show_board(board);
}

void KCFretEditDlg::OnEditInstButton() {
    player_.StopMidi();
    instruments_.OnEditInstButton();
    group_.SetInstID(instruments_.GetCurrInstID(), true);
    show_all();
    player_.Init();
    player_.StartMidi();
}

void KCFretEditDlg::OnPlay() {
    std::vector<MIDI_NOTE> notes;
    for (const int16_t key : group_.GetFretBoardMIDINotes(0))
        notes.push_back({uint8_t(key), uint8_t(primeAMP)});
    player_.ArpegMidiNotes(GetVirtualChannel(1, GetCurrentLayer()), notes);
}

intptr_t KCFretEditDlg::ThumbnailWndProc(ControlRef control, unsigned message, intptr_t wParam,
                                         intptr_t lParam, void* data) {
    const auto [dialog, board] = *static_cast<const Thumbnail*>(data);
    EHRECT place;
    if (message == WM_LBUTTONDOWN) {
        dialog->InitFretboardControls(board);
    } else if (message == WM_PAINT && GetCntlClientRect(control, place)) {
        const PaperPaint paint(paint_canvas(lParam));
        DrawFretboardToFit(dialog->group_, place, dialog->style_, board);
    } else {
        return DefCntlProc(control, message, wParam, lParam);
    }
    return 0;
}
