// Pages and systems of the current part.
#include "app/plugins/records/general_kinds.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/systems.h"
#include "engine/store/tables/others.h"

namespace {

class PageRecords : public NumberedRecords {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        PAGESPEC page;
        const bool found = page.LoadPageSpec(number(call));
        if (!found) page = {};
        reply.put(PXPage{page.pageHeight, page.pageWidth, page.firstSystem, page.pageFlags, page.topMargin,
                         page.leftMargin, page.bottomMargin, page.rightMargin, page.pagePercent});
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        PXPage to = {};
        if (!given.take(to)) return false;
        PAGESPEC page;
        page.pageHeight = to.height, page.pageWidth = to.width;
        page.firstSystem = to.first_system, page.pageFlags = to.flags;
        page.topMargin = to.top, page.leftMargin = to.left;
        page.bottomMargin = to.bottom, page.rightMargin = to.right;
        page.pagePercent = to.percent;
        return page.SavePageSpec(number(call));
    }
    bool Delete(const RecordCall& call) const override {
        return DeleteOthersMultiple(kPageTag, call.id.other.number);
    }
    bool Step(const RecordCall& call, bool forward) const override {
        return plugins::step_to_next_number(call, forward);
    }
    int NewNumber() const override { return GetNewOthersCmper(kPageTag, 1, 0xFFFF, true); }
    bool always_tells_size() const override { return false; }

    static int16_t number(const RecordCall& call) { return int16_t(call.id.other.number); }
};

class SystemRecords : public NumberedRecords {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        SSPEC system;
        const bool found = system.Load(number(call));
        if (!found) system.Reset();
        put(system, call, reply);
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        SSPEC system(number(call));  // older layouts lack a part of it
        return take(system, call, given) && system.Save(number(call));
    }
    bool Delete(const RecordCall& call) const override { return SSPEC::Delete(number(call)); }
    bool Step(const RecordCall& call, bool forward) const override {
        return step_number<int16_t>(call, forward, SSPEC::Sweep);
    }
    int NewNumber() const override { return SSPEC::GetNewStaffSystemID(1); }

    static int16_t number(const RecordCall& call) { return int16_t(call.id.other.number); }

    // The stretch as one number, its high word first.
    static int32_t stretch(const SSPEC& system) {
        return int32_t(uint32_t(uint16_t(system.horzStretch[0])) << 16 | uint16_t(system.horzStretch[1]));
    }
    static void set_stretch(SSPEC& system, int32_t stretch) {
        system.horzStretch[0] = int16_t(stretch >> 16), system.horzStretch[1] = int16_t(stretch);
    }

protected:
    virtual void put(const SSPEC& s, const RecordCall& call, RecordReply& reply) const {
        const auto height = int16_t(s.GetStaffHeight().value);
        if (!call.is_before(PX_VERSION_10))
            return reply.put(PXSystem{s.topMargin,
                                      s.leftMargin,
                                      s.rightMargin,
                                      s.bottomMargin,
                                      s.startMeasure,
                                      s.systemFlags,
                                      s.endMeasure,
                                      stretch(s),
                                      s.systemPercent,
                                      s.distanceBetweenSystems,
                                      height,
                                      {s.reserved[0], s.reserved[1]}});
        if (!call.is_before(PX_VERSION_6)) return put_of_6(s, height, reply);
        PXSystemBefore6 old{
            s.topMargin,  s.leftMargin, s.rightMargin,   s.bottomMargin, s.startMeasure,
            s.endMeasure, stretch(s),   s.systemPercent, s.systemFlags,  s.distanceBetweenSystems};
        if (call.is_before(PX_VERSION_5_0_6)) old.top = s.distanceBetweenSystems, old.distance = s.topMargin;
        reply.put(old);
    }
    static void put_of_6(const SSPEC& s, int16_t height, RecordReply& reply) {
        reply.put(PXSystemOf6{s.topMargin, s.leftMargin, s.rightMargin, s.bottomMargin, s.startMeasure,
                              s.systemFlags, s.endMeasure, 0, s.horzStretch[1], s.systemPercent,
                              s.distanceBetweenSystems, height});
    }

    virtual bool take(SSPEC& s, const RecordCall& call, const GivenRecord& given) const {
        if (!given.is_given()) return true;
        if (!call.is_before(PX_VERSION_10)) {
            PXSystem to;
            if (!given.take(to)) return false;
            take_common(s, to);
            s.systemFlags = to.flags;
            set_stretch(s, to.stretch);
            s.SetStaffHeight(OFIX(to.staff_height));
            s.reserved[0] = to.kept[0], s.reserved[1] = to.kept[1];
            return true;
        }
        if (!call.is_before(PX_VERSION_6)) return take_of_6(s, given, 1);
        PXSystemBefore6 to;
        if (!given.take(to)) return false;
        if (call.is_before(PX_VERSION_5_0_6)) std::swap(to.top, to.distance);
        take_common(s, to);
        s.systemFlags = to.flags;
        set_stretch(s, to.stretch);
        return true;
    }
    static bool take_of_6(SSPEC& s, const GivenRecord& given, int height_unit) {
        PXSystemOf6 to;
        if (!given.take(to)) return false;
        take_common(s, to);
        s.systemFlags = to.flags;
        // A larger one than fits stays, if it is left alone.
        if (to.stretch != s.horzStretch[1]) set_stretch(s, to.stretch);
        s.SetStaffHeight(OFIX(to.staff_height * height_unit));
        return true;
    }
    template <class Record>
    static void take_common(SSPEC& s, const Record& to) {
        s.topMargin = to.top, s.leftMargin = to.left, s.rightMargin = to.right, s.bottomMargin = to.bottom;
        s.startMeasure = to.first_measure, s.endMeasure = to.end_measure;
        s.systemPercent = to.percent, s.distanceBetweenSystems = to.distance;
    }
};

// The same in two places of the store.
class SystemRecordsOf6 : public SystemRecords {
    static constexpr int kHeightUnit = 4;

    void put(const SSPEC& system, const RecordCall&, RecordReply& reply) const override {
        put_of_6(system, int16_t(scaled(system.GetStaffHeight().value, 1, kHeightUnit)), reply);
    }
    bool take(SSPEC& system, const RecordCall&, const GivenRecord& given) const override {
        return !given.is_given() || take_of_6(system, given, kHeightUnit);
    }
};

const RecordsOf<PageRecords> kPageRecords{PX_PAGE};
const RecordsOf<SystemRecords> kSystemRecords{PX_SYSTEM};
const RecordsOf<SystemRecordsOf6> kSystemRecordsOf6{PX_SYSTEM_OF_6};

}  // namespace
