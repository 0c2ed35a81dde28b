#include "engine/transcription/midi_files/file_writer.h"

#include <algorithm>
#include <optional>

#include "engine/playback/run/play_state.h"
#include "engine/playback/time/midi_time_code.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/short_metre.h"
#include "engine/store/options/option_variables.h"
#include "engine/transcription/midi_files/expression_markers.h"
#include "engine/transcription/midi_files/track_writer.h"

namespace {

constexpr std::string_view kSoloInstrument = "*%BPSSOLOSTAFF*%", kMelodyInstrument = "*%BPSMELODYSTAFF*%";
constexpr uint8_t kLyricPacket = 13;

int midi_channel(int virtual_channel) { return virtual_channel & 0x0F; }

std::string instrument_name(int route) {
    OutputChannel instrument;
    const bool has_name = instrument.LoadOutputChannel(int16_t(route + 1)) && !instrument.GetName().empty();
    return has_name ? InstrumentRecords::LoadName(int16_t(route)) : std::string();
}

// The tracks behind the first, in their order. A match track has the notes of an instrument as they are
// written.
struct TrackListElement {
    enum Rank { kMatch, kLeading, kOrdinary };
    Rank rank;
    int16_t route;
    auto operator<=>(const TrackListElement&) const = default;
};

// The tracks of a file, with what stands at their heads.
class FileTracks {
public:
    FileTracks(const std::vector<PLAYPACKET>& packets, PlaybackState& state, const MidiFilePlan& plan)
        : state_(state), plan_(plan) {
        if (plan.timeCode) write_time_code();
        write_settings();
        for (const PLAYPACKET& packet : packets) {
            const bool is_for_all = is_tempo_packet(packet.type) || packet.type == kMeasurePacket ||
                                    packet.type == kBeatPacket || packet.type == kExpressionPacket;
            if (plan.format != kSingleTrack && !is_for_all && state.route(packet.route))
                open(packet.route, packet.flags & PLAYPACKET::kEcho);
        }
    }

    TrackWriter conductor;

    // Notes go to one of an instrument's tracks, all else to both.
    template <class Write>
    void write(const PLAYPACKET& packet, Write write) {
        if (plan_.format == kSingleTrack) return write(conductor);
        const bool is_note = packet.type == kNoteOnPacket || packet.type == kNoteOffPacket;
        for (const bool match : {false, true})
            if (TrackWriter* track = by_route_[size_t(packet.route)][match];
                track && (!is_note || match == bool(packet.flags & PLAYPACKET::kEcho)))
                write(*track);
    }

    std::string bytes(ODU end) {
        const bool is_practice = plan_.type == kPracticeMidi;
        const std::string_view tag = is_practice ? "bpxt" : "MTrk";
        std::string file = (is_practice ? "bpxh" : "MThd") + MidiFileNumber(6, 4) +
                           MidiFileNumber(plan_.format != kSingleTrack, 2) +
                           MidiFileNumber(tracks_.size() + 1, 2) + MidiFileNumber(kQuarterNote.value, 2) +
                           conductor.chunk(tag, end);
        for (auto& [element, track] : tracks_) file += track.chunk(tag, end);
        return file;
    }

private:
    void write_time_code() {
        MTCFrame frame;
        frame.type = SMPTE_TIME_TYPE(std::clamp<int>(SMPTETimeType, kTimeCode24, kTimeCode29_94));
        SetFromTime(frame, 0, true);
        const auto message = MakeMTCFullFrameMessage(frame);
        conductor.meta(0, kTimeCodeEvent, std::string(&message[5], &message[9]) + '\0');
    }

    void write_settings() {
        if (plan_.type == kMidiWithMaster) write_master(conductor);
        for (size_t i = 0; plan_.format == kSingleTrack && plan_.sendPatches && i < state_.channels.size();
             ++i)
            if (std::ranges::count(state_.routes, int16_t(i), &OUTPUTROUTESTATE::channel))
                conductor.patch(0, midi_channel(int(i)), state_.channels[i].patch);
    }

    void write_master(TrackWriter& track) const {
        for (const MIDIPACKET& message : state_.master.CompileMasterMIDIPackets())
            track.message(0, {message.status, message.data1, message.data2});
    }

    void open(int16_t route, bool match) {
        TrackWriter*& track = by_route_[size_t(route)][match];
        if (track) return;
        const std::string name = instrument_name(route);
        const bool leads = name == kSoloInstrument || name == kMelodyInstrument;
        track = &tracks_[{match   ? TrackListElement::kMatch
                          : leads ? TrackListElement::kLeading
                                  : TrackListElement::kOrdinary,
                          route}];
        const int16_t channel = state_.route(route)->channel;
        if (match) {
            track->meta(0, kTrackNameEvent, "Match Track");
            track->meta(0, kTextEvent, "Instrument=Match,T," + std::to_string(plan_.arrangements));
        } else if (state_.channel(channel)) {
            write_names(*track, name, channel);
        }
        if (plan_.type == kMidiWithMaster) write_master(*track);
        if (!match && state_.channel(channel)) write_channel_settings(*track, channel);
    }

    void write_names(TrackWriter& track, const std::string& name, int16_t channel) const {
        constexpr int16_t kDrums = 9;
        if (const std::string device = plan_.deviceName ? plan_.deviceName(channel) : ""; !device.empty())
            track.meta(0, kDeviceNameEvent, device);
        track.meta(0, kTrackNameEvent, name);
        if (plan_.type != kPracticeMidi) return;
        const std::string role = name == kSoloInstrument     ? "Solo"
                                 : name == kMelodyInstrument ? "Melody"
                                 : plan_.arrangements > 0    ? "Arrangement"
                                                             : name;
        track.meta(
            0, kTextEvent,
            "Instrument=" + role + (channel == kDrums ? ",F" : ",T") + (plan_.generalMidi ? ",BPSGM" : ""));
    }

    void write_channel_settings(TrackWriter& track, int16_t channel) {
        constexpr int kUsualReverb = 2;
        MIDICHANNELSTATE& state = *state_.channel(channel);
        const int status = kMidiController | midi_channel(channel);
        if (plan_.sendPatches) track.patch(0, midi_channel(channel), state.patch);
        for (const uint8_t controller : {kVolumeController, kPanController, kReverbController}) {
            uint8_t value;
            if (!state.spec.control(controller)->GetInitialMIDIValue(value)) continue;
            if (controller == kReverbController)
                track.message(0, {status, kReverbLevelController, kUsualReverb});
            track.message(0, {status, controller, value});
        }
    }

    PlaybackState& state_;
    const MidiFilePlan& plan_;
    std::map<TrackListElement, TrackWriter> tracks_;
    std::array<std::array<TrackWriter*, 2>, kRoutes> by_route_{};
};

// Measures, tempo and markers: the first track.
class Conductor {
public:
    Conductor(TrackWriter& track, const MidiFilePlan& plan)
        : track_(track), plan_(plan), tempo_(plan.tempo), follows_changes_(plan.tempoChanges) {}

    void measure(const PLAYPACKET& mark) {
        const ODU time = mark.time;
        const MSPEC measure(mark.data[0]);
        TIMESIG metre = measure.GetTimeSig();
        // A pickup is a measure of its own length.
        if (const ODU start(mark.wide(1)); start > 0)
            metre = ShortMetre(metre, metre.CalcTotalDuration() - start);
        if (metre != metre_) track_.metre(time, *(metre_ = metre));
        if (measure.key != key_) track_.key(time, *(key_ = measure.key));
        const auto [first, end] = plan_.markers.equal_range(measure.measure);
        for (auto marker = first; marker != end; ++marker) track_.meta(time, kMarkerEvent, marker->second);
    }

    void tempo(const PLAYPACKET& packet) {
        if (packet.type == kTempoChangesOnPacket || packet.type == kTempoChangesOffPacket)
            return void(follows_changes_ = packet.type == kTempoChangesOnPacket);
        if (packet.type == kTempoChangePacket && !follows_changes_) return;
        const int64_t value = packet.wide(0);
        const int64_t ratio = packet.is_absolute()                     ? value
                              : packet.type == kTempoPacket            ? tempo_ + value
                              : packet.mode() == PLAYPACKET::kRelative ? tempo_ * value / 1000
                                                                       : tempo_;
        if (ratio <= 0) return;
        tempo_ = saturated<int32_t>(ratio);
        tempo_due_ = packet.time;
    }

    // Of several tempos at one time the last one is written.
    void write_tempo_before(ODU time) {
        if (!tempo_due_ || *tempo_due_ >= time) return;
        track_.tempo(*tempo_due_, tempo_);
        tempo_due_ = {};
    }

private:
    TrackWriter& track_;
    const MidiFilePlan& plan_;
    std::optional<TIMESIG> metre_;
    std::optional<uint16_t> key_;
    int32_t tempo_;
    std::optional<ODU> tempo_due_ = ODU(0);
    bool follows_changes_;
};

// What goes through one instrument.
class RouteWriter {
public:
    RouteWriter(FileTracks& tracks, PlaybackState& state) : tracks_(tracks), state_(state) {}

    void send_midiPacket(const PLAYPACKET& packet) {
        packet_ = &packet;
        route_ = state_.route(packet.route);
        channel_ = route_ ? state_.channel(route_->channel) : nullptr;
        if (!channel_) return;
        switch (packet.type) {
            case kNoteOnPacket:
                return note_on();
            case kNoteOffPacket:
                return note_off();
            case kRestrikePacket:
                return restrike();
            case kVelocityPacket:
                return void(route_->velocity = uint8_t(value_after(route_->velocity)));
            case kTranspositionPacket:
                return void(route_->transposition =
                                int8_t(value_after(route_->transposition, INT8_MAX, INT8_MIN)));
            case kChannelPacket:
                return void(route_->channel = int16_t(value_after(route_->channel)));
            case kControllerPacket:
                return controller();
            case kPatchPacket:
                return patch();
            case kPressurePacket:
                channel_->pressure = uint8_t(value_after(channel_->pressure));
                return send({on_channel(kMidiChannelPressure), channel_->pressure});
            case kPitchWheelPacket:
                channel_->pitchWheel = uint16_t(value_after(channel_->pitchWheel, kHighestWheel));
                return send(
                    {on_channel(kMidiPitchWheel), channel_->pitchWheel & 0x7F, channel_->pitchWheel >> 7});
            case kRawPacket:
                return raw();
            case kLyricPacket:
                return lyric();
            case kExclusivePacket:
                return exclusive();
            default:
                return;
        }
    }

private:
    static constexpr int kHighestValue = 127, kHighestWheel = 16383;

    struct Sounding {
        int16_t key;  // as it was logged
        bool echo;
        int sent_key, channel;
    };

    static bool is_value(int value) { return value >= 0 && value <= kHighestValue; }
    int value_after(int before, int most = kHighestValue, int least = 0, int word = 0) const {
        return std::clamp(packet_->data[word] + (packet_->is_absolute() ? 0 : before), least, most);
    }
    int on_channel(MidiStatus status) const { return status | midi_channel(route_->channel); }
    void send(std::initializer_list<int> bytes) {
        tracks_.write(*packet_, [&](TrackWriter& track) { track.message(packet_->time, bytes); });
    }
    bool is_echo() const { return packet_->flags & PLAYPACKET::kEcho; }
    std::vector<Sounding>& sounding() { return sounding_[size_t(packet_->route)]; }

    void note_on() {
        const int16_t* data = packet_->data;
        const int key = data[0] + route_->transposition + data[2];
        if (!is_value(key)) return;
        sounding().push_back({data[0], is_echo(), key, midi_channel(route_->channel)});
        const int velocity = scaled(route_->velocity, data[3] ? data[3] : 100, 100) + data[1];
        send({on_channel(kMidiNoteOn), key, std::clamp(velocity, 1, kHighestValue)});
    }

    void note_off() {
        const auto note = std::ranges::find_if(sounding(), [&](const Sounding& one) {
            return one.key == packet_->data[0] && one.echo == is_echo();
        });
        if (note == sounding().end()) return;
        send({kMidiNoteOff | note->channel, note->sent_key, 0});
        sounding().erase(note);
    }

    void restrike() {
        const PLAYPACKET& cause = *packet_;
        for (Sounding& note : sounding()) {
            PLAYPACKET as_note{.time = cause.time, .route = cause.route, .type = kNoteOnPacket};
            set_bits(as_note.flags, PLAYPACKET::kEcho, note.echo);
            tracks_.write(as_note, [&](TrackWriter& track) {
                track.message(cause.time, {kMidiNoteOff | note.channel, note.sent_key, 0});
                if (!is_value(note.key + route_->transposition)) return;
                note.sent_key = note.key + route_->transposition;
                track.message(cause.time, {kMidiNoteOn | note.channel, note.sent_key,
                                           std::max<int>(route_->velocity, 1)});
            });
        }
    }

    void controller() {
        if (!is_value(packet_->data[0])) return;
        const auto number = uint8_t(packet_->data[0]);
        const auto value = uint8_t(value_after(channel_->GetControllerValue(number), kHighestValue, 0, 1));
        channel_->SetControllerValue(number, value);
        MIDIPACKET message = MIDIPACKET::Message(route_->channel, kMidiController, number, value);
        if (channel_->spec.ProcessMIDICntrlMessage(message, nullptr))
            send({on_channel(kMidiController), number, message.data2});
    }

    void patch() {
        TMX_PATCH patch = packet_->patch();
        const int program = packet_->is_absolute()
                                ? patch.GetPatchPC()
                                : channel_->patch.GetPatchPC() + int8_t(patch.GetPatchPC());
        patch.SetPatchPC(uint8_t(std::clamp(program, 0, kHighestValue)));
        channel_->patch = patch;
        tracks_.write(*packet_, [&](TrackWriter& track) {
            track.patch(packet_->time, midi_channel(route_->channel), patch);
        });
    }

    // Only a whole channel message: anything else would make the rest of the track unreadable.
    void raw() {
        const auto status = uint8_t(packet_->data[0]);
        if (status < kMidiNoteOff || status >= kMidiSystemExclusive || packet_->count == 0) return;
        const int first = packet_->data[1] & 0x7F, second = packet_->data[2] & 0x7F;
        const bool is_short = (status & 0xF0) == kMidiProgram || (status & 0xF0) == kMidiChannelPressure;
        is_short ? send({status, first}) : send({status, first, second});
    }

    void lyric() {
        const char text[] = {char(packet_->data[1]), char(packet_->data[2]), char(packet_->data[3]), 0};
        tracks_.write(*packet_, [&](TrackWriter& track) { track.meta(packet_->time, kLyricEvent, text); });
    }

    void exclusive() {
        std::optional<std::pair<ODU, std::string>>& message = exclusive_[packet_->route];
        const uint8_t chunk = packet_->chunk();
        if (chunk == MIDIPACKET::kWholeMessage || chunk == MIDIPACKET::kFirstChunk)
            message.emplace(packet_->time, "");
        if (!message) return;
        for (int i = 0; i < std::min(packet_->count, PLAYPACKET::kDataWords); ++i)
            message->second += char(packet_->data[i]);
        if (chunk != MIDIPACKET::kWholeMessage && chunk != MIDIPACKET::kLastChunk) return;
        if (!message->second.empty())
            tracks_.write(*packet_, [&](TrackWriter& track) {
                track.exclusive(message->first, message->second.substr(1));
            });
        message.reset();
    }

    FileTracks& tracks_;
    PlaybackState& state_;
    std::array<std::vector<Sounding>, kRoutes> sounding_;
    std::map<int16_t, std::optional<std::pair<ODU, std::string>>>
        exclusive_;  // by route: its time, its bytes so far

    const PLAYPACKET* packet_ = nullptr;
    OUTPUTROUTESTATE* route_ = nullptr;
    MIDICHANNELSTATE* channel_ = nullptr;
};

bool is_silenced(const PLAYPACKET& packet, const PlaybackState& state, WRITEMIDITYPE type) {
    return (type == kPracticeMidi || type == kMidiWithMaster) &&
           packet.layer != KC_DynamicPlayData::kNoLayer && packet.type != kNoteOffPacket &&
           !state.is_heard(packet.slot, packet.layer);
}

// The last mark of a run stands behind its last measure.
ODU take_end_of_run(std::vector<PLAYPACKET>& packets) {
    const auto mark = std::ranges::find(packets.rbegin(), packets.rend(), kMeasurePacket, &PLAYPACKET::type);
    if (mark == packets.rend()) return 0;
    const ODU end = mark->time;
    packets.erase(std::next(mark).base());
    return end;
}

}  // namespace

std::string MakeMidiFile(std::vector<PLAYPACKET> packets, PlaybackState& state, const MidiFilePlan& plan) {
    const ODU end = take_end_of_run(packets);
    std::erase_if(packets, [&](const PLAYPACKET& packet) { return is_silenced(packet, state, plan.type); });
    // A key that one staff lets go and another strikes at the same time must sound.
    std::ranges::stable_sort(packets, {}, [](const PLAYPACKET& packet) {
        return std::pair(packet.time, packet.type == kNoteOnPacket);
    });

    FileTracks tracks(packets, state, plan);
    Conductor conductor(tracks.conductor, plan);
    RouteWriter routes(tracks, state);
    for (const PLAYPACKET& packet : packets) {
        conductor.write_tempo_before(packet.type == kNoteOnPacket ? packet.time + 1 : packet.time);
        if (packet.type == kMeasurePacket)
            conductor.measure(packet);
        else if (is_tempo_packet(packet.type))
            conductor.tempo(packet);
        else if (packet.type != kExpressionPacket)
            routes.send_midiPacket(packet);
        else if (const std::optional<std::string> text = MarkerOfExpression(packet.data[0]))
            tracks.conductor.meta(packet.time, kMarkerEvent, *text);
    }
    conductor.write_tempo_before(ODU::max());
    return tracks.bytes(end);
}
