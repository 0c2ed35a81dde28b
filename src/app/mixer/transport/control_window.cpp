// The dock of the playback controls and its messages.
#include <memory>
#include <utility>

#include "app/devices/asks.h"
#include "app/dialogs/focus.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/dialogs/number_question.h"
#include "app/mixer/transport/control_items.h"
#include "app/mixer/transport/controls.h"
#include "app/mixer/transport/lively.h"
#include "app/mixer/transport/option_dialogs.h"
#include "app/mixer/transport/space_bar.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/message_bar.h"
#include "app/shell/notices.h"
#include "app/shell/palettes/dialog_dock.h"
#include "engine/playback/time/score_times.h"
#include "engine/store/current_document.h"
#include "engine/store/notices.h"
#include "engine/transcription/midi_files/options.h"
#include "platform/controls/control.h"
#include "platform/controls/docked.h"
#include "platform/event.h"

namespace transport {
namespace {

std::unique_ptr<PlaybackControls> the_controls;
bool has_stepped_at_press = false;  // so that the release is no step

void go_to_time(int32_t milliseconds, bool move_movie) {
    if (const auto place = ChaseODU(RTU(milliseconds))) the_controls->go_to(*place, move_movie);
}

void press_click_button() {
    PlayRange::Fields& current = the_controls->range.current;
    if (OptionHeld())
        go_to_time(AskForLongDialog(), true);
    else if (ShiftHeld())
        current.pass.show(PBC_CalcRepeatPassesForMeasPoint(current.place().point, false));
    else
        MetronomeOptionsDialog(nullptr);
}

void choose_pass(EDLG dialog, int16_t popup) {
    PlayRange::Fields& fields = *the_controls->range.fields_of(popup);
    fields.pass.show(GetTamsorPopupIndex(dialog, popup));
    the_controls->range.store(fields);
}

bool is_pass_popup(int16_t item) {
    return item == kCurrentPassField + 1 || item == kStartPassField + 1 || item == kEndPassField + 1;
}

int step_of(int16_t button) { return button == kStepForwardButton ? 1 : button == kStepBackButton ? -1 : 0; }

void press_item(EDLG dialog, int16_t item) {
    EndPassingMessage();
    PlaybackControls& controls = *the_controls;
    if (!leave_fields()) return controls.performance.CheckDependencies();
    switch (item) {
        case kRecordButton:
            return controls.DoRecordButton();
        case kRewindButton:
            return controls.RewindToBeginning();
        case kStopButton:
            return controls.DoStopButton();
        case kPlayButton:
            return controls.DoPlayButton();
        case kToEndButton:
            return controls.FastForwardToEnd();
        case kStepBackButton:
        case kStepForwardButton:
            if (!std::exchange(has_stepped_at_press, false)) controls.step(step_of(item));
            return;
        case kClickButton:
            return press_click_button();
        case kPerformanceButton:
            return void(DoMenuCommand(command("PlOp")));
        case kStartInViewRadio:
        case kStartAtFieldRadio:
            return controls.range.choose_start(item == kStartInViewRadio);
        case kEndWithPieceRadio:
        case kEndAtFieldRadio:
            return controls.range.choose_end(item == kEndWithPieceRadio);
        case kBeatPopup:
            return controls.performance.beat_chosen();
        case kSwingPopup:
            return controls.performance.swing_chosen();
        case kStylePopup:
            return controls.performance.style_chosen();
        case kStyleOptionsButton:
            return void(LivelyPlaybackPlugin && LivelyPlaybackPlugin(kAskForLivelyOptions));
        case kExportRangeBox:
            g_bUseMeasRangeForMIDIExport = ToggleButton(dialog, item);
            return controls.range.choose_end(controls.range.IsEndWithLastMeasure());
        default:
            if (is_pass_popup(item)) choose_pass(dialog, item);
    }
}

Field* field_with_keys() {
    const Target* target = TargetHandler::GetCurrentTarget();
    if (!target || target->GetOwningWindow() != the_controls->GetEDLG().window()) return nullptr;
    return static_cast<Field*>(static_cast<TextEdit*>(target->GetTargetedObject()));
}

// The field that is being typed in keeps the keys: its Up and Down press the arrows.
void DoPlaybackSpin(int16_t arrows, int step) {
    EndPassingMessage();
    Field* typed_in = field_with_keys();
    if (typed_in && typed_in->GetItemNumber() == arrows - 1 ? !typed_in->commit() : !leave_fields()) return;
    PerformanceFields& performance = the_controls->performance;
    if (PlayRange::Fields* fields = the_controls->range.fields_of(arrows))
        the_controls->range.step(*fields, step);
    else
        performance.step(arrows == kTempoField + 1 ? performance.tempo : performance.velocity, step);
}

bool take_key_in_controls(EDLG dialog, const platform::Event& key) {
    EndPassingMessage();
    if (key.key == platform::kEscapeKey) {
        if (Field* field = field_with_keys()) field->TakeBack();
        return leave_fields(), true;
    }
    const platform::Control* focused = GetDlgItem(dialog, GetFocusItem(dialog));
    const bool is_pressed_by_space = focused && focused->kind() != platform::ItemKind::edit &&
                                     focused->kind() != platform::ItemKind::popup;
    if (!is_plain_space(key) || is_pressed_by_space) return false;
    if (is_new_press(key)) the_controls->DoPlayButton();
    return true;
}

intptr_t PlaybackControls_WndProc(EDLG dialog, unsigned message, intptr_t wParam, intptr_t lParam, void*) {
    constexpr intptr_t kNoDefaultButton = -1;
    const int16_t item = int16_t(wParam);
    switch (message) {
        case MAC_SPECIFIC:
            if (wParam != MC_MESSAGES_WANTED) return wParam == MC_GET_DEFPUSHBUTTON ? kNoDefaultButton : 0;
            *reinterpret_cast<uint32_t*>(lParam) = MC_MS_PARENTNOTIFY;
            return 1;
        case WM_INITDIALOG:
            platform::make_bar(*dialog.window());
            the_controls = std::make_unique<PlaybackControls>(dialog);
            return 0;
        case WM_DESTROY:
            the_controls.reset();
            return 1;
        case WM_KEYDOWN:
            return take_key_in_controls(dialog, *reinterpret_cast<const platform::Event*>(lParam));
        case WM_PARENTNOTIFY: {
            const int step =
                step_of(FindDlgItem(dialog, {DUNIT(high_word(lParam)), DUNIT(low_word(lParam))}, true));
            if ((has_stepped_at_press = step != 0)) the_controls->step_while_held(step);
            return 1;
        }
        case WM_COMMAND:
            if (!the_controls || !DocumentInFront() || IsDlgItemEditText(dialog, item)) return 0;
            if (command_notify(lParam) == kItemHit) press_item(dialog, item);
            if (command_notify(lParam) == kPopupOpens && is_pass_popup(item))
                the_controls->range.offer_passes(*the_controls->range.fields_of(item));
            return 1;
        case WM_SPIN:
            DoPlaybackSpin(high_word(lParam), low_word(lParam) == kSpinUp ? 1 : -1);
            return 1;
        // From a movie that goes with the music. WM_GOTO has the time in ms in its second word.
        case WM_PLAY:
        case WM_STOP:
            the_controls->DoPlayButton();
            return 1;
        case WM_GOTO:
            go_to_time(int32_t(lParam), false);
            return 1;
        default:
            return 0;
    }
}

void show_or_hide_controls(bool shown) {
    if (shown) return the_controls->AdjustContent();
    if (field_with_keys()) TargetHandler::EndTyping();
    leave_fields();
}

DialogDock controls_dock({.dialog = 2002,
                          .kind = 12,
                          .toggle = command("PlCn"),
                          .shown_place = 352,
                          .home = platform::Edge::top,
                          .procedure = PlaybackControls_WndProc,
                          .shown_at_first = true,
                          .on_show = show_or_hide_controls});

const Listener kFollowsFrontWindow(notices::window_selected, Turn::kPalettes, PlaybackControls_AdjustContent);
const Listener kFollowsUndo(notices::steps_played, Turn::kPalettes, PlaybackControls_AdjustContent);
const Listener kFollowsScore(notices::edit_ends, Turn::kPalettes, [] {
    const DocumentWindow* window = GetSelectedDocumentWindow();
    const bool in_front = window && window->GetDocumentID() == CurrOrvenaDocClass::CurrentOrvenaDocument;
    if (in_front && controls_dock.IsVisible()) the_controls->range.follow_score();
});
const Listener kFollowsPart(notices::part_chosen, Turn::kPalettes, PlaybackControls_AdjustContent);

}  // namespace
}  // namespace transport

PlaybackControls* GetPlaybackControls() { return transport::the_controls.get(); }

void PlaybackControls_AdjustContent() {
    if (transport::controls_dock.IsVisible()) transport::the_controls->AdjustContent();
}

// ---- what the movie asks for

bool PlayOrPauseMusic() {
    transport::controls_dock.Show(true);
    return SendDlgMessage(transport::controls_dock.dialog(), WM_PLAY, 0, 0);
}

bool GoToMusicAt(int32_t milliseconds) {
    transport::controls_dock.Show(true);
    return SendDlgMessage(transport::controls_dock.dialog(), WM_GOTO, 0, milliseconds);
}

void MovieWindowResync() {
    if (PlaybackControls* controls = GetPlaybackControls(); controls && DocumentInFront())
        controls->range.SetCurrentMeasPoint(controls->range.current.place());
}
