// The dialog in which shape expressions are made and edited.
#include "app/dialogs/dialog.h"
#include "app/dialogs/sheet.h"
#include "app/settings/choosers/asks.h"
#include "app/settings/expressions/playback_page.h"
#include "app/settings/expressions/positioning_pages.h"
#include "engine/engraving/expressions/shape_expression.h"
#include "engine/records/tags.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/10200-selections.h"
#include "texts/4600-edits.h"

namespace {

class KCShapeExpressionDesignerPage : public KCTmxPropertyPage {
public:
    explicit KCShapeExpressionDesignerPage(ShapeExprDef& definition)
        : KCTmxPropertyPage(15007), definition_(definition) {}

private:
    enum Item : int16_t { kShape = 3, kSelect, kEdit, kStretches = 7, kOnScreenOnly, kBreaksRests };

    bool OnInitDialog() override {
        CheckDlgButton(kStretches, !definition_.has(kShapeKeepsWidth));
        CheckDlgButton(kOnScreenOnly, definition_.has(kShapeOnScreenOnly));
        CheckDlgButton(kBreaksRests, definition_.has(kShapeBreaksRests));
        SetDlgItemSignedShort(kShape, definition_.shape());
        EnableDlgItem(kEdit, definition_.shape() != 0);
        return true;
    }

    bool OnKillActive() override {
        set_bits(definition_.exprFlags, kShapeKeepsWidth, !IsCheckboxChecked(kStretches));
        set_bits(definition_.exprFlags, kShapeOnScreenOnly, IsCheckboxChecked(kOnScreenOnly));
        set_bits(definition_.exprFlags, kShapeBreaksRests, IsCheckboxChecked(kBreaksRests));
        definition_.content = uint16_t(GetDlgItemSignedShort(kShape));
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit || item < kShape) return 0;
        const int16_t shape = GetDlgItemSignedShort(kShape);
        if (item == kSelect) select_shape(shape);
        if (item == kEdit && !EditShapeDirect(GetDialogWindow(dialog()), shape, kExpressionShape)) return 1;
        EnableDlgItem(kEdit, GetDlgItemSignedShort(kShape) != 0);
        SetModified();
        return 1;
    }

    void select_shape(int16_t shape) {
        if (!SelectionDialog(GetDialogWindow(dialog()), kShapeSelectionTitle, nullptr, kShapeTag,
                             kExpressionShape, CreateEditShapeCallback, &shape))
            return;
        SetDlgItemSignedShort(kShape, shape);
        set_bits(definition_.exprFlags, kShapeIsBrackets, false);
    }

    ShapeExprDef& definition_;
};

// Works on its own copies.
class KCShapeExpressionDesignerDlg : public KCTmxPropertySheet {
public:
    KCShapeExpressionDesignerDlg(int16_t number, const ShapeExprDef& edited, const PLAYDUMP& data,
                                 int16_t channel)
        : KCTmxPropertySheet(15006),
          definition(edited),
          data(data),
          shape_(definition),
          playback_(definition, this->data, channel),
          on_notes_(definition, number),
          in_measures_(definition, number) {
        for (KCTmxPropertyPage* page :
             std::initializer_list<KCTmxPropertyPage*>{&shape_, &playback_, &on_notes_, &in_measures_})
            AddPage(page);
    }

    ShapeExprDef definition;
    PLAYDUMP data;

private:
    KCShapeExpressionDesignerPage shape_;
    KCExpressionPlaybackPage playback_;
    KCEntryExpressionPositioningPage on_notes_;
    KCMeasureExpressionPositioningPage in_measures_;
};

}  // namespace

bool CreateEditShapeExpressionCallback(WindowRef parent, int16_t* number, SHAPE_TYPE,
                                       const SHAPE_USERDATA& user_data) {
    ShapeExprDef before;
    const bool exists = before.LoadShapeExpression(*number);
    if (!exists) before = {}, before.exprFlags = kHasOwnShape;
    if (!*number) *number = ShapeExprDef::GetNewShapeExpressionCmper();
    if (!*number) return false;
    PLAYDUMP data;
    if (exists) LoadOther(kShapeExpressionPlaybackTag, uint16_t(*number), 0, &data);
    auto* const* user = std::get_if<CreateEditExprData*>(&user_data);

    KCShapeExpressionDesignerDlg designer(*number, before, data, user ? (*user)->userValue : int16_t(-1));
    if (!designer.DoModal(parent)) return false;
    Edit edit(exists ? kUndoEditDefinition : kUndoCreateDefinition);
    if (exists) kShapeExpressions.ClearManualPosIfDifferent(before, designer.definition, *number);
    designer.definition.SaveShapeExpression(*number);
    if (designer.data != data) SaveOther(kShapeExpressionPlaybackTag, uint16_t(*number), 0, &designer.data);
    edit.end();
    return true;
}
