// Rests of several measures end where music or a sign comes to stand, in the score and all parts: that is
// settled once, when an edit ends, around all that it has changed.
#include <algorithm>
#include <iterator>
#include <map>
#include <set>
#include <tuple>

#include "engine/records/staff_lists.h"
#include "engine/records/tags.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/pages/parts.h"
#include "engine/store/current_document.h"
#include "engine/store/notices.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/undo/edit_changes.h"
#include "engine/store/undo/open_edit.h"

namespace {

// Beside the measures themselves, what a rest can't go on over.
constexpr int16_t kSignTags[] = {kOwnKeyAndMetreTag, kEndingTag, kTextRepeatTag, kMeasureExpressionTag};
// What decides which staves a part shows, and how.
constexpr int16_t kStaffTags[] = {kStaffSlotTag, kStaffTag, kStaffStyleTag, kStaffStyleAssignmentTag};

struct TouchedMeasures {
    std::set<int16_t> music, signs;
    std::set<int16_t> added;  // they have cut the rests around them already
    bool staves = false;

    explicit TouchedMeasures(const EditChanges& edit) {
        edit.play(
            true,
            [this](const RecordAddress& record, RecordImage before, RecordImage after) {
                const auto measure = int16_t(record.number);  // under a staff, too
                if (record.tag == kMusicMark || record.tag == kCellTag || record.tag == kMeasureTextTag)
                    music.insert(measure);
                else if (std::ranges::count(kSignTags, record.tag) ||
                         (record.tag == kMeasureTag && !added.contains(measure) &&
                          has_other_signs(before, after)))
                    signs.insert(measure);
                else
                    staves |= std::ranges::count(kStaffTags, record.tag) > 0;
            },
            [this](MeasureMove move) {
                for (std::set<int16_t>* measures : {&music, &signs, &added}) {
                    std::set<int16_t> moved;
                    std::ranges::transform(*measures, std::inserter(moved, moved.end()), move);
                    *measures = std::move(moved);
                }
                for (int16_t i = 0; i < move.by; ++i) added.insert(int16_t(move.first + i));
            });
    }

private:
    static bool has_other_signs(RecordImage before, RecordImage after) {
        const auto was = RecordOfImage<MeasSpecData>(before), is = RecordOfImage<MeasSpecData>(after);
        const auto signs = [](const MeasSpecData& measure) {
            constexpr uint16_t kComposite = kCompositeBeats | kCompositeDurations;
            constexpr uint16_t kRepeats = kBackwardRepeat | kForwardRepeat | kBreaksMeasureRest;
            return std::tuple(measure.key, measure.beats, measure.beatDur, measure.flags1 & kComposite,
                              measure.flags2 & kRepeats);
        };
        return was && is && signs(*was) != signs(*is);
    }
};

// Calls settle(first, last) for each run of neighbours.
void for_runs(const std::set<int16_t>& measures, auto settle) {
    for (auto at = measures.begin(); at != measures.end();) {
        const int16_t first = *at;
        int16_t last = first;
        while (++at != measures.end() && *at == last + 1) last = *at;
        settle(first, last);
    }
}

// Whether there are others now. One that still covers what it did keeps its width.
bool renew_rests(int16_t first, int16_t last) {
    int16_t start, end;
    if (!FindMultiMeasureRests(first, last, &start, &end)) return false;
    std::map<int16_t, MULTIMEASREST> before;
    for (int16_t at = int16_t(start - 1); MULTIMEASREST::Sweep(at) && at <= end;) before.emplace(at, at);
    CreateMultiMeasureRests(kScoreStaves, start, end);
    bool changed = false;
    for (const auto& [at, rest] : before) {
        const bool stays = MULTIMEASREST(at).endMeasure == rest.endMeasure;
        if (stays) rest.Save(at);
        changed |= !stays;
    }
    return changed;
}

void settle_long_rests() {
    const EditChanges* edit = ChangesOfOpenEdit();
    if (!edit) return;
    const TouchedMeasures touched(*edit);
    if (touched.music.empty() && touched.signs.empty() && !touched.staves) return;
    // A new metre also adds measures among those that it changes.
    std::set<int16_t> signs = touched.signs;
    if (!signs.empty()) signs.insert(touched.added.begin(), touched.added.end());
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart there(part);
        if (!FindMultiMeasureRests(1, CountMeasures())) continue;
        for_runs(signs, [part](int16_t first, int16_t last) {
            if (renew_rests(int16_t(first - 1), int16_t(last + 1)))
                KCPartDefinition::SetNeedsRecalc(uint16_t(part), true);
        });
        if (touched.staves)
            EndMultiMeasureRestsAtMusic(kScoreStaves, 1, CountMeasures());
        else
            for_runs(touched.music, [](int16_t first, int16_t last) {
                EndMultiMeasureRestsAtMusic(kScoreStaves, first, last);
            });
    }
}

const Listener kSettlesLongRests(notices::edit_ends, Turn::kEngine, settle_long_rests);

}  // namespace
