// What stands on a staff in a measure, and the clefs.
#include <algorithm>

#include "app/plugins/records/record_kind.h"
#include "engine/records/rounding.h"
#include "engine/score/frames/cells.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"

namespace {

class CellRecords : public RecordKind {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        GFHOLD cell;
        const bool found = cell.LoadGFHOLD(staff(call), measure(call));
        if (call.is_before(PX_VERSION_9)) {
            PXCellBefore9 old{cell.clef, cell.flags, {}};
            std::copy_n(cell.frames, kLayers, old.frames);
            reply.put(old);
        } else {
            // The frames go where the plug-in wants them.
            PXCell record = {};
            if (reply.read_wishes(record) && record.frames) std::copy_n(cell.frames, kLayers, record.frames);
            reply.put(PXCell{cell.clef, cell.flags, cell.percent, record.frames});
        }
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        GFHOLD cell;
        if (call.is_before(PX_VERSION_9)) {
            PXCellBefore9 old;
            if (!given.take(old)) return false;
            cell.LoadGFHOLD(staff(call), measure(call));
            if (given.is_given()) {
                cell.clef = old.clef, cell.flags = old.flags;
                std::copy_n(old.frames, kLayers, cell.frames);
            }
        } else {
            PXCell record = {};
            if (!given.take(record)) return false;
            if (given.is_given()) {
                cell.LoadGFHOLD(staff(call), measure(call));
                cell.clef = record.clef, cell.flags = record.flags, cell.percent = record.clef_percent;
            }
            if (record.frames) std::copy_n(record.frames, kLayers, cell.frames);
        }
        return cell.SaveGFHOLD(staff(call), measure(call));
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        const auto& key = call.id.detail;
        return key.first != plugins::kNewNumber && key.second != plugins::kNewNumber && key.place <= 0 &&
               Save(call, given);
    }
    bool Delete(const RecordCall& call) const override {
        return GFHOLD::DeleteGFHOLD(staff(call), measure(call));
    }
    bool Step(const RecordCall& call, bool forward) const override {
        int16_t on_staff = staff(call), in_measure = measure(call);
        if (!GFHOLD::SweepGFHOLD(on_staff, in_measure, forward)) return false;
        call.id.detail = {uint16_t(on_staff), uint16_t(in_measure), 0, 0};
        return true;
    }

    static int16_t staff(const RecordCall& call) { return int16_t(call.id.detail.first); }
    static int16_t measure(const RecordCall& call) { return int16_t(call.id.detail.second); }
};

class ClefRecords : public RecordKind {
    static constexpr size_t kBytesBefore506 = 8;
    static constexpr int kOldUnit = 12 * 64;  // of the baseline

    bool Load(const RecordCall& call, RecordReply& reply) const override {
        static_assert(sizeof(CLEFDEF) == sizeof(PXClef));
        if (call.id.other.number >= kClefs) return false;
        CLEFDEF clef = ClefChart[call.id.other.number];
        if (!call.is_before(PX_VERSION_5_0_6)) {
            reply.put(clef);
        } else {
            clef.baselineOffset = int16_t(scaled(clef.baselineOffset / 12, 1, 64));
            reply.put(&clef, kBytesBefore506);
        }
        return true;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        if (call.id.other.number >= kClefs || !given.is_given()) return false;
        CLEFDEF clef = ClefChart[call.id.other.number];
        if (!call.is_before(PX_VERSION_5_0_6)) {
            if (!given.take(clef)) return false;
        } else {
            if (!given.fills(kBytesBefore506)) return false;
            std::memcpy(static_cast<void*>(&clef), given.bytes().data(), kBytesBefore506);
            clef.baselineOffset = int16_t(clef.baselineOffset * kOldUnit);
        }
        ClefChart[call.id.other.number] = clef;
        PackGlobals();
        return true;
    }
    bool always_tells_size() const override { return false; }
};

const RecordsOf<CellRecords> kCellRecords{PX_CELL};
const RecordsOf<ClefRecords> kClefRecords{PX_CLEF};

}  // namespace
