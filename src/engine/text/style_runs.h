#pragma once

#include <cstdint>

#include "engine/text/style_list.h"

// From which character on a style holds. A run ends where the next one begins.
struct STYLERUN {
    int32_t start = 0;
    bool inner = false;  // within the inserted block whose run stands before it
    int16_t style = 0;   // in the list's styles
    STYLETYPE type = kPlainText;

    bool operator==(const STYLERUN&) const = default;
};

// How the characters of a text look: runs, sorted by their start. An inserted block has one run for the whole
// and behind it, from the same start on, those of its characters.
class STYLE_RUN_LIST : public TMXLIST<STYLERUN> {
public:
    // The styles of the runs. One that no run uses any more is dropped with its last run.
    TEXT_STYLE_LIST styles;

    // The index of the run that holds a character; with `outermost` that of the block which it lies in.
    // -1 without runs.
    int32_t FindStyleRun(int32_t at, bool outermost = true) const;
    // The index of the run after this one; count() behind the last.
    int32_t NextRun(int32_t index, bool outermost = true) const;
    // Where a run ends in a text of this length.
    int32_t GetRunEnd(int32_t index, int32_t length, bool outermost = true) const;
    // The style there, null without runs; `run` gets the run.
    const TEXTSTYLE_LISTELEM* GetStyle(int32_t at, STYLERUN* run = nullptr) const;
    int32_t GetStyleRefCount(int16_t style) const;

    // Takes the place of one with the same start. One that only goes on with the run before it isn't added.
    // Answers the index of the run that then covers its start.
    int32_t AddRun(const STYLERUN& run);
    // Splits a run, so that one starts here. Inserts aren't cut.
    void DuplicateRun(int32_t at);
    void DeleteRun(int32_t index);
    // Deletes the runs of the characters [from, to). One that reaches beyond them starts at `to` then.
    void DeleteRunRange(int32_t from, int32_t to);
    // Moves the runs that start at `at` or later.
    void AdjustTextIndexes(int32_t at, int32_t delta);
    // Makes neighbours with the same style one run: those from index to index, or of the characters [from,
    // to).
    void CondenseRuns(int32_t first, int32_t last);
    void CondenseTextRegionRuns(int32_t from, int32_t to);

    friend bool operator==(const STYLE_RUN_LIST& a, const STYLE_RUN_LIST& b);
};
