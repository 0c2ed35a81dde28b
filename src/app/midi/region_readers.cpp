#include "app/midi/region_readers.h"

#include <algorithm>
#include <utility>

#include "app/editing/notes/entry_items.h"
#include "app/midi/slot_staves.h"
#include "app/midi/track_map/map_dialog.h"
#include "engine/layout/update.h"
#include "engine/score/frames/layers.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/transcription/midi_files/options.h"
#include "engine/transcription/settings.h"
#include "engine/utility/texts/texts.h"
#include "texts/10003-alternate-notation.h"

ClipMidiFile::ClipMidiFile(std::string name, std::string bytes, const TMXREGION& region)
    : MidiFile(std::move(name), std::move(bytes)), region_(region) {}

bool ClipMidiFile::ReadMidiFile() {
    const SaveTranscriptionSettings run;
    if (!FetchMidiFileHeader()) return false;
    TrackAssignmentMode = kStaffForEachTrack;
    AssignTracks(true);
    if (!slots.empty()) transcribe_file();
    return true;
}

// What finds no staff is left out.
void ClipMidiFile::MTrkInfo_IU() {
    const IULIST list(region_.start.list);
    int16_t next = region_.start.slot;
    for (MIDI_TRKSLOT& slot : slots)
        for (INSTDEF& staff : slot.staves) {
            INSTUSED place;
            do
                staff.staff =
                    next <= region_.end.slot ? list.GetInstFromIUSlot(next++, kAnyTrack, &place) : int16_t(0);
            while (staff.staff && place.GetIUTrackType() == kAudioTrack);
        }
}

// ---- Accompaniments

namespace {

// The style that shows slashes and nothing else. 0 when there can't be one more.
int16_t FindSlashStyle() {
    STAFFSTYLE slashes;
    slashes.SetAlternateNotationStuff(
        true,
        {.style = kSlashNotation, .showsOtherLayers = false, .showsOtherItems = false, .byMetre = false});
    slashes.styleFlags = kStyleTravels;
    for (int16_t style = 0; STAFFSTYLE::Sweep(style);) {
        const STAFFSTYLE existing(style);
        std::ranges::copy(existing.styleName, slashes.styleName);
        if (!slashes.DeepDiff(style, style, existing)) return style;
    }
    const int16_t style = STAFFSTYLE::GetNewStaffStyleCmper();
    slashes.SetStyleName(HardGetString(kSlashNotationName).c_str());
    return style && slashes.SaveStaffStyle(style) ? style : int16_t(0);
}

void show_slashes(int16_t staff, const TMXREGION& region) {
    const int16_t style = FindSlashStyle();
    bool warn = false;
    if (style)
        STAFFSTYLE_ASSIGN_LIST::AddStaffStyle(
            style, staff, {{region.start.measure, region.start.odu}, {region.end.measure, region.end.odu}},
            warn, false);
}

// Of the region's first staff.
void copy_chord_symbols(TMXREGION region, int16_t staff) {
    TMXMUSICPOINT to = region.start;
    to.slot = GetIUSlotFromInst(region.start.list, staff);
    region.end.slot = region.start.slot;
    if (!to.slot || to.slot == region.start.slot) return;
    for (int16_t layer = 0; layer < kLayers; ++layer) copy_eEdetail(region, to, {kChordDetails}, layer, true);
}

}  // namespace

AcPRGMidiFile::AcPRGMidiFile(std::string name, std::string bytes, const Accompaniment& wanted)
    : MidiFile(std::move(name), std::move(bytes)), wanted_(wanted) {}

AcPRGMidiFile::Part AcPRGMidiFile::part_of(const INSTDEF& staff) {
    constexpr std::pair<const char*, Part> kNames[] = {{"Piano", kPiano}, {"Bass", kBass}, {"Drums", kDrums}};
    for (const auto& [name, part] : kNames)
        if (strcasecmp(staff.name.c_str(), name) == 0) return part;
    return kOther;
}

AccompanimentTrack AcPRGMidiFile::wanted(const INSTDEF& staff) const {
    const AccompanimentTrack tracks[] = {wanted_.piano, wanted_.bass, wanted_.drums, {}};
    return tracks[part_of(staff)];
}

bool AcPRGMidiFile::ReadMidiFile() {
    const SaveTranscriptionSettings run;
    if (!FetchMidiFileHeader()) return false;
    TrackAssignmentMode = kStaffForEachTrack;
    AssignTracks(false);
    if (slots.empty()) return true;
    FQ_Mode = kFloatingGrid;
    StandardQuantResolution = 512, FQ_TEMPER = 256, FQ_RM_SMALL_NOTES = 20;
    CaptureVelocity = CaptureDurations = softEBEATS = FQ_MINIMIZE_RESTS = noVOICE2 = true;
    GraceNoteMode = kLengthenShortNotes;
    transcribe_file();
    DressStaves();
    DoChordPlayback = false;
    PackGlobals();
    Force_UpdateLayout(true);
    return true;
}

void AcPRGMidiFile::SetDist_MTrkInfo() {
    constexpr OVPU kBetweenStaves = -240;
    ::SetDist_MTrkInfo(slots, IULIST(kScoreStaves).GetBottomStaffSepar(true) + kBetweenStaves,
                       kBetweenStaves);
}

void AcPRGMidiFile::MTrkInfo_IU() {
    constexpr STAFF_TRANSPOSITION kAnOctaveLower = {0x41C0};
    std::erase_if(slots,
                  [this](const MIDI_TRKSLOT& slot) { return wanted(slot.staves[0]).role == kLeftOut; });
    if (!wanted_.new_staves) {
        for (MIDI_TRKSLOT& slot : slots) slot.staves[0].staff = wanted(slot.staves[0]).staff;
        return;
    }
    for (MIDI_TRKSLOT& slot : slots)
        if (part_of(slot.staves[0]) == kBass) slot.staves[0].transposition = kAnOctaveLower;
    CreateStavesOfSlots(slots, tracks, kMostStaves, SharedInstruments::kOfSound);
}

void AcPRGMidiFile::DressStaves() const {
    for (const MIDI_TRKSLOT& slot : slots) {
        const INSTDEF& staff = slot.staves[0];
        const AccompanimentRole role = wanted(staff).role;
        if (!staff.staff) continue;
        if (role == kSlashesAndChords) show_slashes(staff.staff, wanted_.region);
        if (role >= kNotesAndChords && part_of(staff) != kDrums)
            copy_chord_symbols(wanted_.region, staff.staff);
    }
}
