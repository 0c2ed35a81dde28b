#include "engine/playback/run/transmitter.h"

#include <algorithm>
#include <utility>

#include "engine/playback/packets/patches.h"
#include "engine/playback/run/chased_messages.h"
#include "engine/playback/time/tempo_map.h"
#include "engine/records/callbacks.h"

namespace {

constexpr int kHighestPitchWheel = 16383;

constexpr bool is_midi_value(int value) { return value >= 0 && value <= kHighestMidiValue; }

// One packet on its way out.
class Transmission {
public:
    Transmission(Performance& performance, const PLAYPACKET& packet, bool transmit, RTU offset)
        : performance_(performance),
          timing_(performance.timing),
          packet_(packet),
          transmit_(transmit),
          route_(performance.state.route(packet.route)),
          channel_(route_ ? performance.state.channel(route_->channel) : nullptr),
          staff_(performance.state.staff(packet.slot)) {
        model_.time = (RTU(timing_.queue_time(packet.time)) - offset).value;
        model_.position = std::max(packet.time, timing_.LastODU);
        model_.virtChan = route_ ? route_->channel : int16_t();
    }

    bool has_room() const {
        if (!transmit_ || GetCurrentMidiPacketQueue()) return true;
        if (is_tap()) return RoomInQueue(kTapQueue) > 0;
        constexpr int kMostCopies = 3;
        const int messages =
            packet_.type == kRestrikePacket ? 2 * int(HeldNotes().size()) : kMostPatchMessages;
        return RoomInQueue(kMusicQueue) >= messages * kMostCopies;
    }

    void run() {
        timing_.advance(packet_.time);
        if (is_tap()) return tap();
        if (packet_.staff == kTapTempoStaff) return;
        if (is_tempo_packet(packet_.type)) return tempo();
        if (packet_.type == kMeasurePacket) return measure();
        if (packet_.type == kBeatPacket) return beat();
        if (!route_) return;
        if (packet_.type == kNoteOffPacket) return note_off();
        if (channel_ && !is_muted()) on_route();
    }

private:
    bool is_tap() const {
        return timing_.sync == kSyncToTaps && ExternalSyncTapStaff != kTapsByKey &&
               packet_.staff == ExternalSyncTapStaff && !is_tempo_packet(packet_.type);
    }
    bool is_muted() const {
        return transmit_ && packet_.layer != KC_DynamicPlayData::kNoLayer &&
               !performance_.state.is_heard(packet_.slot, packet_.layer);
    }
    int value_after(int before, int word = 0) const {
        return packet_.data[word] + (packet_.is_absolute() ? 0 : before);
    }
    uint8_t midi_value_after(int before, int word = 0) const {
        return uint8_t(std::clamp<int>(value_after(before, word), 0, kHighestMidiValue));
    }

    // ---- Sending

    MIDIPACKET message(uint8_t status, int data1, int data2 = 0) const {
        MIDIPACKET out =
            MIDIPACKET::Message(model_.virtChan, status, uint8_t(data1), uint8_t(data2), model_.time);
        out.position = model_.position;
        return out;
    }

    // On the route's extra channels too.
    void PlayXmit(MIDIPACKET out, ChasedMessages::Kind chased = {}) {
        const int16_t channels[] = {out.virtChan, route_->extraChannels[0], route_->extraChannels[1]};
        for (const int16_t channel : channels) {
            out.virtChan = channel;
            if (!performance_.state.channel(channel)) continue;
            if (transmit_)
                Xmit(kMusicQueue, out);
            else if (performance_.chased)
                performance_.chased->add(chased, out);
        }
    }

    // ---- What needs no route

    void tap() {
        if (transmit_ && (packet_.type == kNoteOnPacket || packet_.type == kNoteOffPacket))
            Xmit(kTapQueue, model_);
    }

    void tempo() {
        if (packet_.type == kTempoChangesOnPacket || packet_.type == kTempoChangesOffPacket) {
            timing_.DoTempoChanges = packet_.type == kTempoChangesOnPacket;
            return;
        }
        if (SyncCountsODU(timing_.sync) || (packet_.type == kTempoChangePacket && !timing_.DoTempoChanges))
            return;
        const int64_t value = packet_.wide(0), before = timing_.RTUtoODU;
        if (packet_.is_absolute())
            timing_.set_tempo(int32_t(value));
        else if (packet_.type == kTempoPacket)
            timing_.set_tempo(saturated<int32_t>(before + value));
        else if (packet_.mode() == PLAYPACKET::kRelative)
            timing_.set_tempo(saturated<int32_t>(before * value / 1000));
        if (transmit_) Xmit(kMusicQueue, TempoMetaPacket(timing_, model_.time));
        if (performance_.tempoMap) performance_.tempoMap->change_tempo(timing_);
    }

    void measure() {
        const int16_t number = packet_.data[0], pass = packet_.data[3];
        if (performance_.tempoMap) performance_.tempoMap->start_measure(number, pass, timing_);
        if (!transmit_) return;
        for (const auto kind : {MIDIPACKET::kMeasureMarker, MIDIPACKET::kPassMarker}) {
            MIDIPACKET marker = model_;
            marker.set_kind(kind);
            marker.MakeMeasureMarker(number, kind == MIDIPACKET::kPassMarker ? pass : packet_.wide(1));
            Xmit(kMusicQueue, marker);
        }
    }

    void beat() {
        if (transmit_ && OrvenaCallBacks.beat)
            OrvenaCallBacks.beat(model_.time, packet_.wide(1), packet_.data[0]);
    }

    // ---- What goes through an instrument

    void on_route() {
        switch (packet_.type) {
            case kVelocityPacket:
                route_->velocity = midi_value_after(route_->velocity);
                return;
            case kTranspositionPacket:
                route_->transposition = saturated<int8_t>(value_after(route_->transposition));
                return;
            case kChannelPacket:
                route_->channel = int16_t(std::clamp(value_after(route_->channel), 0, kVirtualChannels - 1));
                return;
            case kRawPacket:
                return packet_.data[0] == PLAYPACKET::kExtraChannels ? set_extra_channels() : raw();
            case kKeyPressurePacket:
                return raw();
            case kRestrikePacket:
                return restrike();
            case kNoteOnPacket:
                return note_on();
            case kControllerPacket:
                return controller();
            case kPatchPacket:
                return patch();
            case kPressurePacket:
                channel_->pressure = midi_value_after(channel_->pressure);
                return PlayXmit(message(kMidiChannelPressure, channel_->pressure), ChasedMessages::kPressure);
            case kPitchWheelPacket:
                return pitch_wheel();
            case kExclusivePacket:
                return exclusive();
            default:
                return;
        }
    }

    void set_extra_channels() {
        for (int i = 1; i < packet_.count && i <= 2; ++i)
            if (packet_.data[i] != PLAYPACKET::kChannelStays) route_->extraChannels[i - 1] = packet_.data[i];
    }

    void raw() {
        const auto status = uint8_t(packet_.data[0]);
        // As a staff records it, the pressure of a key has no status among its data.
        if (is_midi_value(status)) {
            if (packet_.type == kKeyPressurePacket)
                PlayXmit(message(kMidiKeyPressure, status, packet_.data[1] & 0x7F));
            return;
        }
        MIDIPACKET out = message(status, packet_.data[1] & 0x7F, packet_.data[2] & 0x7F);
        out.length = uint8_t(std::clamp(packet_.count - 1, 0, 2));
        PlayXmit(out);
    }

    void note_on() {
        const int key = packet_.data[0] + route_->transposition + packet_.data[2];
        HeldNote* place = route_->heldNotes.free_place();
        if (!transmit_ || !is_midi_value(key) || !place) return;
        const int percent = packet_.data[3] ? packet_.data[3] : 100;
        const int velocity =
            std::clamp<int>(scaled(route_->velocity, percent, 100) + packet_.data[1], 1, kHighestMidiValue);
        const HeldNote struck{packet_.data[0], packet_.slot, route_->channel, uint8_t(key),
                              uint8_t(velocity)};
        if (holders(struck)++) end(struck);
        *place = struck;
        if (staff_) {
            if (HeldNote* of_staff = staff_->heldNotes.free_place()) *of_staff = *place;
            ++staff_->eventCount;
        }
        PlayXmit(message(kMidiNoteOn, key, velocity));
    }

    // Two voices, or both hands, can have the same key: it sounds until the last of them lets it go.
    uint16_t& holders(const HeldNote& note) {
        return performance_.state.channel(note.channel)->holders[note.sentKey];
    }

    void end(const HeldNote& note) {
        MIDIPACKET out = message(kMidiNoteOn, note.sentKey, 0);
        out.virtChan = note.channel;
        PlayXmit(out);
    }

    // Only its own staff ends a note: a muted one that shares the instrument must not.
    void note_off() {
        HeldNote* note = route_->heldNotes.find(packet_.data[0], packet_.slot);
        if (!note) return;
        if (const HeldNote ended = std::exchange(*note, {}); --holders(ended) == 0) end(ended);
        if (!staff_) return;
        if (HeldNote* of_staff = staff_->heldNotes.find(packet_.data[0], packet_.slot)) *of_staff = {};
        ++staff_->eventCount;
    }

    void restrike() {
        for (HeldNote& note : route_->heldNotes) {
            if (!note.velocity) continue;
            end(note);
            const int key = note.key + route_->transposition;
            if (!is_midi_value(key)) continue;
            --holders(note);
            note = {note.key, note.slot, route_->channel, uint8_t(key),
                    std::max<uint8_t>(route_->velocity, 1)};
            ++holders(note);
            PlayXmit(message(kMidiNoteOn, key, note.velocity));
        }
    }

    void controller() {
        if (!is_midi_value(packet_.data[0])) return;
        const auto number = uint8_t(packet_.data[0]);
        const uint8_t value = midi_value_after(channel_->GetControllerValue(number), 1);
        channel_->SetControllerValue(number, value);
        MIDIPACKET out = message(kMidiController, number, value);
        if (channel_->spec.ProcessMIDICntrlMessage(out, &performance_.state.master))
            PlayXmit(out, ChasedMessages::kControllers);
    }

    void patch() {
        TMX_PATCH patch = packet_.patch();
        const int program = packet_.is_absolute() ? patch.GetPatchPC()
                                                  : channel_->patch.GetPatchPC() + int8_t(patch.GetPatchPC());
        patch.SetPatchPC(uint8_t(std::clamp<int>(program, 0, kHighestMidiValue)));
        channel_->patch = patch;
        for (const MIDIPACKET& out : PatchMessages(patch, model_)) PlayXmit(out, ChasedMessages::kPatches);
    }

    void pitch_wheel() {
        channel_->pitchWheel = uint16_t(std::clamp(value_after(channel_->pitchWheel), 0, kHighestPitchWheel));
        MIDIPACKET out = model_;
        out.MakePitchWheel(channel_->pitchWheel);
        PlayXmit(out, ChasedMessages::kPitchWheel);
    }

    // Without copies, whose chunks would come between these.
    void exclusive() {
        MIDIPACKET out = message(kMidiSystemExclusive, packet_.data[0], packet_.data[1]);
        out.extra[0] = uint8_t(packet_.data[2]), out.extra[1] = uint8_t(packet_.data[3]);
        out.length = uint8_t(std::clamp<int>(packet_.count, 0, PLAYPACKET::kDataWords));
        out.set_kind(packet_.chunk());
        if (transmit_) Xmit(kMusicQueue, out);
    }

    Performance& performance_;
    PLAYBACK_STUFF& timing_;
    const PLAYPACKET& packet_;
    bool transmit_;
    OUTPUTROUTESTATE* route_;
    MIDICHANNELSTATE* channel_;
    STAFFSTATE* staff_;
    MIDIPACKET model_;  // when and where its messages go
};

}  // namespace

bool XmitPlayPacket(Performance& performance, const PLAYPACKET& packet, bool transmit, RTU offset) {
    Transmission transmission(performance, packet, transmit, offset);
    if (!transmission.has_room()) return false;
    transmission.run();
    if (!transmit) performance.timing.skip_clocks(performance.timing.LastODU);
    return true;
}

bool PlaceMidiClocks(PLAYBACK_STUFF& timing, ODU through, int32_t due_by, RTU offset) {
    const bool sent = SyncSendsClock(timing.sync);
    if (SyncCountsODU(timing.sync) || !(sent || timing.marksClocks)) return true;
    for (; timing.next_MCLK() <= std::max(through, timing.LastODU); ++timing.every_MCLK) {
        MIDIPACKET clock = RealTimeMessage(kMidiClock);
        clock.position = timing.next_MCLK();
        clock.time = (RTU(timing.real_time(clock.position)) - offset).value;
        clock.data1 = !sent;
        if (clock.time > due_by || !Xmit(kMusicQueue, clock)) return false;
    }
    return true;
}

MIDIPACKET RealTimeMessage(MidiStatus status) {
    MIDIPACKET message;
    message.time = kMidiNow, message.virtChan = kEveryChannel, message.status = status;
    return message;
}

MIDIPACKET TempoMetaPacket(const PLAYBACK_STUFF& timing, int32_t time) {
    MIDIPACKET meta;
    meta.time = time, meta.position = timing.LastODU, meta.status = kMidiMeta;
    meta.set_data_word(MIDIPACKET::kTempoMeta);
    meta.set_extra_value(timing.RTUtoODU);
    return meta;
}

void PlacePacketsOnMIDIQueue(Performance& performance, int32_t due_by, ODU before) {
    for (PlayQueue& packets = performance.packets; !packets.empty(); packets.pop()) {
        const PLAYPACKET& next = packets.front();
        if (next.time >= before || !PlaceMidiClocks(performance.timing, next.time, due_by) ||
            performance.timing.queue_time(next.time) > due_by || !XmitPlayPacket(performance, next, true))
            return;
    }
}

void plintproc(Performance& performance, ODU before) {
    for (PlayQueue& packets = performance.packets; !packets.empty() && packets.front().time < before;
         packets.pop())
        XmitPlayPacket(performance, packets.front(), false);
}

void ReleaseHeldNotes(Performance& performance) {
    for (int16_t route = 0; route < kRoutes; ++route)
        for (const HeldNote& note : performance.state.route(route)->heldNotes)
            if (note.velocity)
                XmitPlayPacket(performance,
                               {.time = 0,
                                .slot = note.slot,
                                .route = route,
                                .type = kNoteOffPacket,
                                .data = {note.key}},
                               true);
}
