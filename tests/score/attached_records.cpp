#include <gmock/gmock.h>

#include "engine/records/tags.h"
#include "engine/score/attached/ossias.h"
#include "engine/score/attached/placed_graphics.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tables/others.h"
#include "support/score_text.h"

namespace {

using testing::ElementsAre;

class AttachedRecords : public testing::Test {
protected:
    const support::Score score_{"4/4 C | |\ntreble: 1c5 | 1d5"};
};

TEST_F(AttachedRecords, OssiaHeadersKeepMetreAndBarlineApart) {
    OssiaHeader header{.flags = 0x0EA5};
    header.ConvertBarlineFlags_Tmx30();
    EXPECT_EQ(header.flags, 0x0655);
    EXPECT_TRUE(header.GetTimeSig().IsComposite());
    header.SetTimeSig(TIMESIG::of(3, kQuarterNote));
    header.ConvertBarlineFlags_Tmx30();
    EXPECT_EQ(header.flags, 0x0055);
    EXPECT_EQ(header.GetBarlineStyle(), kFinalBarline);
}

TEST_F(AttachedRecords, PicturesAreCountedWhole) {
    const auto on_pages = [] {
        std::vector<int> all;
        TGRAPHIC graphic;
        for (int16_t page = 0, index = -1; SweepPageGraphicAssign(page, index);)
            if (LoadPageGraphic(graphic, page, index))
                all.push_back(page * 100 + index * 10 + graphic.fileRef);
        return all;
    };
    TGRAPHIC graphic{.reserved2 = {7, 7}}, loaded;
    for (graphic.fileRef = 1; graphic.fileRef <= 4; ++graphic.fileRef) SavePageGraphic(graphic, 0, -1);
    DeletePageGraphicAssign(0, 1);
    CreateOther(kPageGraphicTag, 2, nullptr);  // a piece of one
    EXPECT_EQ(MoveOnePageGraphicAssign(0, 0, 2), 0);
    EXPECT_THAT(on_pages(), ElementsAre(3, 14, 201));

    for (GraphicID id :
         {MakeGraphicID(kShapeGraphicTag, -1, -2, -1), MakeGraphicID(kMeasureGraphicTag, 1, 2, -1)}) {
        EXPECT_TRUE(SaveRecord(id, graphic) && LoadRecord(id, loaded));
        EXPECT_EQ(loaded == graphic, id.kind == kMeasureGraphicTag)
            << "only a measure keeps the last two words";
        EXPECT_EQ(id.cmper, 1);
        DeleteRecord(id);
        EXPECT_FALSE(LoadRecord(id, loaded));
    }

    SaveOther(kPageGraphicTag, 3, kMaxIncis - 2, nullptr);
    EXPECT_LT(SavePageGraphic(graphic, 3, -1), 0);
    EXPECT_EQ(CountOtherIncis(kPageGraphicTag, 3), kMaxIncis - 1);
}

TEST_F(AttachedRecords, APartMovesThemForItself) {
    KCPartDefinition().SavePartDefinition(1);
    TGRAPHIC graphic;
    MeasOssiaAssign ossia;
    SavePageGraphic(graphic, 1, -1), SaveMeasGraphic(graphic, 1, 1, -1), ossia.SaveMeasOssiaAssign(1, 1, -1);
    {
        const StCurrentPart part(1);
        graphic = {.x = 5, .width = 6, .fileRef = 7, .rightY = 8};
        ossia = {.ossia = 2, .horz = 3, .flags = kOssiaHidden};
        SavePageGraphic(graphic, 1, 0), SaveMeasGraphic(graphic, 1, 1, 0), ossia.SaveMeasOssiaAssign(1, 1, 0);
        EXPECT_EQ(GetPageBasedLinkState(1, 0), kPartlyLinked);
        EXPECT_EQ(MeasOssiaAssign::GetLinkState(1, 1, 0), kUnlinked);
    }
    LoadPageGraphic(graphic, 1, 0);
    EXPECT_EQ(graphic, (TGRAPHIC{.fileRef = 7}));
    LoadMeasGraphic(graphic, 1, 1, 0);
    EXPECT_EQ(graphic, (TGRAPHIC{.width = 6, .fileRef = 7, .rightY = 8}));
    ossia.LoadMeasOssiaAssign(1, 1, 0);
    EXPECT_EQ(ossia, (MeasOssiaAssign{.ossia = 2}));
}

}  // namespace
