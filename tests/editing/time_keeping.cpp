// Whatever is taken out of random music, all other notes sound as before, at their time, with what they had.
#include <chrono>
#include <random>

#include "app/editing/clearing.h"
#include "app/editing/measures/measures.h"
#include "editing/edited_score.h"
#include "engine/score/asks.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/pitch.h"
#include "support/support.h"

namespace {

constexpr int kMeasures = 5;

// From the start of the score.
int time_of(int measure, ODU position) {
    int time = std::min(position, MSPEC(int16_t(measure)).GetMeasureDuration()).value;
    while (--measure > 0) time += MSPEC(int16_t(measure)).GetMeasureDuration().value;
    return time;
}

struct Struck {
    int time;
    std::string what;
};

std::vector<Struck> struck_notes() {
    std::vector<Struck> notes;
    for (int16_t layer = 0; layer < kLayers; ++layer)
        ChangeFrames(
            region(1, 2, 1, 0, CountMeasures(), kEnd), layer, [&](TGRAF& frame, const FramePlace& at) {
                EXPECT_TRUE(frame.CheckDurationsLegal());
                const EKeySig key(at.staff, at.measure);
                for (const TENTRY& entry : frame.entries)
                    for (int n = 0; entry.is_note() && n < entry.numNotes; ++n) {
                        if (entry.notes[n].has(kTieEnd)) continue;
                        testing::Message what;
                        what << "staff " << at.staff << " layer " << layer << " key "
                             << key.ConvertNoteToMIDIKeyNumber(entry.notes[n], FETCH_TCD_PARAMS()) << " clef "
                             << GetCurrentClef(at.staff, at.measure, entry.elldur) << " with "
                             << (entry.flags & (kGraceNote | kHasChords | kHasLyrics | kHasArticulations));
                        notes.push_back({time_of(at.measure, entry.elldur), what.GetString()});
                    }
                return false;
            });
    return notes;
}

class RandomMusic {
public:
    explicit RandomMusic(unsigned seed) : random_(seed) {}
    int upto(int n) { return int(random_() % unsigned(n)); }

    std::string score(bool pickup) {
        std::string text;
        for (int m = 0; m < kMeasures; ++m) {
            beats_[m] = m == 0 || !upto(3) ? 2 + upto(4) : beats_[m - 1];
            text += (m ? " | " : "") + std::to_string(beats_[m]) + "/4 " + (upto(3) ? "D" : "Fm");
        }
        if (pickup) beats_[0] = 1;
        text += "\ntreble: " + line();
        text += "\n  verse 1: a- b- c _ d e- f _ _ g";
        text += "\n  layer 2: " + line();
        return text + "\nbass: " + line(true);
    }

private:
    // Each x becomes a pitch.
    std::string line(bool with_clefs = false) {
        const std::pair<int, std::string> kFigures[] = {
            {1, "4x"},      {1, "4r"},       {1, "8x. 8x"},     {1, "g8x 4x[G7]"}, {1, "3:2/8(8x 8x 8x)"},
            {1, "8.x 16x"}, {2, "2g5+b5>"},  {2, "2x {4x 4x}"}, {2, "8x 4x 8x"},   {2, "3:2/4(4x 4r 4x)"},
            {3, "2.x"},     {2, "4a4~ 4~a4"}};
        const char* kPitches[] = {"c4", "d4", "f#4", "bb4", "e5"};
        std::string text;
        for (int m = 0; m < kMeasures; ++m, text += m < kMeasures ? "| " : "") {
            const int kind = upto(6);
            if (kind == 0 && beats_[m] > 1) text += "1r ";
            for (int left = beats_[m]; kind > 1 && left > 0;) {
                const auto& [beats, figure] = kFigures[upto(std::size(kFigures))];
                if (beats > left) continue;
                left -= beats;
                if (with_clefs && !upto(5)) text += upto(2) ? "alto " : "treble ";
                for (const char c : figure + ' ') text += c == 'x' ? kPitches[upto(5)] : std::string(1, c);
            }
        }
        return text;
    }

    std::mt19937 random_;
    int beats_[kMeasures];
};

TEST(TimeKeeping, HoldsAroundWhatIsDeletedOrCleared) {
    const auto until = std::chrono::steady_clock::now() + support::soak_time();
    for (unsigned seed = 0; (seed < 40 || std::chrono::steady_clock::now() < until) && !HasFailure();
         ++seed) {
        RandomMusic random(seed);
        const bool pickup = !random.upto(4), deletes = random.upto(3);
        const EditedScore score(random.score(pickup));
        SetPickup(pickup ? 1024 : 0);
        const auto point = [&](int16_t measure) {
            const ODU start = GetMeasureStart(measure), room = MSPEC(measure).GetMeasureDuration() - start;
            return (start + ODU(random.upto(room.value / 512) * 512)).value;
        };
        const auto first = int16_t(1 + random.upto(3)), last = int16_t(first + random.upto(3));
        const int from = random.upto(3) ? point(first) : GetMeasureStart(first).value;
        const int to = random.upto(3) ? std::max(point(last), first == last ? from : 0) + 511 : kEnd;
        const TMXREGION selected = region(1, 2, first, from, last, to);
        SCOPED_TRACE(testing::Message() << "seed " << seed << (deletes ? " deletes " : " clears ") << first
                                        << ':' << from << '-' << last << ':' << to << '\n'
                                        << score.text());

        const std::vector<Struck> before = struck_notes();
        const int start = time_of(first, ODU(from)), end = time_of(last, ODU(to == kEnd ? to : to + 1));
        const int lead = GetMeasureStart(1).value;
        const std::string result = score.after([&] {
            EXPECT_TRUE(deletes ? MMDeleteRegion(selected, false)
                                : MMEraseRegion(selected, Gap::kRests, true));
        });
        const int closed = deletes ? end - start + lead - GetMeasureStart(1).value : 0;

        std::vector<Struck> now = struck_notes();
        for (const Struck& note : before) {
            if (note.time + 2 >= start && note.time + 2 < end) continue;
            const int time = note.time < start ? note.time : note.time - closed;
            const auto found = std::ranges::find_if(now, [&](const Struck& other) {
                return other.what == note.what && std::abs(other.time - time) <= 2;
            });
            ASSERT_NE(found, now.end()) << note.what << " is missing at " << time << '\n' << result;
            now.erase(found);
        }
        // What is left of a note that began inside is struck anew.
        for (const Struck& note : now) EXPECT_NEAR(note.time, end - closed, 2) << note.what << '\n' << result;

        const std::string records = score.records();
        UpdateLyricHyphens(1, 1);
        EXPECT_TRUE(score.records() == records) << "hyphens were left behind\n" << result;
    }
}

}  // namespace
