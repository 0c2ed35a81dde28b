#include "app/midi/recording/take.h"

#include <algorithm>
#include <set>
#include <utility>

#include "app/editing/measures/measures.h"
#include "app/midi/recording/continuous_data.h"
#include "app/midi/recording/settings.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/playback/settings/record_settings.h"
#include "engine/playback/time/timing.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/time/time_signature.h"
#include "engine/transcription/midi_files/sweeps.h"

namespace {

// Behind the end of the score the last measure's metre goes on.
MSPEC measure_or_last(int16_t measure) { return MSPEC(std::min(measure, CountMeasures())); }

// A staff with a metre of its own fills the measure with it.
void fit(SCRBRECORD& note, ODU measure, ODU own) {
    if (measure == own) return;
    for (ODU* time : {&note.start, &note.end, &note.performedStart, &note.performedEnd})
        if (*time != SCRBRECORD::kStillHeld) *time = ScaleTime(*time, own.value, measure.value);
}

}  // namespace

void Take::expect(int16_t measure, ODU start) {
    const ODU end = start + measure_or_last(measure).GetMeasureDuration();
    ahead_.push_back({measure, start, end, start + GetMeasureStart(measure)});
}

const PlayedMeasure* Take::at(ODU time) const {
    const auto found = std::ranges::find_if(
        ahead_, [=](const PlayedMeasure& measure) { return time < measure.end - HasteBeforeBarline(); });
    return found == ahead_.end() ? nullptr : &*found;
}

bool Take::hear(ODU time, const MIDIPACKET& packet) {
    const bool is_note = packet.starts_note() || packet.ends_note();
    const auto takes = [&](const INPUTMAP_INFO& input) {
        return is_note ? input.takes(packet.virtChan, packet.data1) : input.takes(packet.virtChan);
    };
    if (ahead_.empty() || time < first().music - HasteBeforeBarline()) return false;
    if (packet.status != kMidiMeta && std::ranges::none_of(inputs_, takes)) return false;
    if (packet.starts_note())
        notes_.strike(time, packet);
    else if (is_note)
        notes_.release(time, packet);
    else
        messages_.push_back({time, packet});
    return true;
}

bool Take::write_finished(ODU now) {
    constexpr ODU kLongestWait = kQuarterNote;
    if (ahead_.empty()) return false;
    const ODU end = first().end;
    if (now < end + HasteBeforeBarline() || (notes_.sounds_across(end) && now < end + kLongestWait))
        return false;
    write();
    return true;
}

void Take::write_rest(ODU end) {
    notes_.release_all(end);
    while (!ahead_.empty() && !(notes_.empty() && messages_.empty())) {
        if (ahead_.size() == 1 && first().measure < kMostMeasures)
            expect(int16_t(first().measure + 1), first().end);
        write();
    }
}

void Take::write() {
    const PlayedMeasure measure = ahead_.front();
    ahead_.pop_front();
    last_written_ = measure.measure;
    const ScrbList notes = notes_.of_measure(measure);
    const auto behind =
        std::ranges::find_if(messages_, [&](const Message& m) { return m.time >= measure.end; });
    const std::vector<Message> messages(messages_.begin(), behind);
    messages_.erase(messages_.begin(), behind);

    // A measure in which nothing was played keeps its music, or isn't added.
    if (!MSPEC::Exist(measure.measure) && notes.empty() && messages.empty()) return;
    if (!reach(measure.measure)) return notes_.forget_measure(measure, {});
    write_messages(measure, messages);
    notes_.forget_measure(measure, write_notes(measure.measure, notes));
}

// Answers those that belong to the next measure.
ScrbList Take::write_notes(int16_t measure, const ScrbList& played) {
    ScrbList moved_on;
    for (const INPUTMAP_INFO& input : inputs_) {
        const TIMESIG metre(input.staff, measure);
        ScrbList share;
        for (size_t i = 0; i < played.size(); ++i) {
            if (!input.takes(played[i].channel, played[i].recordedKey)) continue;
            SCRBRECORD& note = share.emplace_back(played[i]);
            note.sourceEntry = int32_t(i);
            fit(note, measure_or_last(measure).GetMeasureDuration(), metre.CalcTotalDuration());
        }
        if (share.empty()) continue;
        if (last_notes_.measure != measure) last_notes_ = {input.staff, input.layer, measure};
        const ScrbList late =
            share.write_down(input.staff, measure, input.layer, GetCurrentClef(input.staff, measure, 0),
                             metre, IsPercussionStaff(input.staff, measure, 0));
        for (const SCRBRECORD& note : late) moved_on.push_back(played[size_t(note.sourceEntry)]);
        ApplyAutomaticSpacing(measure, measure, input.staff);
    }
    return moved_on;
}

void Take::write_messages(const PlayedMeasure& measure, const std::vector<Message>& played) {
    if (gFlowCDRecordState.GetRecord()) {
        // The lower staff of a split has none; layers of one staff share theirs.
        std::set<int16_t> staves;
        for (const INPUTMAP_INFO& input : inputs_)
            if (staves.empty() || SplitType == kSplitByChannel) staves.insert(input.staff);
        for (const int16_t staff : staves) {
            std::vector<MidiExprs> events;
            for (const auto& [time, packet] : played)
                if (packet.status != kMidiMeta && std::ranges::any_of(inputs_, [&](const auto& input) {
                        return input.staff == staff && input.takes(packet.virtChan);
                    }))
                    events.emplace_back(std::max(time - measure.start, ODU()), packet.command(), packet.data1,
                                        packet.data2);
            RecordContinuousData(staff, measure.measure, events);
        }
    }
    if (RecordingSync() != kRecordTempo) return;
    TempoDef::Delete(measure.measure);
    for (const auto& [time, packet] : played) {
        const int32_t microseconds = packet.extra[0] << 16 | packet.extra[1] << 8 | packet.extra[2];
        if (packet.status == kMidiMeta && microseconds > 0)
            mfT_tdial(time - measure.start, microseconds, measure.measure);
    }
}

bool Take::reach(int16_t measure) {
    while (!MSPEC::Exist(measure))
        if (!AddMeasure(1)) return false;
    return true;
}
