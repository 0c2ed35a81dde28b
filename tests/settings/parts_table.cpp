#include "app/settings/parts_table.h"

#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/dialogs/dialog_class.h"
#include "engine/score/pages/part_specs.h"
#include "engine/score/staves/staff_slots.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/files/resources.h"
#include "support/program.h"
#include "support/records.h"
#include "support/score_text.h"
#include "support/support.h"

namespace {

// Part 2 comes before part 1, which has all staves, with a group within a group.
struct LinkedParts : testing::Test {
    LinkedParts() {
        KCPartDefinition{.order = 2}.SavePartDefinition(1);
        KCPartDefinition{.order = 1, .copies = 3}.SavePartDefinition(2);
        const StCurrentPart part(1);
        for (int16_t staff = 1; staff <= 4; ++staff)
            INSTUSED{.staff = staff, .separation = OVPU(-240 * staff)}.Save(kScoreStaves, -1, false);
        NEWGROUP group;
        group.firstStaff = 2, group.lastStaff = 3, group.SaveNewGroup(kScoreStaves, 1);
        group.lastStaff = 4, group.SaveNewGroup(kScoreStaves, 2);
    }

    support::Program program;
    support::Score score{"4/4\ntreble: 1c5\ntreble: 1c5\nalto: 1c4\nbass: 1c3"};
};

struct PartsDialog : KCTamsorDialog {
    PartsDialog() : KCTamsorDialog(30000) {}
    bool OnInitDialog() override { return table.OnInitDialog(dialog(), 3), table.BuildPartsList(), true; }
    void OnOK() override { table.OnOKDialog(), KCTamsorDialog::OnOK(); }
    KCPartsTable table{KCPartsTable::kPrinting};
};

}  // namespace

TEST_F(LinkedParts, LoadInTheirOrderByTheirWidestGroupsAndGoWithTheirRecords) {
    const std::vector<KCPartSpec> specs = LoadLinkedPartSpecs(false);
    ASSERT_EQ(specs.size(), 2u);
    ASSERT_EQ(specs[1].part, 1);
    ASSERT_EQ(specs[1].nodes.size(), 2u);
    EXPECT_TRUE(specs[1].nodes[0].groups.empty());
    EXPECT_THAT(specs[1].nodes[1].staves, testing::ElementsAre(2, 3, 4));

    SetCurrentOrvenaPart(1, true);
    RemoveAllParts();
    EXPECT_EQ(CurrOrvenaDocClass::CurrentOrvenaPart, 0);
    EXPECT_EQ(KCPartDefinition::CountParts(), 0);
    const StCurrentPart gone(1);
    EXPECT_EQ(CountInstruments(kScoreStaves), 0);
}

TEST_F(LinkedParts, TakeTicksAndCopiesFromTheirOwnRows) {
    const platform::AddedResources resources(support::pack_resources("tests/settings/resources"));
    PartsDialog dialog;
    const DialogScripts scripts({[&](EDLG shown) {
        dialog.table.CheckOnlyParts();
        platform::run_waiting();
        shown.form()->picture().save(support::picture_path("parts-table"));
        dialog.table.SetCellText({1, 2}, "many"), dialog.table.SetCellText({2, 2}, "5");
        press(shown, 1);
    }});
    ASSERT_TRUE(dialog.DoModal());
    const int16_t copies[] = {1, 5, 3};
    for (uint16_t part = 0; part < 3; ++part) {
        KCPartDefinition definition;
        ASSERT_TRUE(definition.LoadPartDefinition(part));
        EXPECT_EQ(definition.copies, copies[part]);
        EXPECT_EQ(bool(definition.flags & kPartIsPrinted), part != 0);
    }
}
