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
    static constexpr int kFirstChordFlag = 12, kFirstExpressionFlag = 14, kFlagsEach = 2;

    static PXStaffPlaybackBefore11 old_form(const PXStaffPlayback& record) {
        PXStaffPlaybackBefore11 old = {};
        const auto flags = [](const PXPlayRoute& route, int first) {
            return uint16_t((route.flags & ((1 << kFlagsEach) - 1)) << first);
        };
        old.chords = record.chords.instrument, old.expressions = record.expressions.instrument;
        old.flags = flags(record.chords, kFirstChordFlag) | flags(record.expressions, kFirstExpressionFlag);
        for (int i = 0; i < 4; ++i) {
            old.layers[i] = record.layers[i].instrument;
            old.flags |= flags(record.layers[i], i * kFlagsEach);
        }
        return old;
    }
    static PXStaffPlayback new_form(const PXStaffPlaybackBefore11& old) {
        const auto route = [&](int16_t instrument, int first) {
            return PXPlayRoute{instrument, 0, 0, uint16_t(old.flags >> first & ((1 << kFlagsEach) - 1))};
        };
        return {route(old.chords, kFirstChordFlag),
                route(old.expressions, kFirstExpressionFlag),
                {route(old.layers[0], 0), route(old.layers[1], kFlagsEach),
                 route(old.layers[2], 2 * kFlagsEach), route(old.layers[3], 3 * kFlagsEach)}};
    }

    bool Load(const RecordCall& call, RecordReply& reply) const override {
        PXStaffPlayback record = {};
        const bool found = LoadArrayFromOthers(kStaffPlaybackTag, call.id.other.number, 0, &record,
                                               sizeof record) == sizeof record;
        if (!found && !reply.asks_for_size()) return false;
        call.is_before(PX_VERSION_11) ? reply.put(old_form(record)) : reply.put(record);
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        const uint16_t staff = call.id.other.number;
        PXStaffPlayback record = {};
        if (!given.is_given()) {
            KC_StaffPlaySpec(kNoRoute).Save(int16_t(staff));
            return true;
        }
        if (call.is_before(PX_VERSION_11)) {
            PXStaffPlaybackBefore11 old;
            if (!given.take(old)) return false;
            record = new_form(old);
        } else if (!given.take(record)) {
            return false;
        }
        SaveArrayToOthers(kStaffPlaybackTag, staff, 0, &record, sizeof record);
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
