#include "app/midi/midi_file.h"

#include <algorithm>
#include <utility>

#include "app/dialogs/dialog_class.h"
#include "app/editing/care/status_dialog.h"
#include "app/editing/clearing.h"
#include "app/midi/expressive_playback.h"
#include "app/midi/slot_staves.h"
#include "app/midi/track_map/map_dialog.h"
#include "app/settings/signatures/key_dialog.h"
#include "app/shell/documents/bookmark.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/records/view_kinds.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pitch/spelling.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/transcription/floating_grid.h"
#include "engine/transcription/hands.h"
#include "engine/transcription/midi_files/meant_notes.h"
#include "engine/transcription/midi_files/options.h"
#include "engine/transcription/midi_files/sweeps.h"
#include "engine/transcription/settings.h"
#include "engine/utility/message_box.h"
#include "texts/10216-midi-import.h"
#include "texts/29590-midi-files.h"

namespace {

constexpr int16_t kImportProgressDialog = 5996;

void show_import_step(StatusDialog& status, int32_t text) {
    status.ShowOldDataType(text);
    status.CheckStatusAbort();
}

int32_t reason_of_refusal(MidiTracks::Refusal refusal) {
    switch (refusal) {
        case MidiTracks::kWrappedInRiff:
            return kMidiInRiff;
        case MidiTracks::kIndependentTracks:
            return kMidiOfFormat2;
        case MidiTracks::kTimeCodeDivision:
            return kMidiInTimeCode;
        case MidiTracks::kNoDivision:
            return kMidiWithoutTicks;
        default:
            return kNoMidiFile;
    }
}

// The proposed key, another one, or nothing.
std::optional<uint16_t> confirm_key(uint16_t key, std::optional<int16_t> measure) {
    enum : int16_t { kChooseAnother = 3, kKeyName = 4, kMeasure = 5 };
    struct Dialog : KCTamsorDialog {
        Dialog(uint16_t key, std::optional<int16_t> measure)
            : KCTamsorDialog(measure ? 9417 : 19914), key(key), measure(measure) {}
        bool OnInitDialog() override {
            char name[64];
            EKeySig(key).GetKeyName(name, sizeof name, 0);
            SetDlgItemText(kKeyName, name);
            if (measure) SetDlgItemSignedShort(kMeasure, *measure);
            return true;
        }
        intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
            if (item == kChooseAnother && KeySignatureDialog(dialog().window(), key)) OnOK();
            return item == kChooseAnother;
        }
        uint16_t key;
        std::optional<int16_t> measure;
    } dialog(key, measure);
    return dialog.DoModal() ? std::optional(dialog.key) : std::nullopt;
}

// Files name minor keys as major ones, so the notes around a chromatic one tell more than the key.
class SpellByContext {
public:
    SpellByContext() { SetChromaticSpellingMode(SP_CHROMATIC_CONTEXT); }
    ~SpellByContext() { SetChromaticSpellingMode(before_); }
    SpellByContext(const SpellByContext&) = delete;
    SpellByContext& operator=(const SpellByContext&) = delete;

private:
    const SP_CHROMATIC_MODE before_ = GetChromaticSpellingMode();
};

// It lacks what the pickup had.
void hide_metre_of_last_measure() {
    MSPEC last(CountMeasures());
    const TIMESIG before = MSPEC(int16_t(last.measure - 1)).GetTimeSig();
    if (last.measure < 3 || GetPickupValue(1) <= 0 ||
        last.GetMeasureDuration() + GetPickupValue(1) != before.CalcTotalDuration())
        return;
    last.SetDispTimeSig(before);
    last.flags3 |= kShowsOtherMetre;
    last.SaveMSPEC();
}

}  // namespace

bool MidiFile::FetchMidiFileHeader() {
    const MidiTracks::Refusal refusal = tracks.FetchMidiFileHeader(bytes_);
    if (refusal)
        TmxMessageBox(nullptr, kExclamationSign, kMidiFileNotOpened, name_,
                      HardGetString(reason_of_refusal(refusal)));
    return !refusal;
}

void MidiFile::AssignTracks(bool allow_two_staves) {
    const auto mode = TrackAssignmentMode;
    if (mode == kKeepTrackMap) TrackAssignmentMode = kAskForTrackMap;
    if (mode == kKeepTrackMap && !slots.empty()) return;
    const bool by_channel = mode == kStaffForEachChannel ||
                            (mode == kStaffForEachTrack && IsNewDocument() && PlaysInOneTrack(tracks));
    slots = AutoSetupTracks(tracks, by_channel, allow_two_staves);
    SetDist_MTrkInfo();
    if (mode == kAskForTrackMap) MTrkInfo_dialog(nullptr, *this);
}

void MidiFile::SetDist_MTrkInfo() {
    constexpr OVPU kBetweenStaves = -240;
    ::SetDist_MTrkInfo(slots, 0, kBetweenStaves);
}

void MidiFile::MTrkInfo_IU() { CreateStavesOfSlots(slots, tracks, kMostStaves); }

int16_t MidiFile::layer() const { return IsNewDocument() ? int16_t(0) : GetCurrentLayer(); }

bool MidiFile::has_more() const {
    const Tick settled = measure_.start + measure_.ticks(LongestLap(false));
    const Tick full = measure_.start + measure_.ticks(metre_.CalcTotalDuration());
    return !tracks.have_ended(settled, full) ||
           std::ranges::any_of(slots, [](const MIDI_TRKSLOT& slot) { return !slot.earlyNotes.empty(); });
}

// For one more measure. The tap-tempo staff takes a frame in each.
bool MidiFile::has_room() const {
    constexpr size_t kFrameNumbers = 65533;
    if (!IsNewDocument()) return measure_.number < CountMeasures();
    return measure_.number < kMostMeasures && frames_ + kMostStaves + size_t(measure_.number) < kFrameNumbers;
}

void MidiFile::transcribe_file(uint16_t key, const TIMESIG& metre) {
    const SaveTranscriptionSettings run;
    const SpellByContext spelling;
    // Who wants coarser values than usual gets them.
    NotesAreExact = StandardQuantResolution <= kQuarterNote.value / 4 && HasExactNotes(tracks);
    const size_t wanted_slots = slots.size();
    MTrkInfo_IU();
    key_ = key, metre_ = metre;
    measure_ = {.number = GetTamsorStartMeasure(), .division = tracks.division()};
    if (IsNewDocument()) SweepForTimeCode(tracks);
    constexpr int32_t kTempoOfSilentFiles = 500'000;
    if (CaptureTempoChanges) mfT_tdial(0, kTempoOfSilentFiles, measure_.number);

    StatusDialog status(kImportProgressDialog, name_);
    for (;; ++measure_.number) {
        transcribe_measure(status);
        if (!has_more() || !has_room() || status.CheckStatusAbort()) break;
    }
    for (const MIDI_TRKSLOT& slot : slots)
        for (const INSTDEF& staff : slot.staves)
            if (!slot.heldNotes.empty()) EndOpenTies(staff.staff, measure_.number, layer());
    status.hide();
    if (IsNewDocument()) hide_metre_of_last_measure();
    ApplyAutomaticSpacing(1, CountMeasures(), 0);
    SetExpressiveStyle(kNotExpressive);

    const auto tell = [this](int32_t why, int number) {
        TmxMessageBox(nullptr, kCautionSign, why, name_, number);
    };
    if (has_more()) tell(has_room() ? kImportCancelled : kImportWithoutRoom, measure_.number);
    if (tracks.is_cut_short()) tell(kMidiFileEndsEarly, 0);
    if (tracks.has_unread_tracks()) tell(kMidiTracksLeftOut, MidiTracks::kMostTracks);
    if (IsNewDocument() && slots.size() < wanted_slots) tell(kImportedStavesLeftOut, kMostStaves);
}

void MidiFile::transcribe_measure(StatusDialog& status) {
    status.ShowOldDataCount(measure_.number);
    status.ShowOldDataPass(0);
    show_import_step(status, kMeasureBegun);
    find_end_of_measure();
    if (IsNewDocument()) {
        follow_key(status);
        store_measure();
        if (measure_.start < 0) SetPickup(GetPickupValue(1).value);
    }
    if (IsNewDocument() && ConvertMarkersToBookmarks) SweepForBookmarks();
    if (CaptureTempoChanges) {
        show_import_step(status, kReadingTempo);
        SweepForTempo(tracks, measure_);
    }
    for (MIDI_TRKSLOT& slot : slots) transcribe_slot(slot, status);

    elapsed_ += metre_.CalcTotalDuration();
    measure_.start = measure_.end;
    tracks.sync_tracks(measure_.start);
}

void MidiFile::find_end_of_measure() {
    const auto reach_end = [this] {
        measure_.end = measure_.start + std::max<Tick>(measure_.ticks(metre_.CalcTotalDuration()), 1);
    };
    if (!IsNewDocument()) metre_ = TIMESIG(0, measure_.number);
    reach_end();
    const auto found =
        IsNewDocument() && TS_TrMode != kFixedMetre ? SweepForTimeSigs(tracks, measure_) : std::nullopt;
    has_new_metre_ = found.has_value();
    metre_ = found.value_or(metre_);
    reach_end();
    if (found && measure_.start == 0) begin_with_pickup();
}

// A first measure of at most half the next one's length ends that metre, and starts where it would.
void MidiFile::begin_with_pickup() {
    MidiTracks ahead = tracks;
    ahead.sync_tracks(measure_.end);
    MeasureTicks next = measure_;
    next.start = measure_.end, next.end = next.start + 1;
    const TIMESIG metre = SweepForTimeSigs(ahead, next).value_or(metre_);
    const ODU length = metre_.CalcTotalDuration(), full = metre.CalcTotalDuration();
    if (length * 2 > full) return;
    SetPickupValue(length.value);
    measure_.start -= measure_.ticks(full - length);
    metre_ = metre;
}

// Behind the first measure an inferred key must be heard twice in a row.
void MidiFile::follow_key(StatusDialog& status) {
    if (KS_TrMode == kFixedKey) return;
    show_import_step(status, KS_TrMode == kKeysOfFile ? kReadingKey : kInferringKey);
    if (KS_TrMode == kKeysOfFile) {
        const std::optional<uint16_t> named = SweepForKeyEvents(tracks, measure_);
        if (named && std::exchange(named_key_, named) != named) {
            key_ = *named;
            spelled_in_ = WithModeOfMusic(*named, tracks, measure_);
        }
        return;
    }

    const bool is_first = measure_.start <= 0;
    const Tick ahead = has_new_metre_ ? 2 * (measure_.end - measure_.start) : 0;
    const uint16_t heard = infer_key(key_, amass_kstrikes(tracks, measure_.end + ahead), is_first);
    const bool is_settled = std::exchange(inferred_key_, heard) == heard;
    if (!is_first && (heard == key_ || !is_settled)) return;
    if (KS_TrMode == kInferredKeys) return void(key_ = heard);
    status.hide();
    if (const auto chosen = confirm_key(heard, is_first ? std::nullopt : std::optional(measure_.number)))
        key_ = inferred_key_ = *chosen;
}

void MidiFile::SweepForBookmarks() const {
    tracks.Sweep(0, measure_.end, [this](const MidiFileEvent& event) {
        if (!event.is_meta(kMarkerEvent)) return;
        BOOKMARK mark;
        ToDocumentText(event.name()).copy(mark.name, sizeof mark.name - 1);
        mark.viewKind = kScrollingView;
        mark.viewPercent = 100;
        mark.where = measure_.number;
        mark.CreateBookmark();
    });
}

void MidiFile::store_measure() const {
    MSPEC measure(measure_.number);
    const int16_t existing = measure.measure;
    measure.ResetToDefault();
    measure.key = key_;
    measure.SetTimeSig(metre_);
    measure.measure = existing;
    existing ? measure.SaveMSPEC() : measure.InsertMSPEC(measure_.number);
}

void MidiFile::transcribe_slot(MIDI_TRKSLOT& slot, StatusDialog& status) {
    status.ShowOldDataPass(slot.staves[0].staff);
    if (CaptureMidiExprData) {
        show_import_step(status, kReadingControllers);
        SweepForExpressions(tracks, measure_, slot, g_bCreateInstrumentsOnMidiImport);
    }
    if (IsNewDocument() && ImportMIDI_ConvertLyrics) SweepForLyrics(tracks, measure_, slot, lyrics_);
    status.show_title(HardGetString(kWritingNotes) + slot.staves[0].name);
    status.CheckStatusAbort();
    ScrbList notes = slot.SweepForNotes(tracks, measure_, metre_.CalcTotalDuration(), lyrics_);
    LengthenDrums(notes, metre_);
    if (NotesAreExact) FindGraceNotes(notes, metre_.CalcTotalDuration());

    if (slot.splitType == kStavesByKeys) {
        for (const INSTDEF& staff : slot.staves) {
            ScrbList share = notes;
            std::erase_if(share, [&](const SCRBRECORD& note) { return !staff.keys.holds(note.recordedKey); });
            transcribe_staff(slot, staff, std::move(share));
        }
    } else if (slot.splitType == kStavesByChords) {
        SetMeasureBeats(measure_.number, metre_);
        slot.postpone(notes.quantize(measure_.number, metre_.CalcTotalDuration(), metre_));
        ComputeMultipleSplits(notes, {.MaxSplitCount = int16_t(slot.staves.size()),
                                      .OneNotePerSplit = false,
                                      .SplitExtraNotes = kExtraByList,
                                      .SplitDir = kSplitFromTop,
                                      .OverloadList = slot.extraNotes});
        for (int16_t number = 0; const INSTDEF& staff : slot.staves)
            transcribe_staff(slot, staff, MultipleSplit(notes, ++number));
    } else if (slot.splitType == kStavesByHands && slot.staves.size() > 1) {
        killhands();
        RightHandPos = slot.rightHand, LeftHandPos = slot.leftHand, HandWidth = slot.handWidth;
        ScrbList lower;
        split(kSplitByHands, 0, notes, lower, elapsed_, false);
        slot.rightHand = int16_t(RightHandPos), slot.leftHand = int16_t(LeftHandPos);
        transcribe_staff(slot, slot.staves[0], std::move(notes));
        transcribe_staff(slot, slot.staves[1], std::move(lower));
    } else {
        transcribe_staff(slot, slot.staves[0], std::move(notes));
    }
}

// What a staff holds in this measure goes.
void MidiFile::make_way(int16_t staff) const {
    const int16_t slot = GetIUSlotFromInst(kScoreStaves, staff);
    DeleteGFHOLD(
        {{kScoreStaves, slot, measure_.number, 0}, {kScoreStaves, slot, measure_.number, kMeasureEnd}},
        Reach::kSelection, Gap::kRests);
}

void MidiFile::transcribe_staff(MIDI_TRKSLOT& slot, const INSTDEF& staff, ScrbList notes) {
    const int16_t measure = measure_.number;
    if (!staff.staff) return;
    if (!IsNewDocument() && (!notes.empty() || measure <= GetTamsorEndMeasure())) make_way(staff.staff);
    if (notes.empty()) return EndOpenTies(staff.staff, int16_t(measure - 1), layer());
    const TIMESIG metre = IsNewDocument() ? metre_ : TIMESIG(staff.staff, measure);
    if (!staff.percussion) notes.spelled_in = spelled_in_;
    slot.postpone(notes.write_down(staff.staff, measure, layer(), staff.clef, metre, staff.percussion));
    frames_ += !notes.empty();
}
