#include "app/mixer/transport/play_range.h"

#include <algorithm>

#include "app/devices/movie/movie_window.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/dialogs/range_alert.h"
#include "app/mixer/transport/control_items.h"
#include "app/mixer/transport/stored_option.h"
#include "app/shell/view_positions.h"
#include "engine/playback/time/repeat_order.h"
#include "engine/playback/time/score_times.h"
#include "engine/score/measures/measure.h"
#include "engine/store/options/option_variables.h"
#include "engine/transcription/midi_files/options.h"
#include "engine/utility/message_box.h"
#include "texts/10231-ranges.h"
#include "texts/131-playback-controls.h"

namespace transport {

namespace {

PlayRange::Fields make_fields(EDLG dialog, int16_t measure, int16_t pass) {
    return {{dialog, measure, Field::kPosition, 1, INT16_MAX, kRangeOfMeasures},
            {dialog, pass, Field::kWholeNumber, 1, INT16_MAX, kRangeOfPasses}};
}

MEASPOINT behind_the_piece() { return {int16_t(std::min(CountMeasures() + 1, INT16_MAX)), 0}; }

MEASPOINT last_moment_before(MEASPOINT end) {
    if (end.odu == 0) end.DecrementDuration();
    return end;
}

std::optional<RTU> time_of(Place place) { return ChaseRTU(place.point, place.pass); }

}  // namespace

int16_t PBC_CalcRepeatPassesForMeasPoint(MEASPOINT point, bool is_end) {
    if (is_end) point = last_moment_before(point);
    return point.measure > CountMeasures() ? int16_t(1) : CalcRepeatPassesForMeasPoint(point);
}

PlayRange::PlayRange(EDLG dialog)
    : start(make_fields(dialog, kStartField, kStartPassField)),
      current(make_fields(dialog, kCurrentField, kCurrentPassField)),
      end(make_fields(dialog, kEndField, kEndPassField)),
      dialog_(dialog) {
    for (Fields* fields : {&start, &current, &end})
        fields->measure.on_change = fields->pass.on_change = [this, fields] { store(*fields); };
    start.measure.on_enter = [this] { choose_start(false); };
    end.measure.on_enter = [this] { choose_end(false); };
}

PlayRange::Fields* PlayRange::fields_of(int16_t item) {
    for (Fields* fields : {&start, &current, &end})
        for (const Field* field : {&fields->measure, &fields->pass})
            if (item == field->GetItemNumber() || item == field->GetItemNumber() + 1) return fields;
    return nullptr;
}

bool PlayRange::starts_in_view() const { return IsRadioButtonChecked(dialog_, kStartInViewRadio); }
bool PlayRange::IsEndWithLastMeasure() const { return IsRadioButtonChecked(dialog_, kEndWithPieceRadio); }

Place PlayRange::CalcStartingMeasPoint() const {
    return starts_in_view() ? Place{{FindLeftmostMeasure(), 0}} : start.place();
}

Place PlayRange::CalcEndingMeasPoint() const {
    if (IsEndWithLastMeasure()) return {behind_the_piece()};
    return {std::min(end.measure.GetMeasPoint(), behind_the_piece()), end.pass.whole()};
}

Place PlayRange::last_played() const {
    const Place behind = CalcEndingMeasPoint();
    const MEASPOINT last = last_moment_before(behind.point);
    if (IsEndWithLastMeasure() || last == behind.point || CalcRepeatPassesForMeasPoint(last) == 0)
        return behind;
    return {{last.measure, last.odu + 1}, behind.pass};
}

// ---- changing

void PlayRange::SetCurrentMeasPoint(Place place, bool move_movie) {
    current.measure.SetMeasPoint(place.point);
    current.pass.show(place.pass);
    if (!move_movie || !DoSync()) return;
    if (const std::optional<RTU> time = time_of(place)) MovieGoToTime(time->value);
}

void PlayRange::choose_start(bool in_view) {
    if (in_view == starts_in_view()) return;
    CheckRadioButton(dialog_, kStartInViewRadio, kStartAtFieldRadio,
                     in_view ? kStartInViewRadio : kStartAtFieldRadio);
    store_option(gPlaybackSettings.m_nPlaybackMode, in_view);
    on_new_start();
}

void PlayRange::choose_end(bool with_piece) {
    CheckRadioButton(dialog_, kEndWithPieceRadio, kEndAtFieldRadio,
                     with_piece ? kEndWithPieceRadio : kEndAtFieldRadio);
    store(end);
}

void PlayRange::step(Fields& fields, int measures) {
    const auto [from, pass] = fields.place();
    if (measures < 0 && from.odu > 0) ++measures;  // first to the start of this measure
    const MEASPOINT to(int16_t(std::max(std::min<int>(from.measure + measures, CountMeasures()), 1)), 0);
    if (&fields == &current) {
        const MEASPOINT within =
            std::max(std::min(to, CalcEndingMeasPoint().point), CalcStartingMeasPoint().point);
        const int16_t passes = PBC_CalcRepeatPassesForMeasPoint(within, false);
        return SetCurrentMeasPoint({within, std::max<int16_t>(std::min(pass, passes), 1)});
    }
    fields.measure.on_enter();
    fields.measure.SetMeasPoint(to);
    if (to != from) store(fields);
}

void PlayRange::offer_passes(Fields& fields) {
    const int16_t popup = int16_t(fields.pass.GetItemNumber() + 1);
    const int passes = PBC_CalcRepeatPassesForMeasPoint(fields.place().point, &fields == &end);
    TamsorPopupClear(dialog_, popup);
    for (int pass = 1; pass <= std::max(passes, 1); ++pass)
        TamsorPopupAppendString(dialog_, popup, std::to_string(pass));
    SetTamsorPopupByIndex(dialog_, popup, fields.pass.whole(), false);
}

void PlayRange::store(Fields& fields) {
    if (&fields == &current) return;
    KCPlaybackSettings settings = gPlaybackSettings;
    const bool is_start = &fields == &start;
    auto [point, pass] = fields.place();
    // A piece that grows is still played to its end.
    if (!is_start && (IsEndWithLastMeasure() || point.measure > CountMeasures()))
        point = {INT16_MAX, 0}, pass = 1;
    TMXMUSICPOINT& stored = is_start ? settings.m_stMeasPoint : settings.m_enMeasPoint;
    stored.measure = point.measure, stored.odu = point.odu;
    (is_start ? settings.m_stPass : settings.m_enPass) = pass;
    store_option(gPlaybackSettings, settings);
    if (is_start) on_new_start();
}

void PlayRange::show_document() {
    start.measure.SetMeasPoint({std::max<int16_t>(gPlaybackSettings.m_stMeasPoint.measure, 1), 0});
    start.pass.show(std::max<int16_t>(gPlaybackSettings.m_stPass, 1));
    CheckRadioButton(dialog_, kStartInViewRadio, kStartAtFieldRadio,
                     gPlaybackSettings.m_nPlaybackMode ? kStartInViewRadio : kStartAtFieldRadio);
    const int16_t stored_end = gPlaybackSettings.m_enMeasPoint.measure;
    end.measure.SetMeasPoint({stored_end > 0 ? stored_end : int16_t(INT16_MAX), 0});  // old documents have 0
    end.pass.show(std::max<int16_t>(gPlaybackSettings.m_enPass, 1));
    CheckRadioButton(dialog_, kEndWithPieceRadio, kEndAtFieldRadio, kEndAtFieldRadio);
    follow_score();
}

void PlayRange::follow_score() {
    // An end behind the piece is its end, from now on: also when measures are added.
    if (end.measure.GetMeasPoint().measure > CountMeasures()) {
        CheckRadioButton(dialog_, kEndWithPieceRadio, kEndAtFieldRadio, kEndWithPieceRadio);
        gPlaybackSettings.m_enMeasPoint.measure = INT16_MAX, gPlaybackSettings.m_enMeasPoint.odu = 0;
    }
    if (IsEndWithLastMeasure()) end.measure.SetMeasPoint(behind_the_piece());
    if (const auto [point, pass] = current.place(); pass > 1)
        current.pass.show(std::clamp<int16_t>(PBC_CalcRepeatPassesForMeasPoint(point, false), 1, pass));
}

void PlayRange::show_nothing() {
    for (Fields* fields : {&start, &current, &end})
        fields->measure.show_nothing(), fields->pass.show_nothing();
}

// ---- checking

bool PlayRange::IsValid() {
    if (!leave_fields()) return false;
    const Place from = CalcStartingMeasPoint(), to = CalcEndingMeasPoint(), now = current.place();
    if (from.point > behind_the_piece()) return refuse_start(kStartBehindPiece);
    if (!has_pass(current, now) || !has_pass(start, from) || !has_pass(end, to)) return false;

    const std::optional<RTU> begins = time_of(from);
    const std::optional<RTU> ends =
        IsEndWithLastMeasure() ? RTU::max() : time_of({last_moment_before(to.point), to.pass});
    const bool by_time = begins && ends && to.point > MEASPOINT(1, 0);
    if (by_time ? *begins >= *ends : from.point > to.point)
        return refuse_start(by_time ? kStartLaterThanEnd : kStartBehindEnd);

    const std::optional<RTU> is_at = by_time ? time_of(now) : std::nullopt;
    if (is_at ? *is_at < *begins : now.point < from.point)
        SetCurrentMeasPoint(from);
    else if (is_at ? *is_at > *ends : now.point > to.point)
        SetCurrentMeasPoint(to);
    return true;
}

bool PlayRange::has_pass(Fields& fields, Place place) {
    // The current point may wait at the end, where the passes are those of the measure before.
    const Place to = CalcEndingMeasPoint();
    const bool is_end =
        &fields == &end || (&fields == &current && place.point == to.point && place.pass == to.pass);
    const int16_t passes = PBC_CalcRepeatPassesForMeasPoint(place.point, is_end);
    if (passes == 0 || place.pass <= passes) return true;
    AlertGenericRange(nullptr, 1, passes, kRangeOfPasses);
    TargetHandler::SetCurrentTarget(&fields.pass.target());
    return false;
}

bool PlayRange::refuse_start(int32_t message) {
    TmxMessageBox(nullptr, kStopSign, message);
    TargetHandler::SetCurrentTarget(&start.measure.target());
    start.measure.SetMeasPoint(CalcEndingMeasPoint().point);
    return false;
}

}  // namespace transport
