#include "engine/score/frames/tie_settling.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <set>
#include <span>
#include <utility>
#include <vector>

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

// A chord is typed note by note: what its first note undid comes back with the note that it lacked.
struct UndoneTie {
    int32_t entnum;
    int16_t note;                  // its id
    int ties_beside;               // that still start on the entry
    int32_t follower;              // the entry that lacked the note
    std::vector<int16_t> pitches;  // what that had instead
};
struct UndoneTies {
    TiedFrame place;
    std::vector<UndoneTie> ties{};
};
std::map<int16_t, UndoneTies> undone_ties;  // by document

std::span<const ENOTE> notes_of(const auto& entry) {
    const int count = entry.flags & kNoteEntry ? std::clamp<int>(entry.numNotes, 0, kMostNotes) : 0;
    return {entry.notes, size_t(count)};
}

std::vector<int16_t> pitches_of(int32_t entnum) {
    const HENTRY entry(entnum);
    std::vector<int16_t> pitches;
    for (const ENOTE& note : notes_of(entry)) pitches.push_back(note.tcd);
    return pitches;
}

int count_tie_starts(const auto& entry) {
    return int(std::ranges::count_if(notes_of(entry), [](const ENOTE& note) { return note.has(kTieStart); }));
}

bool has_tie_flag(const auto& entry, NoteFlag flag) {
    return std::ranges::any_of(notes_of(entry), [flag](const ENOTE& note) { return note.has(flag); });
}

// The note that begins where the entry ends, 0 for none. Behind a repeat, the one that follows isn't the
// only one.
int32_t follower_of(const TGRAF& frame, const TENTRY& entry, int32_t next, int16_t measure, ODU duration) {
    constexpr int kRounding = 2;  // of times in tuplets
    if (!entry.IsGraceNote() && entry.end() + kRounding >= duration)
        return next && HENTRY(next).flags & kNoteEntry && !MeasureHasBRepBar(measure) ? next : 0;
    const auto found = std::ranges::find_if(frame.entries, [&](const TENTRY& other) {
        return &other > &entry && other.is_note() &&
               std::abs((other.elldur - entry.end()).value) <= kRounding;
    });
    return found == frame.entries.end() ? 0 : found->entnum;
}

void set_tie_start(TENTRY& entry, int note, bool on) {
    entry.notes[note].set(kTieStart, on);
    entry.storedNotes[note].set(kTieStart, on);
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

    UndoneTies& undone = undone_ties[document];
    const std::vector<UndoneTie> before =
        place == undone.place ? std::exchange(undone.ties, {}) : std::vector<UndoneTie>();
    for (const UndoneTie& tie : before)
        if (TENTRY* entry = frame.entry(frame.SearchTGF(tie.entnum));
            entry && entry->FindNoteID(tie.note) >= 0)
            set_tie_start(*entry, entry->FindNoteID(tie.note), true);

    std::vector<UndoneTie> loose;
    TGRAF judged = frame;
    bool changed = judged.CheckEntryTies(previous, next, staff, measure, duration, kCheckTies);
    for (int16_t i = 0; TENTRY* entry = frame.entry(i); ++i)
        for (int n = 0; entry->is_note() && n < entry->numNotes; ++n) {
            const auto id = int16_t(entry->notes[n].id());
            const bool was_undone = std::ranges::any_of(
                before, [&](const UndoneTie& tie) { return tie.entnum == entry->entnum && tie.note == id; });
            const bool is_loose = entry->notes[n].has(kTieStart) && !judged.entry(i)->notes[n].has(kTieStart);
            const int32_t follower = is_loose ? follower_of(frame, *entry, next, measure, duration) : 0;
            changed |= was_undone != (follower != 0);
            if (!follower) continue;
            set_tie_start(*entry, n, false);
            loose.push_back({entry->entnum, id, 0, follower, pitches_of(follower)});
        }
    for (UndoneTie& tie : loose)
        tie.ties_beside = count_tie_starts(*frame.entry(frame.SearchTGF(tie.entnum)));
    if (changed) frame.SaveTGRAF(staff, measure, layer, nullptr, kCheckTieEnds, false, false, false);
    if (!loose.empty()) undone = {place, std::move(loose)};
}

void settle_ties() {
    const int16_t document = CurrOrvenaDocClass::CurrentOrvenaDocument;
    const auto is_here = [document](const TiedFrame& place) { return place.document == document; };
    UndoneTies& undone = undone_ties[document];
    // Who has changed the ties there since wants them so.
    std::erase_if(undone.ties, [](const UndoneTie& tie) {
        return pitches_of(tie.follower).empty() || count_tie_starts(HENTRY(tie.entnum)) != tie.ties_beside;
    });
    if (std::ranges::any_of(undone.ties,
                            [](const UndoneTie& tie) { return pitches_of(tie.follower) != tie.pitches; }))
        unsettled.insert(undone.place);
    for (const TiedFrame& place : std::set(unsettled))
        if (is_here(place)) settle(place);
    std::erase_if(unsettled, is_here);
}

const Listener kSettlesTies(notices::edit_ends, Turn::kEngine, settle_ties);
const Listener kForgetsUnsettledTies(notices::records_restored, Turn::kEngine, [] { unsettled.clear(); });
const Listener kForgetsUndoneTies(notices::steps_played, Turn::kEngine,
                                  [] { undone_ties.erase(CurrOrvenaDocClass::CurrentOrvenaDocument); });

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
