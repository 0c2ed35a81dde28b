#include "app/editing/voices/retranscribe.h"

#include <algorithm>
#include <list>

#include "app/editing/mass_edit.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff_flags.h"
#include "engine/score/time/time_signature.h"
#include "engine/transcription/floating_grid.h"
#include "engine/transcription/performed_notes.h"
#include "engine/transcription/settings.h"

namespace {

// One staff and layer. All its notes are read first, tied ones as one, on a line of time that begins with the
// first measure; then each measure takes what sounds in it.
class Retranscription {
public:
    Retranscription(int16_t staff, int16_t layer, const std::vector<int16_t>& measures)
        : staff_(staff), layer_(layer), last_(measures.back()) {
        for (ODU start; const int16_t measure : measures) {
            Read(measure, start);
            start += TIMESIG(staff, measure).CalcTotalDuration();
        }
        std::ranges::stable_sort(notes_, {}, &SCRBRECORD::performedStart);
    }

    // For each measure in its turn.
    void retranscribe_measure(int16_t measure) {
        const TIMESIG metre(staff_, measure);
        const ODU length = metre.CalcTotalDuration();
        for (; next_ < notes_.size() && (notes_[next_].performedStart < time_ + length || measure == last_);
             ++next_)
            sounding_.push_back(int32_t(next_));

        ScrbList pieces;
        for (const int32_t note : sounding_) pieces.push_back(PieceOf(note, measure, length));
        SetMeasureBeats(measure, metre);
        const ScrbList late = pieces.quantize(measure, length, metre);
        CarryOver(pieces, late, length);
        if (!notes_.empty() && !IsMirror(staff_, measure)) Write(pieces, measure, metre);
        time_ += length;
    }

private:
    void Read(int16_t measure, ODU start) {
        TGRAF frame;
        if (!frame.fetch_GHFRAME(staff_, measure, layer_)) return;
        ScrbList read;
        tgf_smeb_retranscribe(frame, read, false, start, EKeySig(staff_, measure));
        for (const SCRBRECORD& note : read) {
            const auto leads_here = [&](size_t i) {
                return notes_[i].key == note.key && std::abs((notes_[i].end - note.start).value) <= 2;
            };
            auto tied = note.has(kTieEnd) ? std::ranges::find_if(open_ties_, leads_here) : open_ties_.end();
            size_t whole = notes_.size();
            if (tied == open_ties_.end()) {
                notes_.push_back(note);
            } else {
                whole = *tied;
                open_ties_.erase(tied);
                notes_[whole].end = note.end, notes_[whole].performedEnd = note.performedEnd;
            }
            notes_[whole].noteFlags = kNoteInUse;
            if (note.has(kTieStart)) open_ties_.push_back(whole);
        }
    }

    bool GoesOn(const SCRBRECORD& note, ODU length) const {
        return note.performedEnd - (time_ + length) >= ODU(StandardQuantResolution / 2);
    }

    // Its `sourceEntry` is the note's index.
    SCRBRECORD PieceOf(int32_t index, int16_t measure, ODU length) const {
        SCRBRECORD piece = notes_[size_t(index)];
        const bool is_cut = measure != last_ && GoesOn(piece, length);
        piece.sourceEntry = index, piece.noteId = 0, piece.entryIndex = -1;
        piece.performedStart -= time_, piece.performedEnd -= time_;
        if (is_cut) piece.performedEnd = length, piece.noteFlags |= kTieStart;
        const ODU latest = measure == last_ ? length - ODU(StandardQuantResolution) : length;
        piece.start = std::max(std::min(piece.performedStart, latest), GetMeasureStart(measure));
        piece.end = std::clamp(piece.performedEnd, piece.start, std::max(length, piece.start));
        return piece;
    }

    // What goes on, and what turned out to begin at the barline, is the next measure's.
    void CarryOver(const ScrbList& written, const ScrbList& late, ODU length) {
        std::erase_if(sounding_, [&](int32_t index) {
            SCRBRECORD& note = notes_[size_t(index)];
            const bool goes_on = GoesOn(note, length);
            if (goes_on && std::ranges::count(written, index, &SCRBRECORD::sourceEntry))
                note.noteFlags |= kTieEnd;
            return !goes_on && !std::ranges::count(late, index, &SCRBRECORD::sourceEntry);
        });
    }

    // Recording gives a cell one clef; here its clefs stay.
    void Write(ScrbList& pieces, int16_t measure, const TIMESIG& metre) const {
        del_GHFR(staff_, measure, layer_);
        if (pieces.empty()) return;
        const int16_t clef = GetCurrentClef(staff_, measure, 0);
        GFHOLD before;
        const bool had_cell = before.LoadGFHOLD(staff_, measure);
        if (had_cell) SetClefs(measure, clef, 0);

        TGRAF frame;
        pieces.krunch(staff_, measure, clef, frame, true, metre.CalcTotalDuration(), metre,
                      EKeySig(staff_, measure));
        pieces.record(frame, staff_, measure, layer_, clef);
        if (had_cell) SetClefs(measure, before.clef, before.flags);
    }

    void SetClefs(int16_t measure, int16_t clef, uint16_t flags) const {
        GFHOLD cell(staff_, measure);
        cell.clef = clef, cell.flags = flags;
        cell.SaveGFHOLD(staff_, measure);
    }

    const int16_t staff_, layer_, last_;
    ScrbList notes_;
    std::list<size_t> open_ties_;    // while reading
    size_t next_ = 0;                // the first note that no measure has met
    std::vector<int32_t> sounding_;  // met, and not over yet
    ODU time_;                       // of the measure's start
};

}  // namespace

bool retranscribe(const TMXREGION& region) {
    const std::vector<int16_t> measures = RegionMeasures(region), staves = RegionStaves(region);
    if (measures.empty() || staves.empty()) return false;
    Progress progress(region);
    for (const int16_t staff : staves)
        for (const int16_t layer : LayersWithin(Reach::kSelection)) {
            if (staff == kTapTempoStaff) break;
            const SaveTranscriptionSettings run;
            Retranscription voice(staff, layer, measures);
            for (const int16_t measure : measures) {
                if (!progress.step(staff, measure)) return false;
                voice.retranscribe_measure(measure);
            }
        }
    return true;
}
