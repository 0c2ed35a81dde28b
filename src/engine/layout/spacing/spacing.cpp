#include "engine/layout/spacing/spacing.h"

#include <algorithm>
#include <bit>
#include <utility>

#include "engine/containers/list.h"
#include "engine/layout/spacing/cell_pieces.h"
#include "engine/layout/spacing/columns.h"
#include "engine/records/layout_options.h"
#include "engine/records/region.h"
#include "engine/records/spacing_tags.h"
#include "engine/records/tags.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pages/parts.h"
#include "engine/score/pages/separations.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/time_range.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_steps.h"
#include "platform/windows/busy_cursor.h"

using layout::CellPieces;
using layout::Columns;

namespace {

struct MeasuredMeasure {
    Columns columns;
    bool moved = false, moved_grace_notes = false;  // some entries have offsets of their own
};

// Notes that stand on another staff keep clear of what is there.
void hand_over_crossing_notes(const IULIST& staves, std::vector<CellPieces>& cells) {
    for (size_t from = 0; from < cells.size(); ++from)
        for (size_t i = 0; i < cells[from].pieces.size(); ++i) {
            layout::Piece piece = cells[from].pieces[i];
            const auto on = std::ranges::find(staves, piece.staff, &INSTUSED::staff);
            if (!piece.staff || on == staves.end()) continue;
            const OVPU down = staves[int32_t(from)].separation - on->separation;
            piece.staff = 0;
            piece.bottom = saturated<int16_t>(piece.bottom + down.value);
            piece.top = saturated<int16_t>(piece.top + down.value);
            cells[size_t(on - staves.begin())].pieces.push_back(piece);
            cells[from].pieces.erase(cells[from].pieces.begin() + ptrdiff_t(i--));
        }
}

MeasuredMeasure measure_music(const MSPEC& record, const LAYOUT_OPTIONS& options) {
    SpinCursor();
    const int16_t measure = record.measure;
    layout::MeasureRoom room;
    room.start = GetMeasureStart(measure);
    room.duration = record.GetMeasureDuration();
    room.before = OVPU(DefMusSepar.frontMusic - DefMusSepar.frontAccidental);
    room.behind = OVPU(GetFrontMusicSepar(DefMusSepar, int16_t(measure + 1))) - room.before;
    MeasuredMeasure result;
    if (room.duration <= room.start) return result;
    const IULIST staves(kScoreStaves);
    std::vector<CellPieces> cells(size_t(staves.count()));
    bool crossing = false;
    for (size_t i = 0; i < cells.size(); ++i) {
        const INSTUSED& slot = staves[int32_t(i)];
        if (slot.GetIUTrackType() != kStaffTrack) continue;
        cells[i] = layout::MeasureCell(slot.staff, measure, room.duration, options);
        result.moved |= cells[i].hasMovedEntries;
        result.moved_grace_notes |= cells[i].hasMovedGraceNotes;
        crossing |= cells[i].hasCrossingNotes;
    }
    if (crossing) hand_over_crossing_notes(staves, cells);
    result.columns = layout::SpaceColumns(cells, room, options);
    return result;
}

int16_t measure_width(const MSPEC& record, const Columns& columns, const LAYOUT_OPTIONS& options) {
    const int32_t around = GetFrontMusicSepar(DefMusSepar, record) + GetBackMusicSepar(DefMusSepar, record);
    const ODU length = record.GetMeasureDuration(true), full = record.GetShownTimeSig().CalcTotalDuration();
    const int32_t narrowest =
        length < full ? scaled(options.minMeasureWidth, length.value, full.value) : options.minMeasureWidth;
    const int32_t width =
        std::min(std::max(around + columns.ideal_width(), narrowest), options.maxMeasureWidth);
    return saturated<int16_t>(std::max(width, around + columns.least_width()));
}

// Whether it differs from the stored one.
bool save_chart(int16_t measure, const Columns& columns) {
    std::vector<BEATCHART> elements;
    const BEATCHARTCONTROL control = columns.chart(elements);
    if (elements.empty()) return DeleteOthersMultiple(kBeatChartTag, uint16_t(measure));
    std::vector<OTHERBLOCK> records(elements.size() + 1);
    records[0] = std::bit_cast<OTHERBLOCK>(control);
    std::ranges::transform(elements, records.begin() + 1,
                           [](const BEATCHART& e) { return std::bit_cast<OTHERBLOCK>(e); });
    std::vector<OTHERBLOCK> stored(size_t(CountOtherIncis(kBeatChartTag, uint16_t(measure))));
    LoadOthersBlock(kBeatChartTag, uint16_t(measure), 0, int16_t(stored.size()), stored.data());
    const auto same = [](const OTHERBLOCK& a, const OTHERBLOCK& b) {
        return std::ranges::equal(a.words, b.words);
    };
    if (std::ranges::equal(stored, records, same)) return false;
    SaveAllOthers(kBeatChartTag, uint16_t(measure), records.data(), int(records.size()));
    return true;
}

uint16_t save_spacing(const MSPEC& before, const Columns& columns, const LAYOUT_OPTIONS& options,
                      MS_POSMODE mode) {
    MSPEC record = before;
    record.set_positioning(columns.columns.empty() ? kPositionNew : mode);
    record.width = measure_width(record, columns, options);
    const bool moved = save_chart(record.measure, columns) || record.positioning() != before.positioning();
    if (record != before) record.SaveMSPEC();
    return uint16_t((record.width != before.width ? kWidthsChanged : 0) | (moved ? kPositionsChanged : 0));
}

uint16_t space_region(const TMXREGION& region, const LAYOUT_OPTIONS& options, bool by_beats) {
    uint16_t result = 0;
    bool moved = false, moved_grace_notes = false;
    for (int16_t measure = std::max<int16_t>(region.start.measure, 1);
         measure <= region.end.measure && MSPEC::Exist(measure); ++measure) {
        const MSPEC record(measure);
        const MeasuredMeasure music = measure_music(record, options);
        moved |= music.moved, moved_grace_notes |= music.moved_grace_notes;
        result |=
            save_spacing(record, by_beats ? music.columns.join_beats(record.GetTimeSig()) : music.columns,
                         options, by_beats ? kPositionByBeats : kPositionByNotes);
    }
    // Spacing has counted such entries as if they stood in their places.
    moved &= options.GetManualMode() == kManualCleared;
    moved_grace_notes &= options.graceManualMode != kManualIgnored;
    if (moved || moved_grace_notes) {
        ClearRegionEntryPositions(region, moved, moved_grace_notes);
        result |= kPositionsChanged;
    }
    return result;
}

uint16_t space_measures(int16_t first, int16_t last) {
    TMXREGION region;
    region.start = {kScoreStaves, 1, first, 0};
    region.end = {kScoreStaves, int16_t(IULIST(kScoreStaves).count()), last, kMeasureEnd};
    return space_region(region, DefaultLayoutOptions, false);
}

// The part is spaced when it is laid out again. That it waits is a record, so that undo takes back both, the
// change and its spacing, or only what came later.
void mark_stale(int16_t part, int16_t first, int16_t last) {
    const StCurrentPart other(part);
    const OTHERBLOCK mark{};
    for (int16_t measure = first; measure <= last; ++measure)
        if (!ExistOther(kStaleSpacingTag, uint16_t(measure)))
            CreateOther(kStaleSpacingTag, uint16_t(measure), &mark);
    KCPartDefinition definition;
    if (!definition.LoadPartDefinition(uint16_t(part)) || (definition.flags & kPartNeedsRecalculation))
        return;
    definition.flags |= kPartNeedsRecalculation;
    definition.SavePartDefinition(uint16_t(part));
}

// To mark other parts as stale would then be a change by itself, and leave a step of undo.
bool has_changed_nothing() {
    const uint32_t edit = GetCurrentUndoID();
    return edit && IsUndoTransactionEmpty(edit);
}

bool shows_staff(int16_t part, int16_t staff) {
    const StCurrentPart other(part);
    return !staff || GetIUSlotFromInst(kScoreStaves, staff);
}

}  // namespace

uint16_t SpaceMeasure(int16_t measure, const LAYOUT_OPTIONS& options, bool by_beats) {
    const MSPEC record(measure);
    if (!record.measure) return 0;
    const Columns columns = measure_music(record, options).columns;
    return by_beats ? save_spacing(record, columns.join_beats(record.GetTimeSig()), options, kPositionByBeats)
                    : save_spacing(record, columns, options, kPositionByNotes);
}

void SpaceMeasureByTime(int16_t measure, const LAYOUT_OPTIONS& options) {
    DeleteBeatChart(measure);
    MSPEC record(measure);
    record.set_positioning(kPositionNew);
    record.width = saturated<int16_t>(
        std::min(std::max<int32_t>(record.width, options.minMeasureWidth), options.maxMeasureWidth));
    record.SaveMSPEC();
}

uint16_t ApplyNoteSpacing(const LAYOUT_OPTIONS& options, const TMXREGION& region) {
    return space_region(region, options, false);
}
uint16_t ApplyBeatSpacing(const LAYOUT_OPTIONS& options, const TMXREGION& region) {
    return space_region(region, options, true);
}

uint16_t ApplyAutomaticSpacing(int16_t first, int16_t last, int16_t staff) {
    if (!AutoMusicSpacing) return 0;
    const int16_t shown = CurrOrvenaDocClass::CurrentOrvenaPart;
    if (!has_changed_nothing())
        for (const int16_t part : ScoreAndParts())
            if (part != shown && shows_staff(part, staff))
                mark_stale(part, std::max<int16_t>(first, 1), std::min(last, CountMeasures()));
    return shows_staff(shown, staff) ? space_measures(first, last) : uint16_t(0);
}
uint16_t ApplyAutomaticSpacing(int16_t measure) { return ApplyAutomaticSpacing(measure, measure, 0); }
uint16_t ApplyAutomaticSpacing(const TMXREGION& region) {
    return ApplyAutomaticSpacing(region.start.measure, region.end.measure, 0);
}

uint16_t SpaceStaleMeasures() {
    TMXLIST<uint16_t> measures;
    if (!BuildOtherCmperList(kStaleSpacingTag, 1, UINT16_MAX, measures)) return 0;
    Edit edit(kUndoNameLayout);
    uint16_t result = 0;
    for (const uint16_t measure : measures) result |= space_measures(int16_t(measure), int16_t(measure));
    SweepDeleteOthers(kStaleSpacingTag);
    edit.end();
    return result;
}

void ClearRegionEntryPositions(const TMXREGION& region, bool main_entries, bool grace_notes) {
    const MEASRANGE range(region);
    const int16_t last = std::min(region.end.measure, CountMeasures());
    for (int slot = region.start.slot; slot <= region.end.slot; ++slot) {
        const int16_t staff = GetInstFromIUSlot(region.start.list, int16_t(slot));
        for (int16_t measure = region.start.measure; staff && measure <= last; ++measure)
            for (int16_t layer = 0; layer < kLayers; ++layer) {
                TGRAF frame;
                if (!frame.fetch_GHFRAME(staff, measure, layer, false, nullptr, true)) continue;
                for (int16_t i = 0; i < frame.CountEntries(); ++i) {
                    const TENTRY& entry = *frame.entry(i);
                    if (entry.posOffset == 0 || !(entry.IsGraceNote() ? grace_notes : main_entries) ||
                        !range.IsInRange({measure, entry.elldur}))
                        continue;
                    HENTRY stored(entry.entnum);
                    stored.posOffset = 0;
                    stored.SaveEntry();
                }
            }
    }
}

OVPU ClefOffset(int16_t staff, int16_t measure, ODU position) {
    const ODU duration = MSPEC(measure).GetMeasureDuration(), moment = layout::MomentOf(position, duration);
    OVPU offset;
    for (const layout::Piece& piece :
         layout::MeasureCell(staff, measure, duration, DefaultLayoutOptions).pieces)
        if (piece.track == layout::kMusicTrack && !piece.isClef && !piece.staff && piece.time == moment)
            offset = std::min(offset, OVPU(piece.left));
    return offset;
}
