// Attributes of key signatures, and through what staves and channels play.
#include "app/plugins/records/general_kinds.h"
#include "engine/playback/settings/channel_play_spec.h"
#include "engine/playback/settings/staff_play_spec.h"
#include "engine/records/playback_tags.h"
#include "engine/records/tags.h"
#include "engine/score/pitch/key.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

namespace {

class KeyAttributeRecords : public RecordKind {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        static_assert(sizeof(KEYSATTRIB) == sizeof(PXKeyAttributes));
        if (call.id.other.place != 0) return false;
        KEYSATTRIB attributes;
        const bool found = attributes.Load(call.id.other.number);
        reply.put(found ? attributes : KEYSATTRIB());
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        KEYSATTRIB attributes;
        const auto& key = call.id.other;
        if (key.number == plugins::kNewNumber || key.place != 0 || !given.take(attributes)) return false;
        if (call.is_before(PX_VERSION_11)) KEYSATTRIB::ComputeHasClefOctaveRecords(key.number, &attributes);
        return attributes.Save(key.number);
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override { return Save(call, given); }
    bool Delete(const RecordCall& call) const override { return plugins::OtherRecords().Delete(call); }
    bool Step(const RecordCall& call, bool forward) const override {
        return plugins::OtherRecords().Step(call, forward);
    }
};

// The octaves of a key's signs, which its attributes announce.
class SignOctaveRecords : public RecordKind {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        const bool found = plugins::DetailRecords().Load(call, reply);
        if (!found && !reply.asks_for_size()) reply.put(PXDetail());
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        const PXDetail empty = {};
        return is_key(call) &&
               plugins::DetailRecords().Save(call,
                                             given.is_given() ? given : GivenRecord(&empty, sizeof empty)) &&
               tell_key(call);
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        if (call.id.detail.place >= 0) return Save(call, given);
        return is_key(call) && plugins::DetailRecords().Create(call, given) && tell_key(call);
    }
    bool Delete(const RecordCall& call) const override {
        return plugins::DetailRecords().Delete(call) && tell_key(call);
    }
    bool Step(const RecordCall& call, bool forward) const override {
        return plugins::DetailRecords().Step(call, forward);
    }

    static bool is_key(const RecordCall& call) {
        return call.id.detail.first != plugins::kNewNumber && call.id.detail.second != plugins::kNewNumber;
    }
    // New plug-ins do that themselves.
    static bool tell_key(const RecordCall& call) {
        if (call.is_before(PX_VERSION_11))
            KEYSATTRIB::ComputeHasClefOctaveRecords(call.id.detail.first, nullptr);
        return true;
    }
};

class StaffPlaybackRecords : public RecordKind {
    // Of the two that each PlayEntry has.
    static constexpr int kFirstOldFlag[kPlayEntries] = {0, 2, 4, 6, 12, 14};

    static PXStaffPlaybackBefore11 old_form(const KC_StaffPlaySpec& spec) {
        PXStaffPlaybackBefore11 old = {};
        for (int i = 0; i < kPlayEntries; ++i) {
            old.instruments[i] = spec.GetOutputRoute(i);
            old.flags |= uint16_t((spec.GetPlay(i) | spec.GetSolo(i) << 1) << kFirstOldFlag[i]);
        }
        return old;
    }
    // Levels, which older plug-ins don't know, stay.
    static void take_old_form(KC_StaffPlaySpec& spec, const PXStaffPlaybackBefore11& old) {
        for (int i = 0; i < kPlayEntries; ++i) {
            spec.SetOutputRoute(i, old.instruments[i]);
            spec.SetPlay(i, old.flags >> kFirstOldFlag[i] & 1);
            spec.SetSolo(i, old.flags >> kFirstOldFlag[i] & 2);
        }
    }
    static int16_t staff(const RecordCall& call) { return int16_t(call.id.other.number); }

    bool Load(const RecordCall& call, RecordReply& reply) const override {
        PXStaffPlayback record = {};
        KC_StaffPlaySpec spec;
        const bool found = spec.Load(staff(call));
        if (!found && !reply.asks_for_size()) return false;
        LoadArrayFromOthers(kStaffPlaybackTag, call.id.other.number, 0, &record, sizeof record);
        call.is_before(PX_VERSION_11) ? reply.put(old_form(spec)) : reply.put(record);
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        PXStaffPlayback record;
        PXStaffPlaybackBefore11 old;
        if (!given.is_given()) {
            KC_StaffPlaySpec(kNoRoute).Save(staff(call));
        } else if (call.is_before(PX_VERSION_11)) {
            if (!given.take(old)) return false;
            KC_StaffPlaySpec spec = KC_StaffPlaySpec::of_staff(staff(call));
            take_old_form(spec, old);
            spec.Save(staff(call));
        } else {
            if (!given.take(record)) return false;
            SaveArrayToOthers(kStaffPlaybackTag, call.id.other.number, 0, &record, sizeof record);
        }
        return true;
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override { return Save(call, given); }
    bool Delete(const RecordCall& call) const override {
        return DeleteOthersMultiple(kStaffPlaybackTag, call.id.other.number);
    }
    bool Step(const RecordCall& call, bool forward) const override {
        return plugins::step_to_next_number(call, forward);
    }
};

// Each of the 128 channels has one, stored or not.
class ChannelPlaybackRecords : public RecordKind {
    static constexpr uint16_t kLastChannel = 127;
    static bool is_channel(const RecordCall& call) { return call.id.other.number <= kLastChannel; }

    bool Load(const RecordCall& call, RecordReply& reply) const override {
        if (!is_channel(call)) return false;
        const KC_ChannelPlaySpec spec(call.id.other.number);
        const auto control = [](const KC_MIDIControl& from) {
            return PXChannelControl{from.value, from.flags};
        };
        reply.put(PXChannelPlayback{control(spec.volume), control(spec.pan), control(spec.reverb)});
        return true;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        KC_ChannelPlaySpec spec;
        PXChannelPlayback to;
        if (!is_channel(call) || !given.take(to)) return false;
        if (given.is_given()) {
            spec.volume.value = to.volume.value, spec.volume.flags = to.volume.flags;
            spec.pan.value = to.pan.value, spec.pan.flags = to.pan.flags;
            spec.reverb.value = to.reverb.value, spec.reverb.flags = to.reverb.flags;
        }
        spec.Save(call.id.other.number);
        return true;
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override { return Save(call, given); }
    bool Delete(const RecordCall& call) const override {
        return is_channel(call) && DeleteOthersMultiple(kChannelPlaybackTag, call.id.other.number);
    }
    bool Step(const RecordCall& call, bool forward) const override {
        call.id.other.number = uint16_t(call.id.other.number + (forward ? 1 : -1));
        return is_channel(call);
    }
};

const RecordsOf<KeyAttributeRecords> kKeyAttributeRecords{uint32_t(kKeyAttributesTag)};
const RecordsOf<SignOctaveRecords> kSignOctaveRecords{uint32_t(kKeyFlatOctavesTag),
                                                      uint32_t(kKeySharpOctavesTag)};
const RecordsOf<StaffPlaybackRecords> kStaffPlaybackRecords{uint32_t(kStaffPlaybackTag)};
const RecordsOf<ChannelPlaybackRecords> kChannelPlaybackRecords{uint32_t(kChannelPlaybackTag)};

}  // namespace
