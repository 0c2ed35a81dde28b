#pragma once

#include <gmock/gmock.h>

#include <functional>
#include <string>

#include "engine/records/region.h"
#include "support/score_text.h"

// A score whose edits are checked as they are made.
class EditedScore {
public:
    explicit EditedScore(const std::string& text);
    ~EditedScore();

    std::string text() const { return score_.text(); }
    // Makes the change as one step, and answers the text. Nothing may name what is gone afterwards, and undo
    // and redo must bring back every record of every part. The change stays.
    std::string after(const std::function<void()>& change) const;

    static std::string records();

private:
    support::Score score_;
};

inline constexpr int kEnd = kMeasureEnd.value;
// Of the slots from `top` to `bottom`.
TMXREGION region(int top, int bottom, int first, int from, int last, int to);

int32_t entry_at(int staff, int measure, int index, int layer = 0);
