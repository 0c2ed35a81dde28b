#include <gmock/gmock.h>

#include <map>
#include <random>
#include <set>

#include "drawn_score.h"
#include "engine/records/entry_flags.h"
#include "engine/store/tables/entries.h"

// What the layers and voices of a staff do for each other.

namespace {

bool has_sign(const NOTEREPORT& note) { return !IsEmpty(note.accidental); }

// Of each note, layer by layer: 1 with a sign.
std::string signs(const DrawnScore& drawn) {
    std::string found;
    for (const ENTREPORT& entry : drawn.measure(1).entries)
        for (const NOTEREPORT& note : entry.notes) found += has_sign(note) ? '1' : '0';
    return found;
}

TEST(Layers, ShareTheirAccidentals) {
    const std::pair<std::string, std::string> cases[] = {
        {"4f#4 4a4 2c5\nlayer 2: 2d4 2f4", "10001"},
        {"2a4 2f4\nlayer 2: 2f#4 2d4", "0110"},
        {"4f#4 4a4 2f#4\nlayer 2: 4d4 4f4 2d4", "101010"},  // again, behind the other's natural
        {"2f#4 2a4\nlayer 2: 2d4 2f#4", "1001"},            // none is taken away
        {"2f#4 2a4\nlayer 2: 2d4 2f5", "1000"},             // another octave
        {"2f#4 2f4\nlayer 2: 2f4 2d4", "1110"},             // in doubt behind two at once
        {"2a4 2f4\nlayer 2: 2d4 g8f#4 2d4", "01010"},
        {"1f4\nlayer 2: 2d4 2f#4", "001"},
    };
    for (const auto& [music, expected] : cases)
        EXPECT_EQ(signs(DrawnScore("4/4\ntreble: " + music)), expected) << music;

    const DrawnScore two("4/4\ntreble: 2f#4\nlayer 2: 2f4");
    EXPECT_GE(two.notes(1).left, two.notes(0).right - 6);
    EXPECT_LE(two.entry(0).notes[0].accidental.right, two.entry(1).notes[0].accidental.left);
}

TEST(Layers, LeaveASignThatWasHiddenByHand) {
    DrawnScore drawn("4/4\ntreble: 2f#4 2a4\nlayer 2: 2d4 2f4");
    HENTRY entry(drawn.entry(3).entnum);
    entry.notes[0].set(kAccidentalFrozen, true);
    entry.SaveEntry();
    drawn.draw();
    EXPECT_EQ(signs(drawn), "1000");
}

std::string random_layer(std::mt19937& random, int measures) {
    std::string text, tied;
    for (int m = 0; m < measures; ++m, text += " |")
        for (int left = 8, eighths; left; left -= eighths) {
            eighths = std::min(1 << random() % 3, left & -left);
            const std::string length = ' ' + std::to_string(8 / eighths);
            if (tied.empty() && random() % 8 == 0) {
                text += length + 'r';
                continue;
            }
            const std::string accidentals[] = {"", "", "#", "b"};
            const std::string pitch =
                tied.empty() ? "fg"[random() % 2] + accidentals[random() % 4] + '4' : tied;
            text += length + (tied.empty() ? "" : "~") + pitch;
            tied = random() % 6 == 0 ? pitch : "";
            if (!tied.empty()) text += '~';
        }
    return text;
}

// The reader knows the key, the ties and the signs. Heads that start together on a line may share a sign.
TEST(Layers, AreReadRightlyByTheirSigns) {
    constexpr int kMeasures = 8, kInDoubt = 99;
    std::mt19937 random(16);
    for (int round = 0; round < 6; ++round) {
        std::string text = (round % 2 ? "4/4 G" : "4/4") + std::string(kMeasures - 1, '|');
        text += "\ntreble:" + random_layer(random, kMeasures);
        for (int layer = 2; layer <= 2 + round / 2; ++layer)
            text += "\nlayer " + std::to_string(layer) + ':' + random_layer(random, kMeasures);
        const DrawnScore drawn(text);
        for (int16_t m = 1; m <= kMeasures; ++m) {
            std::map<std::pair<int, ODU>, std::vector<const NOTEREPORT*>> moments;
            for (const ENTREPORT& entry : drawn.measure(m).entries)
                for (const NOTEREPORT& note : entry.notes)
                    moments[{pitch_step(note.note.tcd), entry.elapsed}].push_back(&note);
            std::map<int, int> in_force;  // by step, against the key
            for (const auto& [moment, notes] : moments) {
                std::set<int> said;
                for (const NOTEREPORT* note : notes)
                    if (has_sign(*note)) said.insert(pitch_alteration(note->note.tcd));
                int& known = in_force[moment.first];
                if (!said.empty()) known = said.size() == 1 ? *said.begin() : kInDoubt;
                for (const NOTEREPORT* note : notes) {
                    const int stored = pitch_alteration(note->note.tcd);
                    EXPECT_TRUE(note->note.has(kTieEnd) || said.contains(stored) || known == stored)
                        << "measure " << m << " at " << moment.second.value << " of\n"
                        << text;
                }
            }
        }
    }
}

TEST(Layers, KeepTheirRestsOffEachOthersNotes) {
    // Of the only rest that shows, over the top line.
    const auto rest_height = [](const std::string& music) {
        const DrawnScore drawn("3/4\nbass: " + music);
        for (const ENTREPORT& entry : drawn.measure(1).entries)
            if (!(entry.entryFlags & (kNoteEntry | kIgnoredEntry)))
                return GetRectOVPU(entry.bounds).top - drawn.cell().topLine;
        return OVPU::max();
    };
    const struct {
        std::string music, clear;
        int spaces;  // higher than in the music where it is clear
    } cases[] = {
        {"4e4 4d4 4r\nlayer 2: 2g3 4b3", "4e4 4d4 4r\nlayer 2: 2g3 4c3", 2},
        {"4e4 4d4 4r\nlayer 2: 2.b3", "4e4 4d4 4r\nlayer 2: 2g3 4c3", 0},  // the note is over by then
        {"2c3 4g2\nlayer 2: 2e2 4r", "2c3 4g3\nlayer 2: 2e2 4r", -2},
        {"4e4 4d4 4r\nlayer 2: 2g3 4g#3", "4e4 4d4 4r\nlayer 2: 2g3 4g3", 1},  // for the sign
        {"4e4 4d4 4r\nlayer 2: 2g3 4s", "4e4 4d4 4r", 0},                      // beside silence
        {"4r 2e4\nlayer 3: 2.b3", "4r 2e4", 7},                                // over the stem
        {"1r\nlayer 2: 4c3 4e4 4c3", "1r\nlayer 2: 4c3 4c3 4c3", 2},           // in the middle of the measure
    };
    for (const auto& c : cases)
        EXPECT_EQ(rest_height(c.music) - rest_height(c.clear), c.spaces * kStaffSpace) << c.music;
}

}  // namespace
