#include <algorithm>
#include <span>
#include <utility>

#include "engine/score/frames/frame.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/spelling.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/time_signature.h"
#include "engine/transcription/floating_grid.h"
#include "engine/transcription/performed_notes.h"
#include "engine/transcription/settings.h"
#include "engine/transcription/spelling_hints.h"

namespace {

// Writes rests and chords by turns. The notes of its entries hold MIDI keys.
class EntryBuilder {
public:
    EntryBuilder(ScrbList& notes, TGRAF& frame, ODU measure_start, ODU measure_end, const TIMESIG& metre)
        : notes_(notes), frame_(frame), measure_end_(measure_end), metre_(metre), now_(measure_start) {}

    void build() {
        for (size_t first = 0; first < notes_.size();) {
            write_rests_until(notes_[first].start);
            first = write_onset(first);
        }
        write_rests_until(measure_end_);
    }

private:
    static constexpr size_t kMostInChord = 11;
    static constexpr ODU kGraceValue = 512;

    ODU start_of(size_t index) const { return index < notes_.size() ? notes_[index].start : ODU::max(); }
    bool is_in_second_voice(ODU time) const { return time < voice_end_; }

    void write_rests_until(ODU end) {
        const bool dots = MayHaveDots(kRestEvent, metre_);
        for (end = std::min(end, measure_end_); now_ < end;) {
            const bool second = is_in_second_voice(now_);
            const ODU piece =
                ChopCheckOnGrid(now_, second ? std::min(end, voice_end_) : end, metre_, dots, kRestEvent);
            if (piece <= 0) return;
            TENTRY* rest = add_entry(now_, piece, second ? kSecondVoiceEntry : kOrdinaryEntry);
            if (rest && !second) rest->flags |= kFloatingRest;
            now_ += piece;
        }
    }

    // All notes of one start: the grace notes, which stand last in the list, then an entry for each voice.
    size_t write_onset(size_t first) {
        const ODU start = notes_[first].start;
        size_t graces = first, next = first;
        for (; start_of(next) == start; ++next)
            if (notes_[next].length() > 0) graces = next + 1;
        if (graces < next)
            add_chord(graces, next, is_in_second_voice(start) ? kSecondVoiceEntry : kOrdinaryEntry);
        if (first < graces && noVOICE2) make_one_chord(first, graces, start_of(next));
        if (first < graces && !is_in_second_voice(start))
            first = write_first_voice(first, graces, start_of(next));
        if (first < graces) write_second_voice(first, graces, start_of(next));
        return next;
    }

    void make_one_chord(size_t first, size_t behind, ODU next_start) {
        const ODU longest = notes_[first].end;
        for (SCRBRECORD& note : std::span(notes_).subspan(first, behind - first)) {
            note.end = std::min(longest, next_start);
            if (next_start >= longest || !note.has(kTieStart)) continue;
            set_bits(note.noteFlags, kTieStart, false);
            DeleteTieStartNote(note.recordedKey);
        }
        notes_.protocal(first);
    }

    // Where the first piece of a note ends.
    ODU end_of_piece(ODU start, ODU end) const {
        const ODU piece = ChopCheckOnGrid(start, end, metre_, true, kNoteEvent);
        return piece > 0 ? start + piece : end;
    }

    // The longest notes. What ends or starts while they sound goes to a second voice.
    size_t write_first_voice(size_t first, size_t behind, ODU next_start) {
        const ODU start = notes_[first].start, end = end_of_piece(start, notes_[first].end);
        const bool launches = end > notes_[behind - 1].end || end > next_start;
        const size_t written = notes_.ChopPrimary(first, end);
        add_chord(first, written, launches ? kLaunchingEntry : kOrdinaryEntry);
        now_ = launches ? start : end;
        if (launches) voice_end_ = end;
        return written;
    }

    void write_second_voice(size_t first, size_t behind, ODU next_start) {
        now_ = end_of_piece(notes_[first].start, std::min({notes_[behind - 1].end, voice_end_, next_start}));
        notes_.ChopPrimary(first, now_);
        add_chord(first, behind, kSecondVoiceEntry);
    }

    TENTRY* add_entry(ODU position, ODU duration, EntryType type) {
        TENTRY* entry = frame_.entry(frame_.AddTGFEntry(1));
        if (!entry) return nullptr;
        entry->SetElldur(position, true);
        entry->actdur = duration;
        entry->duration = duration > 0 ? duration : kGraceValue;
        entry->flags = kValidEntry;
        set_bits(entry->flags, kGraceNote | kStemUp, duration == 0);
        set_bits(entry->flags, kLaunchesVoice2, type == kLaunchingEntry);
        set_bits(entry->flags, kVoice2, type == kSecondVoiceEntry);
        const int16_t beat = metre_.FindBeat(position);
        set_bits(entry->flags, kBeamStart, std::exchange(beat_, beat) != beat);
        return entry;
    }

    void add_chord(size_t first, size_t behind, EntryType type) {
        TENTRY* entry = add_entry(notes_[first].start, notes_[first].length(), type);
        if (!entry) return;
        entry->flags |= kNoteEntry;
        entry->SetTemp(notes_[first].sourceEntry);
        entry->numNotes = int16_t(std::min(behind - first, kMostInChord));
        entry->AllocOldNoteIDs();
        for (int16_t n = 0; n < entry->numNotes; ++n) {
            SCRBRECORD& note = notes_[first + size_t(n)];
            note.entryType = type;
            note.entryIndex = int16_t(frame_.CountEntries() - 1);
            note.noteId = int16_t(n + 1);
            entry->notes[n] = {note.key, note.noteFlags | kNoteInUse};
            entry->notes[n].set_id(note.noteId);
            entry->SetOldNoteInfo(n, note.sourceNoteId, note.sourceEntry);
            if (note.has(kTieEnd)) entry->flags2 |= kTieEndsChanged;
        }
    }

    ScrbList& notes_;
    TGRAF& frame_;
    const ODU measure_end_;
    const TIMESIG& metre_;
    ODU now_;        // up to here the innermost voice is written
    ODU voice_end_;  // of the last entry that launched a second voice
    int16_t beat_ = -1;
};

// The lowest and the highest step of some entries, from middle C.
struct StepRange {
    int low = INT16_MAX, high = INT16_MIN;

    StepRange(std::span<const TENTRY> entries, const EKeySig& key) {
        for (const TENTRY& entry : entries)
            for (int n = 0; entry.is_note() && n < entry.numNotes; ++n) {
                const int step = hvalas(entry.notes[n], key);
                low = std::min(low, step), high = std::max(high, step);
            }
    }
    int height_over(int mid_line) const { return low > high ? 0 : low + high - 2 * mid_line; }
};

// The higher voice has its stems up; the rests of the second one keep clear of the first.
void part_voices(TENTRY& launcher, std::span<TENTRY> second, int mid_line, const EKeySig& key) {
    constexpr int kRestDistance = 6;
    const StepRange first({&launcher, 1}, key);
    const bool is_above = first.height_over(mid_line) >= StepRange(second, key).height_over(mid_line);
    set_bits(launcher.flags, kStemUp, is_above);
    const int rest_step = is_above ? first.low - kRestDistance : first.high + kRestDistance;
    for (TENTRY& entry : second) {
        set_bits(entry.flags, kStemUp, !is_above);
        if (entry.is_note()) continue;
        entry.numNotes = 1;
        entry.notes[0] = {key.ConvertHarmonicValueToMIDIKeyNumber(rest_step), kNoteInUse};
        entry.notes[0].set_id(kRestNoteID);
    }
}

}  // namespace

void ScrbList::krunch(int16_t staff, int16_t measure, int16_t clef, TGRAF& frame, bool spell, ODU measure_end,
                      const TIMESIG& metre, const EKeySig& key) {
    std::erase_if(*this, [](const SCRBRECORD& note) { return note.is_beat(); });
    for (SCRBRECORD& note : *this) note.entryIndex = -1;
    protocal();
    frame.SetTGFSize(0);
    EntryBuilder(*this, frame, GetMeasureStart(measure), measure_end, metre).build();

    frame.InitClefs(clef, 0, LTGRAF::kWholeFrame);
    if (spell)
        harmas(frame, 0, frame.CountEntries(), 0, LTGRAF::kWholeFrame,
               spelled_in ? EKeySig(*spelled_in) : key);
    for (int16_t i = 0; TENTRY* entry = frame.entry(i); ++i) {
        if (!entry->launches_voice2()) continue;
        size_t count = 0;
        while (entry[count + 1].IsVoice2()) ++count;
        part_voices(*entry, {entry + 1, count}, STAFFSPEC(staff, measure, 0).CalcMidLine(clef), key);
    }
    frame.thr_ghr(key);
}
