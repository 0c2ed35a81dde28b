#include <algorithm>
#include <utility>
#include <vector>

#include "engine/score/entries/durations.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/frames/frame.h"

// The two voices of a layer. In a frame the second one stands behind the entries that launch it; changes of
// rhythm work on one voice at a time.

namespace {

bool same_time(ODU a, ODU b) { return std::abs((a - b).value) <= 1; }

TENTRY rest(ODU start, ODU end) {
    TENTRY entry;
    entry.flags = kValidEntry | kFloatingRest;
    entry.elldur = start;
    entry.duration = entry.actdur = end - start;
    return entry;
}

// Which entries of the second voice follow which of the first one.
class Merger {
public:
    explicit Merger(const LTGRAF& first) : first_(first), followers_(size_t(first.CountEntries())) {}

    void add(const TENTRY& entry) {
        const bool in_tuplet = entry.elldur + 1 < tuplet_end_;
        if (!in_tuplet) {
            const int found = launcher_at(entry.elldur);
            if (found >= 0 && same_time(first_.entry(int16_t(found))->elldur, entry.elldur))
                launcher_ = found;
            else if (launcher_ < 0 || !same_time(end_, entry.elldur))
                fill_gap(found, entry.elldur);
            if (entry.flags & kHasTuplets) tuplet_end_ = entry.elldur + longest_tuplet(entry.entnum);
        }
        append(entry);
    }

    void write(TGRAF& frame) const {
        TGRAF merged;
        for (size_t i = 0; i < followers_.size(); ++i) {
            TENTRY entry = *first_.entry(int16_t(i));
            set_bits(entry.flags, kLaunchesVoice2, !followers_[i].empty());
            merged.AddTGFEntry(entry);
            for (const TENTRY& follower : followers_[i]) merged.AddTGFEntry(follower);
        }
        frame.entries = std::move(merged.entries);
    }

private:
    // The last entry that starts at a time or before it, no grace note.
    int launcher_at(ODU position) const {
        int found = -1;
        for (int16_t i = 0; i < first_.CountEntries(); ++i)
            if (!first_.entry(i)->IsGraceNote() && first_.entry(i)->elldur <= position + 1) found = i;
        return found;
    }
    void fill_gap(int launcher, ODU end) {
        const ODU start = first_.entry(int16_t(launcher))->elldur;
        if (launcher_ < 0 || start > end_) launcher_ = launcher, end_ = start;
        append(rest(end_, end));
    }
    void append(TENTRY entry) {
        entry.flags |= kVoice2;
        end_ = entry.end();
        followers_[size_t(launcher_)].push_back(std::move(entry));
    }
    static ODU longest_tuplet(int32_t entry) {
        int16_t longest;
        TUPLETDEF definition;
        return LoadTupletList(entry, &longest, 1) && definition.LoadTupletDef(entry, longest)
                   ? definition.reference()
                   : ODU(0);
    }

    const LTGRAF& first_;
    std::vector<std::vector<TENTRY>> followers_;
    int launcher_ = -1;
    ODU end_, tuplet_end_;
};

}  // namespace

int16_t TGRAF::stripControlledEntries(TGRAF& second, ODU start) {
    relDur(start, true);
    int16_t moved = 0;
    for (int16_t i = 0; i < CountEntries();) {
        TENTRY& entry = *this->entry(i);
        set_bits(entry.flags, kLaunchesVoice2, false);
        if (!entry.IsVoice2()) {
            ++i;
            continue;
        }
        set_bits(entry.flags, kVoice2, false);
        second.AddTGFEntry(entry);
        DeleteTGFEntry(i, false, false, false);
        ++moved;
    }
    return moved;
}

void TGRAF::mergeControlledEntries(const TGRAF& second, ODU position) {
    if (!second.CountEntries()) return;
    if (!CountEntries()) {
        ODU last_end;
        for (int16_t i = 0; i < second.CountEntries(); ++i) {
            const TENTRY& entry = *second.entry(i);
            if (entry.elldur > last_end + 1) AddTGFEntry(rest(last_end, entry.elldur));
            AddTGFEntry(entry);
            last_end = entry.end();
        }
        return;
    }

    // The second voice needs an entry to start with: at its own start, and where it was cut.
    const ODU start = second.entry(0)->elldur, end = second.CalcTotalElapsedDuration();
    int16_t lead = 0;
    while (entry(lead) && entry(lead)->IsGraceNote()) ++lead;
    if (!entry(lead))
        AddTGFEntry(rest(start, end));
    else if (const TENTRY before = rest(start, entry(lead)->elldur); before.duration > 1)
        entries.InsertItems(0, 1, &before);
    const ODU first_end = CalcTotalElapsedDuration();
    if (position >= first_end && position < end) {
        if (position > first_end) AddTGFEntry(rest(first_end, position));
        AddTGFEntry(rest(position, end));
    }

    Merger merger(*this);
    for (int16_t i = 0; i < second.CountEntries(); ++i) merger.add(*second.entry(i));
    merger.write(*this);
}

void TGRAF::fillTgrafHoles() {
    ODU end;
    for (int16_t i = 0; i < CountEntries(); ++i) {
        for (; entry(i)->elldur > end + 1; ++i) {
            TENTRY gap = rest(end, std::min(entry(i)->elldur, end + kLongestNote));
            gap.flags2 = kGapRest;
            gap.clef = entry(i)->clef;
            end = gap.end();
            *InsertTGFEntry(i) = gap;
        }
        end = std::max(end, entry(i)->end());
    }
}

void TGRAF::stripFillRests() {
    for (int16_t i = CountEntries(); i-- > 0;)
        if (entry(i)->is_rest() && entry(i)->flags & kFloatingRest &&
            (entry(i)->flags2 & kGapRest) == kGapRest)
            DeleteTGFEntry(i, true, true, false);
}
