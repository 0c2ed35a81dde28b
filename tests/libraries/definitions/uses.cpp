#include "engine/libraries/definitions/uses.h"

#include <gmock/gmock.h>

#include <map>

#include "engine/engraving/expressions/shape_expression.h"
#include "engine/engraving/expressions/text_expression.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/libraries/definitions/duplicates.h"
#include "engine/libraries/definitions/elements.h"
#include "engine/records/fret_style.h"
#include "engine/records/text_kinds.h"
#include "engine/reports/page.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/entries/note_alterations.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/chords.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/line_styles.h"
#include "engine/score/marks/metatools.h"
#include "engine/score/marks/smart_shape.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/performance/exec_shape.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/caret_commands.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/entry_details.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/caret_text.h"
#include "engine/text/style_list.h"
#include "libraries/score_of_uses.h"
#include "platform/drawing/images.h"
#include "support/edit_checks.h"
#include "support/records.h"
#include "support/score_picture.h"
#include "support/score_text.h"
#include "support/support.h"

namespace {

constexpr int16_t kKinds[] = {kArticulationTag,    kChordSuffixTag,    kPercussionMapTag,
                              kExecShapeTag,       kFontTag,           kFrettedInstrumentTag,
                              kFretStyleTag,       kShapeTag,          kLineStyleTag,
                              kShapeExpressionTag, kTextExpressionTag, kTextRepeatDefinitionTag};
using Order = std::string;

std::string records_with(int16_t kind, const Order& order) {
    const ScoreOfUses score(kind, order);
    return support::records_of_all_parts();
}

std::vector<std::byte> picture(const std::string& name) {
    EPage page;
    EXPECT_TRUE(support::draw_page(page, 0, 60, name));
    return platform::Image::load(support::picture_path(name))->encode("bmp");
}

uint16_t nth(int16_t kind, int place) { return uint16_t(place + (kind == kFontTag ? kOwnFonts : 0)); }

TEST(Uses, FollowTheirDefinitionsWhenThoseAreSwappedReplacedOrMoveDown) {
    for (const int16_t kind : kKinds) {
        SCOPED_TRACE(kind);
        const std::string swapped = records_with(kind, "uba"), closed = records_with(kind, "ba");
        const ScoreOfUses score(kind, "uab");
        EXPECT_FALSE(FindLibraryAssignment(kind, nth(kind, 1), kFindUses));
        EXPECT_TRUE(FindLibraryAssignment(kind, nth(kind, 2), kFindUses));
        SwapLibraryElements(kind, nth(kind, 2), nth(kind, 3));
        EXPECT_EQ(support::records_of_all_parts(), swapped);

        for (const int refused : {2, 4})
            EXPECT_FALSE(DeleteLibraryElement(nullptr, kind, nth(kind, 2), 0, nullptr, nth(kind, refused)));
        bool uses_changed = true;
        EXPECT_TRUE(DeleteLibraryElement(nullptr, kind, nth(kind, 1), 0, &uses_changed, 0));
        EXPECT_FALSE(uses_changed);
        EXPECT_EQ(support::records_of_all_parts(), closed);

        // A font that a shape uses can't go.
        EXPECT_EQ(DeleteLibraryElement(nullptr, kind, nth(kind, 1), 0, &uses_changed, nth(kind, 2)),
                  kind != kFontTag);
        EXPECT_EQ(FindLibraryAssignment(kind, nth(kind, 2), kFindUses), kind == kFontTag);
    }
}

TEST(Uses, ThePageLooksTheSameAfterSwappingDuplicatingAndDeleting) {
    for (const int16_t kind : kKinds) {
        SCOPED_TRACE(kind);
        const ScoreOfUses score(kind, "uab");
        const auto before = picture("uses");
        SwapLibraryElements(kind, nth(kind, 2), nth(kind, 3));
        int16_t copy = 0;
        if (DuplicateLibraryElement(kind, int16_t(nth(kind, 3)), copy)) {
            EXPECT_EQ(copy, 4);
            EXPECT_TRUE(DeleteLibraryElement(nullptr, kind, 3, 0, nullptr, 4));
        }
        DeleteLibraryElementAndClose(kind, nth(kind, 1));
        EXPECT_TRUE(picture("uses-renumbered") == before);
    }
}

TEST(Uses, DeletedOnesLeaveNoAssignmentAndNoFlagBehind) {
    const ScoreOfUses score(0, "");
    const std::string lost = support::lost_records();
    for (const int16_t kind : kKinds) {
        if (kind == kFontTag) continue;
        for (const uint16_t number : {1, 2}) {
            FindLibraryAssignment(kind, number, kDeleteUses);
            EXPECT_FALSE(FindLibraryAssignment(kind, number, kFindUses, 0, false)) << kind;
        }
    }
    EXPECT_EQ(support::lost_records(), lost);
    const HENTRY note(GetNextEntryNumber(0));
    EXPECT_FALSE(note.flags & kHasArticulations || note.flags2 & kHasNoteExpressions);
    EXPECT_FALSE(ArticAssign::ExistArticAssign(note.entnum) || ExistOther(kArticulationKeyTag, 'A'));
    EXPECT_EQ(MSPEC(2).flags2 & (kHasTextRepeats | kHasMeasureExpressions), 0);
    EXPECT_EQ(ClefChart[kTrebleClef].flags, 0);
    EXPECT_FALSE(FindLibraryAssignment(kShapeTag, 1, kCanDeleteUses)) << "the arrowhead of the other";
}

// ---- Duplicates

void strip(int16_t kind, uint16_t first_new, bool keep_own_keys = false) {
    StripDupLibItems strip;
    if (kind == kArticulationTag) strip.StripDupArtics(first_new, keep_own_keys);
    if (kind == kTextExpressionTag) strip.StripDupTextExprs(first_new, keep_own_keys);
    if (kind == kShapeExpressionTag) strip.StripDupShapeExprs(first_new, keep_own_keys);
    if (kind == kTextRepeatDefinitionTag) strip.StripDupTextRepeats(first_new, keep_own_keys);
    if (kind == kShapeTag) strip.StripDupShapes(first_new);
    if (kind == kLineStyleTag) strip.StripDupSmartLineStyles(first_new);
    if (kind == kChordSuffixTag) strip.StripDupChordSuffixes(first_new, 0, 0, 0, false);
    if (kind == kFrettedInstrumentTag) strip.StripDupChordSuffixes(0, first_new, 0, 0, false);
}

TEST(Duplicates, TheirUsesGoToTheOriginalAndTheNumbersCloseUp) {
    for (const int16_t kind :
         {kArticulationTag, kTextExpressionTag, kShapeExpressionTag, kTextRepeatDefinitionTag, kShapeTag,
          kLineStyleTag, kChordSuffixTag, kFrettedInstrumentTag}) {
        SCOPED_TRACE(kind);
        const std::string merged = records_with(kind, "aub");
        const ScoreOfUses score(kind, "auAb");
        const std::string before = support::records_of_all_parts();
        strip(kind, 4);
        EXPECT_EQ(support::records_of_all_parts(), before) << "the copy isn't new";
        const uint16_t text_of_copy = TextExprDef(3).text_block();
        strip(kind, 3);
        if (kind == kTextExpressionTag) DeleteTextBlock(text_of_copy);
        EXPECT_EQ(support::records_of_all_parts(), merged);
    }
}

TEST(Duplicates, AShapeWhoseArrowheadWasACopyIsOneToo) {
    const ScoreOfUses score(kShapeTag, "abAB");
    EGraphicsPath old(2);
    for (int32_t index = 0; index < old.instructions.count(); ++index)
        if (old.instructions[index].code == kPathLineCaps)
            old.GetPathData(index)[1] = old.GetPathData(index)[2] = 1;
    old.SaveShape(2);
    strip(kShapeTag, 3);
    EXPECT_EQ(CountOtherCmpers(kShapeTag, 1, false), 2);
}

TEST(Duplicates, FretboardsOfACopyAndOfTheCarriersOfALibraryAreKept) {
    const ScoreOfUses score(kChordSuffixTag, "abAuB");
    KCFretGroup group;
    group.SetName("New");
    group.SaveFretGroup(3, -1);
    StripDupLibItems().StripDupChordSuffixes(3, 0, 5, 4, true);
    EXPECT_EQ(CountOtherCmpers(kChordSuffixTag, 1, false), 2);
    EXPECT_EQ(KCFretGroup::CountIncidents(1), 3);
    EXPECT_EQ(KCFretGroup::CountIncidents(kMajorFretGroups), 2);
    EXPECT_EQ(KCFretGroup::CountIncidents(kMinorFretGroups), 2);
}

TEST(Duplicates, ACopyWithAKeyOfItsOwnStaysOrLosesIt) {
    const ScoreOfUses score(kArticulationTag, "abA");
    const OTHERBLOCK original{{1}};
    SaveOther(kArticulationKeyTag, 'O', 0, &original);
    strip(kArticulationTag, 1, true);
    EXPECT_TRUE(ARTICULATION::ExistArticulation(3));
    strip(kArticulationTag, 1, false);
    EXPECT_FALSE(ARTICULATION::ExistArticulation(3) || ExistOther(kArticulationKeyTag, 'A'));
    EXPECT_TRUE(ExistOther(kArticulationKeyTag, 'O'));
}

}  // namespace
