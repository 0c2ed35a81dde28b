#include <gmock/gmock.h>

#include "engine/records/clef_chart.h"
#include "engine/records/measure_data.h"
#include "engine/records/tags.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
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
    EXPECT_THAT(places(-7, kMezzoSopranoClef), ElementsAre(-7, -4, -8, -5, -9, -6, -3));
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

TEST(Keys, ADocumentCanDefineItsOwn) {
    const support::Score score("4/4 C");
    // Dorian: the tonic is a step above that of major.
    const uint16_t dorian = EKeySig::GetNewLinearKey();
    EXPECT_EQ(dorian, 2);
    const int16_t format[6] = {12, 7};
    SaveOther(kKeyFormatTag, dorian, 0, &format);
    int16_t tonics[12];
    for (int flats = 0; flats < 2; ++flats) {
        for (int i = 0; i < 12; ++i) tonics[i] = int16_t((1 + (flats ? 3 : 4) * i) % 7);
        SaveArrayToOthers(flats ? kKeyFlatTonicsTag : kKeySharpTonicsTag, dorian, 0, tonics, sizeof tonics);
    }
    const auto scale = [](uint16_t value) {
        const EKeySig key(value);
        std::vector<int> keys;
        for (int step = 0; step <= key.scaleTones; ++step)
            keys.push_back(key.ConvertTcdAmtToMIDIKeyNumber(step, 0));
        return keys;
    };
    EXPECT_THAT(scale(linear_key(dorian, 0)), ElementsAre(62, 64, 65, 67, 69, 71, 72, 74));
    EXPECT_THAT(scale(linear_key(dorian, -1)), ElementsAre(67, 69, 70, 72, 74, 76, 77, 79));
    EXPECT_EQ(WrapKey(linear_key(dorian, 8)), linear_key(dorian, -4));
    const int16_t nineteen[6] = {19, 7};
    SaveOther(kKeyFormatTag, 3, 0, &nineteen);
    std::vector<uint32_t> fine(19);
    for (const int step : {0, 3, 6, 8, 11, 14, 17}) fine[step] = kMapScaleTone;
    SaveArrayToOthers(kKeyMapTag, 3, 0, fine.data(), fine.size() * 4);
    EXPECT_EQ(WrapKey(linear_key(3, 13)), linear_key(3, -6)) << "its circle of fifths is longer";
    EXPECT_EQ(WrapKey(linear_key(3, 8)), linear_key(3, 8)) << "and has no simpler name for this";

    // Whole tones, with a signature of one sharp and one flat.
    const uint16_t whole_tones = EKeySig::GetNewNonLinearKey();
    EXPECT_EQ(whole_tones, kNonLinearKey);
    const int16_t six[6] = {12, 6};
    SaveOther(kKeyFormatTag, whole_tones, 0, &six);
    std::vector<uint32_t> map(12);
    for (uint32_t i = 0; i < 6; ++i) map[2 * i] = kMapScaleTone | i;
    SaveArrayToOthers(kKeyMapTag, whole_tones, 0, map.data(), 48);
    EXPECT_THAT(scale(whole_tones), ElementsAre(60, 62, 64, 66, 68, 70, 72));
    const int16_t letters[6] = {3, 1}, amounts[6] = {1, -1};
    SaveOther(kKeySharpOrderTag, whole_tones, 0, &letters);
    SaveOther(kKeySharpAmountsTag, whole_tones, 0, &amounts);
    EXPECT_THAT(scale(whole_tones), ElementsAre(60, 61, 64, 67, 68, 70, 72));
    EXPECT_EQ(EKeySig(whole_tones).CountKeyAccidentals(), 2);

    // Nonsense counts as major.
    const int16_t broken[6] = {500, -3};
    SaveOther(kKeyFormatTag, whole_tones, 0, &broken);
    EXPECT_THAT(scale(whole_tones), ElementsAre(60, 62, 64, 65, 67, 69, 71, 72));
    EXPECT_THAT(scale(linear_key(9, 1)), ElementsAre(67, 69, 71, 72, 74, 76, 78, 79));
}

TEST(Keys, AStaffStartsItsOwnKeysAndMetresWithThoseOfTheScore) {
    const support::Score score("4/4 C | | 3/4 E |\ntreble:");
    STAFFSPEC staff(1);
    staff.staffOptions |= kStaffHasOwnKey;
    staff.SaveStaffSpec(1);
    UpdateFloatKeyAndTimeRecords(1, 1, kToTheEnd);
    FLOATS own;
    EXPECT_TRUE(own.Load(1, 3));
    EXPECT_EQ(own.key, 4);
    EXPECT_EQ(GetKeySig(1, 4), 4);
    EXPECT_EQ(TIMESIG(1, 3).CalcTotalDuration(), 3072) << "the metre still follows the measure";
    MSPEC measure(3);
    measure.key = 0;
    measure.SaveMSPEC();
    EXPECT_EQ(GetKeySig(1, 3), 4);
    staff.staffOptions &= ~kStaffHasOwnKey;
    staff.SaveStaffSpec(1);
    UpdateFloatKeyAndTimeRecords(1, 1, kToTheEnd);
    EXPECT_FALSE(FLOATS::Exist(1, 3));
}

}  // namespace
