#include "app/midi/slot_staves.h"

#include <algorithm>
#include <utility>

#include "engine/playback/midi/packet.h"
#include "engine/playback/settings/output_channels.h"
#include "engine/playback/settings/staff_play_spec.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/transcription/midi_files/options.h"
#include "engine/transcription/midi_files/sweeps.h"
#include "engine/utility/texts/general_midi.h"

namespace {

// Of those that have notes; where there are none, of those that have any message.
uint8_t lowest_channel_of(const MIDI_TRKSLOT& slot, const MidiTracks& tracks) {
    std::pair lowest(true, SourceTrack::kAllChannels);  // silent, channel
    for (const SourceTrack& source : slot.sources)
        tracks.Sweep(source.track, kLastTick, [&](const MidiFileEvent& event) {
            if (source.passes(event)) lowest = std::min(lowest, std::pair(!event.strikes(), event.channel()));
        });
    return lowest.second == SourceTrack::kAllChannels ? uint8_t(0) : lowest.second;
}

std::string name_of_sound(int16_t route, int16_t channel, const TMX_PATCH& patch) {
    const std::string name = g_bUseGeneralMIDINamingOnMidiImport
                                 ? NameOfGeneralMidiSound(patch.GetPatchPC(), channel == kDrumChannel)
                                 : "";
    return name.empty() ? InstrumentRecords::GetDefaultName(route) : name;
}

// Tracks of one channel share an instrument, which has the last sound that one of them chooses.
int16_t route_of_slot(const MIDI_TRKSLOT& slot, const MidiTracks& tracks) {
    const uint8_t channel = lowest_channel_of(slot, tracks);
    const auto patch =
        slot.sources.empty() ? std::nullopt : InitialPatchSweep(tracks, {slot.sources[0].track, channel});
    const OutputRouteTable routes = LoadOutputChannels();
    const auto shared = std::ranges::find(routes, channel);
    const auto route = int16_t(shared != routes.end() ? shared - routes.begin()
                                                      : OutputChannel::GetNextAvailOutputChannel() - 1);
    if (shared == routes.end() || patch) {
        const TMX_PATCH sound = patch.value_or(TMX_PATCH());
        InstrumentRecords::CreateInst(route, channel, sound, name_of_sound(route, channel, sound));
    }
    return route;
}

int16_t route_by_sound(const MIDI_TRKSLOT& slot, const MidiTracks& tracks) {
    const uint8_t played = lowest_channel_of(slot, tracks);
    const bool drums = played == kDrumChannel;
    const TMX_PATCH patch = InitialPatchSweep(tracks, {slot.sources[0].track, played}).value_or(TMX_PATCH());
    const int16_t found =
        drums ? OutputChannel::FindByChannel(kDrumChannel) : OutputChannel::FindByPatch(patch);
    if (found > 0) return int16_t(found - 1);
    const int16_t channel = drums ? kDrumChannel : OutputChannel::NextAvailableVirtChannel(false);
    const auto route = int16_t(OutputChannel::GetNextAvailOutputChannel() - 1);
    InstrumentRecords::CreateInst(route, channel, patch, name_of_sound(route, channel, patch));
    return route;
}

// The keys of drums are instruments, and no change of key may move them.
void create_slot_staff(INSTDEF& staff, bool drums, std::optional<int16_t> route) {
    staff.staff = STAFFSPEC::GetNewStaffNumber(kStaffTrack, 1);
    CreateStaffSpecFromData(staff.staff, &staff.clef, &staff.transposedClef, &staff.transposition,
                            staff.name.c_str(), nullptr);
    if (drums) {
        STAFFSPEC definition(staff.staff);
        definition.staffOptions |= kStaffIgnoresKeys;
        definition.SaveStaffSpec(staff.staff);
    }
    INSTUSED place;
    place.staff = staff.staff, place.separation = staff.separation;
    AppendIU(kScoreStaves, 0, place);
    if (!route) return InitPlaybackOfNewStaff(staff.staff);
    KC_StaffPlaySpec playing(*route);
    playing.SetAllPlayFlags();
    playing.Save(staff.staff);
}

bool is_keyboard(const MIDI_TRKSLOT& slot, const MidiTracks& tracks) {
    const uint8_t channel = lowest_channel_of(slot, tracks);
    if (slot.sources.empty() || channel == kDrumChannel) return false;
    const auto patch = InitialPatchSweep(tracks, {slot.sources[0].track, channel});
    return patch.value_or(TMX_PATCH()).GetPatchPC() < kFirstGuitarProgram;
}

// Notation programs write a piano's hands as two tracks of one name.
bool is_left_hand(const TrackSlots& slots, size_t i, const MidiTracks& tracks) {
    const INSTDEF& staff = slots[i].staves[0];
    const auto has_its_name = [&](size_t other) {
        return other < slots.size() && slots[other].staves[0].name == staff.name;
    };
    if (!has_its_name(i - 1) || has_its_name(i - 2) || has_its_name(i + 1)) return false;
    return slots[i].staves.size() == 1 && slots[i - 1].staves.size() == 1 &&
           slots[i - 1].staves[0].clef != staff.clef && is_keyboard(slots[i - 1], tracks);
}

}  // namespace

void CreateStavesOfSlots(TrackSlots& slots, const MidiTracks& tracks, size_t most_staves,
                         SharedInstruments shared) {
    size_t staves = 0;
    slots.erase(
        std::ranges::find_if(
            slots, [&](const MIDI_TRKSLOT& slot) { return (staves += slot.staves.size()) > most_staves; }),
        slots.end());
    for (size_t i = 0; i < slots.size(); ++i) {
        MIDI_TRKSLOT& slot = slots[i];
        const bool left_hand = is_left_hand(slots, i, tracks);
        if (left_hand) slot.staves[0].name.clear();
        const auto find_route = shared == SharedInstruments::kOfChannel ? route_of_slot : route_by_sound;
        const auto route =
            g_bCreateInstrumentsOnMidiImport ? std::optional(find_route(slot, tracks)) : std::nullopt;
        const bool drums = lowest_channel_of(slot, tracks) == kDrumChannel;
        for (INSTDEF& staff : slot.staves) create_slot_staff(staff, drums, route);
        if (slot.staves.size() == 1 && !left_hand) continue;
        NEWGROUP group;
        group.firstStaff = slots[left_hand ? i - 1 : i].staves.front().staff;
        group.lastStaff = slot.staves.back().staff;
        group.bracketKind = kPianoBrace, group.bracketHorz = int16_t(DefBracketPos.value);
        group.SetBarlineStyle(kBarlinesThroughGaps);
        group.SaveNewGroup(kScoreStaves, NEWGROUP::GetNewGroupID(kScoreStaves));
    }
    INSTUSED::DuplicateIULISTForStudio(kScoreStaves);
}
