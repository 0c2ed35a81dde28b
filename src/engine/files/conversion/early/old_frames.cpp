#include <cstdlib>

#include "engine/files/conversion/early/music_steps.h"
#include "engine/files/conversion/early/record_moves.h"
#include "engine/records/bits.h"
#include "engine/records/tags.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/frames/old_cells.h"
#include "engine/score/staves/staff_record.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

// What mirrors do to the entries that they show, and frames as a whole.

namespace {

// Semitones as a chromatic interval: steps in the low byte, their alteration in the high one.
int16_t chromatic_of_semitones(int semitones) {
    constexpr struct {
        int8_t steps, alteration;
    } kIntervals[12] = {{0, 0}, {1, -1}, {1, 0},  {2, -1}, {2, 0},  {3, 0},
                        {3, 1}, {4, 0},  {5, -1}, {5, 0},  {6, -1}, {6, 0}};
    const int octaves = semitones / 12, rest = semitones % 12;
    const auto [steps, alteration] = kIntervals[std::abs(rest)];
    return int16_t(uint8_t(7 * octaves + (rest < 0 ? -steps : steps)) | uint8_t(alteration) << 8);
}

}  // namespace

void ConvertFrameAttributes_Tmx30a1(Conversion&) {
    constexpr uint32_t kOldSwitch = 1u << 21, kOldMask = 1u << 31;
    constexpr uint16_t kInSemitones = 0x0001;
    conversion::change_others<FRAMEATTS>(kFrameAttributesTag, [](FRAMEATTS& frame) {
        if (!(frame.entryMask & kOldSwitch)) frame.entryMask &= ~kOldMask;
        if (!(frame.flags & kInSemitones)) return;
        frame.transposition = chromatic_of_semitones(frame.transposition);
        frame.flags = uint16_t((frame.flags & ~kInSemitones) | kMirrorChromatic);
    });
}

// Mirrors don't show the smart shapes of their entries.
void ConvertMirroredShapes_TmxR35(Conversion&) {
    constexpr uint32_t kSmartShapes = 0x00008000;
    eDetailKey mark;
    if (!mark.SweepDetails(kSmartShapeEntryMarkTag)) return;
    for (int16_t staff = 0, measure = 0; GFHOLD::SweepGFHOLD(staff, measure);) {
        GFHOLD_preR4b5 cell;
        if (!cell.LoadGFHOLD(staff, measure) || !(cell.flags & kMirrorCell)) continue;
        for (const uint16_t number : cell.frames) {
            FRAMEATTS frame;
            if (number == 0 || !LoadOther(kFrameAttributesTag, number, 0, &frame)) continue;
            if (!(frame.flags & kMirrorMasksFlags)) frame.entryMask = UINT32_MAX;
            frame.flags |= kMirrorMasksFlags;
            frame.entryMask &= ~kSmartShapes;
            SaveOther(kFrameAttributesTag, number, 0, &frame);
        }
    }
}

// Saving a frame settles its ties.
void SaveFrames_TmxR38(Conversion&) {
    const StUnpackedOptions options;
    for (int16_t staff = 0, measure = 0; GFHOLD::SweepGFHOLD(staff, measure);) {
        STAFFSPEC_BASE record;
        if (!record.LoadStaffSpecBase(staff) || record.GetIUTrackType() != kStaffTrack) continue;
        for (int16_t layer = 0; layer < kLayers; ++layer) {
            TGRAF frame;
            if (frame.fetch_GHFRAME(staff, measure, layer) && frame.entry(0) && frame.entry(0)->is_valid())
                frame.SaveTGRAF(staff, measure, layer, nullptr, kCheckTieEnds, false, false, false);
        }
    }
}
