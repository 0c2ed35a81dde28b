#include "app/mixer/transport/performance_fields.h"

#include <string>

#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/dialogs/items/swing_presets.h"
#include "app/mixer/transport/control_items.h"
#include "app/mixer/transport/lively.h"
#include "app/mixer/transport/stored_option.h"
#include "app/settings/beat_menu.h"
#include "engine/playback/settings/play_defaults.h"
#include "engine/store/notices.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/texts/times.h"
#include "platform/controls/docked.h"
#include "texts/10231-ranges.h"

namespace transport {

namespace {

void store_tempo(DefaultTempo tempo) {
    if (!store_option(uDefTempo, tempo)) return;
    notices::times_changed(false);
    notices::times_settled(true);
}

}  // namespace

PerformanceFields::PerformanceFields(EDLG dialog)
    : tempo(dialog, kTempoField, Field::kWholeNumber, 20, 1000, kRangeOfTempos),
      velocity(dialog, kVelocityField, Field::kWholeNumber, 0, 127, kRangeOfVelocities),
      swing(dialog, kSwingField, Field::kFraction, -300, 300, kRangeOfSwings),
      dialog_(dialog) {
    FillDurationMenu(dialog, kBeatPopup);
    for (int entry = 1; entry <= GetTamsorPopupItemCount(dialog, kBeatPopup); ++entry)
        platform::set_entry_icon(*GetDlgItem(dialog, kBeatPopup), entry,
                                 "beat-" + std::to_string(DurationMenu_PositionToODUs(entry).value) + ".svg");
    tempo.on_change = [this] { store_tempo({tempo.whole(), uDefTempo.beat}); };
    velocity.on_change = [this] { store_option(primeAMP, velocity.whole()); };
    swing.on_change = [this] {
        store_option(SwingValue, DoubleToSwing(swing.GetValue()));
        SetSwing(SwingValue);
    };
}

void PerformanceFields::show_document() {
    tempo.show(uDefTempo.beatsPerMinute);
    SetTamsorPopupByIndex(dialog_, kBeatPopup, DurationMenu_ODUsToPosition(uDefTempo.beat));
    velocity.show(primeAMP);
    SetSwing(SwingValue);
    const bool as_recorded = LoadPlayDefs().flags & kPlaysRecordedTimes;
    platform::set_icon(*GetDlgItem(dialog_, kPerformanceButton),
                       as_recorded ? "performance.svg" : "performance-off.svg");
}

void PerformanceFields::show_nothing() {
    for (Field* field : {&tempo, &velocity, &swing}) field->show_nothing();
}

void PerformanceFields::SetSwing(int16_t amount) {
    SetTamsorPopupByIndex(dialog_, kSwingPopup, SwingToPopupIndex(amount));
    swing.show(SwingToDouble(amount));
}

void PerformanceFields::CheckDependencies() {
    const bool has_plugin = LivelyPlaybackPlugin != nullptr;
    const LP_OPTIONS options = LP_OPTIONS::of_document();
    SetDlgControlValue(dialog_, kStylePopup, options.popup_entry());
    for (const int16_t item : {kStylePopup, kStyleOptionsButton}) EnableDlgItem(dialog_, item, has_plugin);
    for (const int16_t item : {kSwingLabel, kSwingField, kSwingPopup})
        EnableDlgItem(dialog_, item, !has_plugin || options.leaves_swing_to_person());
}

void PerformanceFields::step(Field& field, int by) {
    field.show(field.whole() + by);
    field.show(field.whole());  // within its bounds
    field.on_change();
}

void PerformanceFields::beat_chosen() {
    store_tempo(
        {uDefTempo.beatsPerMinute, DurationMenu_PositionToODUs(GetTamsorPopupIndex(dialog_, kBeatPopup))});
}

void PerformanceFields::swing_chosen() {
    store_option(SwingValue, PopupIndexToSwing(int16_t(GetTamsorPopupIndex(dialog_, kSwingPopup))));
    SetSwing(SwingValue);
}

void PerformanceFields::style_chosen() {
    ChooseLivelyPlaybackStyle(GetTamsorPopupIndex(dialog_, kStylePopup));
    SetSwing(SwingValue);
    CheckDependencies();
}

}  // namespace transport
