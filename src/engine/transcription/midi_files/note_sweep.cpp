#include <algorithm>
#include <map>
#include <utility>

#include "engine/records/tags.h"
#include "engine/transcription/midi_files/track_slots.h"
#include "engine/transcription/settings.h"

namespace {

// Which key of which channel of which track.
int voice_of(const SCRBRECORD& note) { return note.source << 16 | note.channel << 8 | note.recordedKey; }

// It lasts no time as it is written, and as long as it did when it is played.
SCRBRECORD on_next_downbeat(SCRBRECORD note, bool has_ended) {
    note.performedEnd = has_ended ? note.performedEnd - note.performedStart : SCRBRECORD::kStillHeld;
    note.end = has_ended ? ODU(0) : SCRBRECORD::kStillHeld;
    note.performedStart = note.start = 0;
    note.noteFlags = kNoteInUse;
    return note;
}

class NoteSweep {
public:
    NoteSweep(MIDI_TRKSLOT& slot, const MeasureTicks& measure, ODU length,
              const std::vector<LYRICINFO>& lyrics)
        : slot_(slot), measure_(measure), length_(length), lyrics_(lyrics) {
        for (ScrbList* carried : {&slot.heldNotes, &slot.earlyNotes})
            for (const SCRBRECORD& note : std::exchange(*carried, {})) add(note, false);
    }

    void read(const MidiTracks& tracks, const SourceTrack& source) {
        const Tick limit = measure_.end + measure_.ticks(LongestLap(true)) + 1;
        bool drums = false;
        const auto hear = [&](const MidiFileEvent& event) {
            if (!event.is_note() || !source.passes(event)) return;
            drums |= event.channel() == kDrumChannel;
            if (slot_.splitType == kMergedTracks && !source.keys.holds(event.byte(0))) return;
            const SCRBRECORD note = asm_pronote(measure_.position(event.tick), SCRBRECORD::kStillHeld,
                                                event.byte(0), source.track, event.byte(1), event.channel());
            event.strikes() ? strike(note, event.tick) : release(note, event);
        };
        tracks.Sweep(source.track, limit, hear);
        // Drums aren't tied, and sound on into the next measure.
        if (drums)
            tracks.Sweep(source.track, 2 * measure_.end - measure_.start, [&](const MidiFileEvent& event) {
                if (event.tick >= limit && event.channel() == kDrumChannel && !event.strikes()) hear(event);
            });
    }

    ScrbList finish() {
        ScrbList notes;
        for (auto [note, is_early] : heard_) {
            const bool has_ended = note.end != SCRBRECORD::kStillHeld;
            if (is_early) {
                slot_.earlyNotes.push_back(on_next_downbeat(note, has_ended));
                continue;
            }
            if (!has_ended) {
                slot_.heldNotes.push_back(asm_pronote(0, SCRBRECORD::kStillHeld, note.recordedKey,
                                                      note.source, note.velocity, note.channel,
                                                      kNoteInUse | kTieEnd));
                note.noteFlags |= kTieStart;
            }
            if (note.end > length_) note.end = length_;
            notes.push_back(note);
        }
        notes.protocal();
        return notes;
    }

private:
    void add(const SCRBRECORD& note, bool is_early) {
        if (note.end == SCRBRECORD::kStillHeld) sounding_[voice_of(note)].push_back(heard_.size());
        heard_.emplace_back(note, is_early);
    }

    void strike(SCRBRECORD note, Tick tick) {
        next_begins_ |= tick >= measure_.end - haste_ && tick < measure_.end + haste_;
        if (tick >= measure_.end) return;
        const auto lyric = std::ranges::find_if(
            lyrics_, [&](const LYRICINFO& one) { return one.tick == tick && one.track == note.source; });
        if (lyric != lyrics_.end())
            note.lyric = {true, kVerseTag, std::max<int16_t>(lyric->track, 1), lyric->syllable};
        add(note, tick >= measure_.end - haste_ && tick > measure_.start);
    }

    // It ends the oldest note of its key.
    void release(const SCRBRECORD& at, const MidiFileEvent& event) {
        if (const auto used = std::ranges::find(slot_.usedReleases, event.data.data());
            used != slot_.usedReleases.end()) {
            if (event.tick < measure_.end) slot_.usedReleases.erase(used);
            return;
        }
        if (event.channel() != kDrumChannel &&
            event.tick > measure_.end + measure_.ticks(LongestLap(next_begins_)))
            return;
        std::vector<size_t>& open = sounding_[voice_of(at)];
        if (open.empty()) return;
        SCRBRECORD& note = heard_[open.front()].first;
        open.erase(open.begin());
        note.end = note.performedEnd = at.start;
        if (event.tick >= measure_.end) slot_.usedReleases.push_back(event.data.data());
    }

    MIDI_TRKSLOT& slot_;
    const MeasureTicks& measure_;
    const ODU length_;
    const std::vector<LYRICINFO>& lyrics_;
    const Tick haste_ = measure_.ticks(HasteBeforeBarline());
    bool next_begins_ = false;
    std::vector<std::pair<SCRBRECORD, bool>> heard_;  // and whether it is early
    std::map<int, std::vector<size_t>> sounding_;     // by voice_of, the oldest first
};

}  // namespace

ScrbList MIDI_TRKSLOT::SweepForNotes(const MidiTracks& tracks, const MeasureTicks& measure, ODU length,
                                     const std::vector<LYRICINFO>& lyrics) {
    NoteSweep sweep(*this, measure, length, lyrics);
    for (const SourceTrack& source : sources) sweep.read(tracks, source);
    return sweep.finish();
}

void MIDI_TRKSLOT::postpone(const ScrbList& notes) {
    for (const SCRBRECORD& note : notes) {
        const auto held = std::ranges::find(heldNotes.rbegin(), heldNotes.rend(), voice_of(note), voice_of);
        const bool sounds_on = note.has(kTieStart) && held != heldNotes.rend();
        if (sounds_on) heldNotes.erase(std::next(held).base());
        earlyNotes.insert(earlyNotes.begin(), on_next_downbeat(note, !sounds_on));
    }
}
