#include "engine/transcription/midi_files/meant_notes.h"

#include <algorithm>

#include "engine/playback/midi/packet.h"
#include "engine/score/time/time_signature.h"
#include "engine/transcription/midi_files/tracks.h"
#include "engine/transcription/performed_notes.h"

bool HasExactNotes(const MidiTracks& tracks) {
    // To the next whole tick. Where ticks are fine, the one beside that is still exact.
    const int half_ticks = tracks.division() >= 240 ? 3 : 1;
    const auto divides_quarter = [&](int parts, Tick tick) {
        const Tick behind = tick * parts % tracks.division();
        return std::min(behind, tracks.division() - behind) * 2 <= parts * half_ticks;
    };
    int64_t strikes = 0, exact = 0;
    tracks.SweepAll(kLastTick, [&](const MidiFileEvent& event) {
        if (event.strikes())
            ++strikes, exact += divides_quarter(8, event.tick) || divides_quarter(12, event.tick);
    });
    return exact * 4 >= strikes * 3;
}

void LengthenDrums(ScrbList& notes, const TIMESIG& metre) {
    constexpr ODU kSameStroke = kQuarterNote / 16;
    const auto is_drum = [](const SCRBRECORD& note) { return note.channel == kDrumChannel; };
    std::erase_if(notes, [&](const SCRBRECORD& note) { return is_drum(note) && note.has(kTieEnd); });
    for (size_t i = 0; i < notes.size(); ++i) {
        if (!is_drum(notes[i])) continue;
        const ODU stroke = notes[i].start + kSameStroke;
        ODU end = metre.GetBeatStart(int16_t(metre.FindBeat(stroke) + 1));
        for (size_t next = i + 1; next < notes.size() && notes[next].start < end; ++next)
            if (notes[next].start > stroke) end = notes[next].start;
        notes[i].end = end;
        set_bits(notes[i].noteFlags, kTieStart, false);
    }
}

void FindGraceNotes(ScrbList& notes, ODU measure_end) {
    constexpr ODU kNear = 8, kLongest = kQuarterNote / 8 + kNear;
    const auto is_near = [=](ODU a, ODU b) { return a - b <= kNear && b - a <= kNear; };
    for (SCRBRECORD& note : notes) {
        if (note.length() <= 0 || note.length() > kLongest || note.has(kTieStart) || note.has(kTieEnd))
            continue;
        const bool is_last = is_near(note.end, measure_end);
        const auto laps_over = [&](const SCRBRECORD& other) {
            return other.start < note.start - kNear && is_near(other.end, note.end);
        };
        const auto follows = [&](const SCRBRECORD& other) { return is_near(other.start, note.end); };
        if (std::ranges::none_of(notes, laps_over)) continue;
        if (!is_last && std::ranges::none_of(notes, follows)) continue;
        note.start = note.end = is_last ? measure_end : note.end;
        note.isGrace = true;
    }
}
