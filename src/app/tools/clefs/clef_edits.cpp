#include "app/tools/clefs/clef_edits.h"

#include <algorithm>

#include "app/editing/current_region.h"
#include "app/editing/region_highlight.h"
#include "app/settings/signatures/clef_dialog.h"
#include "app/shell/commands/commands.h"
#include "app/tools/nudges.h"
#include "app/tools/selection_table.h"
#include "app/tools/signatures/signature_tool.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/records/tags.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/regions.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/3300-clef-edits.h"

namespace {

// A clef shows before the barline of its measure, and again where the old one returns.
void finish_clef_edit(Edit& edit, int16_t first, int16_t last) {
    FinishSignatureEdit(edit, int16_t(std::max(first - 1, 1)), int16_t(std::min(last + 1, +CountMeasures())));
}

void change_clef(int32_t undo_name, const TMXREGION& region, CLEFRANGE range, int16_t clef,
                 const ClefLook& look) {
    CLEFENUM change{.clef = clef, .percent = look.percent};
    change.SetClefMode(look.mode);
    set_bits(change.flags, kClefChangeHidden, look.hidden);
    Edit edit(undo_name);
    int16_t last = region.end.measure;
    for (const TMXREGION& run :
         region == GetCurrentRegion(false) ? GetCurrentRegionRuns() : std::vector{region})
        last = std::max(last, CreateClefChange(run, range, change));
    finish_clef_edit(edit, region.start.measure, last);
}

// One whole measure stands for all up to the next change.
CLEFRANGE usual_range(const TMXREGION& region) {
    const bool one_measure = region.start.measure == region.end.measure && IsFullMeasureSelection(region);
    return one_measure ? kClefToNextChange : kClefInRegion;
}

// Of the change at this place; a new one inside a measure takes the size of that measure's first.
ClefLook look_of_clef(int16_t staff, const TMXMUSICPOINT& place) {
    const std::vector<CLEFENUM> clefs = LoadClefs(staff, place.measure);
    const auto change = std::ranges::find(clefs, int16_t(place.odu), &CLEFENUM::position);
    const bool is_new = change == clefs.end();
    const CLEFENUM& like = is_new ? clefs.front() : *change;
    return {like.GetClefMode(), like.percent > 0 ? like.percent : uEMCPERCENT,
            !is_new && like.flags & kClefChangeHidden};
}

// Copies, in the order of the table: that changes whenever the page is drawn.
std::vector<SELECTIONS> selected_clefs() {
    std::vector<SELECTIONS> handles;
    for (const SELECTIONS& handle : SelectTable().selected())
        if (handle.tag == kClefListTag) handles.push_back(handle);
    return handles;
}

// `change` gets the clefs of each selected handle's measure, and its index in them; the last handle first.
void change_selected_clefs(int32_t undo_name, auto change) {
    std::vector<SELECTIONS> handles = selected_clefs();
    if (handles.empty()) return;
    std::ranges::sort(handles, std::greater(),
                      [](const SELECTIONS& h) { return std::pair(h.cmper2, h.inci); });
    Edit edit(undo_name);
    auto last = int16_t(handles.front().cmper2);
    for (const SELECTIONS& handle : handles) {
        const auto staff = int16_t(handle.cmper1), measure = int16_t(handle.cmper2);
        std::vector<CLEFENUM> clefs = LoadClefs(staff, measure);
        if (handle.inci >= std::ssize(clefs)) continue;
        change(clefs, handle);
        SaveClefs(staff, measure, clefs);
    }
    finish_clef_edit(edit, int16_t(handles.back().cmper2), last);
}

uint32_t GetClefObjectID(const IMTREPORT& drawn, int16_t index) {
    for (const Clef_Object& clef : drawn.attached.list<Clef_Object>())
        if (clef.midMeasure && clef.item == index) return clef.objectID;
    return 0;
}

// A staff that shows the clef of its instrument shows no other, as long as the score isn't in concert pitch.
bool shows_clef_changes() {
    const TMXREGION region = GetCurrentRegion(false);
    return IsRegionSelected() && std::ranges::any_of(RegionStaves(region), [&](int16_t staff) {
               return !STAFFSPEC(staff, region.start.measure, region.start.odu).DoTransposedClef();
           });
}

const Commands kClefCommands{
    {.code = command("xClS"),
     .run = [] { EditSingleClef(GetCurrentRegion(false)); },
     .enabled = shows_clef_changes},
    {.code = command("xClC"), .run = EditSelectedClef, .enabled = IsClefChangeSelected},
    {.code = command("xClX"), .run = DeleteSelectedClefs, .enabled = IsClefChangeSelected},
};

}  // namespace

void EditSingleClef(const TMXREGION& region, bool single_point) {
    const TMXMUSICPOINT& start = region.start;
    CLEFDATA data{.first = start.measure,
                  .last = std::min(region.end.measure, CountMeasures()),
                  .range = single_point ? kClefToNextChange : usual_range(region),
                  .singlePoint = single_point,
                  .insideMeasure = start.odu > GetMeasureStart(start.measure)};
    const int16_t staff = GetInst(start);
    if (!staff) return;
    data.clef = GetCurrentClef(staff, start.measure, start.odu);
    data.look = look_of_clef(staff, start);
    if (!SingleClefDialog(nullptr, data)) return;

    TMXREGION target = region;
    if (data.first != start.measure) target.start.measure = data.first, target.start.odu = 0;
    if (data.range == kClefInRegion ? data.last != region.end.measure : data.first > region.end.measure)
        target.end.measure = data.last, target.end.odu = kMeasureEnd;
    if (region == GetCurrentRegion(false)) SelectRegion(target);
    change_clef(kUndoChangeClef, target, data.range, data.clef, data.look);
}

void ApplyClefMetaTool(const TMXREGION& region, int16_t clef) {
    if (clef >= 0 && clef < kClefs)
        change_clef(kUndoApplyClef, region, usual_range(region), clef, {.percent = uEMCPERCENT});
}

void BuildClefSelections(bool hidden) {
    SelectTable().Rebuild([hidden](SELTABLE& table) {
        for (int16_t i = 0; const IMTREPORT* drawn = GetIMTReport(i); ++i) {
            const IMTRACKER& cell = drawn->cell;
            const GFHOLD stored(cell.staff, cell.measure);
            CLEFENUM clef;
            for (int16_t index = 1; stored.GetMidMeasureClef(index, &clef); ++index) {
                const ODU position(clef.position);
                if (position < cell.IMTStartODU() || position > cell.IMTEndODU()) continue;
                SELECTIONS& handle =
                    table.AddSelect({uint16_t(cell.staff), uint16_t(cell.measure), kClefListTag, index});
                handle.shape = hidden ? kInvisibleHandle : kHollowHandle;
                handle.objectID = GetClefObjectID(*drawn, index);
                handle.aux = cell.staffScale;
                const OVPU x = cell.x + cell.IMTOduToOvpu(position, true) + OVPU(clef.horzOffset);
                handle.SetDevicePoint(cell.CellToDevice({x, cell.topLine + OVPU(clef.vertOffset)}));
            }
        }
    });
}

bool IsClefChangeSelected() { return !selected_clefs().empty(); }

void EditSelectedClef() {
    const std::vector<SELECTIONS> handles = selected_clefs();
    if (handles.empty()) return;
    const auto staff = int16_t(handles[0].cmper1), measure = int16_t(handles[0].cmper2);
    if (CLEFENUM clef; GFHOLD(staff, measure).GetMidMeasureClef(handles[0].inci, &clef))
        EditSingleClef(
            MakeRegion(GetViewStaffList(), staff, measure, ODU(clef.position), staff, measure, kMeasureEnd),
            true);
}

// The others of a measure take the indices of those that go.
void DeleteSelectedClefs() {
    change_selected_clefs(kUndoDeleteClefChange, [](std::vector<CLEFENUM>& clefs, const SELECTIONS& handle) {
        clefs.erase(clefs.begin() + handle.inci);
    });
    SelectTable().deselect();
    SelectTable().sel_update();
}

void MoveSelectedClefs(EHPOINT dots) {
    change_selected_clefs(kUndoMoveClefChanges,
                          [dots](std::vector<CLEFENUM>& clefs, const SELECTIONS& handle) {
                              const ESCALING scaling(float(std::any_cast<int32_t>(handle.aux)) / 100);
                              EPOINT by;
                              SetHardwareNudgeX(dots.h, by.x), SetHardwareNudgeY(dots.v, by.y);
                              CLEFENUM& clef = clefs[size_t(handle.inci)];
                              clef.horzOffset = saturated<int16_t>(int64_t(clef.horzOffset) + by.x.value);
                              clef.vertOffset = saturated<int16_t>(int64_t(clef.vertOffset) + by.y.value);
                              set_bits(clef.flags, kClefChangeHasHeight, clef.vertOffset != 0);
                          });
}
