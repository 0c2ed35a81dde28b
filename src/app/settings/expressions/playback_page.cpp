#include "app/settings/expressions/playback_page.h"

#include <iterator>

#include "app/dialogs/dialog.h"
#include "app/dialogs/items/swing_presets.h"
#include "app/settings/beat_menu.h"
#include "app/settings/choosers/selection_dialog.h"
#include "app/settings/expressions/playback_data_dialog.h"
#include "engine/records/midi_patch.h"
#include "engine/records/tags.h"
#include "engine/records/units.h"
#include "engine/utility/texts/texts.h"
#include "texts/10200-selections.h"

namespace {

enum PlaybackItem : int16_t {
    kIsTempo = 3,
    kControllers = 4,
    kController = 5,
    kBeat = 6,
    kPatchType = 13,
    kPatchMSB = 14,
    kPatchLSB = 15,
    kPatchProgram = 16,
    kPatchGeneralMidi = 17,
    kPatchLSBCaption = 18,
    kByValue = 20,
    kByShape = 21,
    kValue = 22,
    kPatchDevice = 23,
    kSwing = 24,
    kPatchDeviceCaption = 25,
    kPatchDevicePatch = 26,
    kExecShape = 27,
    kSelectExecShape = 28,
    kHasPass = 29,
    kPass = 30,
    kData = 31,
    kList = 32,
    // Groups, shown for the types that they belong to.
    kControllerGroup = 40,
    kPatchGroup = 41,
    kListGroup = 42,
};

constexpr int32_t kUsualBeat = 3;

constexpr int32_t kValuesOfList[] = {1,  25, 2,  26, 27, 3,  28, 29, 4,  30, 5,  6,  7,  8,  9,
                                     10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 21, 22, 23, 24, 20};

TMX_PATCH patch_of(const ExprPlay& play) {
    TMX_PATCH patch;
    patch.typeAndProgram = uint16_t(play.value), patch.bank = uint16_t(play.second);
    return patch;
}

// What a person has changed since, and nothing else.
void take_changes(ExprPlay& play, const ExprPlay& before, const ExprPlay& now) {
    const auto take = [&](auto ExprPlay::*member) {
        if (now.*member != before.*member) play.*member = now.*member;
    };
    take(&ExprPlay::type), take(&ExprPlay::value), take(&ExprPlay::second), take(&ExprPlay::pass);
    take(&ExprPlay::hasExecShape), take(&ExprPlay::hasSecond);
}

}  // namespace

KCExpressionPlaybackPage::KCExpressionPlaybackPage(ExpressionDefinition& definition, PLAYDUMP& data,
                                                   int16_t channel)
    : KCTmxPropertyPage(15003), definition_(definition), data_(data), channel_(channel) {}

bool KCExpressionPlaybackPage::OnInitDialog() {
    controllers_.Init(dialog(), at(kControllers), at(kController));
    patch_.Init(dialog(),
                {.type = at(kPatchType),
                 .msb = at(kPatchMSB),
                 .lsb = at(kPatchLSB),
                 .program = at(kPatchProgram),
                 .lsb_caption = at(kPatchLSBCaption),
                 .general_midi = at(kPatchGeneralMidi),
                 .device = at(kPatchDevice),
                 .device_patch = at(kPatchDevicePatch),
                 .device_caption = at(kPatchDeviceCaption)},
                channel_);
    list_.Init(dialog(), at(kList));
    list_.Clear();
    for (int32_t entry = 0; entry < std::ssize(kValuesOfList); ++entry)
        list_.Add(std::to_string(entry + 1), kValuesOfList[entry]);
    InstallSettings();
    return true;
}

// ---- between the settings and the items

void KCExpressionPlaybackPage::InstallSettings() {
    const ExprPlay play = definition_.GetExprPlaySettings();
    CheckDlgButton(kIsTempo, play.type == kPlayTempo);
    SetTamsorPopupByIndex(dialog(), at(kBeat),
                          play.type == kPlayTempo && play.hasSecond
                              ? DurationMenu_ODUsToPosition(ODU(play.second))
                              : kUsualBeat);
    const auto controller = uint8_t(play.type == kPlayController ? play.second : 0);
    SetDlgItemMidiController(dialog(), at(kController), controller);
    controllers_.SetPopup(controller);
    patch_.SetTmxPatch(play.type == kPlayPatch ? patch_of(play) : TMX_PATCH());
    patch_.EnableDlgItems();
    list_.SetIndex(1);
    if (play.type == kPlayFromList) list_.SetByValue(play.second);
    CheckRadioButton(kByValue, kByShape, play.hasExecShape ? kByShape : kByValue);
    show_value(play);
    CheckDlgButton(kHasPass, play.pass != 0);
    if (play.pass) SetDlgItemSignedShort(kPass, play.pass);
    CheckDependencies();
    installed_ = ReadSettings();
}

void KCExpressionPlaybackPage::show_value(const ExprPlay& play) {
    SetDlgItemBlank(play.hasExecShape ? kValue : kExecShape);
    if (play.hasExecShape)
        SetDlgItemSignedShort(kExecShape, play.value);
    else if (play.type == kPlaySwing)
        SetDlgItemSwing(dialog(), at(kValue), play.value);
    else if (play.type == kPlayPitchWheel)
        SetDlgItemMidiPitchWheel(dialog(), at(kValue), play.value);
    else if (play.type == kPlayPatch)
        SetDlgItemBlank(kValue);
    else
        SetDlgItemSignedShort(kValue, int16_t(play.value + (play.type == kPlayFromZero)));
    SetTamsorPopupByIndex(dialog(), at(kSwing), SwingToPopupIndex(play.value));
}

int16_t KCExpressionPlaybackPage::value_in_field() const {
    switch (shown_type()) {
        case kPlayFromZero:
            return int16_t(GetDlgItemSignedShort(kValue) - 1);
        case kPlaySwing:
            return GetDlgItemSwing(dialog(), at(kValue));
        case kPlayPitchWheel:
            return GetDlgItemMidiPitchWheel(dialog(), at(kValue));
        default:
            return GetDlgItemSignedShort(kValue);
    }
}

PP_TYPE KCExpressionPlaybackPage::shown_type() const {
    const PP_TYPE stored = definition_.playback_type();
    const bool tempo = IsCheckboxChecked(kIsTempo);
    return tempo == (stored == kPlayTempo) ? stored : tempo ? kPlayTempo : kPlayNothing;
}

ExprPlay KCExpressionPlaybackPage::ReadSettings() const {
    ExprPlay play{.type = shown_type(), .hasExecShape = IsRadioButtonChecked(kByShape)};
    const auto set_second = [&](int32_t value) { play.second = int16_t(value), play.hasSecond = true; };
    play.value = play.hasExecShape ? GetDlgItemSignedShort(kExecShape) : value_in_field();
    if (play.type == kPlayTempo)
        set_second(DurationMenu_PositionToODUs(GetTamsorPopupIndex(dialog(), at(kBeat))).value);
    if (play.type == kPlayController) set_second(GetDlgItemMidiController(dialog(), at(kController)));
    if (play.type == kPlayFromList) set_second(list_.GetData());
    if (play.type == kPlayPatch) {
        const TMX_PATCH patch = patch_.GetTmxPatch();
        if (!play.hasExecShape) play.value = int16_t(patch.typeAndProgram);
        set_second(int16_t(patch.bank));
    }
    if (IsCheckboxChecked(kHasPass)) play.pass = int16_t(GetDlgItemUnsignedShort(kPass));
    return play;
}

bool KCExpressionPlaybackPage::OnKillActive() {
    ExprPlay play = definition_.GetExprPlaySettings();
    take_changes(play, installed_, ReadSettings());
    if (play != definition_.GetExprPlaySettings()) definition_.SetExprPlaySettings(play);
    return true;
}

void KCExpressionPlaybackPage::CheckDependencies() {
    const PP_TYPE type = shown_type();
    const bool by_shape = IsRadioButtonChecked(kByShape);
    EnableDlgItem(kBeat, type == kPlayTempo);
    EnableDlgItem(kValue, !by_shape && type != kPlayNothing && type != kPlayPatch);
    EnableDlgItem(kExecShape, by_shape);
    EnableDlgItem(kSelectExecShape, by_shape);
    EnableDlgItem(kPass, IsCheckboxChecked(kHasPass));
    ShowHideDlgControl(kSwing, type == kPlaySwing);
    ShowHideDlgControl(kData, type == kPlayMidiData);
    ShowHideDlgControl(kControllerGroup, type == kPlayController);
    ShowHideDlgControl(kPatchGroup, type == kPlayPatch);
    ShowHideDlgControl(kListGroup, type == kPlayFromList);
}

// ---- what a person does

void KCExpressionPlaybackPage::DoExecShapeSelect() {
    int16_t number = GetDlgItemSignedShort(kExecShape);
    if (SelectionDialog(GetDialogWindow(dialog()), kExecutableShapeSelectionTitle, nullptr, kExecShapeTag,
                        kAnyShape, CreateEditExecutableShapeCallback, &number))
        SetDlgItemSignedShort(kExecShape, number);
}

intptr_t KCExpressionPlaybackPage::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t lParam) {
    if (notify != kItemHit || item <= 0 || is_menu_command(lParam)) return 0;
    switch (item) {
        case kControllers:
            controllers_.SetFromPopup();
            break;
        case kController:
            controllers_.SetFromEdit();
            break;
        case kSwing:
            SetDlgItemSwing(dialog(), at(kValue),
                            PopupIndexToSwing(int16_t(GetTamsorPopupIndex(dialog(), at(kSwing)))));
            break;
        case kSelectExecShape:
            DoExecShapeSelect();
            break;
        case kData:
            PlaybackDataDumpDialog(GetDialogWindow(dialog()), data_);
            break;
        default:
            patch_.OnWM_COMMAND(at(int16_t(item)), notify);
            CheckDependencies();
    }
    SetModified();
    return 1;
}
