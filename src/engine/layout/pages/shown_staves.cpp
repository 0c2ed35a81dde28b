// Older scores have systems that leave out staves without music, and no command of this edition changes them.
// Once an edit brings notes to such a staff, its system shows all staves again.
#include <algorithm>
#include <optional>
#include <set>
#include <utility>

#include "engine/layout/pages/page_resetting.h"
#include "engine/records/entry_flags.h"
#include "engine/records/tags.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"
#include "engine/score/pages/parts.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"
#include "engine/store/notices.h"
#include "engine/store/tables/entry_pool.h"
#include "engine/store/undo/edit_changes.h"
#include "engine/store/undo/open_edit.h"

namespace {

struct NewNotes {
    std::set<std::pair<int16_t, int16_t>> cells;  // staff and measure of all music that was touched
    std::set<int32_t> entries;

    explicit NewNotes(const EditChanges& edit) {
        edit.play(
            true,
            [this](const RecordAddress& record, RecordImage before, RecordImage after) {
                if (record.tag == kMusicMark || record.tag == kCellTag)
                    cells.emplace(int16_t(record.number >> 16), int16_t(record.number));
                else if (record.tag == kEntryTag && is_note(after) && !is_note(before))
                    entries.insert(int32_t(record.number));
            },
            [this](MeasureMove move) {
                std::set<std::pair<int16_t, int16_t>> moved;
                for (const auto& [staff, measure] : cells) moved.emplace(staff, move(measure));
                cells = std::move(moved);
            });
    }

private:
    static bool is_note(RecordImage entry) { return entry.data() && EntryPool::flags_in(entry) & kNoteEntry; }
};

// A staff with notes that were there before is left out on purpose.
bool has_only_new_notes(const SSPEC& system, int16_t staff, const NewNotes& added) {
    bool has_notes = false;
    for (int16_t measure = system.startMeasure; measure < system.endMeasure; ++measure)
        for (int16_t layer = 0; layer < kLayers; ++layer) {
            TGRAF frame;
            frame.fetch_GHFRAME(staff, measure, layer, false, nullptr, true);
            for (const TENTRY& entry : frame.entries) {
                if (!entry.is_note()) continue;
                if (!added.entries.contains(entry.entnum)) return false;
                has_notes = true;
            }
        }
    return has_notes;
}

void show_staves_with_new_notes() {
    const EditChanges* edit = ChangesOfOpenEdit();
    if (!edit) return;
    std::optional<NewNotes> added;
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart there(part);
        SSPEC system;
        for (int16_t number = 1; system.Load(number); ++number) {
            if (!(system.systemFlags & kSystemHasOwnStaves)) continue;
            if (!added) added.emplace(*edit);
            const bool hides_notes = std::ranges::any_of(added->cells, [&](const auto& cell) {
                const auto [staff, measure] = cell;
                return system.ContainsMeasure(measure) && !GetIUSlotFromInst(uint16_t(number), staff) &&
                       GetIUSlotFromInst(kScoreStaves, staff) && has_only_new_notes(system, staff, *added);
            });
            if (hides_notes) UnOptimizeStaves(number, number);
        }
    }
}

const Listener kShowsStaves(notices::edit_ends, Turn::kEngine, show_staves_with_new_notes);

}  // namespace
