#include <algorithm>
#include <functional>
#include <optional>
#include <vector>

#include "engine/records/rounding.h"
#include "engine/score/created_entries.h"
#include "engine/score/entry_details.h"
#include "engine/score/frame.h"
#include "engine/score/tuplets.h"

// A frame is cut at a time: notes become two, tied or not, and a tuplet becomes two of the same ratio.

namespace {

constexpr int32_t kCutUnit = 64;  // ODU; tuplets are cut between notes that can be written

// Times in tuplets are rounded: what ends one unit beside the cut ends there.
bool crosses(ODU start, ODU end, ODU position) { return start + 1 < position && position + 1 < end; }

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
    for (int i = 0; i < second.numNotes; ++i)
        if (second.spellMask >> i & 1) second.notes[i].tcd = second.storedNotes[i].tcd;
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
            if (offset <= 0 || offset >= reference || total <= kCutUnit) break;
            const int64_t exact = scaled(offset.value, total.value, reference.value);
            const int32_t written = int32_t(scaled(exact, 1, kCutUnit)) * kCutUnit;
            pieces_.push_back({i, ODU(std::clamp(written, kCutUnit, total.value - 1)), offset});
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

    void divide_definitions(int16_t second) {
        const int32_t second_number = stored_number(second);
        std::vector<std::pair<int32_t, int16_t>> merged;
        for (auto piece = pieces_.rbegin(); piece != pieces_.rend(); ++piece) {
            const TupletRec cut = tuplet(piece->tuplet);
            TUPLETDEF definition = cut.definition;
            const ODU total = definition.total(), time = definition.reference();

            const int32_t first_number = stored_number(cut.first);
            std::vector<int16_t> inside;
            for (int i = piece->tuplet + 1; i < frame_.GetTupletRecCount(); ++i)
                if (tuplet(i).first == cut.first) inside.push_back(tuplet(i).inci);
            definition.MakeTuplet(piece->written, piece->time);
            if (fits_inside(first_number, inside, definition))
                merged.emplace_back(first_number, cut.inci);
            else
                definition.SaveTupletDef(first_number, cut.inci);

            inside.clear();
            for (int16_t i = 0; TUPLETDEF::ExistTupletDef(second_number, i); ++i) inside.push_back(i);
            definition.MakeTuplet(total - piece->written, time - piece->time);
            if (!fits_inside(second_number, inside, definition)) definition.CreateTupletDef(second_number);
        }
        std::ranges::sort(merged, std::greater());
        for (const auto& [entry, inci] : merged) TUPLETDEF::DeleteTupletDef(entry, inci);
    }

    // A tuplet that holds nothing but another one gives its time to that.
    static bool fits_inside(int32_t entry, const std::vector<int16_t>& incis, const TUPLETDEF& outer) {
        for (const int16_t inci : incis) {
            TUPLETDEF inner;
            if (!inner.LoadTupletDef(entry, inci) || inner.reference() != outer.total()) continue;
            inner.MakeTuplet(inner.total(), outer.reference());
            inner.SaveTupletDef(entry, inci);
            return true;
        }
        return false;
    }

    TGRAF& frame_;
    CreatedEntries* created_;
    std::vector<Piece> pieces_;  // the outermost tuplet first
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
        if (entry(i)->elldur >= position) return i;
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
