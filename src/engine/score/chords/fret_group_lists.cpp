#include "engine/records/tags.h"
#include "engine/score/chords/every_chord.h"
#include "engine/score/chords/fret_group.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/10245-fretted-instruments.h"

namespace {

// With its diagrams: they may be overwritten before it is saved.
KCFretGroup whole_group(uint16_t number, int index) {
    KCFretGroup group;
    group.LoadFretGroup(number, int16_t(index), true);
    return group;
}

int16_t append_copy(KCFretGroup group, uint16_t number) {
    constexpr size_t kLongestName = 47;
    const std::string mark = HardGetString(kBehindNameOfCopy);
    group.SetName(group.GetName().substr(0, kLongestName - mark.size()) + mark);
    return group.SaveFretGroup(number, -1) ? group.index() : int16_t(-1);
}

template <class Renumber>
void renumber_groups_of_chords(uint16_t number, Renumber renumber) {
    change_every_chord([&](ChordAssign& chord) {
        if (chord.GetFretGroupNumber() == number)
            chord.SetFretGroupInci(int16_t(renumber(chord.GetFretGroupInci())));
    });
}

}  // namespace

bool KCFretGroup::Exist(uint16_t number, int16_t index) {
    return index >= 0 && index < CountIncidents(number);
}

int16_t KCFretGroup::CountIncidents(uint16_t number) {
    const int incis = number ? CountOtherIncis(kFretGroupTag, number) : 0;
    return int16_t(std::min((incis + kIncis - 1) / kIncis, kMostGroups));
}
int16_t KCFretGroup::CountIncidents(const ChordAssign& chord) {
    return CountIncidents(chord.GetFretGroupNumber());
}

bool KCFretGroup::Sweep(uint16_t& number, int16_t& index) {
    if (Exist(number, int16_t(index + 1))) return ++index, true;
    eOtherKey key{kFretGroupTag, number, kAfterLastInci};
    if (!key.SweepOthers(kFretGroupTag) || key.cmper > kMajorFretGroups) return false;
    number = key.cmper, index = 0;
    return true;
}

uint16_t KCFretGroup::LoadGetFretInstID(uint16_t number, int16_t index) {
    OTHERBLOCK first;
    if (!Exist(number, index) || !LoadOther(kFretGroupTag, number, int16_t(index * kIncis), &first))
        return gDefFretInstID;
    return first.words[offsetof(Record, instrument)];
}

void KCFretGroup::Delete(uint16_t number) {
    if (!number) return;
    DeleteOthersMultiple(kFretGroupTag, number);
    SweepDeleteDetails(kFretboardTag, number);
}

bool KCFretGroup::IsUsed(uint16_t number, int16_t index) {
    return Exist(number, index) && any_chord([=](const ChordAssign& chord) {
               return chord.GetFretGroupNumber() == number && chord.GetFretGroupInci() == index;
           });
}

bool KCFretGroup::Delete(uint16_t number, int16_t index) {
    if (!Exist(number, index)) return false;
    renumber_groups_of_chords(number,
                              [=](int named) { return named == index ? 0 : named - (named > index); });
    const int last = CountIncidents(number) - 1;
    for (int16_t i = index; i < last; ++i) whole_group(number, i + 1).SaveFretGroup(number, i);
    DeleteOthersMultiple(kFretGroupTag, number, int16_t(last * kIncis));
    for (int i = 0; i < kBoards; ++i) DeleteDetailsMultiple(kFretboardTag, number, board_key(last, i));
    return true;
}

void KCFretGroup::SwapIncidents(const ChordAssign& chord, int16_t a, int16_t b) {
    const uint16_t number = chord.GetFretGroupNumber();
    if (!Exist(number, a) || !Exist(number, b)) return;
    renumber_groups_of_chords(number, [=](int named) { return named == a ? b : named == b ? a : named; });
    KCFretGroup first = whole_group(number, a);
    whole_group(number, b).SaveFretGroup(number, a);
    first.SaveFretGroup(number, b);
}

int16_t KCFretGroup::Duplicate(const ChordAssign& chord, int16_t index) {
    return append_copy(whole_group(chord.GetFretGroupNumber(), index), chord.GetFretGroupNumber());
}

bool KCFretGroup::DuplicateAll(const ChordAssign& chord, uint16_t source) {
    if (source == chord.GetFretGroupNumber()) return false;
    Edit edit(kUndoCopyFretGroups);
    for (int16_t i = 0; Exist(source, i); ++i)
        append_copy(whole_group(source, i), chord.GetFretGroupNumber());
    return edit.end();
}

void KCFretGroup::Copy(uint16_t source, uint16_t target) {
    const int16_t count = CountIncidents(source);
    for (int16_t i = 0; i < count; ++i) whole_group(source, i).SaveFretGroup(target, i);
    for (int16_t i = CountIncidents(target); i-- > count;) Delete(target, i);
}

void KCFretGroup::AppendFretGroups(uint16_t target, uint16_t source, bool reassign) {
    if (target == source) return;
    const int16_t had = CountIncidents(target);
    std::vector<int16_t> arrived;  // by the index in the source
    for (int16_t i = 0; Exist(source, i); ++i) {
        KCFretGroup group = whole_group(source, i);
        int16_t equal = 0;
        while (equal < had && whole_group(target, equal) != group) ++equal;
        arrived.push_back(equal < had ? equal : group.SaveFretGroup(target, -1) ? group.index() : int16_t(0));
    }
    change_every_chord([&](ChordAssign& chord) {
        const size_t named = size_t(chord.GetFretGroupInci());
        if (chord.GetFretGroupNumber() != source || named >= arrived.size()) return;
        const bool follows = reassign && chord.suffix == source;
        chord.SetFretGroupInci(follows ? arrived[named] : int16_t(0));
        if (follows) chord.suffix = target >= kMinorFretGroups ? uint16_t(0) : target;
    });
    Delete(source);
}
