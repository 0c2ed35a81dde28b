#include "app/tools/signatures/signature_tool.h"

#include "app/editing/current_region.h"
#include "app/shell/current_view.h"
#include "app/shell/item_messages.h"
#include "app/tools/measures/measure_handles.h"
#include "app/tools/selection_table.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/records/tags.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/regions.h"
#include "engine/store/notices.h"
#include "engine/store/undo/edits.h"

SignaturePlace SignaturePlace::of(int16_t staff, int16_t measure, StaffOption own) {
    return {staff && STAFFSPEC(staff, measure, 0).has(own) ? staff : int16_t(0), measure};
}

std::optional<SignaturePlace> SignaturePlace::selected(StaffOption own) {
    if (IsRegionSelected()) {
        const TMXREGION region = GetCurrentRegion(false);
        return of(region.start.slot == region.end.slot ? GetInst(region.start) : int16_t(0),
                  region.start.measure, own);
    }
    if (GetOpenedToolID() != TTID_Measure) return {};
    const std::vector<SELECTIONS> handles = SelectedHandles(MeasureHandle::kWidth);
    if (handles.empty()) return {};
    return SignaturePlace{0, int16_t(handles.front().cmper1)};
}

// Signatures take room at the front of every line, so lines break anew whatever the spacing did.
void FinishSignatureEdit(Edit& edit, int16_t first, int16_t last) {
    ApplyAutomaticSpacing(first, last, 0);
    Force_UpdateLayout(false);
    if (!edit.end()) return;
    notices::times_settled(false);
    SetTamsorScrollRange();
    NewUpdateMusicView(kUpdateSoon);
}

void SignatureTool::BuildHandles() const {
    SelectTable().Rebuild([this](SELTABLE& table) {
        int16_t done = 0;  // the cells of a measure follow one another
        for (int16_t i = 0; const IMTREPORT* report = GetIMTReport(i); ++i) {
            const IMTRACKER& cell = report->cell;
            const auto staff = uint16_t(cell.staff), measure = uint16_t(cell.measure);
            SELECTIONS* handle = nullptr;
            if (SignaturePlace::of(cell.staff, cell.measure, own_).staff) {
                if (FLOATS::Exist(cell.staff, cell.measure))
                    handle =
                        &table.AddSelect({.cmper1 = staff, .cmper2 = measure, .tag = kOwnKeyAndMetreTag});
            } else if (std::exchange(done, cell.measure) != cell.measure) {
                handle = &table.AddSelect({.cmper1 = measure, .tag = kMeasureTag});
                handle->shape = kInvisibleHandle;
            }
            if (handle) handle->SetDevicePoint(cell.CellToDevice({cell.barlineX, cell.topLine}));
        }
    });
}

std::optional<SignaturePlace> SignatureTool::PlaceAt(EHPOINT point) const {
    if (const SELECTIONS* handle = SelectTable().pt_select(point))
        return handle->tag == kMeasureTag ? SignaturePlace{0, int16_t(handle->cmper1)}
                                          : SignaturePlace{int16_t(handle->cmper1), int16_t(handle->cmper2)};
    IMTRACKER cell;
    if (HardPointToIMT(point, &cell, 0, {.tapTempo = id() == TTID_TimeSignature}) < 0) return {};
    return SignaturePlace::of(cell.staff, cell.measure, own_);
}

// A courtesy signature stands for the measure that it announces.
std::optional<SignaturePlace> SignatureTool::PlaceOf(const HitList_Item& item) const {
    if (!item.cell()) return {};
    const auto* key = dynamic_cast<const Key_Sig_Object*>(item.report());
    const auto* metre = dynamic_cast<const Time_Sig_Object*>(item.report());
    const int16_t announced = key ? key->announcedMeasure : metre ? metre->announcedMeasure : int16_t(0);
    return SignaturePlace::of(item.cell()->staff, announced > 0 ? announced : item.cell()->measure, own_);
}

bool SignatureTool::DoToolInitHandler(TOOL_INIT_MODE mode) {
    BuildHandles();
    return EditSelectTool::DoToolInitHandler(mode);
}

bool SignatureTool::DoToolExitHandler(TOOL_INIT_MODE mode) {
    SelectTable().clr_select();
    return EditSelectTool::DoToolExitHandler(mode);
}

bool SignatureTool::DoPostUpdateHandler() { return BuildHandles(), true; }

bool SignatureTool::DoKeyDownHandler(const TM_KEYDOWN_DATA& key) {
    const bool opens = key.virtual_key == platform::kReturnKey || key.virtual_key == platform::kEnterKey;
    if (const auto place = SignaturePlace::selected(own_); place && opens) return OpenDialog(*place), true;
    return EditSelectTool::DoKeyDownHandler(key);
}

// The first of the two clicks has selected.
bool SignatureTool::DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) {
    if (const auto place = PlaceAt(click.point); place && click.double_click) return OpenDialog(*place), true;
    return EditSelectTool::DoMouseClickHandler(click);
}

bool SignatureTool::DoRightMouseUpHandler(const TM_MOUSECLICK_DATA& click) {
    if (!DoRegionSelectForRightMouseUp(click.point)) return false;
    const auto place = PlaceAt(click.point);
    const platform::Command chosen = ChooseFromCommandMenu(context_menu_, click.point);
    if (place) DoCommand(chosen, *place);
    return true;
}

bool SignatureTool::DoSelectItemHandler(const HitList_Item& item) {
    if (const auto place = PlaceOf(item)) OpenDialog(*place);
    return true;
}

bool SignatureTool::DoItemContextMenuDisplayHandler(TM_ITEM_CONTEXTMENU_DISPLAY_DATA& menu) {
    menu.command = ChooseFromCommandMenu(context_menu_, menu.point);
    return true;
}

bool SignatureTool::DoItemContextMenuCommandHandler(const TM_ITEM_CONTEXTMENU_COMMAND_DATA& chosen) {
    const auto place = PlaceOf(chosen.item);
    return place && DoCommand(chosen.command, *place);
}
