#include <gmock/gmock.h>

#include <chrono>
#include <functional>
#include <random>

#include "engine/records/tags.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/entries/note_alterations.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/entry_details.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_steps.h"
#include "support/records.h"
#include "support/score_text.h"
#include "support/support.h"

namespace {

using support::Score;

// Loads the first layer of a staff, changes it and saves it.
template <class Change>
void edit(int16_t staff, int16_t measure, Change change, CheckTiesParmVals ties = kCheckTies) {
    TGRAF frame;
    frame.fetch_GHFRAME(staff, measure, 0);
    change(frame);
    frame.SaveTGRAF(staff, measure, 0, nullptr, ties, false, false, false);
}

// The first staff's music, without the line of the measures.
std::string music(const Score& score) {
    const std::string text = score.text();
    return text.substr(text.find("treble: ") + 8);
}

TEST(Notes, TieEndsFollowTheirStarts) {
    const std::tuple<const char*, const char*, const char*> kCases[] = {
        {"4/4 C |", "2.c5 4d5~ | 4d5 2.e5", "2.c5 4d5~ | 4~d5 2.e5"},
        {"4/4 C |", "2c5~ 4c5 4~c5 | 4~c5 2.e5", "2c5~ 4~c5 4c5 | 4c5 2.e5"},
        {"4/4 C |", "1c5+e5~+g5~ | 1d5+e5", "1c5+e5~+g5 | 1d5+~e5"},
        {"4/4 A | Db", "1c#5~ | 1db5", "1c#5~ | 1~db5"},  // the same key on the piano
        {"4/4 C |", "g8c5~ g8e5~ 4c5+e5 4r 2r |", "g8c5~ g8e5~ 4~c5+~e5 4r 2r"},
        {"4/4 C |", "3:2/4(4c5 4d5 4e5~) 2e5 |", "3:2/4(4c5 4d5 4e5~) 2~e5"},
        {"4/4 C |", "2c5 {2e4~} 2c5~ {2e4~} | 2c5 {2e4} 2c5", "2c5 {2e4~} 2c5~ {2~e4~} | 2~c5 {2~e4} 2c5"},
        {"4/4 C |", "2c5 {1e4~} 2d5 | 1c5 {1e4}", "2c5 {1e4~} 2d5 | 1c5 {1~e4}"},
    };
    for (const auto& [measures, before, after] : kCases) {
        const Score score(measures + std::string("\ntreble: ") + before);
        edit(1, 1, [](TGRAF&) {});
        EXPECT_EQ(music(score), after);
        edit(1, 2, [](TGRAF&) {});
        EXPECT_EQ(music(score), after) << "from the other side";
    }
}

TEST(Notes, FramesAreCutAtATime) {
    const std::tuple<const char*, int, bool, const char*> kCases[] = {
        {"2c5 2d5", 1024, true, "4c5~ 4~c5 2d5"},
        {"2c5 2d5", 1024, false, "4c5 4c5 2d5"},
        {"2c5~ 2~c5", 2048, false, "2c5 2c5"},
        {"1c5~+e5 | 1~c5", 3072, true, "2.c5~+e5~ 4~c5~+~e5 | 1~c5"},
        // Tuplets keep their ratio on both sides.
        {"3:2/4(4c5 4d5 4e5) 2f5", 1024, true, "3:2/8(4c5 8d5~) 3:2/8(8~d5 4e5) 2f5"},
        {"3:2/8(8c5 8d5 8e5) 4f5", 1024, true, "3:2/8(8c5 8d5 8e5) 4f5"},
        {"3:2/4(4c5 3:2/8(8e5 8f5 8g5) 4d5) 2f5", 1024, true,
         "3:2/8(4c5 3:2/16(8e5 16f5~)) 3:2/8(3:2/16(16~f5 8g5) 4d5) 2f5"},
        {"3:2/4(3:2/8(8e5 8f5 8g5) 2d5) 2f5", 512, false,
         "9:4/32(8e5 8f5 32g5) 9:6/16(3:2/32(16.g5) 2d5) 2f5"},
        {"5:4/16(16c5 8d5 8e5) 4f5", 512, true, "5:4/32(16c5 16.d5~) 5:4/32(32~d5 8e5) 4f5"},
        // Both voices are cut, and the second one starts anew.
        {"1c5 {4e4 2f4 4g4}", 2048, true, "2c5~ {4e4 4f4~} 2~c5 {4~f4 4g4}"},
        {"2c5 2d5 {4e4 4f4}", 1024, true, "4c5~ 4~c5 2d5 {4e4 4f4}"},
        {"2c5 {1e4} 2d5", 2048, true, "2c5 {2e4~} 2d5 {2~e4}"},
        {"2c5 {1e4}", 3072, true, "2c5 {2.e4~} 4r 4r {4~e4}"},
    };
    for (const auto& [before, position, tie, after] : kCases) {
        const Score score(std::string("4/4 C |\ntreble: ") + before);
        const std::string records = support::all_records();
        {
            TGRAF shown;
            shown.fetch_GHFRAME(1, 1, 0);
            shown.SplitTGF(ODU(position), tie, true, 0, true);
        }
        EXPECT_EQ(support::all_records(), records) << "cut for display";
        edit(1, 1, [&](TGRAF& frame) {
            const int16_t second = frame.SplitTGF(ODU(position), tie, false, 0, true);
            for (int16_t i = 0; i < frame.CountEntries(); ++i)
                EXPECT_EQ(frame.entry(i)->elldur >= ODU(position), i >= second) << before;
        });
        EXPECT_EQ(music(score), after);
        EXPECT_EQ(support::lost_records(), "") << before;
    }
}

TEST(Notes, ChangedNotesLeaveNothingBehindAndUndoBringsAllBack) {
    const Score score("4/4 C |\ntreble: 4c5+e5~ 4~e5 2f#5~ | 2~f#5 4g5 8a5 8b5");
    edit(1, 1, [](TGRAF& frame) {
        for (int16_t i = 0; i < 3; ++i) {
            TENTRY& entry = *frame.entry(i);
            for (int16_t n = 0; n < entry.numNotes; ++n) {
                const int16_t id = int16_t(entry.notes[n].id());
                NOTEALTER head(entry.entnum, id);
                head.size = 80;
                head.SaveNoteAlter(entry.entnum);
                ACCIALTER accidental(entry.entnum, id);
                accidental.horzOffset = -6;
                accidental.SaveAcciAlter(entry.entnum);
                const NOTE_DETAIL dots;
                SaveNoteDetail(kDotOffsetTag, entry.entnum, id, &dots);
                entry.ToggleSpellEnharmonically(id, true);
            }
            const DETAILBLOCK articulation;
            CreateEntryDetail(kArticulationAssignmentTag, entry.entnum, &articulation);
            entry.flags |= kHasDotOrTieAlterations | kHasArticulations;
        }
    });
    EXPECT_EQ(music(score), "4b#4+fb5~ 4~fb5 2gb5~ | 2~f#5 4g5 8a5 8b5");  // the same keys, respelled
    ASSERT_EQ(support::lost_records(), "");
    const std::string before = support::all_records();

    const std::tuple<const char*, std::function<void()>, const char*> kCases[] = {
        {"a note of a chord",
         [] { edit(1, 1, [](TGRAF& frame) { frame.entry(0)->DeleteTGFNote(1, true, false); }); },
         "4b#4 4fb5 2gb5~ | 2~f#5 4g5 8a5 8b5"},
        {"an entry", [] { edit(1, 1, [](TGRAF& frame) { frame.DeleteTGFEntry(2, true, true, true); }); },
         "4b#4+fb5~ 4~fb5 | 2f#5 4g5 8a5 8b5"},
        {"a note becomes a rest", [] { edit(1, 1, [](TGRAF& frame) { frame.entry(1)->NoteToRest(); }); },
         "4b#4+fb5 4r 2gb5~ | 2~f#5 4g5 8a5 8b5"},
        {"a measure's music", [] { del_GHFR(1, 1, 0); }, "| 2~f#5 4g5 8a5 8b5"},
        {"all",
         [] {
             edit(1, 1, [](TGRAF& frame) {
                 while (frame.DeleteTGFEntry(0, true, true, true)) {
                 }
             });
         },
         "| 2f#5 4g5 8a5 8b5"},
    };
    for (const auto& [what, change, after] : kCases) {
        Edit step(kUndoNameQuiet);
        change();
        EXPECT_TRUE(step.end()) << what;
        EXPECT_EQ(support::lost_records(), "") << what;
        EXPECT_EQ(music(score), after) << what;
        UndoOrvenaEdit();
        EXPECT_EQ(support::all_records(), before) << what;
    }
}

TEST(Notes, TheOtherEndOfAShapeThatWentAnnouncesNone) {
    const Score score("4/4 C\ntreble: 4c5 4d5 4e5 4f5\n  shapes: slur 1.1-1.2, glissando 1.3-1.4");
    edit(1, 1, [](TGRAF& frame) {
        frame.entry(2)->NoteToRest();
        frame.DeleteTGFEntry(0, true, true, true);
    });
    EXPECT_EQ(support::lost_records(), "");
}

TEST(Notes, AFrameMadeAnewTakesOverWhatHungOnTheOldOne) {
    const Score score("4/4 C\ntreble: 4c5+e5> 8d5. 8e5- 2f5U");
    TGRAF old, frame;
    old.fetch_GHFRAME(1, 1, 0);
    const int32_t chord = old.entry(0)->entnum;
    NOTEALTER small;
    small.size = 60;
    small.SaveNoteAlter(chord, 1, false);
    old.entry(0)->flags |= kHasNoteAlterations;

    // The eighths become a quarter, and the notes of the chord exchange their ids.
    for (const int16_t i : {0, 1, 3}) {
        TENTRY& entry = *frame.entry(frame.AddTGFEntry(*old.entry(i)));
        entry.entnum = 0;
        entry.flags = kValidEntry | kNoteEntry;
    }
    frame.entry(1)->duration = kQuarterNote;
    frame.entry(0)->AllocOldNoteIDs();
    for (const int16_t n : {0, 1}) {
        frame.entry(0)->SetOldNoteInfo(n, int16_t(n + 1), chord);
        frame.entry(0)->notes[n].set_id(2 - n);
    }
    frame.remasktgf(old, nullptr);
    frame.SaveTGRAF(1, 1, 0, nullptr, kCheckTies, false, false, false);
    EXPECT_EQ(music(score), "4c5+e5> 4d5. 2f5U");
    EXPECT_EQ(NOTEALTER(chord, 2).size, 60);
    EXPECT_EQ(support::lost_records(), "");
}

TEST(Notes, NotesBecomeRestsAndGraceNotesAndBack) {
    const Score score("4/4 D\ntreble: 8g#5+a5 {8e4} 8r 4r\nbass: 4r");
    SlashFlaggedGraceNotes = false;
    const auto step = [&](int16_t staff, int16_t entry, const char* after, auto change) {
        edit(staff, 1, [&](TGRAF& frame) { change(*frame.entry(entry)); });
        EXPECT_THAT(score.text(), testing::HasSubstr(after));
        EXPECT_EQ(support::lost_records(), "");
    };
    const auto toggle = [](TENTRY& entry) { entry.ToggleGraceNote(); };
    const auto make_note = [](TENTRY& entry) { entry.RestToNote(1, 1, 0, EKeySig(1, 1)); };
    step(1, 2, "8b4 4r", make_note);  // on the middle line
    step(2, 0, "bass: 4d3", [](TENTRY& entry) { entry.RestToNote(2, 1, 0, EKeySig(2, 1)); });
    step(1, 2, "g8b4 4r", toggle);
    step(1, 2, "g/8b4 4r", toggle);
    step(1, 2, "{8e4} 8b4 4r", toggle);
    step(1, 0, "8r {8e4}", [](TENTRY& entry) { entry.NoteToRest(); });
    step(1, 0, "8b4 {8e4}", make_note);
    SlashFlaggedGraceNotes = true;
    step(1, 2, "g8b4 4r", toggle);
    step(1, 2, "{8e4} 8b4 4r", toggle);
}

TEST(Notes, ANoteStaysItselfWhenItsChordIsSorted) {
    const Score score("4/4 C\ntreble: 4c5+e5+a5");
    edit(1, 1, [](TGRAF& frame) {
        TENTRY& entry = *frame.entry(0);
        const int16_t id = int16_t(entry.notes[0].id());
        entry.SetNoteSelected(0, true);
        entry.ToggleSpellEnharmonically(id, true);
        PackTCD(entry.notes[0], pitch_step(entry.notes[0].tcd) + 4, 0);
        entry.re_second(EKeySig());
        EXPECT_EQ(entry.FindNoteID(id), 1);
        EXPECT_TRUE(entry.GetNoteSelected(1) && !entry.GetNoteSelected(0));
        EXPECT_TRUE(entry.GetSpellEnharmonically(1, false) && entry.GetSpellEnharmonically(1, true));
    });
    EXPECT_EQ(music(score), "4e5+g5+a5");  // another pitch is shown as it was entered
    EXPECT_EQ(support::lost_records(), "");
    TGRAF frame;
    frame.fetch_GHFRAME(1, 1, 0);
    EXPECT_TRUE(frame.FindFirstSelectedEntry()->GetNoteSelected(1));
}

TEST(Notes, BeamsStartWithTheBeatsOfTheMetre) {
    const std::tuple<const char*, const char*, const char*> kCases[] = {
        {"4/4", "8c5 8d5 8e5 8f5 8g5 8a5 8b5 8c6", "x...x..."},
        {"4/4", "8c5 8d5 4e5 8g5 8a5 8b5 8c6", "x.xx..."},
        {"3/4", "8c5 8d5 8e5 8f5 8g5 8a5", "x.x.x."},
        {"6/8", "8c5 8d5 8e5 8f5 8g5 8a5", "x..x.."},
        {"2/4", "3:2/8(8c5 g8e5 8d5 8e5) 16f5 8f5 16f5", "x...x.."},
        {"2/4", "4c6 {8c5 8d5} 4c6 {8e5 8d5}", "xx.xx."},
    };
    for (const auto& [metre, music, beams] : kCases) {
        const Score score(std::string(metre) + " C\ntreble: " + music);
        std::string starts;
        edit(1, 1, [&](TGRAF& frame) {
            for (int16_t i = 0; i < frame.CountEntries(); ++i)
                starts += frame.entry(i)->flags & kBeamStart ? 'x' : '.';
        });
        EXPECT_EQ(starts, beams) << music;
    }
}

TEST(Notes, AccidentalsShowWhereAToneChanges) {
    const std::tuple<const char*, const char*, const char*> kCases[] = {
        {"G", "4f#5 4f5 4f5 4f#5", ".x.x"},
        {"G", "4f5 4f4 4f#4 4f5", "xxx."},    // each octave has its own
        {"C", "4~c#5 4c#5 4c5 4c5", ".xx."},  // a tied note says nothing to those after it
        {"C", "8c#5+d5 {4f#4} 8c5+db5 4f#4", "x.xxx."},
    };
    for (const auto& [key, music, accidentals] : kCases) {
        const Score score(std::string("4/4 ") + key + "\ntreble: " + music);
        std::string shown;
        edit(1, 1, [&](TGRAF& frame) {
            frame.harm_const(1, 1, false, nullptr, true);
            for (const TENTRY& entry : frame.entries)
                for (int n = 0; n < entry.numNotes; ++n)
                    shown += entry.notes[n].has(kAccidentalShown) ? 'x' : '.';
        });
        EXPECT_EQ(shown, accidentals) << music;
    }
}

TEST(Notes, SecondsStandOnBothSidesOfTheStem) {
    // For each note: left of a down stem, right of an up stem, or both.
    const std::pair<const char*, const char*> kCases[] = {
        {"4c5+d5", "lr"},     {"4c5+d5+e5", ".b."}, {"4c5+d5+e5+f5", "lrlr"}, {"4c5+c#5", "lr"},
        {"4c5+e5+f5", ".lr"}, {"4f5+e5+c5", ".lr"}, {"4c5+d5+f5+g5", "lrlr"},
    };
    for (const auto& [chord, sides] : kCases) {
        const Score score(std::string("4/4 C\ntreble: ") + chord);
        TGRAF frame;
        frame.fetch_GHFRAME(1, 1, 0);
        frame.tgf_resec(GlobalKey_CMajor());
        std::string found;
        for (int n = 0; n < frame.entry(0)->numNotes; ++n) {
            const ENOTE& note = frame.entry(0)->notes[n];
            found += ".lrb"[note.has(kLeftOfDownStem) + 2 * note.has(kRightOfUpStem)];
        }
        EXPECT_EQ(found, sides) << chord;
    }
}

TEST(Notes, LayersFixTheirStemsAndRests) {
    const Score score("4/4 C\ntreble: 4c5 4r\n  layer 2: 4c5 4r");
    LayerAttributesList layers;
    layers.layers[1].layerFlags = kLayerFixesStems | kLayerFixesRests | kLayerOnlyWithOthers;
    layers.layers[1].restOffset = -6;
    const STAFFSPEC definition(1, 1, 0);
    for (const bool alone : {false, true}) {
        TGRAF frame;
        GFHOLD cell;
        frame.fetch_GHFRAME(1, 1, 1, false, &cell);
        if (alone) cell.frames[0] = 0;
        frame.ApplyLayerAttributes(1, 1, 1, 0, TGRAF::kWholeFrame, definition, cell, layers, EKeySig(),
                                   false);
        EXPECT_EQ((frame.entry(0)->flags & (kStemFrozen | kStemUp)) == kStemFrozen, !alone);
        EXPECT_EQ((frame.entry(1)->flags & kFloatingRest) == 0, !alone);
        if (alone) continue;
        EXPECT_EQ(pitch_step(frame.entry(1)->notes[0].tcd), 0);  // c4 lies six half spaces below the middle
    }
}

TEST(Notes, AMirrorShowsTheNotesThatItsListNames) {
    const Score score("4/4 C\ntreble: 4c5+e5 4d5+f5 2g5");
    TGRAF frame;
    const uint16_t number = frame.fetch_GHFRAME(1, 1, 0);
    FRAMEATTS attributes;
    attributes.noteList = 3;
    attributes.Save(number);
    for (int16_t i = 0; i < 2; ++i) {
        DETAILBLOCK record;
        record.words[0] = uint16_t(frame.entry(i)->entnum);
        record.words[2] = uint16_t(frame.entry(i)->notes[i].id());
        CreateDetail(kMirrorNotesTag, number, 3, &record);
    }
    const std::string before = support::all_records();
    frame.ApplyFrameAttributes(number, 1, 1, TIMESIG(), EKeySig(), false);
    EXPECT_EQ(frame.entry(0)->numNotes, 1);
    EXPECT_EQ(pitch_step(frame.entry(0)->notes[0].tcd), 7);
    EXPECT_EQ(pitch_step(frame.entry(1)->notes[0].tcd), 10);
    EXPECT_TRUE(frame.entry(2)->is_rest());
    EXPECT_EQ(support::all_records(), before);
}

// Random music with tuplets in both voices, cut again and again: it keeps its length, and what is stored
// hangs together.
TEST(Notes, RandomCutsLoseNothing) {
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    for (uint32_t seed = 1; std::chrono::steady_clock::now() < end; ++seed) {
        std::mt19937 random(seed);
        const auto pick = [&](std::initializer_list<const char*> texts) {
            return std::string(texts.begin()[random() % texts.size()]);
        };
        std::string music;
        for (int i = 0; i < 2; ++i) {
            const std::string half = pick({"2c5", "4c5+e5 4d5~", "4.c5 8d5", "3:2/4(4c5 4d5 4e5)", "g8b4 2r",
                                           "5:4/8(8c5 4d5 8r 8e5)", "3:2/4(3:2/8(8c5 8d5 8e5) 2f5)"});
            const size_t first = half.find(' ');
            const std::string second = pick({"", "", "2a4", "3:2/4(4a4 2b4)", "4a4 4b4", "8a4"});
            const bool launches = !second.empty() && half.find_first_of("(g") == half.npos;
            music += half.substr(0, first) + (launches ? " {" + second + "} " : " ") +
                     (first == half.npos ? "" : half.substr(first + 1) + " ");
        }
        const std::string text = "4/4 C |\ntreble: " + music;
        SCOPED_TRACE("seed " + std::to_string(seed) + ", " + text);
        const Score score(text);
        TGRAF frame;
        frame.fetch_GHFRAME(1, 1, 0);
        const ODU length = frame.CalcTotalElapsedDuration();
        for (int i = 0; i < 3; ++i) {
            const ODU position = ODU(int(random() % 128) * 32);
            const bool tie = random() % 2;
            SCOPED_TRACE("cut at " + std::to_string(position.value) + ": " + score.text());
            edit(1, 1, [&](TGRAF& cut) {
                const int16_t second = cut.SplitTGF(position, tie, false, 0, true);
                for (int16_t n = 0; n < second; ++n)
                    ASSERT_LE(cut.entry(n)->end(), position + 1) << score.text();
            });
            frame.fetch_GHFRAME(1, 1, 0);
            ASSERT_EQ(frame.CalcTotalElapsedDuration(), length) << score.text();
            ASSERT_EQ(support::lost_records(), "");
        }
    }
}

}  // namespace
