#include <algorithm>
#include <functional>
#include <optional>
#include <vector>

#include "engine/records/rounding.h"
#include "engine/score/entries/created_entries.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/frames/frame.h"

// A frame is cut at a time: notes become two, tied or not, and a tuplet becomes two of the same ratio.

namespace {

constexpr int32_t kCutUnit = 64;  // ODU; tuplets are cut between notes that can be written

// Times in tuplets are rounded: what ends one unit beside the cut ends there.
bool crosses(ODU start, ODU end, ODU position) { return start + 1 < position && position + 1 < end; }

// How much of a tuplet is written before a time in it: what notes can fill, if there is room for them.
ODU written_length(ODU time, ODU total, ODU reference) {
    int32_t unit = kCutUnit;
    while (unit >= total.value) unit /= 2;
    const int64_t exact = scaled(time.value, total.value, reference.value);
    return ODU(std::clamp(int32_t(scaled(exact, 1, unit)) * unit, unit, total.value - 1));
}

// The entry keeps this length, a new one behind it takes the rest.
void cut_entry(TGRAF& frame, int16_t index, ODU length, bool tie) {
    if (!frame.InsertTGFEntry(int16_t(index + 1))) return;
    TENTRY& first = *frame.entry(index);
    TENTRY& second = *frame.entry(int16_t(index + 1));
    second = first;
    second.entnum = second.temp = 0;
    second.elldur = first.elldur + length;
    second.duration = first.duration - length;
    second.actdur = first.actdur - length;
    first.duration = first.actdur = length;
    // The details stay with the first half, the respelling among them.
    for (const EMASKTAGS& kind : eEtags) {
        set_bits(second.flags, kind.flags, false);
        set_bits(second.flags2, kind.flags2, false);
    }
    for (int i = 0; i < second.numNotes; ++i) {
        second.notes[i].set(kCrossStaffNote, false);
        if (second.spellMask >> i & 1) second.notes[i].tcd = second.storedNotes[i].tcd;
    }
    second.spellMask = 0;
    SetTies(&first, &second, tie);
}

// Cuts the tuplets that cross a position, and the note there.
class TupletCut {
public:
    TupletCut(TGRAF& frame, CreatedEntries* created) : frame_(frame), created_(created) {}

    // False when no tuplet crosses it.
    bool cut(ODU position, bool tie) {
        bool found = false;
        for (int i = 0; i < frame_.GetTupletRecCount(); ++i) {
            const TupletRec& tuplet = frame_.tuplets.storage()[i];
            const TENTRY& first = *frame_.entry(tuplet.first);
            if (first.IsGraceNote() || !crosses(first.elldur, first.elldur + tuplet.span, position)) continue;
            found = true;
            // In the time of what encloses the tuplet.
            const ODU offset = pieces_.empty() ? position - first.elldur
                                               : pieces_.back().written -
                                                     written_before(pieces_.back().tuplet, tuplet.first);
            const ODU total = tuplet.definition.total(), reference = tuplet.definition.reference();
            if (offset <= 0 || offset >= reference || total <= 1) break;
            pieces_.push_back({i, written_length(offset, total, reference), offset});
        }
        const int16_t second = pieces_.empty() ? int16_t(-1) : cut_innermost(tie);
        if (second >= 0) divide_definitions(second);
        return found;
    }

private:
    struct Piece {
        int tuplet;
        ODU written, time;  // of the first piece
    };
    // An entry, or a tuplet inside of the one that is walked through.
    struct Element {
        ODU length;
        int16_t next;
        bool is_tuplet;
    };

    const TupletRec& tuplet(int i) const { return frame_.tuplets.storage()[i]; }

    Element element_at(int outer, int16_t index) const {
        const TENTRY& entry = *frame_.entry(index);
        if (entry.IsGraceNote()) return {0, int16_t(index + 1), false};
        for (int i = outer + 1; i < frame_.GetTupletRecCount() && tuplet(i).first <= index; ++i)
            if (tuplet(i).first == index)
                return {tuplet(i).definition.reference(), int16_t(tuplet(i).last + 1), true};
        return {entry.duration, int16_t(index + 1), false};
    }
    ODU written_before(int outer, int16_t end) const {
        ODU sum;
        for (int16_t i = tuplet(outer).first; i < end;) {
            const Element element = element_at(outer, i);
            sum += element.length;
            i = element.next;
        }
        return sum;
    }

    // Answers the first entry behind the cut, -1 when the tuplet ends before it.
    int16_t cut_innermost(bool tie) {
        Piece& piece = pieces_.back();
        const int16_t last = tuplet(piece.tuplet).last;
        ODU sum;
        for (int16_t i = tuplet(piece.tuplet).first; i <= last;) {
            if (sum == piece.written) return i;
            const Element element = element_at(piece.tuplet, i);
            const ODU inside = piece.written - sum;
            if (inside < element.length) {
                if (!element.is_tuplet) {
                    cut_entry(frame_, i, inside, tie);
                    note_was_cut_ = true;
                    return int16_t(i + 1);
                }
                // Rounding put the cut beside the edge of a tuplet that it doesn't cross.
                if (inside * 2 > element.length) sum += element.length, i = element.next;
                piece.written = sum;
                return sum > 0 && i <= last ? i : int16_t(-1);
            }
            sum += element.length;
            i = element.next;
        }
        return -1;
    }

    int32_t stored_number(int16_t index) {
        TENTRY& entry = *frame_.entry(index);
        if (created_)
            created_->take_over(entry);
        else if (!entry.entnum)
            entry.entnum = entry.SaveTENTRY(0, 0, 0);
        entry.flags |= kHasTuplets;
        return entry.entnum;
    }

    // Where an entry stands since the cut made a new one.
    int16_t moved(int16_t index, int16_t second) const {
        return int16_t(index + (note_was_cut_ && index >= second));
    }

    // A definition in the store, and the entries from `first` to before `end` that it holds.
    struct Stored {
        int16_t first, end, inci;
    };

    void divide_definitions(int16_t second) {
        std::vector<Stored> stored;
        for (int i = 0; i < frame_.GetTupletRecCount(); ++i) {
            const TupletRec& whole = tuplet(i);
            const bool is_cut = std::ranges::any_of(pieces_, [&](const Piece& p) { return p.tuplet == i; });
            if (!is_cut && !frame_.entry(moved(whole.first, second))->IsGraceNote())
                stored.push_back(
                    {moved(whole.first, second), int16_t(moved(whole.last, second) + 1), whole.inci});
        }
        std::vector<std::pair<int32_t, int16_t>> gone;
        for (auto piece = pieces_.rbegin(); piece != pieces_.rend(); ++piece) {
            const TupletRec& whole = tuplet(piece->tuplet);
            TUPLETDEF definition = whole.definition;
            const ODU total = definition.total(), time = definition.reference();
            definition.MakeTuplet(piece->written, piece->time);
            if (!lay(definition, {whole.first, second, whole.inci}, stored))
                gone.emplace_back(frame_.entry(whole.first)->entnum, whole.inci);
            definition.MakeTuplet(total - piece->written, time - piece->time);
            lay(definition, {second, int16_t(moved(whole.last, second) + 1), -1}, stored);
        }
        std::ranges::sort(gone, std::greater());
        for (const auto& [entry, inci] : gone) TUPLETDEF::DeleteTupletDef(entry, inci);
    }

    // Stores a tuplet over others. Which one encloses the other follows from their lengths alone: where a
    // shorter one would have to hold a longer one, the two follow one another, and one that holds nothing but
    // another gives its time to that. False when the record at its place isn't needed any more.
    bool lay(TUPLETDEF outer, Stored place, std::vector<Stored>& stored) {
        const int32_t entry = stored_number(place.first);
        TUPLETDEF inner;
        const Stored* longest = nullptr;
        for (const Stored& other : stored) {
            TUPLETDEF definition;
            if (other.first != place.first || !definition.LoadTupletDef(entry, other.inci)) continue;
            if (longest && definition.reference() <= inner.reference()) continue;
            longest = &other;
            inner = definition;
        }
        const bool encloses =
            std::pair(outer.total(), outer.reference()) > std::pair(inner.total(), inner.reference());
        if (!longest || (encloses && outer.total() != inner.reference())) {
            const bool is_new = place.inci < 0;
            if (is_new) place.inci = outer.CreateTupletDef(entry);
            if (!is_new) outer.SaveTupletDef(entry, place.inci);
            stored.push_back(place);
            return true;
        }
        const ODU inner_length = inner.reference();
        const ODU share = ODU(scaled(inner_length.value, outer.reference().value, outer.total().value));
        inner.MakeTuplet(inner.total(), share);
        inner.SaveTupletDef(entry, longest->inci);
        const ODU rest = outer.total() - inner_length, rest_time = outer.reference() - share;
        const int16_t next = longest->end;
        if (rest > 0 && rest_time > 0 && next < place.end) {
            outer.MakeTuplet(rest, rest_time);
            lay(outer, {next, place.end, -1}, stored);
        }
        return false;
    }

    TGRAF& frame_;
    CreatedEntries* created_;
    std::vector<Piece> pieces_;  // the outermost tuplet first
    bool note_was_cut_ = false;
};

}  // namespace

int16_t TGRAF::SplitTGF(ODU position, bool tie, bool create_records, ODU start, bool ties_at_edges) {
    if (position == 0) return 0;
    if (create_records && !created_) created_ = std::make_shared<CreatedEntries>();
    TGRAF second;
    second.created_ = created_;
    stripControlledEntries(second, start);
    subSplitTGF(position, start, tie, create_records, ties_at_edges);
    second.fillTgrafHoles();
    second.subSplitTGF(position, 0, tie, create_records, ties_at_edges);
    second.stripFillRests();
    mergeControlledEntries(second, position);
    for (int16_t i = 0; i < CountEntries(); ++i)
        if (entry(i)->elldur + 1 >= position) return i;
    return -1;
}

void TGRAF::subSplitTGF(ODU position, ODU start, bool tie, bool create_records, bool ties_at_edges) {
    std::optional<QuietStore> quiet;
    if (create_records) quiet.emplace();
    relDur(start, true);
    if (!TupletCut(*this, create_records ? created_.get() : nullptr).cut(position, tie))
        for (int16_t i = 0; i < CountEntries(); ++i)
            if (crosses(entry(i)->elldur, entry(i)->end(), position)) {
                cut_entry(*this, i, position - entry(i)->elldur, tie);
                break;
            }
    relDur(start, true);
    if (tie || !ties_at_edges) return;
    for (TENTRY& entry : entries) {
        if (entry.IsGraceNote()) continue;
        if (entry.end() == position) SetTies(&entry, nullptr, false);
        if (entry.elldur == position) SetTies(nullptr, &entry, false);
    }
}
