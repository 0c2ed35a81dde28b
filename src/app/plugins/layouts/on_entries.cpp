// What hangs on an entry, and the MIDI data of a staff in a measure.
#include <cstddef>

#include "app/plugins/records/general_kinds.h"
#include "engine/records/tags.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/performance/midi_expressions.h"
#include "engine/score/performance/performance_data.h"
#include "engine/store/tables/entries.h"

namespace {

class RecordsOnEntries : public RecordKind {
protected:
    static int32_t entry(const RecordCall& call) { return call.id.entry.entry; }
    static int16_t& place(const RecordCall& call) { return call.id.entry.place; }
    static bool has_entry(const RecordCall& call) { return HENTRY::ExistEntry(entry(call)); }

    template <class Sweep>
    static bool step(const RecordCall& call, bool forward, Sweep sweep) {
        int32_t on = entry(call);
        int16_t at = place(call);
        if (!sweep(on, at, forward)) return false;
        call.id.entry.entry = on, place(call) = at;
        return true;
    }
};

class TupletRecords : public RecordsOnEntries {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        TUPLETDEF tuplet;
        const bool found = tuplet.LoadTupletDef(entry(call), place(call));
        if (!found) tuplet.ResetTuplet();
        if (call.is_before(PX_VERSION_10)) tuplet.tupFlags = 0;
        reply.put(static_cast<const TupletData&>(tuplet));
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        TUPLETDEF tuplet;
        if (!has_entry(call) || place(call) < 0 || !take(call, given, tuplet)) return false;
        tuplet.SaveTupletDef(entry(call), place(call));
        plugins::tell_entry_of_detail(kTupletTag, entry(call));
        return true;
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        TUPLETDEF tuplet;
        if (!has_entry(call) || !take(call, given, tuplet)) return false;
        place(call) = tuplet.CreateTupletDef(entry(call));
        plugins::tell_entry_of_detail(kTupletTag, entry(call));
        return place(call) >= 0;
    }
    bool Delete(const RecordCall& call) const override {
        const bool deleted = TUPLETDEF::DeleteTupletDef(entry(call), place(call));
        plugins::tell_entry_of_detail(kTupletTag, entry(call));
        return deleted;
    }
    bool Step(const RecordCall& call, bool forward) const override {
        return step(call, forward, TUPLETDEF::SweepAll);
    }

    static bool take(const RecordCall& call, const GivenRecord& given, TUPLETDEF& tuplet) {
        static_assert(sizeof(TupletData) == sizeof(PXTuplet));
        if (!given.take(static_cast<TupletData&>(tuplet))) return false;
        if (given.is_given()) tuplet.SetSymbolicNumber(int16_t(tuplet.symbolicNum));
        if (call.is_before(PX_VERSION_10)) tuplet.tupFlags = 0;
        return true;
    }
};

class ArticulationRecords : public RecordsOnEntries {
    static_assert(offsetof(ArticAssign, assignFlags) == sizeof(PXArticulation));

    bool Load(const RecordCall& call, RecordReply& reply) const override {
        ArticAssign mark;
        const bool found = mark.LoadArticAssign(entry(call), place(call));
        if (found || reply.asks_for_size()) reply.put(&mark, sizeof(PXArticulation));
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        PXArticulation record = {};
        if (!has_entry(call) || !given.take(record)) return false;
        ArticAssign mark(entry(call), place(call));  // can be hidden, which plug-ins don't know
        std::memcpy(static_cast<void*>(&mark), &record, sizeof record);
        if (place(call) < 0)
            mark.CreateArticAssign(entry(call));
        else
            mark.SaveArticAssign(entry(call), place(call));
        plugins::tell_entry_of_detail(kArticulationAssignmentTag, entry(call));
        return true;
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override { return Save(call, given); }
    bool Delete(const RecordCall& call) const override {
        const bool deleted = ArticAssign::DeleteArticAssign(entry(call), place(call));
        plugins::tell_entry_of_detail(kArticulationAssignmentTag, entry(call));
        return deleted;
    }
    bool Step(const RecordCall& call, bool forward) const override {
        return step(call, forward, ArticAssign::SweepArticAssigns);
    }
    bool always_tells_size() const override { return false; }
};

class PerformanceRecords : public RecordsOnEntries {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        static_assert(sizeof(PERFDATA) == sizeof(PXPerformance));
        PERFDATA data;
        const bool found = data.LoadPerfDataIncident(entry(call), place(call));
        reply.put(found ? data : PERFDATA());
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        PERFDATA data;
        if (!has_entry(call) || !given.take(data)) return false;
        const int16_t written = data.SavePerfData(entry(call), place(call));
        if (place(call) < 0) place(call) = written;
        plugins::tell_entry_of_detail(kPerformanceTag, entry(call));
        return written >= 0;
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override { return Save(call, given); }
    bool Delete(const RecordCall& call) const override {
        const bool deleted = PERFDATA::DeletePerfData(entry(call), place(call));
        plugins::tell_entry_of_detail(kPerformanceTag, entry(call));
        return deleted;
    }
    bool Step(const RecordCall& call, bool forward) const override {
        return plugins::EntryDetailRecords().Step(call, forward);
    }
};

class MidiEventRecords : public RecordKind {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        static_assert(sizeof(MidiExprs) == sizeof(PXMidiEvent));
        MidiExprs event;
        const bool found = event.LoadMidiExprs(staff(call), measure(call), call.id.detail.place);
        reply.put(found ? event : MidiExprs());
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        MidiExprs event;
        return given.take(event) &&
               event.SaveMidiExprs(staff(call), measure(call), call.id.detail.place) >= 0;
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        auto& key = call.id.detail;
        MidiExprs event;
        if (key.first == plugins::kNewNumber || key.second == plugins::kNewNumber || !given.take(event))
            return false;
        if (key.place >= 0) return event.InsertMidiExprs(staff(call), measure(call)) >= 0;
        key.place = event.SaveMidiExprs(staff(call), measure(call), -1);
        return key.place >= 0;
    }
    bool Delete(const RecordCall& call) const override {
        return MidiExprs::Delete(staff(call), measure(call), call.id.detail.place);
    }
    bool Step(const RecordCall& call, bool forward) const override {
        int16_t on = staff(call), in = measure(call), at = call.id.detail.place;
        if (!MidiExprs::SweepAll(on, in, at, forward)) return false;
        call.id.detail = {uint16_t(on), uint16_t(in), at, 0};
        return true;
    }

    static int16_t staff(const RecordCall& call) { return int16_t(call.id.detail.first); }
    static int16_t measure(const RecordCall& call) { return int16_t(call.id.detail.second); }
};

const RecordsOf<TupletRecords> kTupletRecords{PX_TUPLET};
const RecordsOf<ArticulationRecords> kArticulationRecords{PX_ARTICULATION};
const RecordsOf<PerformanceRecords> kPerformanceRecords{PX_PERFORMANCE};
const RecordsOf<MidiEventRecords> kMidiEventRecords{PX_MIDI_EVENT};

}  // namespace
