#include "engine/engraving/items/chord_text.h"

#include <gmock/gmock.h>

#include <random>

#include "engine/score/chords/chord_keys.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/marks/chords.h"
#include "engine/score/pitch/key.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/message_box.h"
#include "engine/utility/scoped_value.h"
#include "platform/windows/alerts.h"
#include "support/score_text.h"

namespace {

class ChordText : public testing::Test {
protected:
    static std::string text_of(const ChordAssign& chord, const EKeySig& key) {
        std::string text;
        EXPECT_TRUE(ChordToChordString(chord, text, false, key));
        return text;
    }

    const support::Score score_{"4/4 C |\ntreble: 4c5[C7] 4c5[Cm7] 2c5[Cm7\xBF]"};
    const StValue<bool> as_typed_{UseSimpleChordSpelling, false};
};

TEST_F(ChordText, EveryRootAndBassComesBackInEveryKey) {
    std::vector<std::pair<std::string, int>> tones;
    for (const auto& [letter, semitone] :
         {std::pair('C', 0), {'D', 2}, {'E', 4}, {'F', 5}, {'G', 7}, {'A', 9}, {'B', 11}})
        for (int sharps = -2; sharps <= 2; ++sharps)
            tones.emplace_back(letter + std::string(size_t(std::abs(sharps)), sharps < 0 ? 'b' : '#'),
                               (semitone + sharps + 12) % 12);
    for (int sharps = -7; sharps <= 7; ++sharps) {
        const EKeySig key(linear_key(kMajor, sharps));
        for (const auto& [root, root_tone] : tones)
            for (const auto& [bass, bass_tone] : tones) {
                ChordAssign chord;
                const std::string text = root + "7/" + bass;
                ASSERT_EQ(ChordStringToChord(chord, nullptr, text, key), kChordRead);
                ASSERT_EQ(text_of(chord, key), text) << sharps;
                ASSERT_EQ(GetChordKeyNumber(chord, key) % 12, root_tone) << text << sharps;
                ASSERT_EQ(GetAltBassKeyNumber(chord, key) % 12, bass_tone) << text << sharps;
            }
    }
}

TEST_F(ChordText, IsReadInAllItsForms) {
    for (int i = 0; i < 2; ++i) KCFretGroup().SaveFretGroup(1, -1);
    const struct {
        std::string typed, shown;
        ChordTextResult result = kChordRead;
        int start = -1, end = -1, group = 0;
    } cases[] = {
        {" \t", "", kNoChordText},
        {"bb", "bb"},
        {"am7/G", "am7/G", kChordRead, 1, 3},
        {" C , 7 G", "C7/G", kChordRead, 5, 6},
        {"F#_a", "F#_a"},
        {"D | Eb and more", "D|Eb"},
        {"#7", "7", kChordRead, 1, 2},
        {"Cm7%", "Cm7\xBF", kChordRead, 1, 4},
        {"C:2", "Cm7", kChordRead, 1, 3},
        {"C:4", "C", kChordRead, 1, 3},
        {"C7:F9", "C7", kChordRead, 1, 5, 1},
        {"CM7/E", "C/E", kChordSuffixUnknown, 1, 3},
        {"\xE9\xA0", "", kChordSuffixUnknown, 0, 2},
        {"C" + std::string(500, '7'), "C", kChordSuffixUnknown, 1, 501},
    };
    for (const auto& c : cases) {
        ChordAssign chord;
        int16_t start, end;
        EXPECT_EQ(ChordStringToChord(chord, nullptr, c.typed, EKeySig(), &start, &end), c.result) << c.typed;
        EXPECT_EQ(text_of(chord, EKeySig()), c.shown);
        EXPECT_EQ(std::tuple(start, end, chord.GetFretGroupInci()), std::tuple(c.start, c.end, c.group))
            << c.typed;
    }

    ChordAssign chord;
    const platform::AlertRecorder person({kNoButtonAnswer});
    EXPECT_EQ(ChordStringToChord(chord, nullptr, "C13", EKeySig(), nullptr, nullptr, true),
              kChordSuffixUnknown);
    EXPECT_EQ(person.alerts.size(), 1u);
}

TEST_F(ChordText, OfRandomBytesHarmsNothing) {
    std::mt19937 random(31);
    const std::string_view telling = "Cb#:f9/_|, %";
    for (int i = 0; i < 3000; ++i) {
        std::string text(i % 500 ? random() % 40 : 70'000, 0), shown;
        for (char& c : text) c = random() % 4 ? telling[random() % telling.size()] : char(random() | 1);
        ChordAssign chord;
        ChordStringToChord(chord, nullptr, text, EKeySig());
        ChordToChordString(chord, shown, true, EKeySig());
        ASSERT_LE(chord.suffix, 3) << text;
    }
}

}  // namespace
