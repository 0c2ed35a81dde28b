#include "engine/score/frames/tie_settling.h"

#include <algorithm>
#include <cstdlib>
#include <set>
#include <span>

#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/current_document.h"
#include "engine/store/notices.h"
#include "engine/store/undo/edits.h"

namespace {

struct TiedFrame {
    int16_t document, staff, layer, measure;
    auto operator<=>(const TiedFrame&) const = default;
};
std::set<TiedFrame> unsettled;

bool has_tie_flag(const auto& entry, NoteFlag flag) {
    return entry.flags & kNoteEntry &&
           std::ranges::any_of(std::span(entry.notes, size_t(std::clamp<int>(entry.numNotes, 0, kMostNotes))),
                               [flag](const ENOTE& note) { return note.has(flag); });
}

// Whether a note begins where the entry ends. Behind a repeat, the one that follows isn't the only one.
bool is_followed_by_note(const TGRAF& frame, const TENTRY& entry, int32_t next, int16_t measure,
                         ODU duration) {
    constexpr int kRounding = 2;  // of times in tuplets
    if (!entry.IsGraceNote() && entry.end() + kRounding >= duration)
        return next && HENTRY(next).flags & kNoteEntry && !MeasureHasBRepBar(measure);
    return std::ranges::any_of(frame.entries, [&](const TENTRY& other) {
        return &other > &entry && other.is_note() &&
               std::abs((other.elldur - entry.end()).value) <= kRounding;
    });
}

void settle(const TiedFrame& place) {
    const auto [document, staff, layer, measure] = place;
    TGRAF frame;
    if (!frame.fetch_GHFRAME(staff, measure, layer, false, nullptr, true)) return;
    frame.set_positions(measure, 0, true);
    int32_t previous = 0, next = 0, ignored;
    if (measure > 1) GetFramesEntryBounds(staff, int16_t(measure - 1), layer, ignored, previous);
    GetFramesEntryBounds(staff, int16_t(measure + 1), layer, next, ignored);
    const ODU duration =
        std::max(TIMESIG(staff, measure).CalcTotalDuration(), frame.CalcTotalElapsedDuration());

    TGRAF judged = frame;
    bool changed = judged.CheckEntryTies(previous, next, staff, measure, duration, kCheckTies);
    for (int16_t i = 0; TENTRY* entry = frame.entry(i); ++i)
        for (int n = 0; entry->is_note() && n < entry->numNotes; ++n) {
            const bool is_loose = entry->notes[n].has(kTieStart) && !judged.entry(i)->notes[n].has(kTieStart);
            if (!is_loose || !is_followed_by_note(frame, *entry, next, measure, duration)) continue;
            entry->notes[n].set(kTieStart, false);
            entry->storedNotes[n].set(kTieStart, false);
            changed = true;
        }
    if (changed) frame.SaveTGRAF(staff, measure, layer, nullptr, kCheckTieEnds, false, false, false);
}

void settle_ties() {
    const int16_t document = CurrOrvenaDocClass::CurrentOrvenaDocument;
    const auto is_here = [document](const TiedFrame& place) { return place.document == document; };
    for (const TiedFrame& place : std::set(unsettled))
        if (is_here(place)) settle(place);
    std::erase_if(unsettled, is_here);
}

const Listener kSettlesTies(notices::edit_ends, Turn::kEngine, settle_ties);
const Listener kForgetsUnsettledTies(notices::records_restored, Turn::kEngine, [] { unsettled.clear(); });

}  // namespace

void NoteTiesToSettle(const TGRAF& frame, int32_t previous, int16_t staff, int16_t measure, int16_t layer) {
    if (!GetCurrentUndoID()) return;
    const auto note = [&](int at) {
        unsettled.insert({CurrOrvenaDocClass::CurrentOrvenaDocument, staff, layer, int16_t(at)});
    };
    const auto is_tied = [](const TENTRY& entry) {
        return has_tie_flag(entry, kTieStart) || has_tie_flag(entry, kTieEnd);
    };
    if (std::ranges::any_of(frame.entries, is_tied)) note(measure);
    // The last entry of a second voice comes behind that of the first.
    if (previous && (has_tie_flag(HENTRY(previous), kTieStart) || GetControllerEntry(previous)))
        note(measure - 1);
}
