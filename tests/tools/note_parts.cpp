#include <gmock/gmock.h>

#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "app/tools/note_parts/part_records.h"
#include "app/tools/note_parts/switches.h"
#include "app/tools/selection_table.h"
#include "engine/records/tags.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page_space.h"
#include "support/program.h"
#include "support/score_text.h"

namespace {

class NoteParts : public testing::Test {
protected:
    NoteParts() { NewUpdateMusicView(0); }
    ~NoteParts() override {
        SetCurrentSpecialToolsLayer(kNoSpecialToolsLayer), SetDoSelectNoteInstFilter(kNotesOfAllStaves);
    }

    std::vector<int> report() {
        view.page_cache(), view.SyncMusicOrigin();
        table.Rebuild([](SELTABLE&) { ReportPartsInSight(); });
        std::vector<int> tags;
        for (const SELECTIONS& record : table.all()) tags.push_back(record.tag);
        return tags;
    }

    support::Program program;
    DocumentWindow& window = Document::OpenDocument({}, kNewFromDefaults)->front_window();
    MusicView& view = window.GetMusicView();
    support::Score score{
        "4/4\n"
        "treble: 4c5+e5+g#5 16d5 16e5 8f5~ 4..~f5 16r\n"
        "  layer 2: 1c4\n"
        "  verse 1: la\n"
        "bass: 1c3",
        window.GetDocumentID()};
    SELTABLE table;
    StSelectTable current{table};
};

}  // namespace

TEST_F(NoteParts, EachSwitchGivesItsRecordsAndFindsThemAgain) {
    using Tags = std::vector<int>;
    const std::pair<bool (*)(bool), Tags> cases[] = {
        {SetDoSelectNotes, Tags(8, kPlainNoteheadTag)},
        {SetDoSelectAccidentals, {kPlainAccidentalTag}},
        {SetDoSelectStems, Tags(4, kPlainStemTag)},
        {SetDoSelectBeamedStems, Tags(6, kPlainStemTag)},
        {SetDoSelectCustomStems, Tags(5, kPlainCustomStemTag)},
        {SetDoSelectPrimaryBeams, {kPlainBeamStartTag, kBeamEndTag}},
        {SetDoSelectSecondaryBeams, {kPlainBeamStartTag, kBeamEndTag}},
        {SetDoSelectBeamExtensions, {kPlainBeamStartTag, kBeamEndTag}},
        {SetDoSelectAugmentDots, Tags(2, kDotOffsetTag)},
        {SetDoSelectTies, Tags(5, kTieStartTag)},
    };
    for (const auto& [set, tags] : cases) {
        table.clr_select();
        set(true);
        EXPECT_EQ(report(), tags);
        table.sel_all(false);
        EXPECT_EQ(report(), tags);
        EXPECT_EQ(table.CountSelectHandles(0, true), int(tags.size()));
        set(false);
    }
    EXPECT_EQ(report(), Tags());
}

TEST_F(NoteParts, HandlesStandOnTheirNotesInBothViews) {
    SetDoSelectNotes(true), SetDoSelectNoteInstFilter(kNotesOfFirstStaff);
    SetCurrentSpecialToolsLayer(kNoSpecialToolsLayer);
    for (const TMXVIEW kind : {kPageView, kScrollingView}) {
        SetTmxView(kind), ScaleMusicView(200), SetDoSelectNoteInstFilter(kNotesOfFirstStaff);
        ASSERT_EQ(report().size(), 8u) << "both layers of the upper staff";
        std::swap(table.all()[0], table.all()[2]);
        SortEntrySelections();
        const EBOUNDRECT lowest = GetIMTReport(find_imt(1, 1, nullptr))->entries[0].notes[0].bounds;
        const EHPOINT head =
            page_to_device({to_ovpu(lowest.left), to_ovpu((lowest.top + lowest.bottom) / 2)});
        EXPECT_NEAR(table.all()[0].GetDevicePoint().h.value, head.h.value, 1);
        EXPECT_NEAR(table.all()[0].GetDevicePoint().v.value, head.v.value, 1);
    }
    SetDoSelectNotes(false);
}

TEST_F(NoteParts, SyllablesNameTheirObjectOnTheShownPage) {
    SetDoSelectLyrics(kSelectSyllables), SetDoSelectMeasures(true);
    EXPECT_THAT(report(), testing::Contains(kMeasureTag).Times(2));
    SetDoSelectLyrics(kSelectNoLyrics), SetDoSelectMeasures(false);
    const SELECTIONS* syllable = table.Find({.tag = kVerseTag});
    ASSERT_TRUE(syllable);
    const ENTREPORT* entry = GetIMTReport(find_imt(1, 1, nullptr))->FindEntry(syllable->GetEntryNumber());
    EXPECT_NE(syllable->objectID, 0u);
    EXPECT_EQ(syllable->objectID, entry->attached.list<Lyric_Object>()[0].objectID);
}
