#pragma once

#include <cstdint>
#include <utility>
#include <vector>

struct FREEZMEAS;
struct MULTIMEASREST;
class STAFFSTYLE_ASSIGN_LIST;

// When measures get other numbers, whatever lies elsewhere and names one follows: the music of ossias,
// bookmarks, and in the score and each part locked systems, long rests and staff styles. The regions of
// measure numbers (MoveRegionsForInsert) and the targets of repeats (ChangeRepeatTargets) have walks of their
// own.
class MeasureRenaming {
public:
    void carry_out() const;

protected:
    // By the first measure of each.
    template <class Run>
    using Runs = std::vector<std::pair<int16_t, Run>>;

    ~MeasureRenaming() = default;
    virtual int16_t renamed(int measure) const = 0;
    // What becomes of a run of measures: one, several or none.
    virtual Runs<FREEZMEAS> renamed(int16_t start, FREEZMEAS system) const = 0;
    virtual Runs<MULTIMEASREST> renamed(int16_t start, MULTIMEASREST rest) const = 0;
    virtual bool rename(STAFFSTYLE_ASSIGN_LIST& styles) const = 0;  // whether it changed them

private:
    template <class Run>
    void rename_runs() const;
};
