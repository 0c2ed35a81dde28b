#include "engine/playback/music/measure_player.h"

#include <algorithm>

#include "engine/playback/music/staff_player.h"
#include "engine/playback/run/performance.h"
#include "engine/playback/run/play_request.h"
#include "engine/records/far_limits.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/performance/midi_expressions.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_lists.h"
#include "engine/score/staves/staff_slots.h"

PlayWindow::PlayWindow(MEASPOINT start, ODU to, ODU base)
    : measure(start.measure), from(start.odu), to(to), base(base), opens(from <= GetMeasureStart(measure)) {}

PlayedExpression::PlayedExpression(int16_t number, bool is_shape) : number(number), is_shape(is_shape) {
    if (definition.LoadDefinition(is_shape ? kShapeExpressionTag : kTextExpressionTag, number))
        play = definition.GetExprPlaySettings();
}

bool PlayedExpression::plays_in(PlayScope scope) const {
    return scope == kOnlyTimes ? changes_time(play.type) : play.type != kPlayNothing;
}

bool SomeNoteExpressionPlays(PlayScope scope) {
    int32_t entry = 0;
    NoteExprAssign assignment;
    for (int16_t inci = 0; NoteExprAssign::Sweep(entry, inci);) {
        assignment.LoadExprAssign(entry, inci);
        if (PlayedExpression(assignment.exprID, !assignment.has(kNoteExpressionIsText)).plays_in(scope))
            return true;
    }
    return false;
}

void MeasurePlayer::play(bool reads_frames) {
    play_tempo_changes();
    const bool has_expressions = measure.flags2 & kHasMeasureExpressions;
    if (scope == kOnlyTimes && !has_expressions && !reads_frames) return;

    const std::vector<Staff> played = staves();
    if (has_expressions) play_measdyn(played, true);
    const std::vector<OctaveLine> lines =
        scope == kAllMusic ? OctaveLinesOf(measure) : std::vector<OctaveLine>();
    for (const Staff& staff : played) {
        if (scope != kOnlyTimes && request.midiData) play_midi_data(staff);
        if (reads_frames) play_measent(*this, staff.number, staff.slot, lines);
    }
    if (has_expressions) play_measdyn(played, false);

    for (const OUTPUTROUTE_MEAS_STATE& swing : swings)
        if (OUTPUTROUTESTATE* route = performance.state.route(swing.route))
            route->swing = swing_at(swing.route, ODU::max());
}

std::vector<MeasurePlayer::Staff> MeasurePlayer::staves() const {
    const IULIST list(request.staves);
    const int16_t first_slot =
        request.staves == kStudioStaves && list.count() ? PlaybackSlotOfStaff(list[0].staff) : int16_t();
    std::vector<Staff> played;
    for (int16_t i = 0; i < list.count(); ++i) {
        const int16_t staff = list[i].staff;
        if (list[i].GetIUTrackType() == kAudioTrack) continue;
        const int16_t slot =
            request.staves == kStudioStaves ? int16_t(first_slot + i) : PlaybackSlotOfStaff(staff);
        played.push_back({staff, slot, int16_t(i + 1)});
    }
    return played;
}

int16_t MeasurePlayer::swing_at(int16_t route, ODU position) const {
    const OUTPUTROUTE_MEAS_STATE* last = nullptr;
    for (const OUTPUTROUTE_MEAS_STATE& swing : swings)
        if (swing.route == route && swing.position <= position && (!last || swing.position >= last->position))
            last = &swing;
    const OUTPUTROUTESTATE* state = performance.state.route(route);
    return last ? last->value : state ? state->swing : int16_t();
}

void MeasurePlayer::play_tempo_changes() {
    TempoDef tempo;
    for (int16_t inci = 0; tempo.LoadTempoDef(window.measure, inci); ++inci) {
        PLAYPACKET packet{.time = window.event_time(tempo.position),
                          .layer = KC_DynamicPlayData::kNoLayer,
                          .type = kTempoChangePacket,
                          .count = 2,
                          .flags = tempo.is_relative() ? PLAYPACKET::kRelative : PLAYPACKET::kAbsolute};
        packet.set_wide(0, tempo.GetRatio(uSECS));
        if (window.holds(tempo.position)) performance.loginplay(packet);
    }
}

// Swing comes first and by itself, since the notes depend on it.
void MeasurePlayer::play_measdyn(std::span<const Staff> played, bool swing) {
    MeasExprAssign assignment;
    for (int16_t inci = 0; assignment.LoadExprAssign(window.measure, inci); ++inci) {
        const PlayedExpression expression(assignment.exprID, assignment.has(kExpressionIsShape));
        const ExprPlay& play = expression.play;
        if (!expression.plays_in(scope) || (play.type == kPlaySwing) != swing) continue;
        if (play.pass && performance.repeats.IncrementPassCount(
                             {window.measure, kMeasureExpressionRecord, inci}) != play.pass)
            continue;

        const auto stands_on = [&](const Staff& staff) {
            const int16_t which = assignment.staffOrList;
            if (!which) return !STAFFSPEC(staff.number).has(kStaffExpressionsOnlyForced);
            if (assignment.has(kExpressionOnOneStaff)) return staff.number == which;
            return SearchScorePartsStaffLists(which, staff.number, kScoreStaffListTag, kPartsStaffListTag,
                                              request.staves, staff.list_slot);
        };
        std::vector<KC_DynamicPlayData> targets;
        for (const Staff& staff : played)
            if (staff.number != kTapTempoStaff && stands_on(staff))
                targets.push_back(
                    {staff.slot, staff.number, kExpressionsEntry,
                     KC_StaffPlaySpec::of_staff(staff.number).GetOutputRoute(kExpressionsEntry)});
        const bool is_placed =
            assignment.has(kExpressionPlaceIsHeard) && is_time_based(expression.definition.measAlignType);
        dynamproc(expression, targets, ODU(is_placed ? assignment.horzOffset : 0));
    }
}

void MeasurePlayer::play_midi_data(const Staff& staff) {
    if (!MidiExprs::Exist(staff.number, window.measure)) return;
    const int16_t route = KC_StaffPlaySpec::of_staff(staff.number).GetOutputRoute(kExpressionsEntry);
    MidiExprs event;
    for (int16_t inci = 0; route >= 0 && event.LoadMidiExprs(staff.number, window.measure, inci); ++inci) {
        const ODU position =
            event.time < 0 ? GetMeasureStart(window.measure) : within_limits(ODU(event.time));
        if (!window.holds(position) || event.status < kKeyPressurePacket || event.status > kPitchWheelPacket)
            continue;
        PLAYPACKET packet{.time = window.event_time(position),
                          .type = uint8_t(event.status),
                          .count = 2,
                          .data = {event.data1, event.data2},
                          .flags = PLAYPACKET::kAbsolute};
        packet.set_owner({staff.slot, staff.number, kExpressionsEntry, route});
        if (event.status == MidiExprs::kPitchWheel)
            packet.count = 1, packet.data[0] = int16_t((event.data2 & 0x7F) << 7 | (event.data1 & 0x7F)),
            packet.data[1] = 0;
        performance.loginplay(packet);
    }
}
