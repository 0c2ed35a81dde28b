#include "app/editing/notes/rhythm.h"

#include <algorithm>
#include <numeric>

#include "app/editing/notes/rests.h"
#include "engine/score/entries/durations.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/frames/frame.h"
#include "engine/transcription/chopping.h"

namespace {

bool has_details(const TENTRY& entry, uint32_t but = 0) {
    return std::ranges::any_of(eEtags, [&](const EMASKTAGS& kind) {
        return entry.flags & kind.flags & ~but || entry.flags2 & kind.flags2;
    });
}
bool plugs_gap(const TENTRY& entry) { return entry.is_rest() && (entry.flags2 & kGapRest) == kGapRest; }

int16_t stored_code(const TENTRY& entry, int n) {
    return entry.spellMask >> n & 1 ? entry.storedNotes[n].tcd : entry.notes[n].tcd;
}

bool is_tied_whole(const TENTRY& from, const TENTRY& to) {
    if (to.is_rest() || to.numNotes != from.numNotes) return false;
    for (int n = 0; n < from.numNotes; ++n)
        if (!from.notes[n].has(kTieStart) || stored_code(from, n) != stored_code(to, n)) return false;
    return true;
}

// What goes on where an entry is cut: the same notes, without their details.
TENTRY continuation(const TENTRY& of) {
    TENTRY next;
    next.flags = kValidEntry | (of.flags & kIgnoredEntry) | (of.is_note() ? kNoteEntry : kFloatingRest);
    next.flags2 = of.flags2 & (kNotPlayedEntry | kPadRest | kPasteRest);
    next.clef = of.clef;
    for (; of.is_note() && next.numNotes < of.numNotes; ++next.numNotes) {
        ENOTE& note = next.notes[next.numNotes] = of.notes[next.numNotes];
        note.tcd = stored_code(of, next.numNotes);
        note.set(kCrossStaffNote | kAccidentalShown | kAccidentalFrozen | kAccidentalForced, false);
    }
    return next;
}

void take_tie_starts(TENTRY& note, const TENTRY& from) {
    for (int n = 0; note.is_note() && n < note.numNotes; ++n)
        note.notes[n].set(kTieStart, from.notes[n].has(kTieStart));
}

// The second one is the same note or rest, and has nothing of its own but tuplets.
bool is_continued(const TENTRY& first, const TENTRY& second) {
    const bool in_one_voice = !first.IsVoice2() && !first.launches_voice2() && !second.launches_voice2();
    return in_one_voice && !has_details(second, kHasTuplets) && !first.IsGraceNote() &&
           (first.is_note() ? is_tied_whole(first, second) : second.is_rest());
}

// The one that holds an entry; null when there is none, or several.
const TupletRec* only_tuplet_at(const TGRAF& frame, int16_t index) {
    const TupletRec* found = nullptr;
    for (const TupletRec& tuplet : frame.tuplets)
        if (tuplet.first <= index && index <= tuplet.last && std::exchange(found, &tuplet)) return nullptr;
    return found;
}

// Rewrites one voice, whose entries follow one another from `start` on.
class Reducer {
public:
    Reducer(TGRAF& voice, ODU start, const TIMESIG& metre, const Reduction& what)
        : voice_(voice), start_(start), metre_(metre), what_(what) {}

    void reduce() {
        do voice_.relDur(start_, true);
        while (dissolve_a_tuplet());
        for (int16_t i = 0; voice_.entry(i) && at(i).elldur <= what_.to;)
            i = may_rewrite(at(i)) ? rewrite(i, end_of_group(i)) : int16_t(i + 1);
    }

private:
    TENTRY& at(int index) { return *voice_.entry(int16_t(index)); }
    void erase(int first, int end) {
        while (end-- > first) voice_.DeleteTGFEntry(int16_t(end), what_.stored, what_.stored, false);
    }

    bool is_needless(int index) {
        const TupletRec& tuplet = voice_.tuplets[index];
        const TENTRY& first = at(tuplet.first);
        const bool holds_another =
            index + 1 < voice_.GetTupletRecCount() && voice_.tuplets[index + 1].first <= tuplet.last;
        if (holds_another || first.IsGraceNote() || first.elldur > what_.to ||
            first.elldur + tuplet.span <= what_.from)
            return false;
        if (!what_.stored && TUPLETDEF::ExistTupletDef(first.entnum, 1)) return false;
        ODU written;
        for (int i = tuplet.first; i <= tuplet.last; ++i) {
            if (tuplet.first != tuplet.last && !IsPlainRest(at(i), kHasTuplets)) return false;
            written += at(i).duration;
        }
        return written == tuplet.definition.total() && tuplet.definition.reference() % kShortestPiece == 0;
    }

    bool dissolve_a_tuplet() {
        for (int i = 0; i < voice_.GetTupletRecCount(); ++i) {
            if (!is_needless(i)) continue;
            const TupletRec& tuplet = voice_.tuplets[i];
            TENTRY& first = at(tuplet.first);
            first.duration = tuplet.definition.reference();
            if (what_.stored) TUPLETDEF::DeleteTupletDef(first.entnum, tuplet.inci);
            set_bits(first.flags, kHasTuplets, what_.stored && TUPLETDEF::ExistTupletDef(first.entnum));
            erase(tuplet.first + 1, tuplet.last + 1);
            return true;
        }
        return false;
    }

    bool may_rewrite(const TENTRY& entry) const {
        if (entry.elldur < what_.from || entry.elldur > what_.to || entry.IsGraceNote() ||
            entry.flags2 & kInTuplet || plugs_gap(entry))
            return false;
        if (!legaldur(entry.duration, nullptr, true)) return true;
        return entry.is_note() ? what_.notes : what_.all_rests || entry.flags2 & kPadRest;
    }

    int end_of_group(int first) {
        int end = first + 1;
        for (; what_.merge && end < voice_.CountEntries(); ++end) {
            const TENTRY &last = at(end - 1), &next = at(end);
            if (!may_rewrite(next) || has_details(next)) break;
            if (last.is_note() ? !is_tied_whole(last, next) : next.is_note()) break;
        }
        return end;
    }

    // The group's entries become its pieces, as far as they go. Answers the index behind them.
    int16_t rewrite(int index, int end) {
        const TranscribeEventType event = at(index).is_note() ? kNoteEvent : kRestEvent;
        const ODU stop = at(end - 1).end();
        for (ODU now = at(index).elldur;; ++index) {
            const ODU piece = ChopCheck(now, stop, metre_, MayHaveDots(event, metre_), event);
            at(index).elldur = now;
            at(index).duration = at(index).actdur = piece;
            now += piece;
            if (piece <= 0 || now >= stop) break;
            if (index + 1 < end) continue;
            const TENTRY next = continuation(at(index));
            TENTRY* const place = voice_.InsertTGFEntry(int16_t(end++));
            *place = next;
            SetTies(&at(index), place, true);
        }
        take_tie_starts(at(index), at(end - 1));
        erase(index + 1, end);
        return int16_t(index + 1);
    }

    TGRAF& voice_;
    ODU start_;
    const TIMESIG& metre_;
    const Reduction& what_;
};

}  // namespace

bool IsPlainRest(const TENTRY& entry, uint32_t but) {
    return entry.is_rest() && !entry.IsGraceNote() && !has_details(entry, but);
}

void ReduceEntries(TGRAF& frame, const TIMESIG& metre, const Reduction& what) {
    if (!frame.CountEntries()) return;
    const ODU start = frame.entry(0)->elldur;
    TGRAF second;
    frame.stripControlledEntries(second, start);
    Reducer(frame, start, metre, what).reduce();
    if (second.CountEntries()) {
        second.fillTgrafHoles();
        Reducer(second, 0, metre, what).reduce();
        second.stripFillRests();
        frame.mergeControlledEntries(second, 0);
    }
    if (what.merge) reduceRests(frame, what.stored, !what.all_rests);
    frame.relDur(start, true);
}

void JoinCutTuplet(TGRAF& frame, int16_t behind) {
    const auto before = int16_t(behind - 1);
    if (before < 0 || !frame.entry(behind) || !is_continued(*frame.entry(before), *frame.entry(behind)))
        return;
    const TupletRec *first = only_tuplet_at(frame, before), *second = only_tuplet_at(frame, behind);
    if (first == second) return;

    TUPLETDEF whole = (first ? first : second)->definition;
    const ODU total = whole.total(), reference = whole.reference();
    if (total <= 0 || reference <= 0) return;  // as damaged files have it
    const auto as_written = [=](ODU time) { return ODU(scaled(time.value, total.value, reference.value)); };
    ODU time, length;  // of the whole tuplet, and of the note that was cut, as written
    for (const auto& [tuplet, index] : {std::pair(first, before), std::pair(second, behind)}) {
        const ODU duration = frame.entry(index)->duration;
        if (!tuplet && frame.entry(index)->flags2 & kInTuplet) return;
        time += tuplet ? tuplet->definition.reference() : duration;
        length += tuplet ? duration : as_written(duration);
    }
    whole.MakeTuplet(as_written(time), time);
    if (std::gcd(whole.symbolicNum, whole.refNum) > 1) return;

    const int16_t start = first ? first->first : before, last = second ? second->last : behind;
    ODU written;
    for (int16_t i = start; i <= last; ++i) {
        const ODU own = i == before ? length : i == behind ? ODU(0) : frame.entry(i)->duration;
        if (own.value % whole.symbolicDur != 0) return;
        written += own;
    }
    if (written != whole.total()) return;

    TENTRY &note = *frame.entry(before), &opening = *frame.entry(start);
    if (!opening.entnum) opening.entnum = opening.SaveTENTRY(0, 0, 0);
    opening.flags |= kHasTuplets;
    whole.SaveTupletDef(opening.entnum, first ? first->inci : int16_t(0));
    note.duration = length;
    take_tie_starts(note, *frame.entry(behind));
    frame.DeleteTGFEntry(behind, true, true, false);
    frame.relDur(frame.entry(0)->elldur, true);
}

void reduceRests(TGRAF& frame, bool stored, bool only_padding) {
    for (int16_t i = 0; i < frame.CountEntries(); ++i) {
        if (!frame.entry(i)->launches_voice2()) continue;
        auto end = int16_t(i + 1);
        bool is_silent = true;
        for (; frame.entry(end) && frame.entry(end)->IsVoice2(); ++end)
            is_silent &= IsPlainRest(*frame.entry(end), kHasTuplets);
        if (!is_silent) continue;
        while (--end > i) frame.DeleteTGFEntry(end, stored, stored, false);
        set_bits(frame.entry(i)->flags, kLaunchesVoice2, false);
    }
    for (int16_t i = 0; i < frame.CountEntries(); ++i) {
        const TENTRY& entry = *frame.entry(i);
        if (!IsPlainRest(entry) || (only_padding && !(entry.flags2 & (kPadRest | kPasteRest)))) return;
    }
    while (frame.CountEntries())
        frame.DeleteTGFEntry(int16_t(frame.CountEntries() - 1), stored, stored, false);
}
