#include "app/tools/shapes/shape_commands.h"

#include <algorithm>
#include <set>

#include "app/editing/shape_places.h"
#include "app/shell/current_view.h"
#include "app/shell/tool_messages.h"
#include "app/tools/music_menu.h"
#include "app/tools/selection_table.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "texts/2900-lyric-edits.h"
#include "texts/4200-shape-edits.h"
#include "texts/4600-edits.h"

using platform::command;

namespace {

constexpr int16_t kShapeContextMenu = 18032;
constexpr uint32_t kExcludedByHorizontal = 0x0100;  // of a shape's flags

bool is_slur_on_entries(const SMARTSHAPE& shape) { return shape.IsEntryBasedSlur(); }
// Curves have rules of their own at the edges of systems.
bool has_break_height(const SMARTSHAPE& shape) {
    return !shape.IsSmartShapeSlur() && !shape.has(kKindIsBend) && !shape.IsLyricBasedSmartShape();
}

// Items that give a few bits of the flags a value.
struct ShapeSetting {
    platform::Command code;
    uint32_t mask, value;
    bool (*applies)(const SMARTSHAPE&);
};
constexpr ShapeSetting kShapeSettings[] = {
    {command("xSEa"), SS_ENGRAVER_SLUR_STATE, 0, is_slur_on_entries},
    {command("xSE0"), SS_ENGRAVER_SLUR_STATE, kEngraverSlurOff, is_slur_on_entries},
    {command("xSE1"), SS_ENGRAVER_SLUR_STATE, kEngraverSlurOn, is_slur_on_entries},
    {command("xSAa"), SS_SLUR_AVOID_ACCI_STATE, 0, is_slur_on_entries},
    {command("xSA0"), SS_SLUR_AVOID_ACCI_STATE, kSlurIgnoresAccidentals, is_slur_on_entries},
    {command("xSA1"), SS_SLUR_AVOID_ACCI_STATE, kSlurAvoidsAccidentals, is_slur_on_entries},
    {command("xSbS"), kBreakHeightMask, 0, has_break_height},
    {command("xSbO"), kBreakHeightMask, kBreakHeightSloped, has_break_height},
    {command("xSPs"), kBreakHeightMask, 2, has_break_height},
    {command("xSPl"), kBreakHeightMask, 3, has_break_height},
};

struct DirectionItem {
    platform::Command in_context, on_bar;
    SMARTSHAPE_CMD_DIR direction;
};
constexpr DirectionItem kDirectionItems[] = {{command("xSDa"), command("SSAu"), kMakeShapeAutomatic},
                                             {command("xSDo"), command("SSOv"), kPutShapeOver},
                                             {command("xSDu"), command("SSUn"), kPutShapeUnder},
                                             {command("xSDf"), command("SSFl"), kFlipShape}};

SMARTDIR side_asked_for(SMARTSHAPE_CMD_DIR direction, SMARTDIR now) {
    if (direction == kFlipShape) return now == kShapeBelow ? kShapeAbove : kShapeBelow;
    return direction == kPutShapeOver    ? kShapeAbove
           : direction == kPutShapeUnder ? kShapeBelow
                                         : kShapeAutomatic;
}

// The first of each shape.
std::vector<ShapeHandle> one_handle_for_each_shape(
    std::vector<ShapeHandle> handles = SelectedShapeHandles()) {
    std::set<uint16_t> seen;
    std::erase_if(handles, [&](const ShapeHandle& handle) { return !seen.insert(handle.shape).second; });
    return handles;
}

void end_shape_edit(Edit& edit, bool changed) {
    edit.end();
    if (changed) NewUpdateMusicView(kUpdateNow);
    BuildSmartShapeSel();
}

void change_shapes(const std::function<void(SMARTSHAPE&, const ShapeHandle&)>& change,
                   const std::vector<ShapeHandle>& handles = one_handle_for_each_shape()) {
    Edit edit(kUndoEditShape);
    bool changed = false;
    for (const ShapeHandle& handle : handles) {
        const SMARTSHAPE before(handle.shape);
        SMARTSHAPE shape = before;
        if (before.number) change(shape, handle);
        if (shape != before) SaveShapeWithMarks(shape), changed = true;
    }
    end_shape_edit(edit, changed);
}

void apply_setting(const ShapeSetting& setting) {
    change_shapes([&](SMARTSHAPE& shape, const ShapeHandle&) {
        if (!setting.applies(shape) || (shape.flags & setting.mask) == setting.value) return;
        shape.flags = (shape.flags & ~setting.mask) | setting.value;
        if (setting.value == kBreakHeightSloped && shape.has(kHorizontalShape)) shape.SyncVertical();
    });
}

void keep_horizontal(bool level) {
    change_shapes([=](SMARTSHAPE& shape, const ShapeHandle&) {
        if (!shape.CanForceHorizontal()) return;
        shape.flags = level ? (shape.flags | kHorizontalShape) & ~kExcludedByHorizontal
                            : shape.flags & ~kHorizontalShape;
    });
}

// Ends are lined up only within the system.
void align_shapes(const ShapeHandle& clicked, SS_ALIGN align) {
    const SMARTSHAPE model(clicked.shape);
    std::vector<ShapeHandle> others = SelectedShapeHandles();
    std::erase_if(others, [&](const ShapeHandle& handle) {
        return !model.number || (align == kAlignShapeBothEnds && handle.system != clicked.system);
    });
    change_shapes([&](SMARTSHAPE& shape, const ShapeHandle&) { shape.AlignSmartShape(model, align); },
                  one_handle_for_each_shape(others));
}

void show_states(UTamsorContextMenu& menu) {
    std::vector<SMARTSHAPE> shapes;
    for (const ShapeHandle& handle : one_handle_for_each_shape()) shapes.emplace_back(handle.shape);
    const auto show = [&](platform::Command code, const auto& applies, const auto& holds) {
        const auto fit = std::ranges::count_if(shapes, applies);
        const auto have = std::ranges::count_if(
            shapes, [&](const SMARTSHAPE& shape) { return std::invoke(applies, shape) && holds(shape); });
        menu.SetItemEnabled(code, fit > 0);
        menu.CheckItem(code, have > 0, have == fit ? kCheckMark : kDashMark);
    };
    for (const ShapeSetting& setting : kShapeSettings)
        show(setting.code, setting.applies,
             [&](const SMARTSHAPE& shape) { return (shape.flags & setting.mask) == setting.value; });
    for (const DirectionItem& item : kDirectionItems)
        show(item.in_context, &SMARTSHAPE::SmartShapeCanFreezeDir, [&](const SMARTSHAPE& shape) {
            const SMARTDIR side = shape.GetSmartShapeFreezeDir();
            return side == side_asked_for(item.direction, side);
        });
    show(command("xShH"), &SMARTSHAPE::CanForceHorizontal,
         [](const SMARTSHAPE& shape) { return shape.has(kHorizontalShape); });
    menu.SetItemEnabled(command("xSRS"), std::ranges::any_of(shapes, is_slur_on_entries));
    for (const platform::Command code : {command("xSAh"), command("xSAv")})
        menu.SetItemEnabled(code, std::ranges::count_if(shapes, &SMARTSHAPE::is_on_measures) > 1);
    for (platform::MenuItem& item : menu.GetPopupMenu()->items)
        if (item.submenu)
            item.enabled = std::ranges::any_of(item.submenu->items, [](const platform::MenuItem& inner) {
                return inner.enabled && !inner.line;
            });
}

}  // namespace

void FreezeSmartShapeDir(SMARTSHAPE_CMD_DIR direction) {
    change_shapes([=](SMARTSHAPE& shape, const ShapeHandle& handle) {
        if (!shape.SmartShapeCanFreezeDir()) return;
        const bool bend = shape.has(kKindIsBend);
        const SMARTDIR frozen = bend ? shape.bend_direction() : shape.slur_direction();
        const SMARTDIR side =
            side_asked_for(direction, frozen != kShapeAutomatic ? frozen : handle.direction);
        bend ? shape.set_bend_direction(side) : shape.set_slur_direction(side);
    });
}

void DeleteSelectedShapes() {
    Edit edit(kUndoDeleteShape);
    bool deleted = false;
    for (const ShapeHandle& handle : one_handle_for_each_shape())
        deleted |= SMARTSHAPE::DeleteSmartShape(handle.shape);
    end_shape_edit(edit, deleted);
}

void ResetSelectedShapes() {
    Edit edit(GetShapeToolMode() == kWordExtensions ? kUndoResetExtensionShape : kUndoResetShape);
    bool changed = false;
    for (const ShapeHandle& handle : one_handle_for_each_shape())
        if (SMARTSHAPE shape(handle.shape); shape.ResetManualPositioning()) shape.Save(), changed = true;
    end_shape_edit(edit, changed);
}

bool DoSmartShapeMenuCommand(platform::Command code) {
    const auto item = std::ranges::find(kDirectionItems, code, &DirectionItem::on_bar);
    // Linking and showing are left as they are.
    if (item == std::end(kDirectionItems))
        return code == command("xUSh") || code == command("xULi") || code == command("xUUl");
    if (SelectTable().NextSelect(nullptr, true)) return FreezeSmartShapeDir(item->direction), true;
    if (item->direction == kFlipShape) return true;
    Edit edit(kUndoShapeDirection);
    SetGlobalSmartShapeDirection(side_asked_for(item->direction, kShapeAutomatic));
    PackGlobals();
    edit.end();
    return true;
}

platform::Command SmartShape_ContextMenu(EHPOINT place) {
    return OpenMenuOverMusic(place, kShapeContextMenu, show_states);
}

void SmartShape_DoContextMenuCmd(platform::Command chosen, const ShapeHandle& clicked) {
    for (const ShapeSetting& setting : kShapeSettings)
        if (chosen == setting.code) return apply_setting(setting);
    for (const DirectionItem& item : kDirectionItems)
        if (chosen == item.in_context) return FreezeSmartShapeDir(item.direction);
    switch (chosen) {
        case command("xShE"):
            return void(LogOnShape(clicked));
        case command("xShX"):
            return DeleteSelectedShapes();
        case command("xSRS"):
            return ResetSelectedShapes();
        case command("xShH"):
            return keep_horizontal(!SMARTSHAPE(clicked.shape).has(kHorizontalShape));
        case command("xSAh"):
            return align_shapes(clicked, kAlignShapeBothEnds);
        case command("xSAv"):
            return align_shapes(clicked, kAlignShapeMiddleHeight);
    }
}
