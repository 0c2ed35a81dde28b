#include <set>
#include <vector>

#include "engine/files/conversion/early/music_steps.h"
#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/old_measures.h"
#include "engine/records/bits.h"
#include "engine/records/measure_data.h"
#include "engine/records/tags.h"
#include "engine/score/attached/ossias.h"
#include "engine/score/time/composite_metre.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/tables/details.h"

using namespace conversion;

namespace {

// ---- Barlines

// Old barlines had flags of their own, beside the kind in the high half of a byte.
void convert_barline(OLDMSPEC& measure) {
    constexpr uint16_t kHasExpressionsThen = 0x0010, kKeepsBarline = 0x1000;
    set_bits(measure.flags2, kBreaksMeasureRest | kHasMeasureExpressions, false);
    if (measure.flags2 & kHasExpressionsThen) measure.flags2 |= kHasMeasureExpressions;
    measure.flags2 &= ~kHasExpressionsThen;
    const uint16_t old = measure.flags2;
    set_bits(measure.flags2, kRightBarlineMask, false);
    if (old & kRightBarlineMask) measure.flags2 |= kBreaksMeasureRest;
    if (measure.flags1 & kKeepsBarline)
        set_bits(measure.flags1, kKeepsBarline, false);
    else
        set_field<4, 4>(measure.flags2, BarlineOfOldFlags(old));
}

// ---- Composite metres: measures shared their lists

class OwnLists {
public:
    // Gives the metre lists of its own. The first one that names a list keeps it.
    void separate(uint16_t& beats, uint16_t& durations, uint16_t flags) {
        if (flags & kCompositeBeats) beats = beats_.own(beats);
        if (flags & kCompositeDurations) durations = durations_.own(durations);
    }

private:
    class Lists {
    public:
        explicit Lists(int16_t tag) : tag_(tag) {
            for (eOtherKey key; key.SweepOthers(tag); key.inci = kAfterLastInci) last_ = key.cmper;
        }

        uint16_t own(uint16_t list) {
            constexpr size_t kMost = 8;
            if (used_.insert(list).second || last_ >= kHighest) return list;
            auto records = records_of(tag_, list);
            if (records.size() > kMost) records.resize(kMost);
            save_records(tag_, ++last_, records);
            return last_;
        }

    private:
        static constexpr uint16_t kHighest = kOptionsCmper - 1;
        int16_t tag_;
        uint16_t last_ = 0;
        std::set<uint16_t> used_;
    };
    Lists beats_{kCompositeBeatsTag}, durations_{kCompositeDurationsTag};
};

// The own key and metre of a staff in a measure.
struct OLDFLOATS {
    uint16_t key, beats, beatDur, reserved, flags;

    static constexpr uint16_t kHasMetre = 0x0400;
};

}  // namespace

void ConvertTimeSigs_Tmx30b17(Conversion& document) {
    constexpr uint32_t kLastWithOldBarlines = 0x030001FF;
    constexpr uint16_t kComposite = kCompositeBeats | kCompositeDurations;
    OwnLists lists;
    OLDMSPEC measure;
    for (int16_t number = 1; LoadOLDMSPEC(number, measure); ++number) {
        if (document.versions.file <= kLastWithOldBarlines) convert_barline(measure);
        lists.separate(measure.beats, measure.beatDur, measure.flags1);
        SaveOLDMSPEC(number, measure);
    }
    for (eDetailKey key; key.SweepDetails(kOwnKeyAndMetreTag);) {
        OLDFLOATS own;
        LoadDetail(key, &own);
        if (!(own.flags & OLDFLOATS::kHasMetre) || !(own.flags & kComposite)) continue;
        lists.separate(own.beats, own.beatDur, own.flags);
        SaveDetail(key.tag, key.cmper1, key.cmper2, key.inci, &own);
    }
    change_others(kShownMetreTag, [&lists](OTHERBLOCK& shown) {
        lists.separate(shown.words[2], shown.words[3], shown.words[4]);
    });
}

// Lists of numbers became groups with fractions.
void ConvertCompositeTimeSigs(Conversion&) {
    constexpr size_t kMostWords = 8 * 6, kWordsOfGroup = 4;
    for (eOtherKey key; key.SweepOthers(kCompositeBeatsTag); key.inci = kAfterLastInci) {
        std::vector<uint16_t> words;
        for (const OTHERBLOCK& record : records_of(key.tag, key.cmper))
            words.insert(words.end(), std::begin(record.words), std::end(record.words));
        words.resize(std::min(words.size() + 2, kMostWords));  // whole groups
        const auto fraction = [](uint16_t word) { return word < 256 || !(word & 0xFF) ? uint16_t(0) : word; };
        std::vector<OTHERBLOCK> groups;
        for (size_t i = 0; i + kWordsOfGroup <= words.size(); i += kWordsOfGroup) {
            const OTHERBLOCK group{
                {words[i], fraction(words[i + 1]), groups.empty(), words[i + 2], fraction(words[i + 3]), 0}};
            if (!group.words[0] && !group.words[1]) break;
            groups.push_back(group);
            if (!group.words[3] && !group.words[4]) break;
        }
        if (!groups.empty()) save_records(key.tag, key.cmper, groups);
    }
    for (eOtherKey key; key.SweepOthers(kCompositeDurationsTag); key.inci = kAfterLastInci) {
        OTHERBLOCK old;
        LoadOther(key, &old);
        std::vector<OTHERBLOCK> groups;
        for (int start : {0, 3}) {
            OTHERBLOCK group;
            int i = 0;
            for (; i < 3 && old.words[start + i]; ++i) group.words[2 * i] = old.words[start + i];
            group.words[1] = groups.empty();
            groups.push_back(group);
            if (i < 3) break;
        }
        save_records(key.tag, key.cmper, groups);
    }
}

void ConvertMetreAbbreviations_TmxR32(Conversion&) {
    constexpr int16_t kDroppedTag = 249, kMetreOptionTag = 33;
    SweepDeleteOthers(kDroppedTag);
    struct {
        int16_t before[2], common, cut, symbols[2];
    } options;
    if (!LoadOther(kMetreOptionTag, kOptionsCmper, 0, &options)) options.common = options.cut = true;
    change_others(kShownMetreTag, [&options](OTHERBLOCK& metre) {
        const uint16_t beats = metre.words[2], beat = metre.words[3];
        uint16_t& flags = metre.words[4];
        const bool abbreviated =
            !(flags & kMetreComposite) &&
            ((options.common && beats == 4 && beat == 1024) || (options.cut && beats == 2 && beat == 2048));
        set_bits(flags, kMetreAbbreviated, abbreviated);
    });
}

// ---- Beat charts: the first beat shared its record with what holds for the chart

void ConvertBEATCHART(Conversion&) {
    for (eOtherKey key; key.SweepOthers(kBeatChartTag); key.inci = kAfterLastInci) {
        auto records = records_of(kBeatChartTag, key.cmper);
        const auto& [duration_low, duration_high, start, end, width, minimum] = records.front().words;
        const OTHERBLOCK control{{duration_low, duration_high, width, 0, 0, 0}};
        records.front().words[0] = records.front().words[1] = 0;
        for (OTHERBLOCK& beat : records) beat.words[4] = 0;
        records.insert(records.begin(), control);
        if (records.size() <= kMaxIncis) save_records(kBeatChartTag, key.cmper, records);
    }
}
