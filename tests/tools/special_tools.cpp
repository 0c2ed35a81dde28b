#include "app/tools/special/special_tools.h"

#include <gmock/gmock.h>

#include "app/editing/mass_edit.h"
#include "app/shell/current_view.h"
#include "app/shell/message_bar.h"
#include "app/shell/music_view.h"
#include "app/tools/note_parts/part_records.h"
#include "app/tools/note_parts/switches.h"
#include "app/tools/selection_table.h"
#include "app/tools/special/drag_step.h"
#include "app/tools/special/flag_handles.h"
#include "engine/engraving/beams/beam_alterations.h"
#include "engine/records/tags.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/frames/frame.h"
#include "engine/store/tables/entry_details.h"
#include "engine/store/undo/edits.h"
#include "tools/simple_entry_test.h"

namespace {

constexpr int kZoom = 400;

class SpecialTools : public SimpleEntryTest {
protected:
    ~SpecialTools() override {
        SetSpecialToolsLocation(-1, -1);
        enableSpecialToolHandles(false);
        CurSpTool = kNoSpecialTool;
    }

    // Stems and beams get the records without which they don't move.
    void write() {
        open("4/4 C |\ntreble: 4..f#4~ 16~f#4 16g4 16a4 8b4 4g4", [] {
            for (int16_t i = 0;
                 i == 0 ? BriskTgraf().fetch_GHFRAME(1, 1, 0) : i < BriskTgraf().CountEntries(); ++i) {
                TENTRY& entry = *BriskTgraf().entry(i);
                const StemAdjustment stem;
                entry.flags |= kHasBeamAlterations | kHasBeamExtensions;
                const BeamExtension extension{.levels = BeamExtension::kPrimary};
                CreateEntryDetail(kUpBeamExtensionTag, entry.entnum, &extension);
                for (const int16_t tag : {kStemTag, kBeamedStemTag})
                    CreateEntryDetail(tag, entry.entnum, &stem);
                SaveBeamAlt({}, kUpBeamTag, entry.entnum, 0);
            }
            SaveFrame(BriskTgraf(), 1, 1, 0);
        });
        ScaleMusicView(kZoom);
    }

    static std::vector<SELECTIONS>& handles_of(SpecialTool tool) {
        NewUpdateMusicView(kUpdateNow), view().page_cache(), view().SyncMusicOrigin();
        SetSpecialToolsLocation(1, 1), CurSpTool = tool;
        BriskTgraf().fetch_GHFRAME(1, 1, 0);
        enableSpecialToolHandles(true);
        SelectTable().clr_select();
        SelectTable().Rebuild([](SELTABLE&) { ReportPartsInSight(); });
        return SelectTable().all();
    }

    // In two steps, without drawing between them.
    static void drag(SELECTIONS& handle, EPOINT by) {
        handle.selected = true;
        ST_DRAG_STUFF drag{.dragHandle = &handle};
        Edit edit(0);
        for (int step = 0; step < 2; ++step) drag.DoDragAdjust({}, {OFIX(by.x) / 2, OFIX(by.y) / 2});
        SaveFrame(BriskTgraf(), 1, 1, 0);
        edit.end();
    }
};

}  // namespace

TEST_F(SpecialTools, WhatIsDraggedIsDrawnWhereItWasDraggedTo) {
    const struct {
        SpecialTool tool;
        size_t handle;
        EPOINT by, moves;
        const char* told;
    } cases[] = {
        {kNoteHeadPositionTool, 1, {12, 12}, {12, 0}, "Notehead"},
        {kAccidentalPositionTool, 0, {-12, 12}, {-12, 0}, "Accidental"},
        {kStemAdjustTool, 0, {0, 24}, {0, 24}, "Stem"},
        {kStemAdjustTool, 0, {400, 0}, {127, 0}, "Stem"},
        {kBeamExtendTool, 1, {24, 0}, {24, 3}, "Beam extended"},
        {kBeamAdjustTool, 0, {12, 24}, {0, 24}, "Beam"},
        {kBeamAdjustTool, 1, {0, 24}, {0, 24}, "Beam"},
        {kDotAdjustTool, 0, {12, 12}, {12, 12}, "Dots moved"},
        {kTieShapeTool, kTieStartHandle, {6, -24}, {6, -24}, "Tie’s end placed by hand"},
        {kTieShapeTool, kTieEndHandle, {-6, 0}, {-6, 0}, "Tie’s end placed by hand"},
        {kTieShapeTool, kTieBendHandle, {0, -24}, {0, -24}, "Tie’s curve"},
    };
    write();
    program.picture("special-tools-before");
    for (const auto& c : cases) {
        const EPOINT before = handles_of(c.tool).at(c.handle).position;
        drag(SelectTable().all()[c.handle], c.by);
        EXPECT_THAT(GetMessage(), testing::StartsWith(c.told));
        const EPOINT after = handles_of(c.tool).at(c.handle).position;
        EXPECT_NEAR((after.x - before.x).value, c.moves.x.value, 2) << c.tool << ' ' << c.handle;
        EXPECT_NEAR((after.y - before.y).value, c.moves.y.value, 2) << c.tool << ' ' << c.handle;
    }
    program.picture("special-tools-after");
}

TEST_F(SpecialTools, FlagsOfEntriesHaveHandlesAtTheLocationAlone) {
    write();
    BriskTgraf().entry(0)->flags |= kReverseUpStem;
    SaveFrame(BriskTgraf(), 1, 1, 0);
    EXPECT_EQ(handles_of(kSecondaryBeamBreakTool).size(), 3u);
    const std::vector<SELECTIONS> pairs = handles_of(kReverseStemTool);
    ASSERT_EQ(pairs.size(), 12u);
    EXPECT_TRUE(pairs[0].tag == kHighFlagTag && pairs[0].selected && !pairs[1].selected &&
                !pairs[2].selected);
    EXPECT_LT(pairs[0].handle.v, pairs[1].handle.v);

    const DUNIT before = handles_of(kEntryPositionTool).at(5).handle.h;
    drag(SelectTable().all()[5], {24, 0});
    EXPECT_GT(handles_of(kEntryPositionTool).at(5).handle.h, before);

    SetSpecialToolsLocation(1, 99);
    EXPECT_FALSE(getSpecialToolsIMT());
    EXPECT_EQ(gSTMeas, -1);
}
