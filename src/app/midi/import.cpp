// A MIDI file is opened as a new score.
#include <algorithm>

#include "app/documents/opening.h"
#include "app/documents/page_setup.h"
#include "app/editing/care/strip_down.h"
#include "app/editing/measures/tap_tempo_notes.h"
#include "app/midi/midi_file.h"
#include "app/midi/option_dialogs.h"
#include "app/midi/staff_room.h"
#include "engine/files/asks.h"
#include "engine/layout/pages/name_room.h"
#include "engine/playback/settings/output_channels.h"
#include "engine/playback/time/timing.h"
#include "engine/score/measures/measure.h"
#include "engine/score/performance/tempo.h"
#include "engine/store/options/option_variables.h"
#include "engine/transcription/midi_files/options.h"
#include "engine/transcription/settings.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/files/file_object.h"

namespace {

void prepare_empty_score() {
    FillWithDefaultFile();
    StripDownOrvenaFile(true);
    if (g_bShowMIDIOptionsOnOpen && TranscribeMidiToNewFileDlg(nullptr) && g_bCreateInstrumentsOnMidiImport)
        OutputChannel::DeleteAll();
}

// Lists of composite metres belong to a document, and this one has none.
TIMESIG first_metre_of_import() {
    const TIMESIG& fixed = g_tmMIDIOptionsTimeSig;
    return TS_TrMode == kFixedMetre && !fixed.IsComposite() && fixed.MakesSense() ? fixed
                                                                                  : GetDefaultTimeSig();
}

// The tempo of the beginning is the score's own, which the playback controls show and change. A change of
// tempo stays there only for what no whole number says.
void take_first_tempo() {
    constexpr int kSlowest = 20, kFastest = 1000;
    TempoDef first;
    if (!first.LoadTempoDef(1, 0) || first.position != 0) return;
    const int bpm = scaled(TIMESIG().RTURatioToBPMValue(first.ratio), 1, 100);
    uDefTempo = {int16_t(std::clamp(bpm, kSlowest, kFastest)), kQuarterNote};
    if (CalcRTUtoODU(uDefTempo.beatsPerMinute, uDefTempo.beat) == first.ratio) TempoDef::Delete(1, 0);
}

}  // namespace

ORVENA_ERROR ReadMidiFile(ORVENAFILE& file) {
    std::string bytes;
    if (const std::error_code error = platform::read_file(file.GetFullPath(), bytes)) {
        file.system_error = system_error_number(error);
        HardError(kFileNotRead, &file);
        return kFileNotRead;
    }
    MidiFile reader(file.CopyFileName(), std::move(bytes));
    if (!reader.FetchMidiFileHeader()) return kFileNotRead;
    prepare_empty_score();

    reader.AssignTracks(true);
    if (reader.slots.empty()) reader.slots.emplace_back();
    reader.transcribe_file(KS_TrMode == kFixedKey ? g_nMIDIOptionsKeySig : uint16_t(0),
                           first_metre_of_import());
    take_first_tempo();
    CreateDefaultTapTempoStaffNotes(1, CountMeasures(), false);
    MakeRoomForLedgerLines();
    ShrinkSystemsToFitOne();
    IndentSystemsForNames(uPageFormat, kScoreStaves);
    return 0;
}
