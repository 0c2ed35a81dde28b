#include <set>

#include "engine/score/measures/measure.h"
#include "engine/score/time/time_signature.h"

namespace {

constexpr int16_t kNewWidth = 600;

enum class Fault { kNone, kSenseless, kSharedLists };

// Remembers which lists measures have named so far: a second owner would lose its metre with the first one.
class MetreCheck {
public:
    Fault find(const TIMESIG& metre) {
        if (!metre.MakesSense()) return Fault::kSenseless;
        return take(metre) ? Fault::kNone : Fault::kSharedLists;
    }
    TIMESIG copy(const TIMESIG& metre) {
        TIMESIG own;
        own.DeepCopyTimeSig(metre);
        take(own);
        return own;
    }

private:
    bool take(const TIMESIG& metre) {
        const bool beats = !(metre.flags & kMetreCompositeBeats) || beats_.insert(metre.beats).second;
        const bool durations =
            !(metre.flags & kMetreCompositeDurations) || durations_.insert(metre.beatDur).second;
        return beats && durations;
    }
    std::set<uint16_t> beats_, durations_;
};

// Answers whether anything was wrong.
bool check(MSPEC& measure, MetreCheck& metres, bool repair) {
    const TIMESIG metre = measure.GetTimeSig();
    TIMESIG shown;
    measure.GetDispTimeSig(shown);
    const Fault fault = metres.find(metre);
    const bool shows_one = shown.beats || shown.beatDur || measure.flags3 & kShowsOtherMetre;
    const Fault shown_fault = shows_one ? metres.find(shown) : Fault::kNone;
    const bool damaged = measure.width <= 0 || fault != Fault::kNone || shown_fault != Fault::kNone;
    if (!damaged || !repair) return damaged;

    if (measure.width <= 0) measure.width = kNewWidth;
    if (fault == Fault::kSenseless) measure.SetTimeSig(TIMESIG());
    if (fault == Fault::kSharedLists) measure.SetTimeSig(metres.copy(metre));
    if (shown_fault == Fault::kSharedLists) measure.SetDispTimeSig(metres.copy(shown));
    if (shown_fault == Fault::kSenseless) {
        measure.DeleteDispTimeSig();
        set_bits(measure.flags3, kShowsOtherMetre, false);
    }
    measure.SaveMSPEC();
    return true;
}

}  // namespace

int16_t MSPEC::CheckMeasureCorruption(bool repair) {
    MetreCheck metres;
    int16_t damaged = 0;
    for (int16_t i = 1; i <= CountMeasures(); ++i) {
        MSPEC measure(i);
        damaged += check(measure, metres, repair);
    }
    return damaged;
}
