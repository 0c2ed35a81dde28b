#include "app/pictures/editing/selection_group.h"

#include <algorithm>

#include "app/pictures/editing/attributes_dialog.h"
#include "app/pictures/editing/changes.h"
#include "app/pictures/graphic_group.h"
#include "app/shell/current_view.h"
#include "app/shell/life/preferences.h"
#include "app/tools/selection_table.h"
#include "engine/reports/page_space.h"
#include "engine/score/attached/placed_graphics.h"
#include "engine/store/undo/edits.h"
#include "texts/4700-picture-edits.h"

namespace {

bool AssignNewGraphicToMeasure = false;
const Preferences kPicturePreferences{Preference(914, AssignNewGraphicToMeasure)};

// In the order of their numbers, which tell the edges that a handle stands on.
std::vector<EHPOINT> handles_around(const EHRECT& r) {
    const DUNIT middle = r.left - (r.left - r.right) / 2, centre = r.top - (r.top - r.bottom) / 2;
    return {{r.top, r.left},     {r.top, middle},    {r.top, r.right},   {centre, r.right},
            {r.bottom, r.right}, {r.bottom, middle}, {r.bottom, r.left}, {centre, r.left}};
}

}  // namespace

bool GetAssignNewGraphicToMeasure() { return AssignNewGraphicToMeasure; }
void SetAssignNewGraphicToMeasure(bool on) { AssignNewGraphicToMeasure = on; }

SelectionGroup& CurrentSelectionGroup() {
    static SelectionGroup group;
    return group;
}

void SelectionGroup::Select(const GraphicID& id, bool hidden) {
    selected_ = {id};
    hidden_ = hidden;
    BuildHandles();
}

void SelectionGroup::DeselectAll() {
    selected_.clear();
    SelectTable().clr_select();
}

const XGraphic* SelectionGroup::only() const {
    return selected_.size() == 1 ? CurrentGraphicGroup().Locate(selected_[0]) : nullptr;
}

const XGraphic* SelectionGroup::Locate(EHPOINT place) {
    HitList hits;
    CurrentGraphicGroup().HitTest(device_to_page(EHRECT{place.v - 1, place.h - 1, place.v + 1, place.h + 1}),
                                  hits);
    if (!hits.count()) return nullptr;
    const auto* uppermost = static_cast<const XGraphic*>(hits[0].report());
    return CurrentGraphicGroup().Locate(uppermost->id);
}

void SelectionGroup::BuildHandles() {
    SelectTable().Rebuild([this](SELTABLE& table) {
        for (const GraphicID& id : selected_) {
            const XGraphic* graphic = CurrentGraphicGroup().Locate(id);
            if (!graphic) continue;
            int16_t number = 0;
            for (const EHPOINT place : handles_around(GetDeviceRect(*graphic))) {
                SELECTIONS& handle =
                    table.AddSelect({uint16_t(id.cmper), uint16_t(id.measure), id.kind, id.index, ++number});
                handle.SetDevicePoint(place);
                handle.shape = hidden_ ? kInvisibleHandle : kSmallHandle;
                handle.selected = true;
                if (number == 1) handle.objectID = graphic->objectID;
            }
        }
    });
}

void SelectionGroup::Move(int32_t undo_name, EHPOINT dots) {
    if (selected_.empty() || dots == EHPOINT()) return;
    Edit edit(undo_name);
    for (GraphicID& id : selected_) {
        const XGraphic* graphic = CurrentGraphicGroup().Locate(id);
        if (!graphic) continue;
        EHRECT place = GetDeviceRect(*graphic);
        place.top += dots.v, place.bottom += dots.v, place.left += dots.h, place.right += dots.h;
        ChangeGraphic(id, WithDeviceRect(*graphic, place), id, kLinkPositions);
    }
    edit.end();
    NewUpdateMusicView(kUpdateNow);
}

// From the last one on, since those behind move down.
void SelectionGroup::Delete() {
    if (selected_.empty()) return;
    Edit edit(kUndoDeletePicture);
    std::ranges::sort(selected_, std::greater());
    for (const GraphicID& id : selected_) DeleteRecord(id);
    edit.end();
    DeselectAll();
    NewUpdateMusicView(kUpdateNow);
}

void SelectionGroup::DoAttributes() {
    if (selected_.size() != 1) return;
    Edit edit(kUndoPictureAttributes);
    if (!GraphicAttribDlg(nullptr, selected_[0])) return;
    edit.end();
    NewUpdateMusicView(kUpdateNow);
}
