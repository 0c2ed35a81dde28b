#pragma once

#include <array>
#include <cstdint>

class ScrbList;

// How the notes of a chord are dealt out to several staves, the splits.

inline constexpr int kMostSplits = 8;

// Who gets the notes that don't divide evenly.
enum SPLIT_EXTRA : int32_t { kExtraToTop = 0, kExtraToBottom = 1, kExtraByList = 2, kExtraDropped = 3 };
// Where the splits, and the notes, are counted from.
enum SPLIT_DIR : int32_t { kSplitFromTop = 0, kSplitFromBottom = 1 };

struct SplitRule {
    int16_t MaxSplitCount = 2;
    bool OneNotePerSplit = true;  // all others are extra notes
    SPLIT_EXTRA SplitExtraNotes = kExtraToBottom;
    SPLIT_DIR SplitDir = kSplitFromTop;
    std::array<int16_t, kMostSplits> OverloadList = {1, 2, 3,
                                                     4};  // each extra note's staff; 1 is the top one

    // From 0 at the top.
    int StaffOfSplit(int split) const {
        return SplitDir == kSplitFromTop ? split : MaxSplitCount - 1 - split;
    }
    // Whether a split takes the note that has so many below it. Splits count from 0.
    bool Takes(int split, int note, int notes) const;
};

struct SplitShare {
    int start = 0, count = 0;  // in the rule's direction
};
SplitShare GetMultipleSplitStartAndNumber(int split, int notes, const SplitRule& rule);

// Gives each note its `splitNumber`, from 1; 0: nobody takes it. Notes of one start are a chord.
void ComputeMultipleSplits(ScrbList& notes, const SplitRule& rule);
// Those with this number.
ScrbList MultipleSplit(const ScrbList& notes, int16_t number);
