// Plug-ins have MIDI files written down in music that is there.
#include "app/midi/region_readers.h"
#include "app/plugins/call_context.h"
#include "app/plugins/documents/paths.h"
#include "app/plugins/host_table.h"
#include "app/plugins/plug_in.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/texts/texts.h"
#include "texts/10216-midi-import.h"
#include "texts/4600-edits.h"

namespace {

template <class Reader, class Target>
void write_down(const platform::FilePath& path, const Target& target) {
    std::string bytes;
    if (const ORVENAFILE file(path); path.empty() || platform::read_file(path, bytes))
        HardError(kFileNotRead, &file);
    else
        Reader(HardGetString(kNamelessMidiData), std::move(bytes), target).ReadMidiFile();
}

AccompanimentTrack track_of(int16_t staff, int32_t role, bool new_staves) {
    const bool is_there = new_staves || GetIUSlotFromInst(kScoreStaves, staff, kStaffTrack);
    const bool is_role = role >= kLeftOut && role <= kSlashesAndChords;
    return is_there && is_role ? AccompanimentTrack{staff, AccompanimentRole(role)} : AccompanimentTrack();
}

}  // namespace

int32_t PX_ProcessMidiData(const PXMidiData* data) {
    return ServePlugIn(PlugInNeeds::kChanges, [&] {
        if (const auto region = data ? RegionOfPlugIn(&data->region) : std::nullopt)
            write_down<ClipMidiFile>(path_of_plug_in(data->path), *region);
        return 0;
    });
}

int32_t PXP_ProcessAcPRGMidiDataMac(const PxpAcPRGMidiData* data) {
    // All that the command changes has this name, unless it has one already.
    ServePlugIn(PlugInNeeds::kDocument, [] {
        if (!GetCurrentUndoID()) StartPlugInStep(kUndoAutomaticAccompaniment);
        return true;
    });
    return ServePlugIn(PlugInNeeds::kChanges, [&] {
        const auto region = data ? RegionOfPlugIn(&data->region) : std::nullopt;
        if (!region) return 0;
        const bool new_staves = data->new_staves;
        write_down<AcPRGMidiFile>(
            path_of_plug_in(data->path),
            Accompaniment{*region, new_staves, track_of(data->piano_staff, data->piano, new_staves),
                          track_of(data->bass_staff, data->bass, new_staves),
                          track_of(data->drums_staff, data->drums, new_staves)});
        return 0;
    });
}
int32_t PXP_ProcessAcPRGMidiData(const PxpAcPRGMidiData* data) { return PXP_ProcessAcPRGMidiDataMac(data); }

const HostCalls kMidiCalls([](TamsorFuncs& table) {
    table.PXP_ProcessAcPRGMidiDataMac = PXP_ProcessAcPRGMidiDataMac;
});
