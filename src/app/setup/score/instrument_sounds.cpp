#include "app/setup/score/instrument_sounds.h"

#include <span>

#include "app/setup/score/instrument_staves.h"
#include "engine/playback/midi/packet.h"
#include "engine/playback/settings/instrument_setup.h"
#include "engine/playback/settings/new_instruments.h"
#include "engine/playback/settings/output_channels.h"
#include "engine/playback/settings/staff_play_spec.h"

namespace {

MIDIVirtInstSetupHandler::Instrument sound_of(const StaffedInstrument& made) {
    return {.staff = made.staves.front(),
            .patch = made.instrument.patch,
            .drums = made.instrument.is_unpitched(),
            .ofItsOwn = true};
}

}  // namespace

void GiveSoundsToNewScore(const std::vector<StaffedInstrument>& instruments) {
    OutputChannel::DeleteAll();
    MIDIVirtInstSetupHandler handler;
    for (const StaffedInstrument& made : instruments) {
        MIDIVirtInstSetupHandler::Instrument sound = sound_of(made);
        // A second kit would need a second device, which most people haven't.
        sound.ofItsOwn = !sound.drums;
        if (!handler.AddInstrument(sound)) continue;
        for (const int16_t lower : std::span(made.staves).subspan(1)) handler.DupLastInstrument(lower);
    }
    if (!InstrumentRecords::LoadNumInstruments()) AutoCreateInst(0);
}

void AddMidiInstrument(const StaffedInstrument& made) {
    const MIDIVirtInstSetupHandler::Instrument sound = sound_of(made);
    int16_t number = sound.drums ? OutputChannel::FindByChannel(kDrumChannel) : int16_t(-1);
    if (number < 0) {
        number = OutputChannel::GetNextAvailOutputChannel();
        if (number < 1 || number > kRoutes) return;
        InstrumentRecords::CreateInst(int16_t(number - 1),
                                      OutputChannel::NextAvailableVirtChannel(sound.drums),
                                      sound.midi_patch(), sound.name());
    }
    KC_StaffPlaySpec spec(int16_t(number - 1));
    spec.SetAllPlayFlags();
    for (const int16_t staff : made.staves) spec.Save(staff);
}
