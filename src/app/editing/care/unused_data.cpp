#include "app/editing/care/unused_data.h"

#include <map>
#include <set>
#include <vector>

#include "app/editing/care/entry_set.h"
#include "app/editing/care/status_dialog.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/libraries/definitions/font_uses.h"
#include "engine/records/tags.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/library_asks.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/parts.h"
#include "engine/score/staves/staff_record.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/utility/texts/texts.h"
#include "texts/10220-integrity-check.h"

namespace {

enum class FrameUse : uint8_t { kNone, kMirror, kMusic };

// By the frame's number.
std::vector<FrameUse> frames_of_cells() {
    std::vector<FrameUse> uses(UINT16_MAX + 1);
    for (int16_t staff = 0, measure = 0; GFHOLD::SweepGFHOLD(staff, measure);) {
        const GFHOLD cell(staff, measure);
        for (const uint16_t frame : cell.frames)
            uses[frame] =
                std::max(uses[frame], cell.flags & kMirrorCell ? FrameUse::kMirror : FrameUse::kMusic);
    }
    return uses;
}

// Answers whether it came to the other end.
bool mark_entries(int32_t from, int32_t to, int32_t HENTRY::*link, EntrySet& marked) {
    for (HENTRY entry; from && entry.LoadEntry(from) && marked.add(from); from = entry.*link)
        if (from == to) return true;
    return false;
}

}  // namespace

bool MatchAnyIU(int16_t staff) {
    if (staff == kTapTempoStaff) return true;
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart looking(part);
        if (GetIUSlotFromInst(kScoreStaves, staff)) return true;
        for (uint16_t list = kFirstStaffSet; list <= kLastStaffSet; ++list)
            if (GetIUSlotFromInst(list, staff)) return true;
    }
    return false;
}

OD_STAT REMOVE_STUFF::DeleteUnusedStaves(int16_t spared) {
    const CountedPass pass(status, kRemovingStaves);
    for (int16_t staff = 0; STAFFSPEC_BASE::Sweep(staff); ++staves.examined) {
        status.ShowOldDataCount(staff);
        if (const OD_STAT stop = status.CheckStatusAbort()) return stop;
        if (staff != spared && !MatchAnyIU(staff))
            staves.deleted += STAFFSPEC_BASE::DeleteStaffSpecAndCompanionRecords(staff);
    }
    return OD_STAT_CONTINUE;
}

OD_STAT REMOVE_STUFF::DeleteUnusedGFHOLD() {
    CountedPass pass(status, kRemovingCells, 1);
    std::vector<uint16_t> left_behind;
    std::map<int16_t, bool> shown;
    for (eDetailKey key; key.SweepDetails(kCellTag); key.inci = kAfterLastInci, ++cells.examined) {
        if (const OD_STAT stop = pass.step()) return stop;
        const auto staff = int16_t(key.cmper1), measure = int16_t(key.cmper2);
        if (!shown.contains(staff)) shown[staff] = MatchAnyIU(staff);
        if (shown[staff] && MSPEC::Exist(measure)) continue;
        GFHOLD cell(staff, measure);
        left_behind.insert(left_behind.end(), std::begin(cell.frames), std::end(cell.frames));
        cell.DeleteClefList();
        cells.deleted += GFHOLD::DeleteGFHOLD(staff, measure);
    }
    if (left_behind.empty()) return OD_STAT_CONTINUE;
    // In a damaged document a cell that stays can have the same frame.
    const std::vector<FrameUse> uses = frames_of_cells();
    for (const uint16_t frame : left_behind)
        if (frame && uses[frame] == FrameUse::kNone) DeleteFrameRecords(frame);
    return OD_STAT_CONTINUE;
}

OD_STAT REMOVE_STUFF::DeleteUnusedFrames() {
    CountedPass pass(status, kRemovingFrames, 1);
    const std::vector<FrameUse> uses = frames_of_cells();
    for (eOtherKey key; key.SweepOthers(kFrameTag); key.inci = kAfterLastInci, ++frames.examined) {
        if (const OD_STAT stop = pass.step()) return stop;
        if (!key.cmper || uses[key.cmper] != FrameUse::kNone) continue;
        DeleteFrameRecords(key.cmper);
        ++frames.deleted;
    }
    return OD_STAT_CONTINUE;
}

OD_STAT REMOVE_STUFF::DeleteUnusedEntries() {
    for (int32_t entry = 0; (entry = GetNextEntryNumber(entry));) ++entries.examined;

    // A walk ends at what another one has marked: so mirrors come last.
    CountedPass marking(status, kRemovingEntries, 1);
    const std::vector<FrameUse> uses = frames_of_cells();
    EntrySet used;
    for (const bool mirrors : {false, true})
        for (eOtherKey key; key.SweepOthers(kFrameTag);) {
            FRAMESPEC frame;
            if ((uses[key.cmper] != FrameUse::kMusic) != mirrors || !LoadOther(key, &frame)) continue;
            if (const OD_STAT stop = marking.step()) return stop;
            // What lies behind a broken link may still be found from the end.
            if (!frame.is_start_offset() &&
                !mark_entries(frame.firstEntry, frame.lastEntry, &HENTRY::next, used))
                mark_entries(frame.lastEntry, frame.firstEntry, &HENTRY::prev, used);
        }

    CountedPass deleting(status, kRemovingEntries, 2, entries.examined);
    for (int32_t entry = 0; (entry = GetNextEntryNumber(entry));) {
        if (const OD_STAT stop = deleting.step()) return stop;
        if (used.has(entry)) continue;
        DeleteStoredEntry(entry);
        ++entries.deleted;
    }
    return OD_STAT_CONTINUE;
}

OD_STAT REMOVE_STUFF::DeleteUnusedSmartShapes() {
    CountedPass pass(status, kRemovingSmartShapes);
    for (eOtherKey key; key.SweepOthers(kSmartShapeMeasureMarkTag); key.inci = kAfterLastInci)
        for (const SMARTSHAPEMEASMARK& mark : LoadSmartShapeMeasMarks(int16_t(key.cmper))) {
            if (const OD_STAT stop = pass.step()) return stop;
            ++smart_shapes.examined;
            SMARTSHAPE shape;
            if (!shape.Load(mark.shape)) {
                DeleteSmartShapeMeasMark(mark.shape, int16_t(key.cmper));
            } else if (!STAFFSPEC_BASE::Exists(shape.start.point.staff)) {
                smart_shapes.deleted += SMARTSHAPE::DeleteSmartShape(mark.shape);
            }
        }
    return OD_STAT_CONTINUE;
}

OD_STAT StripUnusedFonts(REMOVE_STUFF* context) {
    PassStatus unseen;
    REMOVE_STUFF alone(unseen);
    REMOVE_STUFF& run = context ? *context : alone;
    CountedPass pass(run.status, kRemovingFonts);

    std::set<int16_t> used;
    ChangeFontUses([&](FontUse& use) { used.insert(use.font.id); });
    std::map<uint16_t, uint16_t> successors;  // of the fonts that go; 0 for one without uses
    for (eOtherKey key; key.SweepOthers(kFontTag); key.inci = kAfterLastInci, ++run.fonts.examined) {
        if (const OD_STAT stop = pass.step()) return stop;
        const auto font = int16_t(key.cmper);
        EFONTINFO info;
        if (font <= kMusicFontID || !GetOrvenaFontInfo(font, info)) continue;
        int16_t first = 0;
        do first = MatchOrvenaFontName(GetOrvenaFontName(font), int16_t(first + 1), &info);
        while (first > 0 && first < font && successors.contains(uint16_t(first)));
        if (first > 0 && first < font) {
            successors[key.cmper] = uint16_t(first);
        } else if (!used.contains(font)) {
            successors[key.cmper] = 0;
        }
    }
    RenumberUses(kFontTag,
                 [&](uint16_t font) { return successors.contains(font) ? successors[font] : font; });
    for (const auto& [font, successor] : successors) DeleteOthersMultiple(kFontTag, font);
    run.fonts.deleted += int32_t(successors.size()) - SetDefaultOrvenaFonts();
    return OD_STAT_CONTINUE;
}
