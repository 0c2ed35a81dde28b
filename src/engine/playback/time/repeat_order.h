#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/score/measures/repeats.h"
#include "engine/score/time/time_range.h"

// What counts its passes, in the order in which a measure has them.
enum RepeatPlayKind : uint8_t {
    kForwardRepeatRecord,
    kEndingRecord,
    kBackwardRepeatRecord,
    kTextRepeatRecord,
    kMeasureExpressionRecord,
    kNoteExpressionRecord,  // of measure 0
};

struct RepeatPlayKey {
    int16_t measure = 0;
    RepeatPlayKind kind = kForwardRepeatRecord;
    int16_t inci = 0;
    int32_t entry = 0;
    auto operator<=>(const RepeatPlayKey&) const = default;
};

struct RepeatPlayRecord {
    uint16_t flags = 0;  // RepeatFlag
    int16_t passNum = 0;
    int16_t target = 0;
    int16_t textNumber = 0;  // of a text repeat's definition
    std::vector<int16_t> passList;
    int16_t passCount = 0, totalPasses = 0;  // the total is never reset

    RepeatAction action() const { return repeat_action(flags); }
    bool FindMultiPass(int16_t pass) const;
};

// Which measure is played after which. A pass of a measure is how often it has been entered.
//
//     RepeatPlayManagerClass order;
//     order.Init();
//     for (int16_t measure = 1, pass = 1; MSPEC::Exist(measure);) measure = order.NextPlayMeasure(measure,
//     pass);
class RepeatPlayManagerClass {
public:
    // Reads the document's repeats and forgets all passes. Where the document sets no limit to them, only an
    // audible walk can go on for ever: somebody is there to stop it.
    void Init(bool audible = false);

    // 0 at the end; a jump can also lead behind the score. `stopped`: a repeat reached the limit of passes.
    int16_t NextPlayMeasure(int16_t measure, int16_t& pass, bool* stopped = nullptr);
    // Walks from the top to a pass of a measure. With `decrement` that pass is still to be counted.
    void Chase(MEASPOINT point, int pass, bool decrement);

    // Answers the pass; -1 from the limit on.
    int16_t IncrementPassCount(const RepeatPlayKey& key) { return count_pass(records_[key]); }
    // These answer the new count.
    int16_t IncrementMeasurePass(int16_t measure) { return visit(measure, 1); }
    int16_t DecrementMeasurePass(int16_t measure) { return visit(measure, -1); }
    int16_t passes_of(int16_t measure) const;

    // The first measure that shows this text repeat, or 0.
    int16_t FindRepeatMark(int16_t number) const;

private:
    struct Step;

    void LoadRepeatMap();
    void UpdateGraphicRepeatTargets();
    RepeatPlayRecord* FindRepeatPlayRecord(const RepeatPlayKey& key);
    int16_t count_pass(RepeatPlayRecord& record) const;
    int16_t visit(int16_t measure, int change);

    std::map<RepeatPlayKey, RepeatPlayRecord> records_;
    std::vector<int16_t> visits_;  // by measure
    int16_t most_passes_ = 0;      // 0: no limit
};

// That of the run which is set up.
inline RepeatPlayManagerClass RepeatPlayManager;

// A walk that nobody hears gives up after so many measures.
inline constexpr int32_t kMostMeasuresWalked = 1 << 18;

// How often the point is played in the whole score.
int16_t CalcRepeatPassesForMeasPoint(MEASPOINT point);
void InvalidateCalcRepeatPassesCache();
// Counts one more, and answers them; 0 while they aren't known.
int16_t IncrementMeasurePassInRepeatPassesCache(int16_t measure);

// A line for each run of measures.
std::string PlaybackRouteText();
// Shows that.
void TestPlaybackRoute();
