#pragma once

#include "app/dialogs/dialog_class.h"
#include "app/settings/choosers/selection_dialog.h"
#include "app/tools/shape_editor/shape_pane.h"

// Edits a stored shape, or draws a new one. This edition withholds it: no command opens it.
//
//     int16_t shape = 0;
//     if (ShapeDesigner(shape, kExpressionShape).DoModal()) ...    // `shape` is the new one
class ShapeDesigner : public KCTamsorDialog {
public:
    ShapeDesigner(int16_t& shape, SHAPE_TYPE type);

    // All that it changes in the document is one undoable step; Cancel takes it back.
    int DoModal(WindowRef parent = nullptr) override;

private:
    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    void OnOK() override;
    void show_state();
    EPOINT show_point(EPOINT point);

    int16_t& shape_;
    ShapePane pane_;
};
