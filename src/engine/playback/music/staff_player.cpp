#include "engine/playback/music/staff_player.h"

#include <algorithm>

#include "engine/playback/music/measure_player.h"
#include "engine/playback/music/play_deltas.h"
#include "engine/playback/run/performance.h"
#include "engine/playback/run/play_request.h"
#include "engine/records/far_limits.h"
#include "engine/score/chords/chord_keys.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/chords.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/performance/performance_data.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/percussion_map_scope.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr ODU kShortestNote = 32;
constexpr int16_t kEchoVelocity = 64, kEchoGraceVelocity = 1;

// The PlayEntry through which an expression on a note of this layer sounds.
int16_t entry_of(const NoteExprAssign& assignment, int16_t layer) {
    constexpr int kChordsCode = 14, kExpressionsCode = 15;
    const int code = get_field<4, 4>(assignment.noteAssignFlags);
    if (code >= 1 && code <= kLayers) return int16_t(code - 1);
    return code == kChordsCode        ? int16_t(kChordsEntry)
           : code == kExpressionsCode ? int16_t(kExpressionsEntry)
                                      : layer;
}

// A note that was played staccato isn't cut once more by its dot.
ODU played_shorter(ODU marked, ODU recorded) {
    return marked < 0 && recorded < 0 ? std::min(marked, recorded) : marked + recorded;
}

// A note as it is to sound. Positions are in the measure.
struct SoundingNote {
    int16_t key = 0;
    ODU on, off;
    int16_t velocity = 0, keyOffset = 0, velocityPercent = 100;
    uint16_t flags = PLAYPACKET::kNoteClass;
    bool isTiedOn = false;
};

class StaffPlayer {
public:
    StaffPlayer(MeasurePlayer& player, int16_t staff, int16_t slot, std::span<const OctaveLine> lines)
        : player_(player),
          window_(player.window),
          staff_(staff),
          slot_(slot),
          lines_(lines),
          settings_(KC_StaffPlaySpec::of_staff(staff)),
          definition_(staff, window_.measure, 0),
          metre_(staff, window_.measure, &player.measure, &definition_),
          own_length_(metre_.CalcTotalDuration()),
          key_(staff, window_.measure, &definition_),
          percussion_(definition_) {}

    void play(int16_t layer, uint16_t number) {
        layer_ = layer;
        // Loaded quietly, since that tells nobody of a change; the positions are then still to be set.
        FRAMESPEC record;
        if (!record.LoadFrameSpec(number, 0) ||
            !frame_.frame_tgf(staff_, window_.measure, number, true, &definition_, false))
            return;
        frame_.set_positions(window_.measure, within_limits(record.start_offset()), true);
        frame_.ApplyFrameAttributes(number, staff_, window_.measure, metre_, key_, true);
        for (int16_t i = 0; frame_.entry(i) && frame_.entry(i)->is_valid(); ++i)
            if (!(frame_.entry(i)->flags2 & kNotPlayedEntry)) play_entry(i);
    }

private:
    KC_DynamicPlayData owner(int16_t entry) const {
        return {slot_, staff_, entry, settings_.GetOutputRoute(entry)};
    }
    // A staff with a metre of its own still fills the measure.
    ODU fitted(ODU time) const { return ScaleTime(time, player_.length.value, own_length_.value); }

    void play_entry(int16_t index) {
        TENTRY& entry = *frame_.entry(index);
        const ODU written = entry.elldur;
        if (entry.IsGraceNote() && !has_recorded_times(entry)) move_before_beat(index);
        const int16_t swing = player_.swing_at(owner(layer_).route, fitted(entry.elldur));
        if (entry.flags2 & kHasNoteExpressions) play_expressions(entry);
        if (player_.scope != kAllMusic || !window_.holds(fitted(written))) return;

        if (entry.flags & kHasChords && DoChordPlayback) chordproc(entry);
        if (!entry.is_note()) return;
        EntryDeltas deltas;
        PlaySwing(swing, metre_, entry, deltas);
        ArticAssign articulation;
        for (int16_t i = 0; entry.flags & kHasArticulations && articulation.LoadArticAssign(entry.entnum, i);
             ++i)
            PlayArticulation(ARTICULATION(int16_t(articulation.articNum)), entry, deltas);
        for (const OctaveLine& line : lines_)
            if (line.staff == staff_ && line.range.IsInRange({window_.measure, written}))
                for (PLAYDELTA& delta : deltas) delta.key = line.semitones;
        grafileproc(entry, deltas);
    }

    bool has_recorded_times(const TENTRY& entry) const {
        if (!(player_.request.performanceFlags & kPlaysRecordedTimes) || !(entry.flags & kHasPerformanceData))
            return false;
        return std::any_of(entry.notes, entry.notes + entry.numNotes, [&](const ENOTE& note) {
            const PERFDATA data(entry.entnum, int16_t(note.id()));
            return data.startOffset || data.durationOffset;
        });
    }

    void move_before_beat(int16_t index) {
        int notes = 0;
        for (int16_t i = index; frame_.entry(i) && frame_.entry(i)->IsGraceNote();
             i = frame_.NextEntryVoice(i))
            ++notes;
        TENTRY& entry = *frame_.entry(index);
        entry.elldur = std::max(entry.elldur - GRACEoffDUR * notes, window_.from - window_.base);
        entry.actdur = GRACEoffDUR;
    }

    void play_expressions(const TENTRY& entry) {
        NoteExprAssign assignment;
        for (int16_t inci = 0; assignment.LoadExprAssign(entry.entnum, inci); ++inci) {
            const PlayedExpression expression(assignment.exprID, !assignment.has(kNoteExpressionIsText));
            const int16_t pass = expression.play.pass;
            if (!expression.plays_in(player_.scope) ||
                (pass && player_.performance.repeats.IncrementPassCount(
                             {0, kNoteExpressionRecord, inci, entry.entnum}) != pass))
                continue;
            // Left of its note it comes just before, right of it just behind.
            ODU position = fitted(entry.elldur);
            if (assignment.has(kNoteExpressionPlaceIsHeard))
                position += ODU(std::clamp<int>(assignment.horzOffset, -1, 1));
            const KC_DynamicPlayData target = owner(entry_of(assignment, layer_));
            player_.dynamproc(expression, {&target, 1}, position);
        }
    }

    void chordproc(const TENTRY& entry) {
        ChordAssign chord;
        for (int16_t i = 0; chord.LoadChordAssign(entry.entnum, i); ++i)
            for (const int16_t key : chordcalc(chord, key_).keys)
                log({.key = key, .on = fitted(entry.elldur), .off = fitted(entry.end())}, kChordsEntry, {});
    }

    void grafileproc(const TENTRY& entry, const EntryDeltas& deltas) {
        const FETCH_TCD_PARAMS params(key_, entry);
        const ODU start = fitted(entry.elldur), end = start + fitted(entry.actdur);
        const uint16_t recorded =
            entry.flags & kHasPerformanceData ? player_.request.performanceFlags : uint16_t();
        for (int16_t i = 0; i < entry.numNotes; ++i) {
            const ENOTE& note = entry.notes[i];
            if (note.has(kNoteNotPlayed)) continue;
            const PLAYDELTA& delta = deltas[size_t(i)];
            PERFDATA data = recorded ? PERFDATA(entry.entnum, int16_t(note.id())) : PERFDATA();
            if (!(recorded & kPlaysRecordedTimes)) data.startOffset = data.durationOffset = 0;
            if (!(recorded & kPlaysRecordedVelocities)) data.velocityOffset = 0;

            // An untied note gives way just before the next; a tied one is found where that one starts.
            const auto off = [&](ODU longer) {
                if (note.has(kTieStart)) return end;
                return longer == 0 && player_.performance.mode != kPlayForExport ? end - 1 : end + longer;
            };
            const std::optional<ODU> tied_at = note.has(kTieEnd) ? std::optional(start) : std::nullopt;
            const int16_t written_key = key_.ConvertNoteToMIDIKeyNumber(note, params);
            SoundingNote sounding{
                .key = definition_.is_percussion() ? GetMIDIOutKeyFromMIDIInKey(written_key) : written_key,
                .on = start + delta.start + ODU(data.startOffset),
                .off = off(played_shorter(delta.duration, ODU(data.durationOffset))),
                .velocity = saturated<int16_t>(delta.velocity + data.velocityOffset),
                .keyOffset = data.keyOffset ? data.keyOffset : delta.key,
                .velocityPercent = int16_t(std::clamp(delta.velocityPercent + 100, 1, INT16_MAX)),
                .isTiedOn = note.has(kTieStart)};
            log(sounding, layer_, tied_at);
            if (staff_ != player_.request.echoStaff) continue;

            // The same as it would sound had nobody recorded it.
            sounding.on = start + delta.start, sounding.off = off(delta.duration);
            sounding.velocity = entry.IsGraceNote() ? kEchoGraceVelocity : kEchoVelocity;
            sounding.velocityPercent = 0;
            sounding.flags |= PLAYPACKET::kEcho;
            log(sounding, layer_, tied_at);
        }
    }

    // A note that is tied to one which ends at `tied_at` lets that one go on.
    void log(SoundingNote note, int16_t entry, std::optional<ODU> tied_at) {
        Performance& performance = player_.performance;
        KC_DynamicPlayData by = owner(entry);
        if (by.route < 0 && !(staff_ == kTapTempoStaff && performance.timing.sync == kSyncToTaps)) return;
        by.route = std::min<int16_t>(by.route, kRoutes - 1);
        PLAYPACKET end{.time = 0,
                       .type = kNoteOffPacket,
                       .count = PLAYPACKET::kDataWords,
                       .data = {note.key, true},
                       .flags = note.flags};
        end.set_owner(by);
        if (tied_at) end.time = window_.time(*tied_at);

        const std::optional<PLAYPACKET> sounding = tied_at ? performance.take_back(end) : std::nullopt;
        if (!sounding) {
            PLAYPACKET start = end;
            start.time = window_.time(note.on), start.type = kNoteOnPacket;
            start.data[1] = note.velocity, start.data[2] = note.keyOffset,
            start.data[3] = note.velocityPercent;
            performance.loginplay(start);
        }
        const ODU struck = sounding ? ODU(sounding->wide(2)) : window_.time(note.on);
        end.data[1] = note.isTiedOn, end.set_wide(2, struck.value);
        // Where the music is cut off, its notes end. A tied note can have been let go before its last piece.
        const bool is_cut = window_.to < player_.length;
        end.time = window_.time(is_cut ? std::min(note.off, window_.to) : note.off);
        end.time = std::max({end.time, struck + kShortestNote, sounding ? window_.base : struck});
        performance.loginplay(end);
    }

    MeasurePlayer& player_;
    const PlayWindow& window_;
    int16_t staff_, slot_, layer_ = 0;
    std::span<const OctaveLine> lines_;
    KC_StaffPlaySpec settings_;
    STAFFSPEC definition_;
    TIMESIG metre_;
    ODU own_length_;
    EKeySig key_;
    StPercussionMap map_before_;
    StPercussion percussion_;
    TGRAF frame_;
};

}  // namespace

std::vector<OctaveLine> OctaveLinesOf(const MSPEC& measure) {
    std::vector<OctaveLine> lines;
    if (!(measure.flags1 & kHasSmartShapeMarks)) return lines;
    for (const SMARTSHAPEMEASMARK& mark : LoadSmartShapeMeasMarks(measure.measure)) {
        const SMARTSHAPE shape(mark.shape);
        const SS_MEAS_ENDPT start = shape.GetMeasStartPt(), end = shape.GetMeasEndPt();
        if (const int16_t semitones = GetShapeKind(shape.preset()).semitones;
            semitones && !shape.is_on_entries() && start.staff == end.staff)
            lines.push_back(
                {start.staff, {start.measure, start.position, end.measure, end.position}, semitones});
    }
    return lines;
}

void play_measent(MeasurePlayer& player, int16_t staff, int16_t slot, std::span<const OctaveLine> lines) {
    GFHOLD cell;
    if (!cell.LoadGFHOLD(staff, player.window.measure)) return;
    StaffPlayer staff_player(player, staff, slot, lines);
    for (int16_t layer = 0; layer < kLayers; ++layer)
        if (cell.frames[layer] && IsLayerPlayed(layer)) staff_player.play(layer, cell.frames[layer]);
}
