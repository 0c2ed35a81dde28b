// Staves, their places in staff lists, and their groups.
#include "app/editing/measures/new_staves.h"
#include "app/editing/staves/deleted_staves.h"
#include "app/plugins/records/record_kind.h"
#include "engine/records/rounding.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/details.h"
#include "engine/store/tags.h"

namespace {

// ---- Staves

constexpr int32_t kOfixOfTabByte = 256;

uint16_t code_of(int16_t tag) {
    return uint16_t(tag >= kFirstDetailTag ? NewToOldDetailTag(tag) : NewToOldOtherTag(tag));
}
int16_t tag_of(uint16_t code, int16_t usual) {
    if (!code) return usual;
    return usual >= kFirstDetailTag ? OldToNewDetailTag(int16_t(code)) : OldToNewOtherTag(int16_t(code));
}

// What both layouts have behind the staff's own record.
template <class Record>
void put_sources(const STAFFSPEC& staff, Record& to) {
    to.number = staff.staffNumber;
    to.note_shapes_code = code_of(staff.noteShapes.tag), to.note_shapes = staff.noteShapes.cmper;
    to.percussion_code = code_of(staff.percussion.tag), to.percussion = staff.percussion.cmper;
    to.full_name_place_code = code_of(staff.fullNamePos.tag), to.full_name_place = staff.fullNamePos.cmper;
    to.short_name_place_code = code_of(staff.abbrevNamePos.tag),
    to.short_name_place = staff.abbrevNamePos.cmper;
    const MEASRANGE& range = staff.validRange;
    to.range = {range.start.measure, range.start.odu.value, range.end.measure, range.end.odu.value};
}
template <class Record>
void take_sources(STAFFSPEC& staff, const Record& from) {
    staff.staffNumber = from.number;
    staff.noteShapes = {tag_of(from.note_shapes_code, kStaffNoteShapesTag), from.note_shapes};
    staff.percussion = {tag_of(from.percussion_code, kStaffPercussionTag), from.percussion};
    staff.fullNamePos = {tag_of(from.full_name_place_code, kFullNamePositionTag), from.full_name_place};
    staff.abbrevNamePos = {tag_of(from.short_name_place_code, kShortNamePositionTag), from.short_name_place};
}

uint8_t only_string(int16_t instrument) {
    const KCFretInst strings{uint16_t(instrument)};
    return strings.GetNumStrings() == 1 ? uint8_t(strings.GetStringPitch(1)) : uint8_t(0);
}
int8_t tab_byte(int32_t offset) { return int8_t(scaled(offset, 1, 64) / 4); }

PXStaff public_staff(const STAFFSPEC& staff) {
    static_assert(offsetof(PXStaff, number) == sizeof(STAFFSPEC_BASE));
    PXStaff record;
    std::memcpy(static_cast<void*>(&record), static_cast<const STAFFSPEC_BASE*>(&staff),
                sizeof(STAFFSPEC_BASE));
    put_sources(staff, record);
    return record;
}
void take_staff(STAFFSPEC& staff, const PXStaff& record) {
    std::memcpy(static_cast<void*>(static_cast<STAFFSPEC_BASE*>(&staff)), &record, sizeof(STAFFSPEC_BASE));
    take_sources(staff, record);
}

// The words that both layouts share.
char* shared_words(PXStaff& record) { return reinterpret_cast<char*>(&record) + offsetof(PXStaff, notation); }

void put_staff(const STAFFSPEC& staff, const RecordCall& call, RecordReply& reply) {
    PXStaff record = public_staff(staff);
    if (!call.is_before(PX_VERSION_8)) return reply.put(record);
    PXStaffBefore8 old = {};
    old.bottom_barline = record.bottom_barline;
    old.string_pitch = only_string(record.fretted_instrument);
    old.tablature_offset = tab_byte(record.tablature_offset);
    std::memcpy(old.words, shared_words(record), sizeof old.words);
    put_sources(staff, old);
    reply.put(old);
}

// The rest of the staff stays as it is stored.
void take_staff_before_8(STAFFSPEC& staff, int16_t number, const PXStaffBefore8& old) {
    staff.LoadStaffSpec(number);
    const bool had_strings = staff.is_tablature();
    PXStaff record = public_staff(staff);
    record.bottom_barline = old.bottom_barline;
    std::memcpy(shared_words(record), old.words, sizeof old.words);
    if (old.tablature_offset != tab_byte(record.tablature_offset))
        record.tablature_offset = old.tablature_offset * kOfixOfTabByte;
    take_staff(staff, record);
    take_sources(staff, old);

    // A tablature staff as older versions know it has one string.
    constexpr uint16_t kShownByNotes =
        kStaffShowsRests | kStaffShowsDots | kStaffShowsStems | kStaffShowsTuplets;
    if (!staff.has(kStaffIsTablature) || old.string_pitch > 127 || had_strings) return;
    staff.fretInstrument = int16_t(KCFretInst::CreateSingleStringInst(old.string_pitch));
    set_bits(staff.stemSettings, kShownByNotes, false);
}

class StaffRecords : public RecordKind {
protected:
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        STAFFSPEC staff;
        const bool found = is_staff(call) && staff.LoadStaffSpec(number(call));
        if (found || reply.asks_for_size()) put_staff(staff, call, reply);
        return found;
    }

    static int16_t number(const RecordCall& call) { return int16_t(call.id.other.number); }
    static bool is_staff(const RecordCall& call) {
        return number(call) >= 1 && number(call) != kTapTempoStaff &&
               (call.is_before(PX_VERSION_11) || call.id.other.place == 0);
    }

private:
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        STAFFSPEC staff;
        if (!is_staff(call) || !take(staff, call, given)) return false;
        if (call.is_before(PX_VERSION_11)) staff.ComputeHasStaffStyles(number(call));
        return staff.SaveStaffSpec(number(call));
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        auto& key = call.id.other;
        if ((!call.is_before(PX_VERSION_11) && key.place != 0) || !given.fills(size(call))) return false;
        if (CurrOrvenaDocClass::CurrentOrvenaPart) return false;  // the score would lack it
        const int16_t before = key.number == plugins::kNewNumber ? int16_t(0) : number(call);
        key.number = uint16_t(AddStaves(kScoreStaves, 1, GetDefaultStaffSepar(), before, false));
        return key.number && (!given.is_given() || Save(call, given));
    }
    bool Delete(const RecordCall& call) const override {
        const IULIST staves(kScoreStaves);
        const bool is_last = staves.count() == 1 && staves.GetIUSlotFromInst(number(call));
        if (!is_staff(call) || !STAFFSPEC_BASE::Exists(number(call)) || is_last) return false;
        DeleteStaffAssociations(kScoreStaves, number(call), kAnyTrack, false);
        return true;
    }
    bool Step(const RecordCall& call, bool forward) const override {
        return step_number<int16_t>(call, forward, [](int16_t& staff, bool on) {
            return STAFFSPEC_BASE::Sweep(staff, on) &&
                   (staff != kTapTempoStaff || STAFFSPEC_BASE::Sweep(staff, on));
        });
    }

    static size_t size(const RecordCall& call) {
        return call.is_before(PX_VERSION_8) ? sizeof(PXStaffBefore8) : sizeof(PXStaff);
    }
    static bool take(STAFFSPEC& staff, const RecordCall& call, const GivenRecord& given) {
        if (!given.is_given() || !given.fills(size(call))) return given.fills(size(call));
        PXStaffBefore8 old;
        PXStaff record;
        if (!call.is_before(PX_VERSION_8)) {
            given.take(record);
            take_staff(staff, record);
        } else {
            given.take(old);
            take_staff_before_8(staff, number(call), old);
        }
        return true;
    }
};

// A staff as its styles make it at a place.
class StaffAtPlace : public StaffRecords {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        const auto& key = call.id.other;
        STAFFSPEC staff;
        const bool found =
            number(call) >= 1 && staff.LoadStaffSpec(number(call), MEASPOINT(key.place, ODU(key.position)));
        if (found || reply.asks_for_size()) put_staff(staff, call, reply);
        return found;
    }
    bool Save(const RecordCall&, const GivenRecord&) const override { return false; }
    bool Create(const RecordCall&, const GivenRecord&) const override { return false; }
    bool Delete(const RecordCall&) const override { return false; }
    bool Step(const RecordCall&, bool) const override { return false; }
};

// ---- Staff lists

class StaffSlotRecords : public RecordKind {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        INSTUSED slot;
        const bool found = slot.Load(call.id.other.number, call.id.other.place);
        if (!found && !reply.asks_for_size()) return false;
        const PXStaffSlot record{slot.staff, {}, slot.separation.value, {}};
        reply.put(&record, offsetof(PXStaffSlot, kept));
        reply.skip(sizeof record.kept);
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        PXStaffSlot record = {};
        if (!given.take(record) || !may_show(record.staff)) return false;
        INSTUSED slot;
        slot.Load(call.id.other.number, call.id.other.place);
        if (slot.staff != record.staff) slot = {};
        slot.staff = record.staff, slot.separation = OVPU(record.distance);
        return slot.Save(call.id.other.number, call.id.other.place, true) >= 0;
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        return call.id.other.number != plugins::kNewNumber && Save(call, given);
    }
    bool Delete(const RecordCall& call) const override {
        return INSTUSED::Delete(call.id.other.number, call.id.other.place, true);
    }
    // Only the list changes.
    bool Step(const RecordCall& call, bool forward) const override {
        return INSTUSED::Sweep(call.id.other.number, forward);
    }

    // A part has no staves that the score lacks.
    static bool may_show(int16_t staff) {
        if (!CurrOrvenaDocClass::CurrentOrvenaPart) return true;
        const StCurrentPart score(0);
        return GetIUSlotFromInst(kStudioStaves, staff, kAnyTrack) != 0;
    }
};

// ---- Groups of staves

class StaffGroupRecords : public RecordKind {
    static constexpr size_t kBytesBefore506 = 38;

    bool Load(const RecordCall& call, RecordReply& reply) const override {
        static_assert(sizeof(NEWGROUP) == sizeof(PXStaffGroup));
        NEWGROUP group;
        const bool found = group.LoadNewGroup(list(call), number(call));
        if (found || reply.asks_for_size())
            reply.put(&group, call.is_before(PX_VERSION_5_0_6) ? kBytesBefore506 : sizeof group);
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        if (!given.is_given()) return false;
        NEWGROUP group;
        if (call.is_before(PX_VERSION_5_0_6)) {
            if (given.bytes().size() < kBytesBefore506) return false;
            group.LoadNewGroup(list(call), number(call));
            const uint16_t shape = group.customBarShape;
            std::memcpy(static_cast<void*>(&group), given.bytes().data(), kBytesBefore506);
            group.customBarShape = shape;
        } else if (!given.take(group)) {
            return false;
        }
        return group.SaveNewGroup(list(call), number(call));
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        auto& key = call.id.detail;
        if (key.first == plugins::kNewNumber) return false;
        if (key.second == plugins::kNewNumber) key.second = uint16_t(NEWGROUP::GetNewGroupID(key.first));
        return given.is_given() ? Save(call, given)
                                : new_group(key.first).SaveNewGroup(key.first, number(call));
    }
    bool Delete(const RecordCall& call) const override {
        if (!ExistDetail(kStaffGroupTag, call.id.detail.first, call.id.detail.second)) return false;
        NEWGROUP::DeleteGroup(list(call), number(call));
        return true;
    }
    bool Step(const RecordCall& call, bool forward) const override {
        auto& key = call.id.detail;
        int16_t group = number(call);
        if (!NEWGROUP::SweepAllGroups(key.first, group, forward)) return false;
        key.second = uint16_t(group), key.place = 0;
        return true;
    }
    bool always_tells_size() const override { return false; }

    static uint16_t list(const RecordCall& call) { return call.id.detail.first; }
    static int16_t number(const RecordCall& call) { return int16_t(call.id.detail.second); }

    // Of all staves of the list.
    static NEWGROUP new_group(uint16_t list) {
        constexpr int16_t kNameDistance = -48;
        const IULIST staves(list);
        NEWGROUP group;
        group.firstStaff = staves.GetInstFromIUSlot(1);
        group.lastStaff = staves.GetInstFromIUSlot(int16_t(staves.count()));
        group.fullNameHorz = kNameDistance;
        group.bracketHorz = int16_t(DefBracketPos.value);
        group.set_barline(kNormalBarline);
        group.SetBarlineStyle(kBarlinesThroughGaps);
        return group;
    }
};

const RecordsOf<StaffRecords> kStaffRecords{PX_STAFF};
const RecordsOf<StaffAtPlace> kStavesAtPlaces{PX_STAFF_AT};
const RecordsOf<StaffSlotRecords> kStaffSlotRecords{PX_STAFF_SLOT};
const RecordsOf<StaffGroupRecords> kStaffGroupRecords{PX_STAFF_GROUP};

}  // namespace
