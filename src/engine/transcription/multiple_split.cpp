#include "engine/transcription/multiple_split.h"

#include <algorithm>

#include "engine/transcription/performed_notes.h"

SplitShare GetMultipleSplitStartAndNumber(int split, int notes, const SplitRule& rule) {
    const int splits = rule.MaxSplitCount;
    if (split >= splits) return {};
    if (notes < splits) return {split, split < notes};
    const int each = rule.OneNotePerSplit ? 1 : notes / splits;
    SplitShare share{split * each, each};
    for (int extra = 0; extra < notes - splits * each; ++extra) {
        int staff = -1;
        if (rule.SplitExtraNotes == kExtraToTop) staff = 0;
        if (rule.SplitExtraNotes == kExtraToBottom) staff = splits - 1;
        if (rule.SplitExtraNotes == kExtraByList && extra < kMostSplits)
            staff = rule.OverloadList[size_t(extra)] - 1;
        if (staff < 0 || staff >= splits) continue;
        const int taker = rule.StaffOfSplit(staff);  // it turns both ways
        share.count += taker == split;
        share.start += taker < split;
    }
    return share;
}

bool SplitRule::Takes(int split, int note, int notes) const {
    const auto [start, count] = GetMultipleSplitStartAndNumber(split, notes, *this);
    const int place = SplitDir == kSplitFromTop ? notes - 1 - note : note;
    return place >= start && place < start + count;
}

void ComputeMultipleSplits(ScrbList& notes, const SplitRule& rule) {
    for (auto next = notes.begin(); next != notes.end();) {
        std::vector<SCRBRECORD*> chord{&*next++};
        while (next != notes.end() && next->start == chord[0]->start && chord.size() < kMostNotes)
            chord.push_back(&*next++);
        std::ranges::sort(chord, {}, &SCRBRECORD::key);
        for (int below = 0; SCRBRECORD * note : chord) {
            note->splitNumber = 0;
            for (int split = 0; split < rule.MaxSplitCount; ++split)
                if (rule.Takes(split, below, int(chord.size()))) note->splitNumber = int16_t(split + 1);
            ++below;
        }
    }
}

ScrbList MultipleSplit(const ScrbList& notes, int16_t number) {
    ScrbList taken = notes;
    std::erase_if(taken, [number](const SCRBRECORD& note) { return note.splitNumber != number; });
    return taken;
}
