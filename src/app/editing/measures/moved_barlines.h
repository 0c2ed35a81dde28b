#pragma once

#include <cstdint>
#include <set>
#include <vector>

#include "app/editing/clips/timeline.h"
#include "app/editing/measures/renaming.h"

// A new metre puts the barlines elsewhere in the music. What belongs to a place in the music goes with it:
// repeats, endings, double and final barlines, keys, tempo changes, breaks, locked systems, staff styles. The
// record table says of each kind whether it does (Goes). Repeats, sections and keys begin and end with the
// same notes as before: the last measure in front of them is cut short, and shows the new metre all the same.
class MovedBarlines : MeasureRenaming {
public:
    // With their old metre, up to the last one that has music. The empty ones behind it aren't touched.
    explicit MovedBarlines(const std::vector<int16_t>& measures);

    bool is_empty() const { return last_ < first_; }
    int16_t first() const { return first_; }
    int16_t old_last() const { return last_; }
    int16_t last() const { return int16_t(first_ + std::ssize(time_.to.spans()) - 1); }

    // In the new metre: adds the measures that the music needs. False when the score has no room for them.
    [[nodiscard]] bool MakeMeasures();
    // When the music has come into them: brings along what belongs to it, and deletes those that have become
    // superfluous.
    [[nodiscard]] bool Follow();

private:
    void leave_out_silent_end();
    int16_t start_of(int old_measure) const;
    int16_t end_of(int old_measure) const;

    int16_t renamed(int measure) const override;
    Runs<FREEZMEAS> renamed(int16_t start, FREEZMEAS system) const override;
    Runs<MULTIMEASREST> renamed(int16_t start, MULTIMEASREST rest) const override;
    bool rename(STAFFSTYLE_ASSIGN_LIST& styles) const override;

    void move_tempo() const;
    void move_barlines() const;
    void move_page_breaks() const;
    void move_repeats() const;
    void move_keys(int16_t staff) const;
    template <class Run>
    Runs<Run> renamed_run(int16_t start, Run run) const;
    void move_audio_clips() const;
    void move_number_regions() const;

    int16_t first_ = 1, last_ = 0;
    std::set<int16_t> fixed_starts_;  // old measures that begin with the same notes as before
    clips::TimeMapping time_;
};
