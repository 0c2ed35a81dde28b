#include "app/editing/clips/failure.h"
#include "app/editing/clips/paste.h"
#include "app/editing/measures/measure_items.h"
#include "app/editing/measures/tap_tempo_notes.h"
#include "engine/libraries/packets/clip_packets.h"
#include "engine/libraries/packets/measure_packets.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_lists.h"
#include "engine/score/time/time_signature.h"

namespace clips {
namespace {

void copy_bits(uint16_t& word, uint16_t from, uint16_t mask) {
    word = uint16_t((word & ~mask) | (from & mask));
}

// For a measure, and for a staff that has its own.
template <class Record>
void PasteTimeSigs(PastedDefinitions& definitions, const Record& from, Record& to) {
    TIMESIG real, shown;
    from.GetTimeSig(real), from.GetDispTimeSig(shown);
    real = definitions.metre(real), shown = definitions.metre(shown);
    if (!real.MakesSense()) throw PasteFailure{kFileDamaged};
    to.DeleteTimeSig(), to.DeleteDispTimeSig();
    to.SetTimeSig(real), to.SetDispTimeSig(shown);
}

void paste_barline(PastedDefinitions& definitions, const MSPEC& from, MSPEC& to, bool left) {
    const Barline kind = from.GetBarline(left);
    to.SetBarline(
        left, kind,
        kind == kCustomBarline ? definitions.shape(left ? from.leftBarShape : from.barShape) : uint16_t(0));
}

void paste_record(Paste& paste, const MSPEC& from, MSPEC& to) {
    const MeasureItems& items = paste.switches.measureItems;
    PastedDefinitions& definitions = paste.definitions;
    if (items.has(kKeyItem)) to.key = definitions.key(from.key);
    if (items.has(kMetreItem)) {
        PasteTimeSigs(definitions, from, to);
        copy_bits(to.flags3, from.flags3, kShowsOtherMetre);
    }
    if (items.has(kWidthItem) && from.width > 0) to.width = from.width;
    if (items.has(kBeatChartItem)) {
        copy_bits(to.flags1, from.flags1, kPositioningMask | kEvenSpacing);
        definitions.others(kBeatChartTag, uint16_t(from.measure), uint16_t(to.measure));
    }
    if (items.has(kSplitPointItem)) {
        copy_bits(to.flags1, from.flags1, kHasSplitPoints);
        definitions.others(kSplitPointsTag, uint16_t(from.measure), uint16_t(to.measure));
    }
    if (items.has(kPageBreakItem)) copy_bits(to.flags3, from.flags3, kPageBreak);
    if (items.has(kSystemBreakItem)) copy_bits(to.flags2, from.flags2, kSystemBreak);
    if (items.has(kExtraSpaceItem)) to.frontSpace = from.frontSpace, to.backSpace = from.backSpace;
    if (items.has(kBarlineItem)) {
        paste_barline(definitions, from, to, false), paste_barline(definitions, from, to, true);
        copy_bits(to.flags2, from.flags2, kBreaksMeasureRest);
    }
}

// Makes a repeat name what the document has. False when none of the staves that show it was pasted.
template <class Repeat>
bool adapt_repeat(Paste& paste, Repeat& repeat, int16_t& target, int16_t first) {
    const MEASRANGE& source = paste.clip.range;
    if (repeat.GetRepeatAction() == kRepeatToText) target = paste.definitions.text_repeat(target);
    if (repeat.GetRepeatAction() == kRepeatToMeasure && target >= source.start.measure &&
        target <= source.end.measure)
        target = int16_t(target - source.start.measure + first);
    // Its places on single staves stay behind.
    set_bits(repeat.repFlags, kRepeatPlacedPerStaff, false);
    if (!repeat.staffList) return true;
    ShowStaffList list = PastedStaffList(paste, repeat.staffList);
    repeat.staffList = list.IsListEmpty() ? int16_t(0) : list.FindOrCreateStaffList(true);
    return repeat.staffList != 0;
}

void paste_repeats(Paste& paste, const ClipMeasure& from, int16_t measure, int16_t first) {
    const MSPEC source(int16_t(from.packet->cmper), from.packet->record);
    DeletePartialOthers({kRepeatItem}, measure);
    MSPEC record(measure);
    record.SetHasForwardRepeatBar(source.HasForwardRepeatBar());
    record.SetHasBackwardRepeatBar(source.HasBackwardRepeatBar());
    copy_bits(record.flags2, source.flags2, kHasEnding);

    ForEachItem<RepeatBackLib>(paste.clip, from, [&](const RepeatBackLib& packet) {
        RepeatBack back = packet.record;
        adapt_repeat(paste, back, back.target, first);
        back.SaveRepeatBack(measure);
    });
    ForEachItem<RepeatEndingStartLib>(paste.clip, from, [&](const RepeatEndingStartLib& packet) {
        RepeatEndingStart ending = packet.record;
        adapt_repeat(paste, ending, ending.nextEnd, first);
        ending.SaveRepeatEndingStart(measure);
        for (const int16_t tag : {kEndingTextTag, kEndingPassesTag})
            paste.definitions.others(tag, from.packet->cmper, uint16_t(measure));
        record.flags2 |= kHasEnding;
    });
    ForEachItem<TEXTREPASSIGNLIB>(paste.clip, from, [&](const TEXTREPASSIGNLIB& packet) {
        TextRepeatAssign text = packet.record;
        if (!adapt_repeat(paste, text, text.target, first) ||
            !(text.defNum = paste.definitions.text_repeat(text.defNum)))
            return;
        text.SaveTextRepeatAssign(measure, -1);
        record.flags2 |= kHasTextRepeats;
    });
    record.SaveMSPEC();
}

}  // namespace

void PasteMeasureRecords(Paste& paste, int16_t first) {
    for (int16_t measure = first; const ClipMeasure& from : paste.clip.measures) {
        if (!paste.switches.measureItems.has(kBeatChartItem)) DeletePartialOthers({kBeatChartItem}, measure);
        MSPEC record(measure);
        const TIMESIG before = record.GetTimeSig();
        paste_record(paste, MSPEC(int16_t(from.packet->cmper), from.packet->record), record);
        record.SaveMSPEC();
        if (paste.switches.measureItems.has(kMetreItem) &&
            (before.IsComposite() || before != record.GetTimeSig()))
            CreateDefaultTapTempoStaffNotes(measure, measure, true);
        ++measure;
    }
}

void PasteRepeats(Paste& paste, int16_t first) {
    if (!paste.switches.measureItems.has(kRepeatItem)) return;
    for (int16_t measure = first; const ClipMeasure& from : paste.clip.measures)
        paste_repeats(paste, from, measure++, first);
}

void PasteFLOATS(Paste& paste, int16_t first) {
    const MeasureItems& items = paste.switches.measureItems;
    for (int16_t measure = first; const ClipMeasure& from : paste.clip.measures) {
        ForEachItem<FLOATSLib>(paste.clip, from, [&](const FLOATSLib& packet) {
            const PastedStaff* staff = paste.find(packet.cmper2);
            if (!staff) return;
            const STAFFSPEC definition(staff->staff, measure, 0);
            const FLOATS& source = packet.record;
            const bool key =
                items.has(kKeyItem) && source.flags & kHasOwnKey && definition.has(kStaffHasOwnKey);
            const bool metre =
                items.has(kMetreItem) && source.flags & kHasOwnMetre && definition.has(kStaffHasOwnMetre);
            FLOATS own;
            own.Load(staff->staff, measure);
            if (key) own.key = paste.definitions.key(source.key), own.flags |= kHasOwnKey;
            if (metre)
                PasteTimeSigs(paste.definitions, source, own),
                    copy_bits(own.flags, source.flags, kHasOwnMetre | kShowsOtherOwnMetre);
            if (key || metre) own.Save(staff->staff, measure);
        });
        ++measure;
    }
}

}  // namespace clips
