#include "engine/score/marks/chords.h"
#include "engine/files/conversion/playback/chord_steps.h"
#include "engine/score/chords/fret_group.h"
#include "files/conversion/old_records.h"

namespace {

using ConversionOfChords = ConversionActs;

#define FONTS_BEFORE_FRETBOARDS               \
    "option 38: 0 0 0 0 0 0 0 0 0 0 0 0 0 0 " \
    "0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 "
constexpr char kStandardFont[] =
    FONTS_BEFORE_FRETBOARDS "5 24 0\nother 144 5: 0x1000 0 0 0 0 0 \"Quillet Fretboards\"\n";
constexpr char kOwnFont[] = FONTS_BEFORE_FRETBOARDS "5 24 0\nother 144 5: 0x1000 0 0 0 0 0 \"Grips\"\n";

TEST_F(ConversionOfChords, OfReleaseThree) {
    const ActCase cases[] = {
        {"roots and basses", ConvertChords_3_6,
         "detail 1079 0 5: 0x3123 0xF045 7 8 9\ndetail 1047 4660 3967: 0xF021 0x1001 1 2 3\n"
         "other 141 4: 0x5021 0x1001 3 4 5 6",
         "detail 1079 0 5: 0x2123 0x0045 7 8 9\ndetail 1047 532 3935: 0x2021 0x0001 1 2 3\n"
         "other 141 4: 0x2021 1 3 4 5 6 0x2000 0 0 0 0 0 0x2000 0 0 0 0 0 0x2000 0 0 0 0 0 0x2000 0 0 0 0 0 "
         "&\n"
         "0x2000 0 0 0 0 0 0x2000 0 0 0 0 0 0x2000 0 0 0 0 0 0x2000 0 0 0 0 0"},
        {"learned ones", ConvertLearnedChords_TmxR7b8, "detail 1047 5 6: 1 2 3 4 5 6 7 8 9 10",
         "detail 1047 5 6: 1 2 3 4 0 6 7 8 9 0"},
        {"fretted instruments", ConvertFretInst_TmxR8v2,
         "other 149 1: 5 6 20 2 7 0 \"Oud\" 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 60 55",
         "other 149 1: 0 0 20 2 0 0 \"Oud\" 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 60 55"},
    };
    expect(cases);
}

TEST_F(ConversionOfChords, GivesThemDiagrams) {
    const std::string options = "option 55: 1 2 0 4 5 6\n",
                      chord = "detail 1031 0 1: 0x60E0 0 0 5 -30 3 10 0 0x8003 0x00C5\n",
                      standard = kStandardFont + options + chord, own = kOwnFont + options + chord;
    const std::string with_diagrams = std::string(kStandardFont) +
                                      "option 55: 1 2 0 4 5 6 1 1 0 10 11307 0\n"
                                      "detail 1031 0 1: 0x60E0 0 0 17 -30 15 78 1 0 0x0080";
    const std::string with_characters = std::string(kOwnFont) +
                                        "option 55: 1 2 0 4 5 6 1 1 1 15 16960 0\n"
                                        "detail 1031 0 1: 0x60E0 0 0 17 -30 15 10 1 0x8000 0x0080";
    const std::string copied = std::string(kOwnFont) +
                               "option 55: 1 2 0 4 5 6 1 1 1 15 16960 0\n"
                               "detail 1031 0 1: 0x60E0 0 0 5 -30 3 10 1 0x8000 0x0080";
    const ActCase cases[] = {
        {"in place of the usual font", ConvertChords_TmxR6, standard.c_str(), with_diagrams.c_str(),
         of_file(0x05000010)},
        {"but no other font", ConvertChords_TmxR6, own.c_str(), with_characters.c_str(), of_file(0x05000010)},
        {"chords of release 3 have their distance", ConvertChords_TmxR6, own.c_str(), copied.c_str(),
         of_file(0x03500000)},
    };
    expect(cases);
}

// A chord on C without a suffix, for which the document names a character.
TEST_F(ConversionOfChords, DrawsTheGripOfTheirCharacter) {
    load_records(std::string(kStandardFont) +
                 "option 55: 1 2 2 4 5 6\ndetail 1031 0 1: 0x60E0 0 0 5 -30 3 10 0 0 0\n"
                 "detail 1034 60 0: 7 60\nother 140 7: 67 0 0 5 0 0");
    run(ConvertChords_TmxR6, of_file(0x05000010));
    KCFretGroup major;
    ASSERT_TRUE(major.LoadFretGroup(kMajorFretGroups, 0, true));
    EXPECT_FALSE(major.board(KCFretGroup::kBoardOfC).cells.empty());
}

}  // namespace
