#include "engine/transcription/midi_files/track_slots.h"

#include <algorithm>
#include <set>
#include <span>
#include <utility>

#include "engine/utility/texts/texts.h"
#include "platform/texts.h"
#include "texts/10216-midi-import.h"

namespace {

constexpr int16_t kSlotTreble = 0, kSlotBass = 3;

struct TrackSurvey {
    std::string name;
    // Those that have notes; until there is one, those that have messages.
    std::array<std::optional<MIDI_TRKSLOT::Octaves>, 16> channels;
    MIDI_TRKSLOT::Octaves octaves{};
    bool has_notes = false;

    void ProcessEvent(const MidiFileEvent& event) {
        if (event.is_meta(kTrackNameEvent)) name = event.name();
        if (!event.is_message() || (has_notes && !event.strikes())) return;
        if (event.strikes() && !std::exchange(has_notes, true)) channels = {};
        auto& of_channel = channels[event.channel()];
        if (!of_channel) of_channel.emplace();
        if (event.strikes()) octaves[event.byte(0) / 12] = (*of_channel)[event.byte(0) / 12] = true;
    }
    auto count_channels() const {
        return std::ranges::count_if(channels, [](const auto& channel) { return channel.has_value(); });
    }
};

}  // namespace

void MIDI_TRKSLOT::SetMIDIClef(const Octaves& octaves, bool allow_two_staves) {
    constexpr uint8_t kLowestOfTreble = 53;
    const auto used = [&](size_t first, size_t end) {
        return std::ranges::count(std::span(octaves).subspan(first, end - first), true);
    };
    const bool has_low = used(0, 4), has_high = used(6, octaves.size());
    splitType = has_low && has_high && allow_two_staves ? kStavesByKeys : kOneStaff;
    staves.resize(1);
    if (splitType == kStavesByKeys) {
        staves[0].clef = kSlotTreble, staves[0].keys = {127, kLowestOfTreble};
        staves.push_back({.clef = kSlotBass, .keys = {kLowestOfTreble - 1, 0}});
    } else {
        staves[0].clef =
            has_low && (!has_high || used(5, octaves.size()) < used(0, 5)) ? kSlotBass : kSlotTreble;
    }
}

TrackSlots AutoSetupTracks(const MidiTracks& tracks, bool by_channel, bool allow_two_staves) {
    TrackSlots slots;
    for (uint8_t track = 0; track < tracks.count(); ++track) {
        TrackSurvey survey;
        tracks.Sweep(track, kLastTick, [&](const MidiFileEvent& event) { survey.ProcessEvent(event); });
        if (survey.name.empty())
            survey.name = HardGetString(kTrackBeforeNumber) + ' ' + std::to_string(track);
        const auto add = [&](uint8_t channel, const MIDI_TRKSLOT::Octaves& octaves,
                             const std::string& suffix) {
            MIDI_TRKSLOT& slot = slots.emplace_back();
            slot.sources = {{track, channel}};
            slot.staves[0].name = platform::cut_text(survey.name, INSTDEF::kLongestName - suffix.size());
            slot.staves[0].name += suffix;
            slot.SetMIDIClef(octaves, allow_two_staves);
        };
        // Of a track that plays on one channel, messages for others are none of its staff's.
        const auto channels = survey.count_channels();
        if (!by_channel && channels > 1) {
            add(SourceTrack::kAllChannels, survey.octaves, "");
            continue;
        }
        for (uint8_t channel = 0; channel < survey.channels.size(); ++channel)
            if (const auto& octaves = survey.channels[channel])
                add(channel, *octaves, channels > 1 ? '-' + std::to_string(channel + 1) : "");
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
