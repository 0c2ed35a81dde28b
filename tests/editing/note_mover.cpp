#include "app/editing/voices/note_mover.h"

#include <gmock/gmock.h>

#include "engine/score/frames/frame.h"
#include "engine/store/undo/edits.h"
#include "support/edit_checks.h"
#include "support/score_text.h"

namespace {

const TMXMUSICPOINT kUpperStaff{0, 1, 1, 0}, kLowerStaff{0, 2, 1, 0};

// The highest note of each entry on the upper staff.
PickedNotes top_notes() {
    TGRAF frame;
    frame.fetch_GHFRAME(1, 1, 0);
    PickedNotes picked;
    for (int16_t i = 0; const TENTRY* entry = frame.entry(i); ++i)
        if (entry->is_note()) picked.emplace(entry->entnum, entry->notes[entry->numNotes - 1].id());
    return picked;
}

std::string two_staves(const std::string& upper, const std::string& lower) {
    return "4/4 C\ntreble:" + (upper.empty() ? "" : " " + upper) +
           "\ntreble:" + (lower.empty() ? "" : " " + lower);
}

}  // namespace

TEST(NoteMover, CopiesMovesMergesAndDeletes) {
    const struct {
        EntryMoverOperation operation;
        bool only_top;
        const char *upper, *lower, *upper_after, *lower_after;
    } cases[] = {
        {kCopyReplacing, false, "2c5. 2d5", "1e4", "2c5. 2d5", "2c5. 2d5"},
        {kMoveReplacing, false, "2c5 2d5", "1e4", "", "2c5 2d5"},
        {kMoveMerging, true, "2c5+e5 2d5", "", "2c5 2r", "2e5 2d5"},
        {kCopyMerging, false, "2c5> 2d5", "2e4 2f4.", "2c5> 2d5", "2e4+c5> 2f4+d5."},
        {kCopyMerging, false, "3:2/8(8c5 8d5 8e5) 4f5 2r", "4r 4a4 2g4", "3:2/8(8c5 8d5 8e5) 4f5 2r",
         "3:2/8(8c5 8d5 8e5) 4a4+f5 2g4"},
        {kCopyBefore, false, "4r 4r 4c5 4r", "4e4. 4f4 2g4", "4r 4r 4c5 4r", "4c5 4e4. 4f4 4g4"},
        {kCopyAfter, false, "4r 4c5> 2d5", "4e4 4r 2r", "4r 4c5> 2d5", "4e4 4c5> 2d5"},
        {kDeleteNotes, true, "g8b4 2c5+e5 2d5", "1e4", "2c5 2r", "1e4"},
        {kDeleteNotes, false, "2c5 2d5", "1e4", "", "1e4"},
    };
    for (const auto& c : cases) {
        const support::Score score(two_staves(c.upper, c.lower));
        const PickedNotes picked = top_notes();
        Edit edit(0);
        EXPECT_TRUE(emover(kUpperStaff, kLowerStaff, c.operation, c.only_top ? &picked : nullptr, 0));
        edit.end();
        EXPECT_EQ(score.text(), two_staves(c.upper_after, c.lower_after)) << c.operation;
        EXPECT_EQ(support::lost_by_edits(), "") << c.operation;
    }
}

TEST(NoteMover, ACrossedNoteComesHomeBeforeItIsDeleted) {
    const support::Score score(two_staves("1c4", "1e3"));
    const std::string before = score.text();
    const PickedNotes picked = top_notes();
    EXPECT_FALSE(ncrosser(kUpperStaff, kUpperStaff, 0, picked));
    EXPECT_TRUE(ncrosser(kUpperStaff, kLowerStaff, 0, picked));
    EXPECT_TRUE(HENTRY(picked.begin()->first).notes[0].has(kCrossStaffNote));
    emover(kUpperStaff, {}, kDeleteNotes, &picked, 0);
    EXPECT_EQ(score.text(), before);
    EXPECT_FALSE(HENTRY(picked.begin()->first).notes[0].has(kCrossStaffNote));
}
