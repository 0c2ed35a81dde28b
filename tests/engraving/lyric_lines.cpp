#include "engine/engraving/items/lyric_lines.h"

#include <gmock/gmock.h>

#include <set>

#include "drawn_score.h"
#include "engine/engraving/items/wanted_lyric_lines.h"
#include "engine/records/staff_lists.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/lyrics.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_commands.h"
#include "platform/event_loop.h"
#include "platform/windows/alerts.h"
#include "support/records.h"

namespace {

constexpr int32_t kSomeEdit = 0;

TGRAF frame_of(int16_t measure) {
    TGRAF frame;
    frame.fetch_GHFRAME(1, measure, 0);
    return frame;
}

// "1.1-1.2" is a hyphen from the first entry of measure 1 to the second, "1.2_2.1" an extension.
std::string lines() {
    const auto place = [](const SSENDPT& end) {
        return std::to_string(end.measure) + '.' +
               std::to_string(frame_of(end.measure).SearchTGF(end.position) + 1);
    };
    std::multiset<std::string> found;
    for (uint16_t number = 0; SMARTSHAPE::Sweep(number);)
        if (const SMARTSHAPE shape(number); shape.endLyric != kWordIsNotHeld)
            found.insert(place(shape.start.point) + (shape.preset() == kLyricHyphenShape ? '-' : '_') +
                         place(shape.end.point));
    std::string text;
    for (const std::string& line : found) text += (text.empty() ? "" : " ") + line;
    return text;
}

TEST(LyricLines, RunToTheNextSyllableOrToTheLastNoteOfAWord) {
    const std::pair<const char*, const char*> kCases[] = {
        {"4c5 4d5 2e5\nverse 1: a- men so", "1.1-1.2"},
        {"4c5 4r 2e5 | | 1c5\nverse 1: a- _ men", "1.1-3.1"},
        {"4c5 4d5 2e5\nverse 1: a-", ""},
        {"4c5 4d5 4e5 g8g5 4f5\nverse 1: ah _ _ so", "1.1_1.3"},
        {"4c5 4d5 4r 4f5\nverse 1: ah", "1.1_1.2"},
        {"2c5 2d5 | | 1c5\nverse 1: ah", "1.1_1.2"},
        {"2c5 2d5 | 1c5 | 1c5\nverse 1: ah\nverse 2: oh _ no- ah", "1.1_1.2 1.1_1.2 2.1-3.1"},
        {"4c5 4d5 2e5 | 1c5 | 1c5\nverse 1: ah no _ no\nverse 2: ah _ _ _ no", "1.1_2.1 1.2_1.3"},
        {"4c5 4d5 2e5\nverse 1: ah no\nverse 2: ah_", "1.1_1.3 1.2_1.3"},
    };
    for (const auto& [music, expected] : kCases) {
        const support::Score score(std::string("4/4 | |\ntreble: ") + music);
        EXPECT_EQ(lines(), expected) << music;
        EXPECT_FALSE(UpdateHyphensAndWordExtensions(true, true, 0, true)) << music;
    }
}

TEST(LyricLines, EndBeforeAnEndingThatOnlyOtherVersesSing) {
    const std::pair<const char*, const char*> kCases[] = {
        {"verse 1: ah _ _ la\nverse 2: oh _ _ _ _ la", "1.1_1.2 1.1_2.1"},
        {"verse 1: ah _ la\nverse 2: oh _ _ la la", "1.1_1.2 1.1_2.1 3.1_3.2"},
        {"verse 1: ah _ la\nverse 2: oh_ _ _ _ la", "1.1_1.2 1.1_2.2 2.1_2.2 3.1_3.2"},
    };
    for (const auto& [words, expected] : kCases) {
        const support::Score score(std::string("4/4 | 1. :| 2.\ntreble: 2c5 2d5 | 2e5 2f5 | 2g5 2a5\n") +
                                   words);
        EXPECT_EQ(lines(), expected) << words;
    }
}

TEST(LyricLines, FollowAnEditAndAreUndoneWithIt) {
    const support::Score score("4/4 |\ntreble: 4c5 4d5 4e5 4f5 | 2g5 2a5\nverse 1: a- men _ _ _ so");
    const std::string before = support::all_records();
    const auto after = [&](auto change) {
        Edit edit(kSomeEdit);
        TGRAF frame = frame_of(1);
        change(frame);
        frame.SaveTGRAF(1, 1, 0, nullptr, kLeaveTies, false, false, false);
        edit.end();
        const std::string changed = lines() + support::lost_records();
        EXPECT_TRUE(TamsorUndo());
        EXPECT_EQ(support::all_records(), before);
        return changed;
    };
    EXPECT_EQ(lines(), "1.1-1.2 1.2_2.1");
    EXPECT_EQ(after([](TGRAF& frame) { frame.entry(3)->flags &= ~kNoteEntry, frame.entry(3)->numNotes = 0; }),
              "1.1-1.2 1.2_1.3");
    EXPECT_EQ(after([](TGRAF& frame) { frame.DeleteTGFEntry(1, true, true, true); }), "1.1-2.2");
    EXPECT_EQ(after([](TGRAF& frame) {
                  int32_t entry = 0;
                  for (int16_t inci = 0; LYRDATA::SweepLyricData(kVerseTag, entry, inci); entry = inci = 0) {
                      LYRDATA::DeleteLyricData(kVerseTag, entry, inci);
                      HENTRY sung(entry);
                      sung.flags &= ~kHasLyrics;
                      sung.SaveEntry();
                  }
                  frame = frame_of(1);
              }),
              "");
}

TEST(LyricLines, PlacedByHandStayAndGetNoSecondOne) {
    const support::Score score("4/4\ntreble: 4c5 4d5 4e5 4f5\nverse 1: ah");
    SMARTSHAPE line(1);
    line.end.adjustment.x = 20;
    line.Save();
    TGRAF frame = frame_of(1);
    frame.entry(2)->flags &= ~kNoteEntry, frame.entry(2)->numNotes = 0;
    frame.SaveTGRAF(1, 1, 0, nullptr, kLeaveTies, false, true, false);
    EXPECT_EQ(lines(), "1.1_1.4");
}

TEST(LyricLines, LeadFromAVerseIntoTheChorusAtItsHeight) {
    DrawnScore drawn(
        "4/4 |\ntreble: 2c5 2d5 | 2e5 2d5\nverse 1: Sing hal-\nverse 2: oh no-\nchorus 1: _ _ le- lu");
    drawn.draw_enlarged("verse-into-chorus");
    EXPECT_EQ(lines(), "1.2-2.1 2.1-2.2");
    int between = 0;
    for (const auto& report : drawn.page.spanning.list<Lyric_Att_Smartshape_Object>())
        between += !IsEmpty(report.bounds) &&
                   GetRectOVPU(report.bounds).left > drawn.item<Lyric_Object>(1).right &&
                   GetRectOVPU(report.bounds).right < drawn.item<Lyric_Object>(0, 0, 2).left;
    EXPECT_EQ(between, 1);
}

TEST(LyricLines, AreDeletedByKindAndStillCalledFor) {
    const support::Score score("4/4\ntreble: 4c5 4d5 2e5\nverse 1: a- men");
    EXPECT_FALSE(DeleteHyphensAndWordExtensions(true, true, 2));
    EXPECT_TRUE(DeleteHyphensAndWordExtensions(true, false, 1));
    EXPECT_EQ(lines(), "1.1-1.2");
    LYRDATA held;
    ASSERT_TRUE(held.LoadLyricData(kVerseTag, frame_of(1).entry(1)->entnum, 0));
    EXPECT_FALSE(held.wordExt);
    EXPECT_TRUE(DeleteHyphensAndWordExtensions(false, true, 0));
    bool extensions = false, hyphens = false;
    LookForHyphensAndWordExtensions(extensions, hyphens);
    EXPECT_TRUE(extensions && hyphens);
    EXPECT_EQ(lines() + support::lost_records(), "");
}

TEST(LyricLines, StayWhenAPartWithoutTheirStaffIsEdited) {
    const support::Score score("4/4\ntreble: 2c5 2d5\nverse 1: a- men\nbass: 1c3");
    KCPartDefinition().SavePartDefinition(1);
    const StCurrentPart part(1);
    INSTUSED{.staff = 2, .separation = 0}.Save(kScoreStaves, -1, false);
    EXPECT_FALSE(UpdateHyphensAndWordExtensions(true, true, 0, true));
    EXPECT_EQ(lines(), "1.1-1.2");
}

TEST(LyricLines, ThatFindNoRoomAreToldOfOnce) {
    const support::Score score("4/4\ntreble: 4c5 4d5 2e5\nverse 1: a- men so");
    ASSERT_TRUE(DeleteHyphensAndWordExtensions(true, true, 0));
    for (int number = 1; number <= UINT16_MAX; ++number)
        SaveOther(kSmartShapeTag, uint16_t(number), 0, nullptr);
    const platform::AlertRecorder told;
    for (int edit = 0; edit < 3; ++edit) UpdateLyricLines(1, 1, 1), platform::run_waiting();
    EXPECT_EQ(told.alerts.size(), 1u);
    DeleteOthersMultiple(kSmartShapeTag, 9);
    UpdateLyricLines(1, 1, 1);
    EXPECT_EQ(SMARTSHAPE(9).preset(), kLyricHyphenShape);
}

TEST(LyricLines, GoOnInTheNextSystemOnTheLineOfTheirVerse) {
    DrawnScore drawn(
        "4/4 | | | | |\ntreble: 2c5 2d5 | 2e5 2d5 | 2c5 2d5 | 2e5 2d5 | 2c5 2.d5 | 1c5\n"
        "verse 1: Glo- _ _ _ _ _ _ _ _ ri- a\nverse 2: Sing _ _ _ _ _ _ _ _ _ on\n"
        "verse 3: Hal- le- lu- _ jah, a- _ _ men _ now\nbreak 3\nbreak 5");
    drawn.draw_enlarged("lyric-lines");
    const auto pieces = [&](int16_t verse, int entry, int16_t measure) {
        std::vector<ERECT> found;
        for (const auto& report : drawn.page.spanning.list<Lyric_Att_Smartshape_Object>())
            if (report.start.lyric == verse && report.start.entry == drawn.entry(entry, measure).entnum &&
                !IsEmpty(report.bounds))
                found.push_back(GetRectOVPU(report.bounds));
        return found;
    };
    const auto syllable = [&](int entry, int index, int16_t measure) {
        return drawn.item<Lyric_Object>(entry, index, measure);
    };
    const std::vector<ERECT> hyphens = pieces(1, 0, 1), extension = pieces(2, 0, 1);
    ASSERT_EQ(hyphens.size(), 3u);
    ASSERT_EQ(extension.size(), 3u);
    EXPECT_GT(hyphens[0].left, syllable(0, 0, 1).right);
    EXPECT_LT(hyphens[2].right, syllable(1, 0, 5).left);
    EXPECT_NEAR(double(extension[0].left), double(syllable(0, 1, 1).right), 8);
    EXPECT_NEAR(double(extension[2].right), double(drawn.notes(1, 5).right), 30);
    for (const int16_t system : {1, 2})
        for (const auto& line : {hyphens, extension})
            EXPECT_EQ(line[size_t(system)].top - drawn.measure(int16_t(1 + 2 * system)).cell.topLine,
                      line[0].top - drawn.cell().topLine);
    EXPECT_EQ(pieces(3, 0, 2).size(), 1u) << "no hyphen before a system's first syllable";
}

TEST(LyricLines, EndBeforeASyllableThatBeginsBeforeItsNote) {
    DrawnScore drawn("4/4\ntreble: 2c5 8d5 8e5 4f5\nverse 1: so _ strengths be");
    const OVPU syllable = drawn.item<Lyric_Object>(2).left;
    EXPECT_LT(syllable, drawn.notes(1).right);
    EXPECT_LT(GetRectOVPU(drawn.page.spanning.list<Lyric_Att_Smartshape_Object>()[0].bounds).right, syllable);
}

}  // namespace
