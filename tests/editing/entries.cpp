#include "app/editing/clearing.h"
#include "app/editing/measures/key_change.h"
#include "app/editing/notes/articulation_places.h"
#include "app/editing/notes/entry_actions.h"
#include "app/editing/notes/entry_items.h"
#include "app/editing/notes/layer_swap.h"
#include "app/editing/notes/mirrors.h"
#include "app/editing/notes/rests.h"
#include "app/editing/notes/rhythm.h"
#include "app/editing/shape_places.h"
#include "app/editing/shape_transfer.h"
#include "editing/edited_score.h"
#include "engine/score/entries/note_alterations.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/transposition.h"

namespace {

std::string one_staff(const char* measures, const char* music) {
    return std::string(measures) + "\ntreble: " + music;
}

TEST(Shapes, MarksFollowARecordThatWasStoredAlone) {
    const EditedScore score(
        "4/4 C | | | | |\ntreble: 1c5 | 1d5 | 1e5 | 1f5 | 1g5 | 1a5\n  shapes: slur 1.1-4.1");
    const auto marks = [] {
        std::string found;
        for (int16_t m = 1; m <= 6; ++m) {
            SMARTSHAPEMEASMARK mark;
            found += mark.LoadSmartShapeMeasMark(1, m) < 0 ? '.' : mark.centre ? 'c' : 'm';
            if (!LoadSmartShapeEntryMarks(entry_at(1, m, 0)).empty()) found += 'e';
        }
        return found;
    };
    score.after([] { ResyncSmartShape(1); });
    EXPECT_EQ(marks(), "meccme..");
    score.after([] {
        SMARTSHAPE slur(1);
        slur.SetEntryStartPt({1, 4, entry_at(1, 4, 0)});
        slur.SetEntryEndPt({1, 6, entry_at(1, 6, 0)});
        slur.Save();
        ResyncSmartShape(1);
    });
    EXPECT_EQ(marks(), "...mecme");
    uint16_t centre = 0;
    EXPECT_TRUE(CENTERSHAPE::Sweep(1, centre) && !CENTERSHAPE::Sweep(1, centre));
}

TEST(Rhythm, IsWrittenAsTheMetreAsks) {
    const Reduction all{.notes = true, .all_rests = true, .merge = true};
    const struct {
        const char *metre, *music;
        Reduction what;
        const char* expected;
    } kCases[] = {
        {"4/4 C", "8c5 8r 4r 4r 4r", all, "8c5 8r 4r 2r"},
        {"4/4 C", "8c5 8r 4r 4r 4r", {.merge = true}, "8c5 8r 4r 4r 4r"},
        {"4/4 C", "4c5~+e5~ 4~c5~+~e5~ 4~c5+~e5 4d5", all, "2.c5+e5 4d5"},
        {"4/4 C", "4c5~ 4~c5> 4d5 4d5", all, "4c5~ 4~c5> 4d5 4d5"},
        {"4/4 C", "4.c5 4.d5. 4e5", all, "4.c5 8d5~. 4~d5 4e5"},
        {"4/4 C", "g8c5~ 2~c5 3:2/8(8r 3:2/16(16r 16r 16r) 8r) 4r", all, "g8c5~ 2~c5 2r"},
        {"4/4 C", "2c5 2d5 {8e4~ 8~e4 8r 8r}", all, "2c5 2d5 {4e4 4r}"},
        {"6/8 C", "8c5 8r 8r 8r 8r 8r", all, "8c5 8r 8r 4.r"},
    };
    for (const auto& c : kCases) {
        const EditedScore score(one_staff(c.metre, c.music));
        EXPECT_EQ(score.after([&] {
            ChangeFrames(region(1, 1, 1, 0, 1, kEnd), 0, [&](TGRAF& frame, const FramePlace&) {
                ReduceEntries(frame, TIMESIG(1, 1), c.what);
                return true;
            });
        }),
                  one_staff(c.metre, c.expected));
    }
}

TEST(Rests, FillMeasuresUpAndAreFoundAgain) {
    const char* const kShort = "8g4 | 4c5 8r | | 3:2/8(8c5 8d5) | 1e5";
    const EditedScore score(one_staff("4/4 C | | | |", kShort));
    SetPickup(2048);
    const TMXREGION all = region(1, 1, 1, 0, 5, kEnd);
    EXPECT_FALSE(FillMeasureWithRests(1, 3));
    EXPECT_FALSE(FillMeasureWithRests(1, 5));
    EXPECT_EQ(score.after([&] { EXPECT_TRUE(PadRegionWithRests(all, false)); }),
              one_staff("4/4 C | | | |", "8g4 8r 4r | 4c5 8r 8r 2r | | 3:2/8(8c5 8d5 8r) 4r 2r | 1e5"));
    EXPECT_EQ(score.after([&] { StripRegionPadRests(all, kPadRest); }), one_staff("4/4 C | | | |", kShort));
}

TEST(Rests, EndTheTieOfTheirOwnVoice) {
    const EditedScore score(one_staff("4/4 C |", "4c5~ {4c4~ 4~c4} | 1~c5"));
    EXPECT_EQ(score.after([] { FillMeasureWithRests(1, 1); }),
              one_staff("4/4 C |", "4c5 {4c4~} 4r {4~c4} 2r | 1c5"));
}

TEST(KeyChanges, TreatTheNotesByTheirMode) {
    const struct {
        const char* from;
        uint16_t to;
        KeyChangeMode mode;
        const char* expected;
    } kCases[] = {
        {"4/4 G", linear_key(kMajor, -1), kFollowKey, "4/4 F\ntreble: 4f4[F] 4e5 4b4 4g#4"},
        {"4/4 G", linear_key(kMajor, -1), kFollowKeyUp, "4/4 F\ntreble: 4f5[F] 4e6 4b5 4g#5"},
        {"4/4 G", linear_key(kMajor, 3), kFollowKeyDown, "4/4 A\ntreble: 4a3[A] 4g#4 4d#4 4b#3"},
        {"4/4 G", linear_key(kMajor, -1), kKeepLetters, "4/4 F\ntreble: 4g4[G] 4f5 4c#5 4a#4"},
        {"4/4 G", linear_key(kMajor, -1), kKeepSpelling, "4/4 F\ntreble: 4g4[G] 4f#5 4c#5 4a#4"},
        {"4/4 G", linear_key(kMajor, -5), kKeepSound, "4/4 Db\ntreble: 4g4[G] 4gb5 4db5 4bb4"},
    };
    for (const auto& c : kCases) {
        const EditedScore score(one_staff(c.from, "4g4[G] 4f#5 4c#5 4a#4"));
        EXPECT_EQ(score.after([&] {
            MSPEC record(1);
            spKeyChange(c.mode, 1, record.key, c.to);
            record.key = c.to;
            record.SaveMSPEC();
        }),
                  c.expected);
    }
}

TEST(EntryActions, ChangeWhatIsSelected) {
    const std::pair<ENTACTION, const char*> kCases[] = {
        {{.diatonic = 2}, "4c5 4f5 4f#5 4e5"},
        {{.diatonic = -2, .keepOriginals = true}, "4c5 4b4+d5 4b#4+d#5 4e5"},
        {{.chromatic = chromatic_interval(2, -1)}, "4c5 4f5 4f#5 4e5"},
        {{.chromatic = chromatic_interval(1, 1), .respell = true}, "4c5 4f5 4f#5 4e5"},
    };
    for (const auto& [action, expected] : kCases) {
        const EditedScore score(one_staff("4/4 C", "4c5 4d5 4d#5 4e5"));
        EXPECT_EQ(score.after([&action = action] { edit_eEnts(region(1, 1, 1, 1024, 1, 3071), action, 0); }),
                  one_staff("4/4 C", expected));
    }
}

TEST(EntryActions, BeamToSyllables) {
    const EditedScore score("2/4 C\ntreble: 16c5 16d5 16e5 16f5 8g5 8a5\n  verse 1: la _ li _ _ lo");
    lybeam_eEnts(region(1, 1, 1, 0, 1, kEnd), {.atBeats = true}, 0);
    std::string beams;
    for (int i = 0; i < 6; ++i) {
        const HENTRY entry(entry_at(1, 1, i));
        beams += entry.flags2 & kBeamStartProtected ? 'S' : entry.flags & kBeamStart ? 'b' : '-';
    }
    EXPECT_EQ(beams, "S-S-bS");
}

TEST(EntryDetails, AreCopiedToTheSameTimesAndDeletedByKind) {
    const EditedScore score(
        "4/4 C | |\n"
        "treble: 2c#5.[C] 2d5>\"dolce\" | 1e5 | 1f5\n"
        "  shapes: slur 1.1-2.1, slur 2.1-3.1\n"
        "treble: 2g#4- 4a4 4b4 | 1c5 | 1d5\n"
        "  shapes: slur 1.1-1.3");
    NOTEALTER notehead;
    notehead.size = 70;
    notehead.flags = kNoteIsRespelled;
    HENTRY first(entry_at(1, 1, 0));
    notehead.SaveNoteAlter(first.entnum, int16_t(first.notes[0].id()), false);
    first.flags |= kHasNoteAlterations;
    first.SaveEntry();

    EXPECT_EQ(score.after([] {
        const SSEntryTransfer transfer;
        copy_eEdetail(region(1, 1, 1, 0, 2, kEnd), {0, 2, 1, 0}, EntryItems::every(), 0, true);
    }),
              "4/4 C | |\n"
              "treble: 2db5.[C] 2d5>\"dolce\" | 1e5 | 1f5\n"
              "  shapes: slur 1.1-2.1, slur 2.1-3.1\n"
              "treble: 2ab4.[C] 4a4>\"dolce\" 4b4 | 1c5 | 1d5\n"
              "  shapes: slur 1.1-2.1");
    const auto copied = [] { return NOTEALTER(entry_at(2, 1, 0), 1); };
    EXPECT_EQ(copied().size, 70);

    EXPECT_EQ(score.after([] {
        del_eEdetail(region(2, 2, 1, 0, 1, 1023),
                     {kArticulationDetails, kNoteAlterationDetails, kSmartShapeDetails});
    }),
              "4/4 C | |\n"
              "treble: 2db5.[C] 2d5>\"dolce\" | 1e5 | 1f5\n"
              "  shapes: slur 1.1-2.1, slur 2.1-3.1\n"
              "treble: 2ab4[C] 4a4>\"dolce\" 4b4 | 1c5 | 1d5");
    EXPECT_EQ(copied().size, 100);
    EXPECT_EQ(copied().flags, kNoteIsRespelled);
}

TEST(Articulations, ThatPlaceThemselvesIgnoreWhereTheyWerePut) {
    const EditedScore score("4/4\ntreble: 1c5.");
    ArticAssign staccato(entry_at(1, 1, 0), 0);
    MMInitArticPosition(TENTRY(), staccato, 100, 100, 0, 3);
    EXPECT_THAT(staccato.horzOffset, testing::AllOf(testing::Gt(0), testing::Lt(12)));
    EXPECT_EQ(staccato.vertOffset, ARTICULATION(int16_t(staccato.articNum)).defVert + 3);
}

TEST(Layers, AreMovedAndCopiedWithAllThatHangsOnThem) {
    const struct {
        LayerSwap swap;
        bool deletes;
        const char* expected;
    } kCases[] = {
        {{{1, 0}},
         false,
         "4/4 C |\n"
         "treble: 1c4\n"
         "  layer 2: 3:2/4(4c5 4d5 4e5.) 2f5~ | 1~f5\n"
         "  shapes: slur 1.1-2.1"},
        {{{1}},
         true,
         "4/4 C |\n"
         "treble:\n"
         "  layer 2: 3:2/4(4c5 4d5 4e5.) 2f5~ | 1~f5\n"
         "  shapes: slur 1.1-2.1"},
        {{{2}, false},
         false,
         "4/4 C |\n"
         "treble: 3:2/4(4c5 4d5 4e5.) 2f5~ | 1~f5\n"
         "  shapes: slur 1.1-2.1\n"
         "  layer 2: 1c4\n"
         "  layer 3: 3:2/4(4c5 4d5 4e5.) 2f5~ | 1~f5\n"
         "  shapes: slur 1.1-2.1"},
        {{{1, 2}, false},
         false,
         "4/4 C |\n"
         "treble: 3:2/4(4c5 4d5 4e5.) 2f5~ | 1~f5\n"
         "  shapes: slur 1.1-2.1\n"
         "  layer 2: 3:2/4(4c5 4d5 4e5.) 2f5~ | 1~f5\n"
         "  shapes: slur 1.1-2.1\n"
         "  layer 3: 1c4"},
    };
    for (const auto& c : kCases) {
        const EditedScore score(
            "4/4 C |\n"
            "treble: 3:2/4(4c5 4d5 4e5.) 2f5~ | 1~f5\n"
            "  shapes: slur 1.1-2.1\n"
            "  layer 2: 1c4");
        const TMXREGION all = region(1, 1, 1, 0, 2, kEnd);
        EXPECT_EQ(LayerSwapDeletesMusic(all, c.swap), c.deletes);
        EXPECT_EQ(score.after([&] { swap_LAYERS(all, c.swap); }), c.expected);
    }
}

TEST(Mirrors, BecomeMusicAsTheyAreShownAndGoWithTheirSource) {
    const EditedScore score("4/4 C | |\ntreble: 3:2/4(4c5 4d5 4e5.) 2f5 | 1g5 | 1a5\ntreble: | | 1c4");
    const TMXREGION lower = region(2, 2, 1, 0, 3, kEnd);
    score.after([] {
        mirror_meas(region(1, 1, 1, 0, 3, kEnd), {0, 2, 1, 0},
                    {.transposition = -2, .flags = kMirrorTransposes}, 0);
    });
    EXPECT_TRUE(edit_eEnts(lower, {}, 0));
    EXPECT_EQ(score.after([&] {
        DeleteGFHOLD(region(1, 1, 2, 0, 2, kEnd), Reach::kSelection, Gap::kRests);
        conv_mirror(lower);
    }),
              "4/4 C | |\ntreble: 3:2/4(4c5 4d5 4e5.) 2f5 | | 1a5\ntreble: 3:2/4(4a4 4b4 4c5.) 2d5 | | 1c4");
}

}  // namespace
