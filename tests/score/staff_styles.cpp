#include "engine/score/staff_styles.h"

#include <gmock/gmock.h>

#include "engine/records/tags.h"
#include "engine/score/staff.h"
#include "engine/store/arrays.h"
#include "support/score_text.h"

namespace {

constexpr char kTwoStaves[] = "4/4 C | | | | | | | | | |\ntreble:\ntreble:";

MEASRANGE measures(int16_t first, int16_t last) { return {first, 0, last, kMeasureEnd}; }

int16_t new_style(const char* name, void (*fill)(STAFFSTYLE&)) {
    STAFFSTYLE style;
    style.SetStyleName(name);
    fill(style);
    const int16_t number = STAFFSTYLE::GetNewStaffStyleCmper();
    style.SaveStaffStyle(number);
    return number;
}
int16_t slashes() {
    return new_style("Slashes", [](STAFFSTYLE& style) {
        ALTNOTSTUFF notation;
        notation.style = kSlashNotation;
        style.SetAlternateNotationStuff(true, notation);
    });
}
int16_t in_b_flat() {
    return new_style("In B flat", [](STAFFSTYLE& style) {
        style.styleItems = kStyleSetsTransposition;
        style.transposition = STAFF_TRANSPOSITION::by_key(1, 2);
    });
}

void store(int16_t staff, std::initializer_list<STAFFSTYLE_ASSIGN> assignments) {
    SaveArrayToOthers(kStaffStyleAssignmentTag, uint16_t(staff), 0, assignments.begin(),
                      assignments.size() * sizeof(STAFFSTYLE_ASSIGN));
    STAFFSPEC record(staff);
    record.staffFlags |= kStaffHasStyles;
    record.SaveStaffSpec(staff);
}

TEST(StaffStyles, AStaffIsWhatItsStylesMakeOfItAtAPlace) {
    const support::Score score(kTwoStaves);
    const int16_t transposed = in_b_flat(), slashed = slashes();
    store(1, {{slashed, measures(3, 4)}, {transposed, measures(2, 8)}});
    const STAFFSPEC plain(1);

    struct Stretch {
        int16_t measure;
        MEASRANGE range;
        bool transposes, has_slashes;
    };
    const Stretch kStretches[] = {
        {1, measures(1, 1), false, false},     {2, measures(2, 2), true, false},
        {4, measures(3, 4), true, true},       {6, measures(5, 8), true, false},
        {9, measures(9, 32767), false, false},
    };
    STAFFSPEC walking(1, 1, 0);
    for (const Stretch& stretch : kStretches) {
        const STAFFSPEC staff(1, stretch.measure, 100);
        EXPECT_EQ(staff.validRange, stretch.range) << stretch.measure;
        EXPECT_EQ(staff.transposition.word != plain.transposition.word, stretch.transposes);
        EXPECT_EQ(staff.GetAlternateNotationStuff().style == kSlashNotation, stretch.has_slashes);
        EXPECT_EQ(staff.fullNameBlock, plain.fullNameBlock);
        EXPECT_TRUE(walking.ReloadStaffSpec(stretch.measure, 100));
        EXPECT_EQ(static_cast<const STAFFSPEC_BASE&>(walking), staff);
        EXPECT_EQ(walking.validRange, stretch.range);
    }
}

}  // namespace
