// Records that take several places of the store at once. Plug-ins count them whole.
#include <algorithm>
#include <array>

#include "app/plugins/records/general_kinds.h"
#include "engine/score/staves/staff.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/others.h"

namespace plugins {

namespace {

// What the store holds under one key: other records, or with two numbers details.
struct StorePlaces {
    int16_t tag;
    uint16_t first, second;
    bool are_details;

    int record_size() const { return are_details ? kDetailSize : kOtherSize; }
    int count() const {
        return are_details ? CountDetailIncis(tag, first, second) : CountOtherIncis(tag, first);
    }
    bool load(int place, int n, void* records) const {
        const auto from = int16_t(place), many = int16_t(n);
        return n == (are_details ? LoadDetailsBlock(tag, first, second, from, many, records)
                                 : LoadOthersBlock(tag, first, from, many, records));
    }
    bool save(int place, const uint8_t* record, bool insert) const {
        const auto at = int16_t(place);
        if (are_details) {
            DETAILBLOCK block;
            std::memcpy(&block, record, sizeof block);
            return insert ? InsertDetail(tag, first, second, at, &block)
                          : SaveDetail(tag, first, second, at, &block);
        }
        OTHERBLOCK block;
        std::memcpy(&block, record, sizeof block);
        return insert ? InsertOther(tag, first, at, &block) : SaveOther(tag, first, at, &block);
    }
    bool erase(int place) const {
        return are_details ? DeleteDetail(tag, first, second, int16_t(place))
                           : DeleteOther(tag, first, int16_t(place));
    }
    // To the next place of all; `place` becomes it.
    bool step(int16_t& place, bool forward) {
        if (are_details) {
            eDetailKey key{tag, first, second, place};
            if (!key.SweepDetails(tag, 0, 0, forward)) return false;
            first = key.cmper1, second = key.cmper2, place = key.inci;
        } else {
            eOtherKey key{tag, first, place};
            if (!key.SweepOthers(tag, 0, forward)) return false;
            first = key.cmper, place = key.inci;
        }
        return true;
    }
};

class GroupForm : public RecordKind {
protected:
    virtual StorePlaces places(const RecordCall& call) const = 0;
    virtual int16_t& index(const RecordCall& call) const = 0;
    virtual bool can_have_records(const RecordCall&) const { return true; }
    virtual bool choose_key(const RecordCall&) const { return true; }
    virtual void set_key(const RecordCall& call, const StorePlaces& found) const = 0;
    virtual void tell_of_change(const RecordCall&) const {}

    bool Delete(const RecordCall& call) const override {
        const StorePlaces store = places(call);
        const int place = place_of(call, index(call));
        bool deleted = place >= 0;
        for (int i = 0; deleted && i < call.incis; ++i) deleted = store.erase(place);
        tell_of_change(call);
        return deleted;
    }

private:
    static constexpr size_t kMostIncis = 127;
    using Bytes = std::array<uint8_t, kMostIncis * kOtherSize>;

    // Of the record's first place; -1 for one that can't be.
    static int place_of(const RecordCall& call, int index) {
        const int place = index * call.incis;
        return index >= 0 && place + call.incis <= kMaxIncis ? place : -1;
    }

    bool write(const RecordCall& call, const Bytes& bytes, bool insert) const {
        const StorePlaces store = places(call);
        const int place = place_of(call, index(call));
        bool written = place >= 0 && can_have_records(call);
        for (int i = 0; written && i < call.incis; ++i)
            written = store.save(place + i, &bytes[size_t(i * store.record_size())], insert);
        tell_of_change(call);
        return written;
    }
    bool take(const RecordCall& call, const GivenRecord& given, Bytes& bytes) const {
        const auto size = size_t(call.incis * places(call).record_size());
        if (!given.is_given()) return true;
        if (given.bytes().size() < size) return false;
        std::memcpy(bytes.data(), given.bytes().data(), size);
        return true;
    }

    bool Load(const RecordCall& call, RecordReply& reply) const override {
        const StorePlaces store = places(call);
        const int place = place_of(call, index(call));
        Bytes bytes;
        const bool found = place >= 0 && store.load(place, call.incis, bytes.data());
        if (found || reply.asks_for_size()) reply.put(bytes.data(), size_t(call.incis * store.record_size()));
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        Bytes bytes;
        return given.is_given() && take(call, given, bytes) && write(call, bytes, false);
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        Bytes bytes = {};
        if (!take(call, given, bytes) || !choose_key(call)) return false;
        if (index(call) < 0) index(call) = int16_t(places(call).count() / call.incis);
        return write(call, bytes, true);
    }
    bool Step(const RecordCall& call, bool forward) const override {
        StorePlaces store = places(call);
        const int from = place_of(call, index(call));
        int16_t place = from < 0 ? index(call) : int16_t(forward ? from + call.incis - 1 : from);
        if (!store.step(place, forward)) return false;
        set_key(call, store);
        index(call) = int16_t(place / call.incis);
        return true;
    }
    bool always_tells_size() const override { return false; }
};

class OtherGroupForm : public GroupForm {
    StorePlaces places(const RecordCall& call) const override {
        return {call.tag, call.id.other.number, 0, false};
    }
    int16_t& index(const RecordCall& call) const override { return call.id.other.place; }
    bool choose_key(const RecordCall& call) const override { return choose_other_number(call); }
    void set_key(const RecordCall& call, const StorePlaces& found) const override {
        call.id.other.number = found.first;
    }
    // Without a place all go that have the number.
    bool Delete(const RecordCall& call) const override {
        if (index(call) >= 0) return GroupForm::Delete(call);
        const bool deleted = DeleteOthersMultiple(call.tag, call.id.other.number);
        tell_of_change(call);
        return deleted;
    }
    // A staff says whether it has styles.
    void tell_of_change(const RecordCall& call) const override {
        const auto staff = int16_t(call.id.other.number);
        STAFFSPEC record;
        if (call.tag != kStaffStyleAssignmentTag || !record.LoadStaffSpec(staff)) return;
        const bool before = record.has(kStaffHasStyles);
        if (record.ComputeHasStaffStyles(staff) != before) record.SaveStaffSpec(staff);
    }
};

class DetailGroupForm : public GroupForm {
    StorePlaces places(const RecordCall& call) const override {
        return {call.tag, call.id.detail.first, call.id.detail.second, true};
    }
    int16_t& index(const RecordCall& call) const override { return call.id.detail.place; }
    bool choose_key(const RecordCall& call) const override { return choose_detail_numbers(call); }
    void set_key(const RecordCall& call, const StorePlaces& found) const override {
        call.id.detail.first = found.first, call.id.detail.second = found.second;
    }
};

class EntryDetailGroupForm : public GroupForm {
    StorePlaces places(const RecordCall& call) const override {
        const auto key = eDetailKey::of_entry(call.tag, call.id.entry.entry);
        return {call.tag, key.cmper1, key.cmper2, true};
    }
    int16_t& index(const RecordCall& call) const override { return call.id.entry.place; }
    bool can_have_records(const RecordCall& call) const override {
        return HENTRY::ExistEntry(call.id.entry.entry);
    }
    void set_key(const RecordCall& call, const StorePlaces& found) const override {
        call.id.entry.entry = eDetailKey{found.tag, found.first, found.second, 0}.GetEntryNumber();
    }
    void tell_of_change(const RecordCall& call) const override {
        tell_entry_of_detail(call.tag, call.id.entry.entry);
    }
};

}  // namespace

const RecordKind& OtherGroups() { return the_only<OtherGroupForm>(); }
const RecordKind& DetailGroups() { return the_only<DetailGroupForm>(); }
const RecordKind& EntryDetailGroups() { return the_only<EntryDetailGroupForm>(); }

}  // namespace plugins
