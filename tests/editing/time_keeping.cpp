// Whatever is taken out of random music, all other notes sound as before, at their time, with what they had.
#include <chrono>

#include "app/editing/clearing.h"
#include "app/editing/measures/measures.h"
#include "editing/edited_score.h"
#include "editing/random_music.h"
#include "engine/engraving/items/lyric_lines.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/pitch.h"
#include "support/support.h"

namespace {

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
        UpdateHyphensAndWordExtensions(true, true, 0, false);
        EXPECT_TRUE(score.records() == records) << "hyphens were left behind\n" << result;
    }
}

}  // namespace
