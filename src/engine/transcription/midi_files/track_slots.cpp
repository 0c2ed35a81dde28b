#include "engine/transcription/midi_files/track_slots.h"

#include <algorithm>
#include <bitset>
#include <set>
#include <utility>

#include "engine/utility/texts/general_midi.h"
#include "engine/utility/texts/texts.h"
#include "platform/texts.h"
#include "texts/10216-midi-import.h"

namespace {

constexpr int16_t kSlotTreble = 0, kSlotBass = 3;

// Where a player's notes lie. Two hands are for the most part further apart than one hand reaches.
class Reach {
public:
    void hear(const MidiFileEvent& event) {
        constexpr int kMiddleC = 60, kLineOfTreble = 64, kOneHand = 16;
        constexpr int kHighestOfTreble = 81, kLowestOfBass = 40;
        const int key = event.byte(0);
        if (event.kind() == kMidiProgram)
            is_guitar_ = key >= kFirstGuitarProgram && key <= kLastGuitarProgram;
        if (!event.is_note()) return;
        if (!event.strikes()) return void(sounding_.erase(key));
        sounding_.insert(key);
        ++strikes_;
        const int highest = *sounding_.rbegin(), lowest = *sounding_.begin();
        wide_ += event.channel() != kDrumChannel && highest >= kLineOfTreble && highest - lowest > kOneHand;
        off_treble_ += std::max({kMiddleC - key, key - kHighestOfTreble, 0});
        off_bass_ += std::max({kLowestOfBass - key, key - kMiddleC, 0});
    }
    bool is_of_two_hands() const { return !is_guitar_ && wide_ * 8 > strikes_; }
    bool needs_bass_clef() const { return off_bass_ < off_treble_; }

private:
    std::set<int> sounding_;
    int strikes_ = 0, wide_ = 0;
    bool is_guitar_ = false;
    int64_t off_treble_ = 0, off_bass_ = 0;  // semitones outside the staff
};

struct TrackSurvey {
    std::string name;
    Reach reach;
    std::array<Reach, 16> reaches;  // of channels
    std::bitset<16> channels;       // that have notes; until there is one, those that have messages
    bool has_notes = false;

    void ProcessEvent(const MidiFileEvent& event) {
        if (event.is_meta(kTrackNameEvent)) name = event.name();
        if (!event.is_message()) return;
        reach.hear(event), reaches[event.channel()].hear(event);
        if (event.strikes() && !std::exchange(has_notes, true)) channels.reset();
        if (event.strikes() || !has_notes) channels.set(event.channel());
    }
};

// Of each channel, as General MIDI calls it; empty where the file doesn't say. Several tracks can play on
// one.
std::array<std::string, 16> names_of_sounds(const MidiTracks& tracks) {
    std::array<std::string, 16> names;
    tracks.SweepAll(kLastTick, [&](const MidiFileEvent& event) {
        if (event.kind() != kMidiProgram || !names[event.channel()].empty()) return;
        names[event.channel()] = NameOfGeneralMidiSound(event.byte(0), event.channel() == kDrumChannel);
    });
    if (names[kDrumChannel].empty()) names[kDrumChannel] = NameOfGeneralMidiSound(0, true);
    return names;
}

}  // namespace

void MIDI_TRKSLOT::SetMIDIClef(bool bass, bool two_staves) {
    splitType = two_staves ? kStavesByHands : kOneStaff;
    staves.resize(1);
    staves[0].clef = bass && !two_staves ? kSlotBass : kSlotTreble;
    if (two_staves) staves.push_back({.clef = kSlotBass});
}

TrackSlots AutoSetupTracks(const MidiTracks& tracks, bool by_channel, bool allow_two_staves) {
    TrackSlots slots;
    const std::array<std::string, 16> sounds = names_of_sounds(tracks);
    for (uint8_t track = 0; track < tracks.count(); ++track) {
        TrackSurvey survey;
        tracks.Sweep(track, kLastTick, [&](const MidiFileEvent& event) { survey.ProcessEvent(event); });
        const bool has_name = !survey.name.empty();
        if (!has_name) survey.name = HardGetString(kTrackBeforeNumber) + ' ' + std::to_string(track);
        const auto add = [&](uint8_t channel, const Reach& reach, const std::string& suffix) {
            MIDI_TRKSLOT& slot = slots.emplace_back();
            slot.sources = {{track, channel}};
            std::string& name = slot.staves[0].name;
            if (!has_name && channel != SourceTrack::kAllChannels) name = sounds[channel];
            if (name.empty())
                name = std::string(platform::cut_text(survey.name, INSTDEF::kLongestName - suffix.size())) +
                       suffix;
            slot.SetMIDIClef(reach.needs_bass_clef(), allow_two_staves && reach.is_of_two_hands());
        };
        // Of a track that plays on one channel, messages for others are none of its staff's.
        const size_t channels = survey.channels.count();
        if (!by_channel && channels > 1) {
            add(SourceTrack::kAllChannels, survey.reach, "");
            continue;
        }
        for (uint8_t channel = 0; channel < survey.channels.size(); ++channel)
            if (survey.channels[channel])
                add(channel, survey.reaches[channel], channels > 1 ? '-' + std::to_string(channel + 1) : "");
    }
    return slots;
}

bool PlaysInOneTrack(const MidiTracks& tracks) {
    std::set<std::pair<int, uint8_t>> players;  // tracks and channels
    for (int track = 0; track < tracks.count(); ++track)
        tracks.Sweep(track, kLastTick, [&](const MidiFileEvent& event) {
            if (event.strikes()) players.emplace(track, event.channel());
        });
    return players.size() > 1 && players.begin()->first == players.rbegin()->first;
}

void SetDist_MTrkInfo(TrackSlots& slots, OVPU start, OVPU step) {
    for (MIDI_TRKSLOT& slot : slots)
        for (INSTDEF& staff : slot.staves) {
            staff.separation = start;
            if (start + step < 0) start += step;
        }
}
