#include "app/editing/notes/ties.h"

#include <algorithm>
#include <cstdlib>
#include <span>

#include "engine/score/frames/frame.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/time/time_signature.h"

namespace {

constexpr ODU kTolerance = 2;  // times in tuplets are rounded

// The entries on one side of a cut, in both voices.
class Side {
public:
    // `tie`: kTieStart for those that end at the position, kTieEnd for those that begin there.
    Side(int16_t staff, int16_t measure, int16_t layer, ODU position, NoteFlag tie)
        : key_(staff, measure), tie_(tie) {
        TGRAF frame;
        if (measure >= 1) frame.fetch_GHFRAME(staff, measure, layer);
        if (!frame.CountEntries()) return;
        if (position == 0) position = frame.entry(0)->elldur;
        if (position == kMeasureEnd) position = frame.CalcTotalElapsedDuration();
        for (int16_t i = 0; i < frame.CountEntries(); ++i) {
            const TENTRY& entry = *frame.entry(i);
            const ODU edge = tie == kTieStart ? entry.end() : entry.elldur;
            if (entry.is_note() && !entry.IsGraceNote() &&
                std::abs((edge - position).value) <= kTolerance.value)
                entries_.emplace_back(entry.entnum);
        }
    }

    // The MIDI keys of the notes that are tied: the two sides can have different keys.
    std::vector<int16_t> tied_pitches() const {
        std::vector<int16_t> pitches;
        for (const HENTRY& entry : entries_)
            for (const ENOTE& note : std::span(entry.notes, size_t(entry.numNotes)))
                if (note.has(tie_)) pitches.push_back(pitch_of(note));
        return pitches;
    }

    void untie(const std::vector<int16_t>& pitches) {
        for (HENTRY& entry : entries_) {
            for (ENOTE& note : std::span(entry.notes, size_t(entry.numNotes))) {
                if (!note.has(tie_) || !std::ranges::count(pitches, pitch_of(note))) continue;
                note.set(tie_, false);
                if (tie_ == kTieEnd) entry.flags2 |= kTieEndsChanged;
            }
            entry.SaveEntry();
        }
    }

private:
    int16_t pitch_of(const ENOTE& note) const {
        return key_.ConvertNoteToMIDIKeyNumber(note, FETCH_TCD_PARAMS());
    }

    EKeySig key_;
    NoteFlag tie_;
    std::vector<HENTRY> entries_;
};

// Position 0 is the barline before the measure. `leading`: the side whose ties all go; the other one loses
// those that match.
void cut(int16_t staff, int16_t measure, int16_t layer, ODU position, NoteFlag leading) {
    Side before = position == 0 ? Side(staff, int16_t(measure - 1), layer, kMeasureEnd, kTieStart)
                                : Side(staff, measure, layer, position, kTieStart);
    Side behind(staff, measure, layer, position, kTieEnd);
    const std::vector<int16_t> pitches = (leading == kTieStart ? before : behind).tied_pitches();
    before.untie(pitches);
    behind.untie(pitches);
}

void drop_loose_starts(TGRAF& frame, ODU measure_end) {
    const auto is_reached = [&](const TENTRY& from, const ENOTE& start) {
        return std::ranges::any_of(frame.entries, [&](const TENTRY& to) {
            return &to > &from && to.is_note() &&
                   std::abs((to.elldur - from.end()).value) <= kTolerance.value &&
                   std::ranges::any_of(std::span(to.notes, size_t(to.numNotes)),
                                       [&](const ENOTE& note) { return note.tcd == start.tcd; });
        });
    };
    for (TENTRY& entry : frame.entries)
        for (int n = 0; n < entry.numNotes && entry.end() + kTolerance < measure_end; ++n)
            if (entry.notes[n].has(kTieStart) && !is_reached(entry, entry.notes[n]))
                entry.notes[n].set(kTieStart, false);
}

}  // namespace

void UnTieRegion(const TMXREGION& region, Reach reach) {
    const int16_t first = region.start.measure, last = std::min<int16_t>(region.end.measure, INT16_MAX - 1);
    for (const int16_t staff : StavesWithin(region, reach))
        for (const int16_t layer : LayersWithin(reach)) {
            cut(staff, first, layer, RegionSpan(region, first).from, kTieEnd);
            if (region.end.odu == kMeasureEnd ||
                region.end.odu + 1 >= TIMESIG(staff, last).CalcTotalDuration())
                cut(staff, int16_t(last + 1), layer, 0, kTieStart);
            else
                cut(staff, last, layer, region.end.odu + 1, kTieStart);
        }
}

void UnTieBarline(int16_t measure) {
    for (const int16_t staff : AllStaves())
        for (int16_t layer = 0; layer < kLayers; ++layer) cut(staff, measure, layer, 0, kTieEnd);
}

void DoCheckEntryTies(const TMXREGION& region) {
    for (int16_t layer = 0; layer < kLayers; ++layer)
        ChangeFrames(region, layer, [](TGRAF&, const FramePlace&) { return true; });
}

bool check_ties(const TMXREGION& region) {
    Progress progress(region);
    TGRAF frame;
    for (const int16_t staff : RegionStaves(region))
        for (const int16_t measure : RegionMeasures(region)) {
            if (!progress.step(staff, measure)) return false;
            for (int16_t layer = 0; layer < kLayers; ++layer) {
                if (!frame.fetch_GHFRAME(staff, measure, layer)) continue;
                frame.ReverseEnharmonicSpelling(staff, measure);
                drop_loose_starts(frame, TIMESIG(staff, measure).CalcTotalDuration());
                SaveFrame(frame, staff, measure, layer);
            }
        }
    return true;
}
