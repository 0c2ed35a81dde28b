#include "app/tools/shape_editor/shape_designer.h"

#include "app/shell/palettes/dialog_palette.h"
#include "app/shell/view/ruler.h"
#include "app/tools/asks.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/29710-shapes.h"

namespace {

constexpr int16_t kShapeDialog = 29710, kShapePalette = 29710;

enum ShapeItem : int16_t {
    kEditArea = 3,
    kToolsItem = 4,
    kRulerAcross = 5,
    kRulerDown = 6,
    kHorizontal = 10,
    kVertical = 11,
    kGridItem = 12,
    kRulersItem = 13,
    kStaffItem = 14,
    kOriginItem = 15,
    kUndoItem = 16,
    kRedoItem = 17,
};

constexpr struct {
    int16_t item;
    bool& shows;
} kSwitches[] = {
    {kGridItem, ShowGrid}, {kRulersItem, ShowRuler}, {kStaffItem, ShowStaff}, {kOriginItem, ShowOrigin}};

EGraphicsPath path_for(int16_t shape, SHAPE_TYPE type) {
    EGraphicsPath path;
    if (shape == 0 || !path.LoadShape(shape)) path.shape_type = type;
    return path;
}

}  // namespace

ShapeDesigner::ShapeDesigner(int16_t& shape, SHAPE_TYPE type)
    : KCTamsorDialog(kShapeDialog), shape_(shape), pane_(path_for(shape, type), type == kArrowheadShape) {}

int ShapeDesigner::DoModal(WindowRef parent) {
    Edit edit(kUndoDrawShape);
    const int answer = KCTamsorDialog::DoModal(parent);
    if (answer) edit.end();
    return answer;
}

bool ShapeDesigner::OnInitDialog() {
    if (SD_DefFont.size == 0) SD_DefFont = {DefaultFont_Serif(), 12, 0};
    InitDlgToolPalette(dialog(), kToolsItem, kShapePalette, TMXTOOLID(kShapeSelectTool),
                       {.sends_tools = true});
    for (const auto& [item, shows] : kSwitches) CheckDlgButton(item, shows);
    for (const auto& [item, axis] :
         {std::pair(kRulerAcross, platform::Axis::across), std::pair(kRulerDown, platform::Axis::down)}) {
        const auto place = [this, axis = axis]() -> shell::Ruler::Place {
            const EHPOINT origin = pane_.origin();
            return {double(axis == platform::Axis::across ? origin.h : origin.v), ShapePane::kPercent};
        };
        SetDlgItemView(dialog(), item, std::make_unique<shell::Ruler>(axis, place), false);
    }
    pane_.editor().show_point = [this](EPOINT point) { return show_point(point); };
    pane_.editor().choose_graphic = ChooseShapeGraphic;
    pane_.on_change = [this] { show_state(); };
    pane_.Init(dialog(), kEditArea);
    show_state();
    return true;
}

// Tools take the point that the fields show, in the person's unit.
EPOINT ShapeDesigner::show_point(EPOINT point) {
    SetDlgItemUserLong(kHorizontal, point.x);
    SetDlgItemUserLong(kVertical, point.y);
    return {GetDlgItemUserLong(kHorizontal), GetDlgItemUserLong(kVertical)};
}

void ShapeDesigner::show_state() {
    EnableDlgItem(kUndoItem, pane_.editor().CanUndo());
    EnableDlgItem(kRedoItem, pane_.editor().CanRedo());
    for (const int16_t ruler : {kRulerAcross, kRulerDown}) {
        ShowHideDlgControl(ruler, ShowRuler);
        UpdateDlgControl(ruler, true, false);
    }
}

intptr_t ShapeDesigner::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (notify != kItemHit) return false;
    if (item >= kShapeSelectTool && item <= kShapeGraphicTool) {
        pane_.with_editor([=](ShapeEditor& editor) { editor.SetTool(ShapeTool(item)); });
    } else if (item == kUndoItem) {
        pane_.with_editor([](ShapeEditor& editor) { editor.Undo(); });
    } else if (item == kRedoItem) {
        pane_.with_editor([](ShapeEditor& editor) { editor.Redo(); });
    } else {
        bool is_switch = false;
        for (const auto& [number, shows] : kSwitches)
            if (item == number) shows = IsCheckboxChecked(number), is_switch = true;
        if (!is_switch) return false;
    }
    show_state();
    pane_.Redraw();
    return true;
}

void ShapeDesigner::OnOK() {
    // Ends what is being drawn.
    pane_.with_editor([](ShapeEditor& editor) { editor.SetTool(kShapeSelectTool); });
    if (const int16_t stored = pane_.editor().path().SaveShape(shape_)) shape_ = stored;
    KCTamsorDialog::OnOK();
}
