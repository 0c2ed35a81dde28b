#include "engine/transcription/settings.h"

#include <tuple>

#include "engine/transcription/floating_grid.h"
#include "engine/transcription/hands.h"
#include "engine/transcription/performed_notes.h"

static void forget_transcription() {
    FQ_Beats.clear();
    FQ_Chop.clear();
    FQ_Beat_Meas = 0;
    TieStart.clear();
    killhands();
}

template <class... Value>
static auto remember_values(Value&... values) {
    return [places = std::tie(values...), before = std::tuple(values...)]() mutable { places = before; };
}

SaveTranscriptionSettings::SaveTranscriptionSettings()
    : put_back_(remember_values(FQ_Mode, StandardQuantResolution, FQ_TEMPER, FQ_RM_SMALL_NOTES,
                                FQ_MINIMIZE_RESTS, NotesAreExact, GraceNoteMode, noVOICE2, CaptureVelocity,
                                CaptureDurations, softEBEATS, HandWidth, RightHandPos, LeftHandPos, KS_TrMode,
                                TS_TrMode, TrackAssignmentMode)) {
    forget_transcription();
}

SaveTranscriptionSettings::~SaveTranscriptionSettings() {
    forget_transcription();
    put_back_();
}
