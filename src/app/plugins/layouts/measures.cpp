// Measures, and the regions of their numbers.
#include "app/editing/measures/measures.h"
#include "app/editing/measures/tap_tempo_notes.h"
#include "app/plugins/records/general_kinds.h"
#include "engine/records/tags.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

namespace {

class MeasureRecords : public RecordKind {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        MSPEC measure;
        const bool found = measure.LoadMSPEC(number(call));
        if (!found && !reply.asks_for_size()) return false;
        static_assert(sizeof(MeasSpecData) == sizeof(PXMeasure));
        const auto& record = static_cast<const MeasSpecData&>(measure);
        if (!call.is_before(PX_VERSION_10)) {
            reply.put(record);
        } else {
            reply.put(&record, sizeof(PXMeasureBefore10::words));
            reply.skip(sizeof(PXMeasureBefore10::unused));
        }
        return found;
    }

    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        if (call.id.other.number == plugins::kNewNumber) return Create(call, given);
        const int16_t last = number(call);
        MeasSpecData record;
        if (last < 1 || last > kMostMeasures || !take(call, given, record)) return false;
        const int16_t before = CountMeasures();
        if (last > before && !DoAddMeasures(int16_t(last - before), false)) return false;
        for (int16_t added = int16_t(before + 1); added < last; ++added) write(added, call, given);
        return write(last, call, given);
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        MeasSpecData record;
        if (call.id.other.place > 0 || !take(call, given, record)) return false;
        if (call.id.other.number == plugins::kNewNumber) {
            if (!DoAddMeasures(1, false)) return false;
            call.id.other.number = uint16_t(CountMeasures());
        }
        return Save(call, given);
    }
    bool Delete(const RecordCall& call) const override { return MSPEC::Delete(number(call)); }
    bool Step(const RecordCall& call, bool forward) const override {
        const int next = number(call) + (forward ? 1 : -1);
        if (next < 1 || !MSPEC::Exist(int16_t(next))) return false;
        call.id.other.number = uint16_t(next);
        return true;
    }

    static int16_t number(const RecordCall& call) { return int16_t(call.id.other.number); }

    // Older layouts lack the end of it, which stays.
    static bool take(const RecordCall& call, const GivenRecord& given, MeasSpecData& record) {
        if (!call.is_before(PX_VERSION_10)) return given.take(record);
        PXMeasureBefore10 old;
        if (!given.is_given()) return true;
        if (!given.take(old)) return false;
        std::memcpy(static_cast<void*>(&record), old.words, sizeof old.words);
        return true;
    }
    static bool write(int16_t number, const RecordCall& call, const GivenRecord& given) {
        MSPEC measure(number);
        const TIMESIG before = measure.GetTimeSig();
        if (!take(call, given, measure) || !measure.SaveMSPEC()) return false;
        if (measure.GetTimeSig() != before) CreateDefaultTapTempoStaffNotes(number, number, true);
        return true;
    }
};

class NumberRegionRecords : public RecordKind {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        MeasNumbRegion region;
        const bool found = load(call.id.other.number, region);
        if (found || reply.asks_for_size()) reply.put(region);
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        MeasNumbRegion region, stored;
        if (!given.is_given() || !given.take(region)) return false;
        load(call.id.other.number, stored);
        region.restBefore = stored.restBefore, region.restAfter = stored.restAfter, region.view = stored.view;
        return save(call.id.other.number, region);
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        PXNumberRegion empty = {};
        MeasNumbRegion region;
        std::memcpy(static_cast<void*>(&region), &empty, sizeof empty);
        auto& number = call.id.other.number;
        if (!given.take(region)) return false;
        if (number == plugins::kNewNumber)
            number = GetNewOthersCmper(kMeasureNumberRegionTag, 1, 0xFFFF, false);
        uint16_t highest = 0;
        for (uint16_t other = 0; next(other, true);)
            if (MeasNumbRegion one; load(other, one)) highest = std::max(highest, one.regionID);
        region.regionID = uint16_t(highest + 1);
        return number && save(number, region);
    }
    bool Delete(const RecordCall& call) const override {
        return DeleteOthersMultiple(kMeasureNumberRegionTag, call.id.other.number);
    }
    bool Step(const RecordCall& call, bool forward) const override {
        return plugins::step_to_next_number(call, forward);
    }
    bool always_tells_size() const override { return false; }

    static bool load(uint16_t number, MeasNumbRegion& region) {
        return LoadArrayFromOthers(kMeasureNumberRegionTag, number, 0, &region, sizeof region) ==
               sizeof region;
    }
    static bool save(uint16_t number, const MeasNumbRegion& region) {
        return SaveArrayToOthers(kMeasureNumberRegionTag, number, 0, &region, sizeof region) != 0;
    }
    static bool next(uint16_t& number, bool forward) {
        eOtherKey key{kMeasureNumberRegionTag, number, forward ? kAfterLastInci : int16_t(0)};
        if (!key.SweepOthers(key.tag, 0, forward)) return false;
        number = key.cmper;
        return true;
    }
};

const RecordsOf<MeasureRecords> kMeasureRecords{PX_MEASURE};
const RecordsOf<NumberRegionRecords> kNumberRegionRecords{PX_NUMBER_REGION};

}  // namespace
