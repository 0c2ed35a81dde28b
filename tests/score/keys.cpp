#include <gmock/gmock.h>

#include "engine/records/clef_chart.h"
#include "engine/records/measure_data.h"
#include "engine/score/key.h"
#include "engine/score/pitch.h"
#include "engine/score/staff.h"
#include "support/score_text.h"

namespace {

using testing::ElementsAre;

std::vector<uint16_t> all_keys() {
    std::vector<uint16_t> keys;
    for (const KeyMode mode : {kMajor, kMinor})
        for (int accidentals = -7; accidentals <= 7; ++accidentals)
            keys.push_back(linear_key(mode, accidentals));
    return keys;
}

TEST(Keys, StepsFromTheTonicSoundTheScale) {
    constexpr int kScales[2][8] = {{0, 2, 4, 5, 7, 9, 11, 12}, {0, 2, 3, 5, 7, 8, 10, 12}};
    for (const uint16_t value : all_keys()) {
        const EKeySig key(value);
        // A fifth up for each sharp.
        const int tonic = 7 * key_accidentals(value) + (key_mode(value) == kMinor ? 9 : 0);
        EXPECT_EQ((key.ConvertTcdAmtToMIDIKeyNumber(0, 0) - tonic) % 12, 0) << value;
        for (int step = 0; step < 8; ++step)
            EXPECT_EQ(key.ConvertTcdAmtToMIDIKeyNumber(step, 0) - key.ConvertTcdAmtToMIDIKeyNumber(0, 0),
                      kScales[key_mode(value)][step])
                << value;
    }
    // B4 in C, G and F major.
    const std::tuple<int, int, int> kB4[] = {{0, 6, 0}, {1, 2, 0}, {-1, 3, 1}};
    for (const auto& [accidentals, step, alteration] : kB4)
        EXPECT_EQ(EKeySig(linear_key(kMajor, accidentals)).ConvertTcdAmtToMIDIKeyNumber(step, alteration),
                  71);
}

TEST(Keys, ARespelledNoteSoundsTheSame) {
    for (const uint16_t value : all_keys()) {
        const EKeySig key(value);
        for (int step = -8; step <= 8; ++step)
            for (int alteration = -2; alteration <= 2; ++alteration) {
                ENOTE note{pitch_code(step, alteration), kNoteInUse};
                enharmonic(note, key);
                EXPECT_EQ(key.ConvertNoteToMIDIKeyNumber(note, FETCH_TCD_PARAMS()),
                          key.ConvertTcdAmtToMIDIKeyNumber(step, alteration))
                    << value << ' ' << step << ' ' << alteration;
            }
    }
}

TEST(Keys, SignsStandWhereEachClefHasThem) {
    const auto places = [](int accidentals, Clef clef) {
        const EKeySig key(linear_key(kMajor, accidentals));
        std::vector<int> rows;
        for (int i = 0; i < key.CountKeyAccidentals(); ++i)
            rows.push_back(key.GetKeyAccidentalPosition(i, clef));
        return rows;
    };
    EXPECT_THAT(places(7, kTrebleClef), ElementsAre(0, -3, 1, -2, -5, -1, -4));
    EXPECT_THAT(places(7, kBassClef), ElementsAre(-2, -5, -1, -4, -7, -3, -6));
    EXPECT_THAT(places(4, kAltoClef), ElementsAre(-1, -4, 0, -3));
    EXPECT_THAT(places(4, kTenorClef), ElementsAre(-6, -2, -5, -1));
    EXPECT_THAT(places(-3, kTrebleClef), ElementsAre(-4, -1, -5));
    EXPECT_THAT(places(-3, kBassClef), ElementsAre(-6, -3, -7));
}

TEST(Keys, ATransposingStaffShowsAKeyThatItsNotesFit) {
    const support::Score score("4/4 C\ntreble:");
    const std::tuple<int, int> kInstruments[] = {{1, 2}, {5, 3}, {4, 1}, {-1, -2}, {8, 2}, {2, -3}};
    for (const auto& [steps, change] : kInstruments) {
        STAFFSPEC staff(1);
        staff.transposition = STAFF_TRANSPOSITION::by_key(steps, change);
        for (const uint16_t value : all_keys()) {
            MeasSpecData measure;
            measure.key = value;
            int16_t interval;
            const uint16_t shown = GetKeySig(1, 1, true, &interval, &measure, &staff);
            EXPECT_LE(std::abs(key_accidentals(shown)), 7);
            EXPECT_EQ((GetToneCenter(shown) - GetToneCenter(value) - interval) % 7, 0)
                << steps << ' ' << value;
            EXPECT_EQ(GetKeySig(1, 1, false, nullptr, &measure, &staff), value);
        }
    }
}

}  // namespace
