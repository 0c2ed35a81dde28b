#include "app/settings/signatures/key_dialog.h"

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popups.h"
#include "app/shell/documents/auto_backup.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/graphics/fonts/interface_text.h"
#include "engine/layout/passes/staff_preview.h"
#include "engine/score/pitch/key.h"
#include "platform/windows/spoken.h"

namespace {

constexpr int kMostAccidentals = 7;
enum KeySystemEntry { kMajorEntry = 1, kMinorEntry, kOtherKeyEntry };

KeySystemEntry system_of(uint16_t key) {
    return !IsPredefinedKey(key) ? kOtherKeyEntry : key_mode(key) == kMajor ? kMajorEntry : kMinorEntry;
}

std::string name_with_signs(const EKeySig& key) {
    char letters[64];
    key.GetKeyName(letters, sizeof letters, 0);
    std::string name = letters;
    if (name.size() > 1 && (name[1] == 'b' || name[1] == '#')) name.replace(1, 1, name[1] == 'b' ? "♭" : "♯");
    return name;
}

intptr_t KeyFrameProc(ControlRef control, unsigned message, intptr_t wParam, intptr_t lParam, void* data) {
    constexpr int16_t kPercent = 125;
    constexpr DUNIT kSide = 14, kRoomForName = 22;
    EHRECT place;
    if (message != WM_PAINT || !GetCntlClientRect(control, place))
        return DefCntlProc(control, message, wParam, lParam);
    platform::Canvas& canvas = paint_canvas(lParam);
    const EKeySig key(static_cast<const KEYFRAMEDATA*>(data)->key);
    if (const PaintScope paint(canvas, kPercent); true)
        DrawStaffFrame({place.top, place.left + kSide, place.bottom - kRoomForName, place.right - kSide},
                       kWholeStaffFrame, 0, &key, nullptr, kPercent);
    if (system_of(key.key) != kOtherKeyEntry)
        TSL_DrawText(canvas, (place.left + kSide).value, (place.bottom - kRoomForName / 2).value,
                     name_with_signs(key));
    return 1;
}

class KeyDialog : public KCTamsorDialog {
public:
    explicit KeyDialog(bool moves_notes) : KCTamsorDialog(449), moves_notes_(moves_notes) {}

    KEYFRAMEDATA frame;
    KeyChangeMode mode = kFollowKeyUp;

private:
    enum Item : int16_t { kPicture = 5, kAccidentals, kSystem, kUp, kDown, kNotes };

    bool OnInitDialog() override {
        frame.Init(dialog(), kPicture, kAccidentals, kSystem);
        CheckRadioButton(kUp, kDown, mode == kFollowKeyDown ? kDown : kUp);
        ShowHideDlgControl(kNotes, moves_notes_);
        return !SetDlgFocus(kAccidentals);
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (item == kSystem && notify == kItemHit) frame.DoKeySystemPopup();
        return 0;
    }

    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override {
        return message == WM_VSCROLL && frame.DoKeyFrameScroll(wParam, lParam);
    }

    void OnOK() override {
        mode = IsRadioButtonChecked(kDown) ? kFollowKeyDown : kFollowKeyUp;
        KCTamsorDialog::OnOK();
    }

    bool moves_notes_;
};

}  // namespace

void KEYFRAMEDATA::Init(EDLG dialog, int16_t picture, int16_t scroll_bar, int16_t popup) {
    dialog_ = dialog, picture_ = picture, scroll_bar_ = scroll_bar, popup_ = popup;
    SetScrollRange(GetDlgItem(dialog, scroll_bar), -kMostAccidentals, kMostAccidentals);
    CreateDlgDisplayWnd(dialog, picture, KeyFrameProc, this);
    show();
}

// Sharps lie upwards.
void KEYFRAMEDATA::show() {
    SetScrollPos(GetDlgItem(dialog_, scroll_bar_), int16_t(-key_accidentals(key)));
    EnableTamsorPopupIndex(dialog_, popup_, kOtherKeyEntry, system_of(key) == kOtherKeyEntry);
    SetTamsorPopupByIndex(dialog_, popup_, system_of(key));
    UpdateDlgControl(dialog_, picture_, true, false);
    if (ControlRef scroller = GetDlgItem(dialog_, scroll_bar_))
        set_spoken_value(*scroller,
                         system_of(key) == kOtherKeyEntry ? std::string() : name_with_signs(EKeySig(key)));
}

void KEYFRAMEDATA::DoKeySystemPopup() {
    if (const int32_t entry = GetTamsorPopupIndex(dialog_, popup_); entry != kOtherKeyEntry)
        key = linear_key(entry == kMinorEntry ? kMinor : kMajor,
                         std::clamp(key_accidentals(key), -kMostAccidentals, kMostAccidentals));
    show();
}

bool KEYFRAMEDATA::DoKeyFrameScroll(intptr_t code, intptr_t lParam) {
    if (high_word(lParam) != scroll_bar_ && high_word(lParam) != picture_) return false;
    if (!is_linear_key(key)) return true;
    const int wanted = code == kThumbPosition               ? -low_word(lParam)
                       : code == kLineUp || code == kPageUp ? key_accidentals(key) + 1
                                                            : key_accidentals(key) - 1;
    key = linear_key(key_mode(key), std::clamp(wanted, -kMostAccidentals, kMostAccidentals));
    show();
    return true;
}

bool KeySignatureDialog(WindowRef parent, uint16_t& key, KeyChangeMode* mode, bool use_callers_mode) {
    static KeyChangeMode last_answer = kFollowKeyUp;
    const StPauseAutoBackup paused;
    KeyDialog dialog(mode != nullptr);
    dialog.frame.key = key;
    dialog.mode = mode && use_callers_mode ? *mode : last_answer;
    if (!dialog.DoModal(parent)) return false;
    key = dialog.frame.key;
    if (mode) *mode = dialog.mode;
    if (!use_callers_mode) last_answer = dialog.mode;
    return true;
}
