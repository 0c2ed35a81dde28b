#include "app/editing/notes/rests.h"

#include <algorithm>
#include <optional>
#include <ranges>

#include "app/editing/mass_edit.h"
#include "app/editing/notes/rhythm.h"
#include "engine/score/entries/durations.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/pickup.h"
#include "platform/texts.h"
#include "texts/2200-region-edits.h"

namespace {

ODU end_of_first_voice(const TGRAF& frame, ODU start) {
    for (int16_t i = frame.CountEntries(); i-- > 0;)
        if (!frame.entry(i)->IsVoice2()) return frame.entry(i)->end();
    return start;
}

// What is missing in the innermost open tuplet of the first voice, as it would be written.
ODU missing_in_tuplet(const TGRAF& frame) {
    const ODU end = end_of_first_voice(frame, 0);
    ODU missing;
    for (const TupletRec& tuplet : frame.tuplets) {
        const TENTRY& first = *frame.entry(tuplet.first);
        const ODU time = first.elldur + tuplet.span - end;
        if (first.IsVoice2() || first.IsGraceNote() || time <= 1) continue;
        // Times in tuplets are rounded, written lengths aren't.
        const ODU written = scaled(time, tuplet.definition.total().value, tuplet.span.value);
        missing = scaled(written, 1, kShortestPiece.value) * kShortestPiece.value;
    }
    return missing;
}

bool pad_and_save(TGRAF& frame, int16_t staff, int16_t measure, int16_t layer, uint16_t mark) {
    const TIMESIG metre(staff, measure);
    if (IsWholeMeasureRest(frame)) return false;
    const ODU start = GetMeasureStart(measure), old_end = end_of_first_voice(frame, start);
    const int16_t old_entries = frame.CountEntries();
    if (!PadTgrafWithRests(frame, metre.CalcTotalDuration(), mark, start)) return false;
    // No tie leads to a rest.
    for (int16_t i = 0; i < old_entries && mark == kPadRest; ++i)
        if (TENTRY& entry = *frame.entry(i); entry.end() == old_end && !entry.IsVoice2())
            SetTies(&entry, nullptr, false);
    ReduceEntries(frame, metre, {.all_rests = true, .from = old_end});
    SaveFrame(frame, staff, measure, layer);
    return true;
}

// Whether it padded any; nothing when the user cancels.
std::optional<bool> pad_region(const TMXREGION& region, bool for_paste) {
    CancellableEdit edit(kUndoFillWithRests);
    Progress progress(region);
    const std::vector<int16_t> measures = RegionMeasures(region);
    bool padded = false;
    TGRAF frame;
    for (const int16_t staff : RegionStaves(region)) {
        bool music_follows[kLayers] = {};
        for (const int16_t measure : measures | std::views::reverse) {
            for (const int16_t layer : LayersWithin(for_paste ? Reach::kEverything : Reach::kSelection)) {
                const bool has_music = frame.fetch_GHFRAME(staff, measure, layer);
                music_follows[layer] |= has_music;
                if (has_music || (for_paste && music_follows[layer] && !IsMirror(staff, measure)))
                    padded |= pad_and_save(frame, staff, measure, layer, for_paste ? kPasteRest : kPadRest);
            }
            if (!progress.step(staff, measure) && !for_paste) return std::nullopt;
        }
    }
    edit.end();
    return padded;
}

}  // namespace

bool IsWholeMeasureRest(const TGRAF& frame) {
    return frame.CountEntries() == 1 && frame.entry(0)->is_rest() && frame.entry(0)->duration == kWholeNote;
}

void AddTgrafRests(TGRAF& frame, ODU duration, uint16_t mark, int16_t index, ODU start) {
    if (frame.CountEntries()) start = frame.entry(0)->elldur;
    if (index < 0) index = frame.CountEntries();
    for (; duration > 0; duration -= kLongestNote) {
        TENTRY* const rest = frame.InsertTGFEntry(index++);
        if (!rest) break;
        rest->flags = kValidEntry | kFloatingRest;
        rest->flags2 = mark;
        rest->duration = rest->actdur = std::min(duration, kLongestNote);
    }
    frame.relDur(start, true);
}

void CompleteFirstVoice(TGRAF& frame, uint16_t mark) {
    for (ODU missing; (missing = missing_in_tuplet(frame)) > 0;) {
        legaldur(missing, &missing, false);
        AddTgrafRests(frame, missing, mark);
    }
    const ODU end = frame.CalcTotalElapsedDuration();
    AddTgrafRests(frame, end - end_of_first_voice(frame, end), mark);
}

bool PadTgrafWithRests(TGRAF& frame, ODU end, uint16_t mark, ODU start) {
    if (std::max(frame.CalcTotalElapsedDuration(), start) >= end) return false;
    CompleteFirstVoice(frame, mark);
    AddTgrafRests(frame, end - end_of_first_voice(frame, start), mark, -1, start);
    return true;
}

void StripPadRests(TGRAF& frame, uint16_t marks) {
    for (int16_t i = frame.CountEntries(); i-- > 0;) {
        const TENTRY& last = *frame.entry(i);
        if (!IsPlainRest(last, kHasTuplets) || !(last.flags & kFloatingRest) || !(last.flags2 & marks))
            return;
        frame.DeleteTGFEntry(i, true, true, false);
    }
}

bool FillMeasureWithRests(int16_t staff, int16_t measure) {
    TGRAF frame;
    if (!frame.fetch_GHFRAME(staff, measure, GetCurrentLayer())) return false;
    CancellableEdit edit(kUndoFillWithRests);
    const bool padded = pad_and_save(frame, staff, measure, GetCurrentLayer(), kPadRest);
    edit.end();
    return padded;
}

bool PadRegionWithRests(const TMXREGION& region, bool for_paste) {
    return pad_region(region, for_paste).value_or(false);
}
bool FillRegionWithRests(const TMXREGION& region) { return pad_region(region, false).has_value(); }

bool StripRegionPadRests(const TMXREGION& region, uint16_t marks) {
    bool stripped = false;
    for (int16_t layer = 0; layer < kLayers; ++layer)
        ChangeFrames(region, layer, [&](TGRAF& frame, const FramePlace&) {
            const int16_t before = frame.CountEntries();
            StripPadRests(frame, marks);
            stripped |= frame.CountEntries() != before;
            return frame.CountEntries() != before;
        });
    return stripped;
}
