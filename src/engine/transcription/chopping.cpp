#include "engine/transcription/chopping.h"

#include <algorithm>

#include "engine/score/entries/durations.h"
#include "engine/score/time/time_signature.h"

namespace {

ODU lowest_bit(ODU duration) { return ODU(duration.value & -duration.value); }
ODU undotted(ODU duration) { return std::min(StripDots(duration), kLongestNote); }

bool is_strong(int16_t beat, const TIMESIG& metre) { return beat % 2 == 0 || beat == metre.CountBeats() - 2; }

struct Event {
    ODU start, end;
    const TIMESIG& metre;
    bool dots;
    TranscribeEventType type;

    ODU length = end - start;
    int16_t first_beat = metre.FindBeat(start), last_beat = metre.FindBeat(end);
    ODU offset = start - metre.GetBeatStart(first_beat);
    ODU beat = metre.GetBeatDuration(first_beat);

    bool is_legal(ODU duration) const { return legaldur(duration, nullptr, dots); }
    ODU legal_or_undotted(ODU duration) const { return is_legal(duration) ? duration : undotted(duration); }

    // Where a metre counts in threes, rests are written unit by unit. 0 in other metres, and for notes.
    ODU unit_of_rests() const {
        int16_t numerator, denominator;
        const bool in_threes =
            type == kRestEvent && metre.GetNormalTimeSigValues(numerator, denominator) && numerator % 3 == 0;
        return in_threes ? metre.CalcTotalDuration() / numerator : ODU(0);
    }

    ODU piece_on_beat() const {
        if (first_beat == last_beat) return legal_or_undotted(length);
        int16_t last = last_beat;
        if (!metre.IsComposite() && !metre.IsCompound()) {
            if (dots && is_strong(first_beat, metre) && length == beat * 3 / 2) return length;
            if (const ODU unit = unit_of_rests(); unit > 0 && length >= unit) return unit;
            if (first_beat % 2) {
                if ((type == kNoteEvent && length == beat * 2) || (dots && length == beat * 3)) return length;
                const auto middle = int16_t(metre.CountBeats() / 2);
                if (first_beat < middle && middle < last) last = middle;
            }
        }
        for (; last > first_beat; --last)
            if (const ODU piece = metre.GetBeatStart(last) - start; is_legal(piece)) return piece;
        return undotted(beat);
    }

    // No piece is longer than the note value on which it stands, but for one of twice that value.
    ODU piece_by_offset(ODU room) const {
        const ODU value = lowest_bit(offset);
        if (is_legal(room) && (room < value || StripDots(room) == value * 2)) return room;
        return room > value ? value : undotted(room);
    }

    ODU piece_off_beat() const {
        ODU room = length;
        if (first_beat != last_beat) {
            const bool stays_whole = softEBEATS && isSoftEvenBeat(first_beat, start, end, metre, type);
            if (stays_whole && is_legal(length)) return length;
            if (!stays_whole) room = beat - offset;
        }
        if (metre.IsComposite()) {
            if (const int16_t divisions = metre.CountBeatDivisions(first_beat); divisions != 1) {
                const auto next = int16_t(metre.FindBeatDivision(first_beat, offset) + 1);
                const ODU in_division = metre.GetBeatDivisionStart(first_beat, next, divisions) - offset;
                if (in_division > 0) room = std::min(room, in_division);
            }
            if (is_legal(room)) return room;
        }
        const bool is_dotted = beat.value % 3 == 0;
        if (const ODU unit = unit_of_rests(); is_dotted && unit > 0) {
            room = std::min(room, unit - offset % unit);
            return is_legal(room) ? room : lowest_bit(room);
        }
        return is_dotted || StripDots(beat) == beat ? piece_by_offset(room) : legal_or_undotted(room);
    }
};

}  // namespace

bool MayHaveDots(TranscribeEventType event, const TIMESIG& metre) {
    return event == kNoteEvent ||
           (metre.IsCompound() ? DottedRestsAreLegalInCompoundMeter : DottedRestsAreLegalInSimpleMeter);
}

ODU ChopCheck(ODU start, ODU end, const TIMESIG& metre, bool dots, TranscribeEventType type) {
    if (end <= start) return 0;
    const Event event{start, end, metre, dots, type};
    return event.offset == 0 ? event.piece_on_beat() : event.piece_off_beat();
}

bool isSoftEvenBeat(int16_t beat, ODU start, ODU end, const TIMESIG& metre, TranscribeEventType event) {
    const ODU length = metre.GetBeatDuration(beat);
    if (event == kRestEvent || metre.flags & kMetreCompositeDurations || CountDots(length) ||
        !is_strong(beat, metre))
        return false;
    return start == metre.GetBeatStart(beat) + length / 2 &&
           (end - start == length || end - start == length * 3 / 2);
}
